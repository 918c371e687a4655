// What a lesson lets the player do, and how its script goes on or ends.
#include "lessons/lesson.h"

#include "battle/blocks/blocks.h"
#include "battle/blocks/drops.h"
#include "battle/units/unit.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct LessonRules : BattleFixture {
    LessonRules() {
        disc_data_lay(kTuto);
        game_blocks_init();
    }
};

TEST_F(LessonRules, TakeButtonsAway) {
    const Ptr<Ram<u16>> buttons = make<Ram<u16>>();
    const auto left_of = [&](u16 held) {
        *buttons = held;
        const bool stands = tuto_pad_mask(buttons);
        return std::pair(buttons->get(), stands);
    };
    lesson->allowed_buttons = kButtonTurnView;
    lesson->moves_freely = 1;
    tuto_button_allow(32 + 1);
    EXPECT_EQ(left_of(0xFFFF), std::pair(u16(kButtonTurnView | kButtonFire), false));
    tuto_button_block(1);
    lesson->moves_freely = 0;
    EXPECT_EQ(left_of(0xFFFF), std::pair(u16(kButtonTurnView), true));
    tuto_button_allow(8);
    EXPECT_EQ(left_of(kButtonLook), std::pair(u16(kButtonLook), false));
    EXPECT_EQ(left_of(0), std::pair(u16(0), true));
}

TEST_F(LessonRules, LetBlocksFallWithinTheMap) {
    *drop_zone_count = 3;
    *drop_zones = make<DropZone>(3);
    (*drop_zones)[1].centre.set(s16(-kMapEdge), 0, 0);
    for (int i = 0; i < 3; ++i) game_block_alloc();
    tuto_drop_zones_set(10, 7);
    const auto budgets = [](u32 zone) {
        const DropZone& of = (*drop_zones)[zone];
        return std::pair(of.budget[0].get(), of.budget[1].get());
    };
    EXPECT_EQ(budgets(0), std::pair(s16(4), s16(7)));
    EXPECT_EQ(budgets(1), std::pair(s16(0), s16(0))) << "on the edge";
    EXPECT_EQ(budgets(2), std::pair(s16(0), s16(7)));
}

}  // namespace
