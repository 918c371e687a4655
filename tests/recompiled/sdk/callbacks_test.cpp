#include "sdk/callbacks.h"

#include "sdk/random.h"
#include "sdk/vblank.h"
#include "tests/recompiled/game_fixture.h"

#include <vector>

namespace {

std::vector<u32> calls;  // what the callbacks below noted

void note_frame(CpuState&) { calls.push_back(*vertical_blanks); }
void note_slot_7(CpuState&) { calls.push_back(7); }
void raise_another(CpuState&) {
    calls.push_back(0);
    if (calls.size() == 1) irq_raise(kTimerInterrupts + 1);
}
void note_timer(CpuState&) { calls.push_back(sdk_in_interrupt() ? 5 : 99); }

const TranslatedFunctions functions(kMain, {
    {0x80015000, translated<note_frame>},
    {0x80015010, translated<note_slot_7>},
    {0x80015020, translated<raise_another>},
    {0x80015030, translated<note_timer>},
});

struct Callbacks : GameFixture {
    Callbacks() { calls.clear(); }
};

TEST_F(Callbacks, EveryFrameCallsBackOnce) {
    EXPECT_EQ(sdk_callbacks_start(cpu), 0x80032DF0u);
    EXPECT_EQ(sdk_callbacks_start(cpu), 0u);
    sdk_set_vsync_callback(cpu, address_of<note_frame>());
    run_frames(600);
    ASSERT_EQ(calls.size(), 600u);
    EXPECT_EQ(calls.back(), 600u);
    EXPECT_EQ(sdk_vsync(cpu, -1), 600u);

    sdk_vsync(cpu, 0);
    sdk_vsync(cpu, 3);
    EXPECT_EQ(*vertical_blanks, 604u);
}

TEST_F(Callbacks, SlotsRunInOrder) {
    sdk_callbacks_start(cpu);
    sdk_set_vsync_callback_at(cpu, 7, address_of<note_slot_7>());
    sdk_set_vsync_callback(cpu, address_of<note_frame>());
    run_frames(2);
    EXPECT_EQ(calls, (std::vector<u32>{1, 7, 2, 7}));
}

TEST_F(Callbacks, AnInterruptRaisedByAHandlerIsServedBeforeTheGameGoesOn) {
    sdk_callbacks_start(cpu);
    sdk_set_interrupt_callback(cpu, kTimerInterrupts, address_of<raise_another>());
    sdk_set_interrupt_callback(cpu, kTimerInterrupts + 1, address_of<note_timer>());
    irq_raise(kTimerInterrupts);
    cpu_spend(cpu, 1);
    EXPECT_EQ(calls, (std::vector<u32>{0, 5}));
    EXPECT_FALSE(sdk_in_interrupt());
}

TEST_F(Callbacks, StoppedHandlersComeBackWithTheRestart) {
    sdk_callbacks_start(cpu);
    sdk_set_vsync_callback(cpu, address_of<note_frame>());
    sdk_callbacks_stop(cpu);
    run_frames(3);
    EXPECT_TRUE(calls.empty());
    sdk_callbacks_restart(cpu);
    run_frames(2);
    EXPECT_GE(calls.size(), 2u);
}

// A blank that never comes ends the wait, and so does a field that never changes.
TEST_F(Callbacks, NoWaitHangs) {
    *vertical_blanks = 5;
    sdk_vsync(cpu, 0);
    EXPECT_EQ(*vertical_blanks, 5u);

    constexpr u32 kGpuStatus = 0x800323A0, kMemory = 0x80100000, kInterlaced = 1 << 22;
    words(kGpuStatus, {kMemory});
    words(kMemory, {kInterlaced});
    sdk_vsync(cpu, 0);
}

// A number from damaged memory leads nowhere.
TEST_F(Callbacks, ThereAreNoOtherSourcesAndChannels) {
    sdk_callbacks_start(cpu);
    for (const u32 number : {11u, 0x10000000u, 0xFFFFFFFFu}) {
        EXPECT_EQ(sdk_set_interrupt_callback(cpu, number, address_of<note_frame>()), 0u);
        EXPECT_EQ(sdk_set_dma_callback(cpu, number, address_of<note_frame>()), 0u);
    }
}

TEST_F(Callbacks, RandomNumbersAreTheGames) {
    sdk_srand(1);
    std::vector<u32> numbers;
    for (int i = 0; i < 3; ++i) numbers.push_back(sdk_rand());
    EXPECT_EQ(numbers, (std::vector<u32>{16838, 5758, 10113}));
}

}  // namespace
