// The game's own functions against the emulated console, without the game's disc: the initialised data that its libraries
// expect is laid into RAM, and the console runs as it would.
#pragma once
#include "console/bus.h"
#include "console/calls.h"
#include "console/controller_port.h"
#include "console/dma.h"
#include "console/interrupts.h"
#include "console/kernel.h"
#include "console/scheduler.h"
#include "console/sound.h"
#include "disc/drive.h"
#include "graphics/gpu.h"
#include "graphics/gte.h"
#include "graphics/mdec.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <string_view>

struct GameFixture : testing::Test {
    CpuState& cpu = cpu_state;

    GameFixture() {
        bus_init();
        cpu_build_registry();
        sched_reset();
        timer_reset();
        dma_reset();
        gte_reset();
        gpu_init();
        spu_reset();
        mdec_reset();
        cd_reset();
        kernel_reset();
        sio_reset();
        cpu.status() = 0x40000401;  // interrupts on
        cpu.sp() = 0x00EFFFF8;
        cpu.r[28] = 0x00038F28;
        lay_library_data();
        sched_start_vblank();
    }

    static void words(u32 address, std::initializer_list<u32> values) {
        for (u32 value : values) {
            *Ptr<Ram<u32>>{address} = value;
            address += 4;
        }
    }
    static void text(u32 address, std::string_view letters) {
        for (char letter : letters) *Ptr<Ram<u8>>{address++} = u8(letter);
        *Ptr<Ram<u8>>{address} = 0;
    }

    void run_frames(u64 frames) {
        for (const u64 end = vblank_count + frames; vblank_count < end;) cpu_wait(cpu);
    }

private:
    // What the executable's data section holds for its libraries.
    static void lay_library_data() {
        constexpr u32 kCallbackTable = 0x80033E8C;
        words(0x80014E94, {0x00F00000});  // the size of RAM, as the boot leaves it: the executable is there
        words(0x80033E78, {kCallbackTable, 0x1F801070, 0x1F801074, 0x1F8010F0, 0});
        words(kCallbackTable, {0, 0, 0x8002393C, 0x80023694, 0, 0});
        words(0x800323A0, {0x1F801814, 0x1F801110, 0, 0});  // vertical blank
        words(0x8003429C, {0x1F801114});
        words(0x80034538, {0x1F8010F4});  // DMA
        words(0x8003455C, {0x1F801080});
    }
};
