// The game's own functions against the emulated console, without the game's disc: the initialised data that its
// libraries expect is laid into RAM, and the console runs as it would.
#pragma once
#include "console/bus.h"
#include "console/calls.h"
#include "console/interrupts.h"
#include "console/kernel/kernel.h"
#include "console/scheduler.h"
#include "disc/drive.h"
#include "game_disc/data.h"
#include "graphics/gpu.h"
#include "startup/startup.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

struct GameFixture : testing::Test {
    CpuState& cpu = cpu_state;

    GameFixture() {
        startup_create_console();
        cpu.status() = 0x40000401;  // interrupts on
        cpu.sp() = 0x00EFFFF8;
        cpu.r[28] = 0x00038F28;
        disc_data_lay(kMain);
        disc_data_lay(kSys);
        sched_start_vblank();
    }

    static void words(u32 address, std::initializer_list<u32> values) { disc_words(address, values); }
    static void text(u32 address, std::string_view letters) { disc_text({address}, letters); }
    // From now on a function of the test stands for the game's. Who calls that one directly does not notice.
    static void replace(u32 address, u32 function) {
        cpu_lookup(address);  // so that its C++ function knows this code from its own
        constexpr u32 kJump = 0x08000000;
        words(address, {kJump | (function & 0x0FFFFFFF) >> 2, 0});
    }

    static std::string letters(Text text) {
        std::string copy;
        for (; *text; text = text + 1) copy += char(*text);
        return copy;
    }

    // The save's name, and what follows from the state of the card.
    static void lay_save_data() {
        constexpr u32 kName = 0x8004F080, kFile = 0x8003AA5C, kNoCard = 0x8003AB18;
        text(kName, "BASLUS-09931GOMMELS");
        words(0x80042EBC, {kName});
        words(0x80038F5C, {kFile, kNoCard, kNoCard, kFile, 0x8003ABE0});
        words(0x80038F74, {0x8003AEDC, 0x8003AEC4, 0x8003AEC4, 0x8003AEDC, 0x8003AE0C});
        for (u32 i = 0; i < 32; ++i) words(0x80042EC4 + 4 * i, {i});  // its icon
    }

    // Of the resident layer: default buttons and names, the words that tell whose controller is missing.
    static void lay_player_data() {
        words(0x8003972C, {0x04030201, 0x08070605});
        constexpr u32 kNames = 0x8004F000, kTexts = 0x8004F100, kTextTable = 0x8004E000;
        for (u32 player = 0; player < 4; ++player) {
            words(0x80039764 + 4 * player, {kNames + 32 * player});
            text(kNames + 32 * player, player == 3 ? "A very long name" : "Player");
        }
        text(0x80039700, "_C%s.");
        text(0x80039708, " %s");
        text(0x8003970C, ",");
        text(0x80039710, " ");
        text(0x80039714, " %s");
        text(0x80039718, "!");
        text(0x8003971C, " %s");
        words(0x80046B14, {kTextTable});
        u32 number = 119;
        for (const char* words_of_it :
             {"Title", "Controllers", "in port ", "is missing.", "are missing.", "Go on?", "All are back"}) {
            words(kTextTable + 4 * number, {kTexts + 32 * (number - 119)});
            text(kTexts + 32 * (number++ - 119), words_of_it);
        }
    }

    void run_frames(u64 frames) {
        for (const u64 end = vblank_count + frames; vblank_count < end;) cpu_wait(cpu);
    }
};
