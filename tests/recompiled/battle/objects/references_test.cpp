#include "battle/objects/references.h"

#include "sdk/random.h"
#include "tests/recompiled/world_fixture.h"

#include <algorithm>
#include <map>

namespace {

constexpr Ptr<IndexPool> kLinks{0x800B57B0}, kLists{0x800B57C8};

struct References : WorldFixture {
    std::vector<Ptr<RegisteredObject>> referrers_of(Ptr<RegisteredObject> object) {
        forgotten.clear();
        eng_object_unregister(cpu, object);
        std::vector<Ptr<RegisteredObject>> found;
        for (const auto& [referrer, other] : forgotten) {
            EXPECT_EQ(other, object);
            found.push_back(referrer);
        }
        return found;
    }
};

TEST_F(References, AreForgottenWhenTheirObjectGoesAway) {
    constexpr u32 kObjects = 12;
    const Ptr<RegisteredObject> objects = make<RegisteredObject>(kObjects);
    const Ptr<VirtualSlot> vtable = make_object(0)->vtable;
    for (u32 i = 0; i < kObjects; ++i) {
        eng_object_ref_construct(objects + i);
        objects[i].vtable = vtable;
        EXPECT_TRUE(eng_object_register_once(objects + i));
    }
    std::map<u32, int> counts;                                // by holder and other
    std::map<u32, std::vector<Ptr<RegisteredObject>>> lists;  // of referrers, the newest first
    for (int step = 0; step < 20000; ++step) {
        const u32 a = sdk_rand() % kObjects, b = sdk_rand() % kObjects, action = sdk_rand() % 20;
        int& count = counts[a * kObjects + b];
        if (action < 10) {
            eng_object_refer_to(objects + a, objects + b);
            if (++count == 1) lists[b].insert(lists[b].begin(), objects + a);
        } else if (action < 19) {
            eng_object_refer_less(objects + a, objects + b);
            if (count && --count == 0) std::erase(lists[b], objects + a);
        } else {
            ASSERT_EQ(referrers_of(objects + b), lists[b]) << step;
            lists[b].clear();
            for (auto& [other, list] : lists) std::erase(list, objects + b);
            for (u32 i = 0; i < kObjects; ++i) counts[i * kObjects + b] = counts[b * kObjects + i] = 0;
            eng_object_register(objects + b);
            ASSERT_EQ(registered_objects[objects[b].id], objects + b);
        }
    }
    for (u32 i = 0; i < kObjects; ++i) eng_object_unregister(cpu, objects + i);
    EXPECT_EQ(kLinks->used, 0u);
    EXPECT_EQ(kLists->used, 0u);
}

TEST_F(References, NeedRegisteredObjectsAndRoom) {
    const Ptr<HoldingObject> a = make_object(0), b = make_object(0);
    const s32 id = b->id;
    eng_object_unregister(cpu, b);
    eng_object_refer_to(a, b);
    eng_object_refer_to(b, a);
    eng_object_refer_less(a, {});
    EXPECT_EQ(kLinks->used, 0u);
    const Ptr<HoldingObject> c = make_object(0);
    EXPECT_EQ(c->id, id) << "the id that came back last";

    std::vector<Ptr<HoldingObject>> others;
    for (int i = 0; i < 470; ++i) others.push_back(make_object(1));
    for (const auto& holder : {a, c, others[0]})
        for (const auto& other : others) eng_object_refer_to(holder, other);
    EXPECT_EQ(kLinks->used, 1920u);
    EXPECT_TRUE(std::ranges::all_of(others, [&](auto other) { return !referrers_of(other).empty(); }));
    EXPECT_EQ(kLinks->used, 0u);
}

}  // namespace
