#include "battle/units/frame.h"

#include "battle/areas/area.h"
#include "battle/match/match.h"
#include "battle/units/animation.h"
#include "battle/units/partners.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

void nothing() {}
u32 blows;
u16 strike() {
    ++blows;
    return 0;
}
const TranslatedFunctions functions(kMain, {{0x80015440, translated<nothing>}, {0x80015448, translated<strike>}});

struct UnitFrame : UnitFixture {
    const Ptr<Unit> unit = make_unit();

    UnitFrame() {
        for (const u32 slot : {unit_steer.slot, unit_sidestep.slot, unit_coast.slot, unit_aim.slot})
            unit_vtable[slot].method = address_of<nothing>();
        unit_vtable[unit_strike.slot].method = address_of<strike>();
        unit->state = kActorIsBusy;  // its mind leaves the buttons alone
        unit->object_flags = kObjectKeepsToGround;
    }
    void frames(u32 count) {
        while (count--) eng_unit_update(cpu, unit);
    }
};

TEST_F(UnitFrame, SpringsBack) {
    unit->lean_x = 100;
    unit->lean_z = 5;
    unit->squash = -100;
    frames(1);
    EXPECT_EQ(unit->lean_x, 88);
    EXPECT_EQ(unit->lean_x_speed, -12);
    EXPECT_EQ(unit->lean_z, 0);
    EXPECT_EQ(unit->squash, -88);
    frames(60);
    EXPECT_EQ(unit->lean_x, 0);
}

TEST_F(UnitFrame, LiesFlatForFiftyOneFrames) {
    unit->object_flags |= kObjectIsFlattened;
    unit->squash = -3840;
    frames(50);
    EXPECT_TRUE(unit->object_flags & kObjectIsFlattened);
    frames(1);
    EXPECT_FALSE(unit->object_flags & kObjectIsFlattened);
    EXPECT_EQ(unit->position.y, -256);
}

TEST_F(UnitFrame, StepsAroundItsTarget) {
    unit->state = 0;
    unit->button_flags = kActorAimsFreely;
    const auto shown = [&](s32 turn) {
        unit->input.buttons = kButtonAim;
        unit->input.stick_x = 100;
        unit->heading = 3000;
        unit->travel.heading = u16(3000 - turn) & 0xFFF;
        unit->next_action[kLowerBody] = 0;
        frames(1);
        return u32(unit->next_action[kLowerBody]);
    };
    for (const auto& [turn, action] :
         {std::pair(0, kActionWalks), std::pair(411, kActionWalksBack), std::pair(412, kActionStepsAside),
          std::pair(1636, kActionStepsAside), std::pair(1637, kActionWalksBack), std::pair(2459, kActionWalksBack),
          std::pair(2460, kActionStepsAsideOther), std::pair(3684, kActionStepsAsideOther),
          std::pair(3685, kActionWalks)})
        EXPECT_EQ(shown(turn), u32(action)) << turn;
}

// Its button stays pressed: its mind, which would let go, stands still too.
TEST_F(UnitFrame, DoesNotStrikeWhileItIsHeld) {
    unit->state = kActorShowsUpperBody;
    unit->input.buttons = kButtonFire;
    blows = 0;
    frames(1);
    EXPECT_EQ(blows, 1u);
    eng_unit_set_partner(cpu, make_unit(), unit);
    frames(10);
    EXPECT_EQ(blows, 1u);
}

}  // namespace
