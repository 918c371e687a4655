#include "tests/recompiled/world_fixture.h"

#include "battle/teams/members.h"
#include "battle/units/unit.h"

#include <algorithm>
#include <array>

namespace {

constexpr u32 kCategories = 12;
std::array<Ptr<VirtualSlot>, kCategories> vtables;
Ptr<Unit> next_object;  // there is room for any class

u32 category(Ptr<WorldObject> object) {
    return u32(std::ranges::find(vtables, object->vtable.get()) - vtables.begin());
}
void forget(Ptr<RegisteredObject> object, Ptr<RegisteredObject> other) {
    WorldFixture::forgotten.emplace_back(object, other);
}
void touch(Ptr<WorldObject> object, Ptr<WorldObject> other) { WorldFixture::touched.emplace_back(object, other); }
u32 yes() { return 1; }
u32 no() { return 0; }

const TranslatedFunctions functions(kMain, {
    {0x80017900, translated<category>},
    {0x80017908, translated<forget>},
    {0x80017910, translated<touch>},
    {0x80017918, translated<yes>},
    {0x80017920, translated<no>},
});

}  // namespace

WorldFixture::WorldFixture() {
    forgotten.clear();
    touched.clear();
    next_object = make<Unit>(500);
    eng_registry_init();
    eng_sectors_clear();
    for (u32 team = 0; team < kMostTeams; ++team) eng_team_init(teams + team, team);
    for (Ptr<VirtualSlot>& vtable : vtables) {
        vtable = make<VirtualSlot>(16);
        const u32 none = address_of<no>(), destroy = world_object_vtable[1].method;
        disc_vtable(vtable, {0, destroy, address_of<forget>(), address_of<category>(), none, address_of<yes>(), none,
                             address_of<touch>(), none, none, none, none, none});
    }
}

Ptr<HoldingObject> WorldFixture::make_object(u32 category, s16 x, s16 y, s16 z) {
    const Ptr<HoldingObject> object = next_object;
    next_object = next_object + 1;
    eng_world_object_construct(object, true);
    object->vtable = vtables.at(category);
    object->position.set(x, y, z);
    return object;
}
