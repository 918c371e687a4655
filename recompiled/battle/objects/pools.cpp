#include "battle/objects/pools.h"

#include "host/log.h"
#include "sdk/memory.h"
#include "sys/heap.h"

#include <algorithm>

// --- Lists -----------------------------------------------------------------------------------------

void eng_list_node_destruct(CpuState& cpu, Ptr<ListNode> node, u32 flags) {
    node->vtable = list_node_vtable;
    if (flags & 1) sdk_free(cpu, node.address);
}

Ptr<ListHead> eng_list_head_construct(Ptr<ListHead> list) {
    list->first = list->last = {};
    return list;
}

void eng_list_head_destruct(CpuState& cpu, Ptr<ListHead> list, u32 flags) {
    list->first = list->last = {};
    if (flags & 1) sdk_free(cpu, list.address);
}

void eng_dlist_push(Ptr<ListHead> list, Ptr<ListNode> node) {
    if (!list->last) list->last = node;
    if (list->first) list->first->previous = node;
    node->previous = {};
    node->next = list->first;
    list->first = node;
}

void eng_dlist_remove(Ptr<ListHead> list, Ptr<ListNode> node) {
    const Ptr<ListNode> next = node->next, previous = node->previous;
    if (next) next->previous = previous;
    else list->last = previous;
    if (previous) previous->next = next;
    else list->first = next;
}

// --- Pools -----------------------------------------------------------------------------------------

constexpr u32 kBytesPerSlot = 6;

Ptr<IndexPool> eng_pool_construct(Ptr<IndexPool> pool) {
    pool->next = pool->prev = pool->free = {};
    return pool;
}

void eng_pool_destruct(CpuState& cpu, Ptr<IndexPool> pool, u32 flags) {
    if (flags & 1) sdk_free(cpu, pool.address);
}

void eng_pool_arena_create(u32 slots) {
    const u32 block = sys_heap_alloc(kBytesPerSlot * slots, kHeapBottom, pool_arena_name);
    pool_arena->block = pool_arena->cursor = block;
    pool_arena->free = block ? s32(slots) : 0;
    pool_arena->used = 0;
}

void eng_pool_arena_trim() { sys_heap_resize_last(pool_arena->block, kBytesPerSlot * u32(pool_arena->used)); }

void eng_pool_init(Ptr<IndexPool> pool, u32 capacity) {
    if (s32(capacity) > pool_arena->free) {
        log_printf("pools: no room for %u slots\n", capacity);
        capacity = 0;
    }
    pool->capacity = capacity;
    if (capacity == 0) {
        eng_pool_construct(pool);
    } else {
        const u32 cursor = pool_arena->cursor;
        pool->next = {cursor};
        pool->prev = {cursor + 2 * capacity};
        pool->free = {cursor + 4 * capacity};
        pool_arena->cursor = cursor + kBytesPerSlot * capacity;
        pool_arena->free -= capacity;
        pool_arena->used += capacity;
    }
    for (u32 slot = 0; slot < capacity; ++slot) pool->free[slot] = u16(slot);
    pool->used = 0;
    pool->head = IndexPool::kNone;
}

u32 eng_pool_alloc(Ptr<IndexPool> pool) {
    const u32 used = pool->used, old_head = pool->head;
    if (used >= pool->capacity) {
        log_once("pool", "battle: it is so crowded that something is left out (%u are in use, pool %08X)\n", used,
                 pool.address);
        return IndexPool::kNone;
    }
    const u16 slot = pool->free[used];
    pool->used = used + 1;
    pool->next[slot] = u16(old_head);
    pool->prev[slot] = IndexPool::kNone;
    if (old_head != IndexPool::kNone) pool->prev[old_head] = slot;
    pool->head = slot;
    return slot;
}

// What stood in next stays there: who walks the pool may free the record that the walk has come to.
void eng_pool_free(Ptr<IndexPool> pool, u32 slot) {
    if (slot >= pool->capacity || pool->used == 0) return;
    const u16 previous = pool->prev[slot], next = pool->next[slot];
    pool->used -= 1;
    pool->free[pool->used] = u16(slot);
    if (next != IndexPool::kNone) pool->prev[next] = previous;
    if (previous == IndexPool::kNone) pool->head = next;
    else pool->next[previous] = next;
}

// --- Trees -----------------------------------------------------------------------------------------

Ptr<TreeNode> eng_tree_node_ctor(Ptr<TreeNode> node) {
    node->vtable = tree_node_vtable;
    node->previous = node->next = node->child = node->parent = {};
    return node;
}

void eng_tree_node_dtor(CpuState& cpu, Ptr<TreeNode> node, u32 flags) {
    eng_tree_node_ctor(node);
    if (flags & 1) sdk_free(cpu, node.address);
}

void eng_tree_clear(CpuState& cpu, Ptr<TreeNode> root) {
    cpu_enter(cpu);
    Ptr<TreeNode> node = root->child;
    while (node && node != root) {
        if (node->child) {
            node = node->child;
        } else if (node->next) {
            node = node->next;
        } else {
            const Ptr<TreeNode> leaf = node;
            if (leaf->previous) {
                node = leaf->previous;
                node->next = {};
            } else {
                node = leaf->parent;
                node->child = {};
            }
            tree_node_destroy(cpu, leaf, 3);
        }
    }
}

Ptr<TreeNode> eng_tree_parent(Ptr<TreeNode> node) {
    while (node->previous) node = node->previous;
    return node->parent;
}

s32 eng_tree_depth(Ptr<TreeNode> node, s32 depth) {
    s32 deepest = depth;
    if (node->next) deepest = std::max(deepest, eng_tree_depth(node->next, depth));
    if (node->child) deepest = std::max(deepest, eng_tree_depth(node->child, depth + 1));
    return deepest;
}

static const TranslatedFunctions functions(kEng, {
    {0x80051F28, translated<eng_tree_node_ctor>},
    {0x80051F4C, translated<eng_tree_node_dtor>},
    {0x80051F94, translated<eng_tree_clear>},
    {0x800520CC, translated<eng_tree_parent>},
    {0x800520F0, translated<eng_tree_depth>},
    {0x80072090, translated<eng_list_node_destruct>},
    {0x800720C4, translated<eng_list_head_construct>},
    {0x800720D4, translated<eng_list_head_destruct>},
    {0x80072104, translated<eng_dlist_push>},
    {0x80072184, translated<eng_dlist_remove>},
    {0x800722A8, translated<eng_pool_construct>},
    {0x800722BC, translated<eng_pool_destruct>},
    {0x800722E4, translated<eng_pool_arena_create>},
    {0x80072348, translated<eng_pool_arena_trim>},
    {0x80072380, translated<eng_pool_init>},
    {0x80072438, translated<eng_pool_alloc>},
    {0x800724A8, translated<eng_pool_free>},
});
