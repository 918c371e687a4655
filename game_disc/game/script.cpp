// GAME.BIN: what triggers and the rules that end a battle read.
#include "battle/areas/triggers.h"
#include "game_disc/data.h"

namespace {

void lay_triggers() {
    constexpr u32 kDestroy = 0x800EB850, kForget = 0x800EC180;
    disc_vtable(trigger_vtable, {0, kDestroy, kForget});
}

void lay_outcomes() {
    constexpr u32 kCases = 0x800C40C4, kTimeIsUp = 0x800EE688, kBattleEnds = 0x800EE6A8, kIsFulfilled = 0x800EE6C0;
    constexpr u32 kNothing = 0x800EE6C8;
    disc_words(kCases, {kBattleEnds, kBattleEnds, kNothing, kNothing, kNothing, kNothing, kNothing, kNothing,
                        kIsFulfilled, kTimeIsUp, kNothing});
    disc_text({0x800C40F0}, "\\VORNGOMM.XA;1");  // music
}

const DiscData data(kGame, {lay_triggers, lay_outcomes});

}  // namespace
