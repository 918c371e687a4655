// How the engine keeps sets of things: pools of slots, linked lists and trees.
#pragma once
#include "console/image_tables.h"

// Slot numbers for a set of records, which its owner keeps in an array
struct IndexPool {
    static constexpr u32 kNone = 0xFFFF;

    Ram<u32> capacity;        // number of slots
    Ram<u32> used;            // slots in use
    Ram<u32> head;            // newest slot in use; 0xffff none
    Ram<Ptr<Ram<u16>>> next;  // the slot after each one in use
    Ram<Ptr<Ram<u16>>> prev;  // the slot before it
    Ram<Ptr<Ram<u16>>> free;  // free[used] onwards are the free slots
};
static_assert(sizeof(IndexPool) == 24);

struct ListNode {
    Ram<Ptr<ListNode>> next;      // keeps its value when the node is taken out
    Ram<Ptr<ListNode>> previous;  // 0: the first
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(ListNode) == 12);

// Both ends of a list whose nodes carry their links
struct ListHead {
    Ram<Ptr<ListNode>> first;  // 0: the list is empty
    Ram<Ptr<ListNode>> last;   // 0: the list is empty
};
static_assert(sizeof(ListHead) == 8);

// The heap block that all pools of a level take their slots from
struct PoolArena {
    Ram<s32> used;    // slots given to pools so far
    Ram<u32> cursor;  // address of the next pool's arrays
    Ram<s32> free;    // slots left; may fall below 0
    Ram<u32> block;   // address of the heap block
};
static_assert(sizeof(PoolArena) == 16);

struct TreeNode {
    Ram<Ptr<TreeNode>> next;      // sibling; 0 the last
    Ram<Ptr<TreeNode>> previous;  // sibling; 0 the first
    Ram<Ptr<TreeNode>> child;     // the first; 0 none
    Ram<Ptr<TreeNode>> parent;    // valid in a first child
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(TreeNode) == 20);

// for (const Ptr<Crate> crate : in_use(crate_pool, crates)) ...
// The next slot is read before the body runs, so the body may free the record that it is given.
template <class Record>
class in_use {
    const Ptr<IndexPool> pool_;
    const Ptr<Record> first_;
    const u32 size_;

    struct End {};
    struct Iterator {
        const in_use& set;
        u32 slot, next;

        Iterator(const in_use& s, u32 first) : set(s) { move_to(first); }
        void move_to(u32 to) {
            slot = to;
            next = to == IndexPool::kNone ? to : u32(set.pool_->next[to]);
        }
        Ptr<Record> operator*() const { return {set.first_.address + slot * set.size_}; }
        Iterator& operator++() { return move_to(next), *this; }
        bool operator!=(End) const { return slot != IndexPool::kNone; }
    };

public:
    // Some pools have elements that are larger than the record.
    in_use(Ptr<IndexPool> pool, Ptr<Record> first, u32 size = sizeof(Record))
        : pool_(pool), first_(first), size_(size) {}
    Iterator begin() const { return {*this, pool_->used ? u32(pool_->head) : IndexPool::kNone}; }  // or not set up yet
    End end() const { return {}; }
};

// The same for a list of pointers: for (const Ptr<Actor> unit : named_by(pool, units)) ...
template <class Item>
class named_by {
    using Places = in_use<Ram<Ptr<Item>>>;
    using Place = decltype(std::declval<Places>().begin());
    struct Iterator : Place {
        Ptr<Item> operator*() const { return *Place::operator*(); }
    };
    const Places places_;

public:
    named_by(Ptr<IndexPool> pool, Ptr<Ram<Ptr<Item>>> first) : places_(pool, first) {}
    Iterator begin() const { return {places_.begin()}; }
    auto end() const { return places_.end(); }
};

inline constexpr auto tree_node_vtable = method_table<kEng, 0x8004F420, 3>;
inline constexpr auto list_node_vtable = method_table<kEng, 0x80051060, 3>;
inline constexpr Ptr<PoolArena> pool_arena{0x800BC330};  // of the level, or of the 3D screen of the menus

constexpr GameMethod<void(CpuState&, Ptr<TreeNode> node, u32 flags)> tree_node_destroy{1};
constexpr GameMethod<void(CpuState&, Ptr<ListNode> node, u32 flags)> list_node_destroy{1};

// Destroys a list node; flag 1 frees it as well.
void eng_list_node_destruct(CpuState&, Ptr<ListNode> node, u32 flags);
// Makes an empty list.
Ptr<ListHead> eng_list_head_construct(Ptr<ListHead> list);
// Empties a list; flag 1 frees it as well.
void eng_list_head_destruct(CpuState&, Ptr<ListHead> list, u32 flags);
// Puts a node at the front.
void eng_dlist_push(Ptr<ListHead> list, Ptr<ListNode> node);
// Takes a node out; its own links stay for whoever walks the list.
void eng_dlist_remove(Ptr<ListHead> list, Ptr<ListNode> node);
// Makes a pool without slots.
Ptr<IndexPool> eng_pool_construct(Ptr<IndexPool> pool);
// Destroys a pool; flag 1 frees its record.
void eng_pool_destruct(CpuState&, Ptr<IndexPool> pool, u32 flags);
// Takes memory for the slots of all pools that follow.
void eng_pool_arena_create(u32 slots);
// Gives back what no pool has taken.
void eng_pool_arena_trim();
// Sets up an empty pool in the arena.
void eng_pool_init(Ptr<IndexPool> pool, u32 capacity);
// Takes a slot. IndexPool::kNone: the pool is full.
u32 eng_pool_alloc(Ptr<IndexPool> pool);
// Gives a slot back; the next one taken is this.
void eng_pool_free(Ptr<IndexPool> pool, u32 slot);

// --- Trees -----------------------------------------------------------------------------------------
// Makes a node without links.
Ptr<TreeNode> eng_tree_node_ctor(Ptr<TreeNode> node);
// Clears a node; flag 1 frees it as well.
void eng_tree_node_dtor(CpuState&, Ptr<TreeNode> node, u32 flags);
// Destroys everything below the root, deepest first.
void eng_tree_clear(CpuState&, Ptr<TreeNode> root);
// The node's parent, found through its first sibling.
Ptr<TreeNode> eng_tree_parent(Ptr<TreeNode> node);
// Depth of the deepest node; siblings count alike, children one more.
s32 eng_tree_depth(Ptr<TreeNode> node, s32 depth);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text pool_arena_name{0x80051078};  // names the arena's heap block
