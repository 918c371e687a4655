#include "battle/objects/pools.h"

#include "sdk/random.h"
#include "tests/recompiled/battle_fixture.h"

#include <algorithm>
#include <vector>

namespace {

struct Pools : BattleFixture {
    const Ptr<IndexPool> pool = make<IndexPool>();

    std::vector<u32> used() const {
        std::vector<u32> slots;
        for (const Ptr<Ram<u32>> record : in_use(pool, Ptr<Ram<u32>>{0})) slots.push_back(record.address / 4);
        return slots;
    }
};

TEST_F(Pools, HandOutTheSlotThatCameBackLast) {
    eng_pool_init(pool, 3);
    for (u32 slot = 0; slot < 3; ++slot) EXPECT_EQ(eng_pool_alloc(pool), slot);
    EXPECT_EQ(eng_pool_alloc(pool), IndexPool::kNone) << "full";
    EXPECT_EQ(used(), (std::vector<u32>{2, 1, 0}));
    eng_pool_free(pool, 1);
    eng_pool_free(pool, 2);
    EXPECT_EQ(eng_pool_alloc(pool), 2u);
    EXPECT_EQ(eng_pool_alloc(pool), 1u);
    EXPECT_EQ(used(), (std::vector<u32>{1, 2, 0}));
}

TEST_F(Pools, StayWholeWhateverIsTakenAndGivenBack) {
    eng_pool_init(pool, 20);
    std::vector<u32> newest_first;
    for (int i = 0; i < 5000; ++i) {
        const u32 chance = sdk_rand() % 21;
        if (chance < newest_first.size()) {
            eng_pool_free(pool, newest_first[chance]);
            newest_first.erase(newest_first.begin() + chance);
        } else {
            newest_first.insert(newest_first.begin(), eng_pool_alloc(pool));
        }
        ASSERT_EQ(used(), newest_first);
        ASSERT_EQ(pool->used, newest_first.size());
    }
}

TEST_F(Pools, WithoutRoomInTheArenaHaveNoSlots) {
    eng_pool_init(pool, 12001);
    EXPECT_EQ(eng_pool_alloc(pool), IndexPool::kNone);
    EXPECT_EQ(pool_arena->used, 0);
}

TEST_F(Pools, ListsKeepBothEnds) {
    const Ptr<ListHead> list = make<ListHead>();
    const Ptr<ListNode> nodes = make<ListNode>(3);
    for (u32 i = 0; i < 3; ++i) eng_dlist_push(list, nodes + i);
    EXPECT_EQ(list->last, nodes);
    eng_dlist_remove(list, nodes);
    EXPECT_EQ(list->last, nodes + 1);
    eng_dlist_remove(list, nodes + 2);
    EXPECT_EQ(list->first, nodes + 1);
    eng_dlist_remove(list, nodes + 1);
    EXPECT_FALSE(list->first || list->last);
}

// --- Trees -----------------------------------------------------------------------------------------

std::vector<u32> destroyed;
void destroy_node(Ptr<TreeNode> node, u32 flags) { destroyed.push_back(node.address + flags); }
const TranslatedFunctions functions(kMain, {{0x80015320, translated<destroy_node>}});

TEST_F(Pools, TreesAreClearedDeepestFirst) {
    const Ptr<TreeNode> nodes = make<TreeNode>(5), root = nodes;  // 0 has 1, 2 and 3; 2 has 4
    const Ptr<VirtualSlot> vtable = make<VirtualSlot>(2);
    vtable[1].method = address_of<destroy_node>();
    const auto hang = [&](u32 parent, std::initializer_list<u32> children) {
        Ptr<TreeNode> previous{};
        for (const u32 child : children) {
            nodes[child].previous = previous;
            (previous ? previous->next : nodes[parent].child) = nodes + child;
            if (!previous) nodes[child].parent = nodes + parent;
            previous = nodes + child;
        }
    };
    for (u32 i = 0; i < 5; ++i) nodes[i].vtable = vtable;
    hang(0, {1, 2, 3});
    hang(2, {4});
    EXPECT_EQ(eng_tree_depth(root, 0), 2);
    EXPECT_EQ(eng_tree_parent(nodes + 3), root);

    destroyed.clear();
    eng_tree_clear(cpu, root);
    std::vector<u32> expected;
    for (const u32 node : {4, 3, 2, 1}) expected.push_back((nodes + node).address + 3);
    EXPECT_EQ(destroyed, expected);
    EXPECT_FALSE(root->child);
}

}  // namespace
