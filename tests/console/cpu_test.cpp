#include "console/cpu.h"

#include "console/interrupts.h"
#include "console/scheduler.h"
#include "loaded_image.h"
#include "graphics/gpu.h"
#include "mips.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr u32 kShared = 0x800C2BFC;  // an address that four images have code at
HostFunction called;
void in_menu(CpuState&) { called = in_menu; }
void in_battle(CpuState&) { called = in_battle; }
void in_engine(CpuState&) { called = in_engine; }
const TranslatedFunctions menu(kMnu, {{kShared, in_menu}});
const TranslatedFunctions battle(kGame, {{kShared, in_battle}});
const TranslatedFunctions engine(kEng, {{0x800C1D38, in_engine}});

struct Cpu : testing::Test {
    Cpu() {
        bus_init();
        cpu_build_registry();
        sched_reset();
    }
};

TEST_F(Cpu, ImagesTakeTurnsAtAnAddress) {
    load_image(kMnu);
    EXPECT_EQ(cpu_lookup(kShared), in_menu);
    EXPECT_EQ(cpu_loaded_image_names(), "MNU");
    load_image(kGame);
    bus_write32(0x800C3048, 0);  // a word of the menus, gone
    EXPECT_EQ(cpu_lookup(kShared), in_battle);
    EXPECT_EQ(cpu_lookup(kShared & 0x1FFFFFFF), in_battle);
    EXPECT_EQ(cpu_lookup(kShared | 0xA0000000), in_battle);
    EXPECT_EQ(cpu_loaded_image_names(), "GAME");
    EXPECT_EQ(images_label(kShared), "GAME");
    EXPECT_EQ(cpu_lookup(0x1F8C2BFC), nullptr);
}

TEST_F(Cpu, ChangedFunctionsAreInterpreted) {
    constexpr u32 kFunction = 0x800C1D38;
    EXPECT_EQ(cpu_lookup(kFunction), nullptr) << "the game is not in memory";
    load_image(kEng);
    mips::place(kFunction, {mips::jr(mips::ra), mips::addiu(mips::v0, 0, 1)});
    EXPECT_EQ(cpu_lookup(kFunction), in_engine);
    bus_write32(kFunction + 4, mips::addiu(mips::v0, 0, 2));
    cpu_state.ra() = 0xB0000000;
    cpu_call(cpu_state, kFunction);
    EXPECT_EQ(cpu_state.v0(), 2u);
    bus_write32(kFunction + 4, mips::addiu(mips::v0, 0, 1));
    EXPECT_EQ(cpu_lookup(kFunction), in_engine);
}

TEST_F(Cpu, TheKernelsTablesLeadToItsFunctions) {
    for (const auto& [address, number] : {std::pair{0x800010FCu, 0x3Fu}, {0x80001400u, 0u}, {0x80001828u, 0xAu}}) {
        cpu_call(cpu_state, address);
        EXPECT_EQ(cpu_state.r[9], number);
    }
    cpu_call(cpu_state, 0x00000200);  // nothing there
}

TEST_F(Cpu, InterruptsWaitForMaskAndStatus) {
    irq_raise(kTimerInterrupts);
    EXPECT_EQ(cpu_mfc0(cpu_state, 13), 0u);
    bus_write32(0x1F801074, 1 << kTimerInterrupts);
    EXPECT_EQ(cpu_mfc0(cpu_state, 13), 0x400u);
    EXPECT_FALSE(irq_pending(cpu_state));
    cpu_next_event = 1000;
    cpu_mtc0(cpu_state, 12, 0x401);
    EXPECT_TRUE(irq_pending(cpu_state));
    EXPECT_EQ(cpu_next_event, 0u) << "the next poll point takes it";
}

TEST_F(Cpu, SoftResetComesAtTheNextPollPoint) {
    cpu_request_soft_reset();
    EXPECT_THROW(cpu_enter(cpu_state), SoftReset);
    EXPECT_FALSE(cpu_soft_reset_requested());
    EXPECT_NO_THROW(cpu_enter(cpu_state));
}

TEST_F(Cpu, WaitingGoesToTheNextEventAndOneLineAtMost) {
    static u64 at;
    const u64 line = sched_instructions(gpu_cycles_per_line());
    sched_arm(6, line / 2, [](u32) { at = cpu_instructions; });
    sched_update_next();
    cpu_wait(cpu_state);
    EXPECT_EQ(at, std::max<u64>(1, line / 2));
    cpu_wait(cpu_state);
    EXPECT_EQ(cpu_instructions, at + line);
}

}  // namespace
