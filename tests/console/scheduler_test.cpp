/*
 * Checks event order, periodic events and the root counters against a clock that the tests move by
 * hand. No game code runs: pass() adds to cpu_instructions, and sched_run_due() then calls the
 * callbacks that have become due, which note their slot in ran. The counters are read through
 * their registers and follow the same clock. The fixture resets this shared state before each
 * test.
 */
#include "console/scheduler.h"

#include "console/cpu.h"
#include "console/interrupts.h"
#include "host/settings.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

std::vector<u32> ran;
void note(u32 slot) { ran.push_back(slot); }

struct Scheduler : testing::Test {
    Scheduler() {
        cpu_reset();
        sched_reset();
        sched_update_next();
        timer_reset();
        ran.clear();
    }
    // The settings outlive the test, so a changed clock would reach the next one.
    ~Scheduler() { settings.cpu_cycles_per_instruction = 1; }
    void pass(u64 instructions) { cpu_instructions += instructions; }
};

TEST_F(Scheduler, TheEarliestRunsFirstAndTheLowerSlotOnATie) {
    sched_arm(8, 10, note);
    // Slot 3 is armed before slot 2, so the tie at 20 is not decided by the order of arming.
    sched_arm(3, 20, note);
    sched_arm(2, 20, note);
    sched_arm(1, 30, note);
    EXPECT_EQ(cpu_next_event, 10u);
    pass(20);
    sched_run_due();
    EXPECT_EQ(ran, (std::vector<u32>{8, 2, 3}));
    EXPECT_EQ(cpu_next_event, 30u);
    sched_cancel(1);
    EXPECT_FALSE(sched_is_armed(1));
}

TEST_F(Scheduler, AnEventThatNeverEndsLetsTheGameGoOn) {
    // Being static lets the lambda name itself without a capture. Each call arms the next event
    // one cycle on and moves the clock there, so only the limit of 64 callbacks ends the run.
    static EventCallback again = [](u32 slot) {
        note(slot);
        sched_arm(slot, 1, again);
        cpu_instructions += 1;
    };
    sched_arm(6, 1, again);
    pass(1);
    sched_run_due();
    EXPECT_EQ(ran.size(), 64u);
}

TEST_F(Scheduler, PeriodsKeepTheirBeatUnlessTheyAreFarBehind) {
    sched_arm(6, 100, note);
    pass(130);
    sched_run_due();
    // Although it ran 30 late, the event still counts from 100 and comes at 200.
    sched_rearm_periodic(6, 100, note);
    EXPECT_EQ(cpu_next_event, 200u);
    pass(1000);
    sched_run_due();
    // At 1130 the next beat, 300, is long past, so the period starts again from now: 1130 + 100.
    sched_rearm_periodic(6, 100, note);
    EXPECT_EQ(cpu_next_event, 1230u);
}

TEST_F(Scheduler, ASenselessClockSettingMeansTwoCycles) {
    settings.cpu_cycles_per_instruction = 0.05;
    sched_arm(6, 100, note);
    // The next event is counted in instructions: 100 cycles at two each are 50.
    EXPECT_EQ(cpu_next_event, 50u);
    pass(10);
    EXPECT_EQ(sched_cpu_cycles(), 20u);
}

// --- Root counters -------------------------------------------------------------------------------

constexpr u32 kValue = 0, kMode = 4, kTarget = 8;
u32 counter(u32 n, u32 reg) { return n * 16 + reg; }

TEST_F(Scheduler, CountersCountByTheirClock) {
    timer_write_reg(counter(2, kMode), 1 << 9);  // every eighth cycle
    timer_write_reg(counter(2, kValue), 0xFFFF);
    pass(16);
    EXPECT_EQ(timer_read_reg(counter(2, kValue)), 1u);

    timer_write_reg(counter(0, kTarget), 9);
    // Writing the mode also sets the counter to 0, so the 16 cycles before do not count: 25 cycles
    // in rounds of ten leave 5.
    timer_write_reg(counter(0, kMode), 1 << 3);  // back to 0 after 9
    pass(25);
    EXPECT_EQ(timer_read_reg(counter(0, kValue)), 5u);

    timer_write_reg(counter(2, kMode), 1);  // stopped
    pass(100);
    EXPECT_EQ(timer_read_reg(counter(2, kValue)), 0u);
}

TEST_F(Scheduler, CountersInterruptOnceOrAgain) {
    const struct {
        u32 mode, interrupts, reached;
    } cases[] = {
        {1 << 4, 1, 1 << 11},                     // at the target
        {1 << 4 | 1 << 6, 3, 1 << 11},            // and every 65536 cycles
        {1 << 4 | 1 << 6 | 1 << 3, 20, 1 << 11},  // every 10001
        {1 << 5, 1, 1 << 12},                     // at the end
    };
    for (const auto& c : cases) {
        timer_write_reg(counter(0, kTarget), 10000);
        timer_write_reg(counter(0, kMode), c.mode);
        u32 interrupts = 0;
        // This makes 202000 cycles: the target is met at 10000, 75536 and 141072, or 20 times in
        // rounds of 10001.
        for (int i = 0; i < 2000; ++i) {
            pass(101);
            sched_run_due();
            if (irq_status & 1 << kTimerInterrupts) ++interrupts, irq_status = 0;
        }
        EXPECT_NEAR(interrupts, c.interrupts, c.interrupts / 10) << c.mode;
        const u32 mode = timer_read_reg(counter(0, kMode));
        EXPECT_EQ(mode & 0x1800, c.reached) << c.mode;
        EXPECT_EQ(timer_read_reg(counter(0, kMode)) & 0x1800, 0u) << "reading clears";
    }
}

TEST_F(Scheduler, TheVerticalBlankRestartsCounterOne) {
    timer_write_reg(counter(1, kMode), 1 | 1 << 1);
    pass(500);
    timer_vblank();
    pass(7);
    EXPECT_EQ(timer_read_reg(counter(1, kValue)), 7u);
}

}  // namespace
