// The game's own functions against the emulated console, without the game's disc: the initialised data that its
// libraries expect is laid into RAM, and the console runs as it would.
#pragma once
#include "console/bus.h"
#include "console/calls.h"
#include "console/interrupts.h"
#include "console/kernel.h"
#include "console/scheduler.h"
#include "disc/drive.h"
#include "graphics/gpu.h"
#include "startup.h"

#include <gtest/gtest.h>
#include <cmath>
#include <initializer_list>
#include <numbers>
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
        lay_library_data();
        lay_text_data();
        lay_card_data();
        lay_gpu_data();
        lay_pad_data();
        lay_cd_data();
        lay_sound_data();
        lay_game_sound_data();
        lay_start_data();
        lay_file_data();
        lay_screen_data();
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

    // The main program's own, before its libraries.
    static void lay_start_data() {
        text(0x80014DEC, "\\FILES.TAB;1");
        text(0x80014DFC, "cd: error\n");
        text(0x80014E0C, "cd: mode refused\n");
        text(0x80014E24, "cd: read refused\n");
        text(0x80014E3C, "cd: re-read refused\n");
        text(0x80014E54, "cd: bad read\n");
        text(0x80014E64, "cd: pause refused\n");
        text(0x80014E7C, "cd: try again\n");
        text(0x80014E8C, "\\");
        text(0x80014E90, ";1");
        words(0x80014E98, {0x8000});  // the stack's size
    }

    static void lay_file_data() {
        text(0x80038F90, "gommels.dat");
        text(0x80039680, "files: %s\n");
        text(0x80039690, "no data file");
        text(0x800396B0, "another index");
    }

    // SYS.BIN: names, and routines that have no C++ yet.
    static void lay_screen_data() {
        text(0x80039724, "FONT%d");
        text(0x80038F50, "%s:");  // a heading
        for (const u32 routine : {0x8003A8E0, 0x800AAE40}) words(routine, {0x03E00008, 0x00001021});
    }

    static void lay_card_data() {
        words(0x800342B8, {0xFFFFFFFF});  // no task
        text(0x8001956C, "bu00:");
    }

    // Characters, and the two formatters: which code served which letter.
    static void lay_text_data() {
        constexpr u32 kClasses = 0x800344A9, kToMemory = 0x800195A0, kToConsole = 0x80019A18;
        const auto classify = [](char from, char to, u8 character_class) {
            for (char c = from; c <= to; ++c) *Ptr<Ram<u8>>{kClasses + u32(c)} = character_class;
        };
        classify(0, 31, 0x20);
        classify('\t', '\r', 0x28);
        classify(' ', ' ', 0x88);
        classify('!', '~', 0x10);
        classify('0', '9', 0x04);
        classify('A', 'Z', 0x01);
        classify('a', 'z', 0x02);

        text(0x80019578, "0123456789ABCDEF");
        text(0x8001958C, "0123456789abcdef");
        text(0x800199E8, "0123456789abcdef");
        text(0x80019A04, "0123456789ABCDEF");
        text(0x800199D8, "<no text>");
        text(0x800199FC, "<none>");

        for (u32 c = 'L'; c <= 'x'; ++c) words(kToMemory + 4 * (c - 'L'), {0x80022A1C});
        for (const auto& [c, code] : std::initializer_list<std::pair<char, u32>>{
                 {'h', 0x80022554}, {'l', 0x80022560}, {'L', 0x8002256C}, {'d', 0x80022598}, {'i', 0x80022598},
                 {'u', 0x800225F0}, {'o', 0x80022710}, {'p', 0x80022810}, {'X', 0x80022824}, {'x', 0x80022830},
                 {'c', 0x8002293C}, {'s', 0x8002295C}, {'n', 0x800229E8}})
            words(kToMemory + 4 * u32(c - 'L'), {code});

        for (u32 c = 0; c <= 'x'; ++c) words(kToConsole + 4 * c, {c >= '1' && c <= '9' ? 0x800289E0 : 0x80028EA4});
        for (const auto& [c, code] : std::initializer_list<std::pair<char, u32>>{
                 {0, 0x80028E90},   {' ', 0x8002890C}, {'#', 0x8002891C}, {'*', 0x80028924}, {'-', 0x80028940},
                 {'+', 0x80028948}, {'.', 0x80028950}, {'0', 0x800289D8}, {'L', 0x80028A3C}, {'h', 0x80028A44},
                 {'l', 0x80028A4C}, {'c', 0x80028A54}, {'D', 0x80028A70}, {'d', 0x80028A74}, {'i', 0x80028A74},
                 {'n', 0x80028AB8}, {'O', 0x80028AF4}, {'o', 0x80028AF8}, {'p', 0x80028B2C}, {'s', 0x80028B3C},
                 {'U', 0x80028B9C}, {'u', 0x80028BA0}, {'X', 0x80028BD4}, {'x', 0x80028BE0}})
            words(kToConsole + 4 * u32(c), {code});
    }

    static void lay_gpu_data() {
        constexpr u32 kDriver = 0x80031F60, kPrintf = 0x80020944;
        words(kDriver, {0, 0, 0x8001D92C, 0x8001D148, 0x8001D834, 0x8001D850, 0x8001D890, 0x8001D5B4, 0x8001D378, 0, 0,
                        0x8001D068, 0, 0x8001DE3C, 0x8001D050, 0x8001DF78});
        words(0x80031FA0, {kDriver, kPrintf});
        words(0x80032028, {1024, 1024, 1024, 512, 512, 512});  // VRAM by type
        words(0x80032054, {0x00FFFFFF});                       // the end of every ordering table
        constexpr u32 kLine = 0x0C600260;                      // from clock 608 to 3168, at every resolution
        words(0x8003207C, {kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, 0x0507080A, 4});
        words(0x800320AC, {0x1F801810, 0x1F801814, 0x1F8010A0, 0x1F8010A4, 0x1F8010A8, 0x1F8010E0, 0x1F8010E4,
                           0x1F8010E8, 0x1F8010F0});
    }

    static void lay_pad_data() {
        words(0x80033EC8, {0x1F801070});
        words(0x80034D08, {0x8002C988});
        words(0x80034D40, {0, 0, 0x8002C920});  // the vertical blank's entry in the kernel's chain
        words(0x80034D54, {0x1F801070, 0x1F801040});
        words(0x80034D68, {0x8002DEAC, 0x8002DEF4, 0x8002DFCC, 0x8002E078, 0x8002E194});
        words(0x80034DA0, {0x1F801040});
    }

    static void lay_cd_data() {
        constexpr u32 kTwice = 0x80033FB4, kDropsData = 0x80034034, kStatus = 0x800340B4, kParameters = 0x80034134;
        constexpr u32 kPosition = 0x80032308;
        const auto mark = [](u32 table, std::initializer_list<u32> commands) {
            for (const u32 command : commands) words(table + 4 * command, {1});
        };
        mark(kTwice, {7, 8, 9, 10, 18, 21, 22, 26, 30});
        mark(kDropsData, {3, 6, 27});
        for (u32 command = 0; command < 32; ++command) mark(kStatus, {command});
        for (const u32 command : {16, 17, 25}) words(kStatus + 4 * command, {0});
        words(kParameters + 4 * 2, {3});
        words(kParameters + 4 * 13, {2, 1});
        mark(kPosition, {6, 21, 22, 27});

        words(0x800341B4, {0x1F801800, 0x1F801803, 0x1F801020, 0x1F801801, 0x1F801802, 0x1F801C00, 2});
        words(0x800341E8, {0x1F8010B8});
        for (const u32 ports : {0x80034DA8, 0x80038F08})
            words(ports, {0x1F801800, 0x1F801803, 0x1F801020, 0x1F801018,  //
                          0x1F8010F0, 0x1F8010B8, 0x1F8010B0, 0x1F8010B4});
        text(0x80018FA0, "CD001");
        text(0x80019090, ".");
        text(0x80019094, "..");

        words(0x80032258, {0x1F801080, 0x1F801084, 0x1F801088, 0x1F801090, 0x1F801094, 0x1F801098});  // movies
        words(0x80032288, {0x1F801820, 0x1F801824, 0x1F8010F0});
        words(0x800320F8, {0x1F801800, 0x1F801801, 0x1F801802, 0x1F801803, 0x1F801018, 0x1F801020, 0x1F8010F0,
                           0x1F8010F4, 0x1F801098, 0, 0, 0, 0x1F8010B8});
        words(0x80032298, {0x1F801800, 0, 0, 0x1F801803});
    }

    static void lay_sound_data() {
        words(0x80034448, {0x1F801C00, 0x1F8010C0, 0x1F8010C4, 0x1F8010C8, 0x1F8010F0, 0x1F801014});
        text(0x80019C38, "sound: %s\n");
        text(0x80019C48, "no reset");
        text(0x80019C58, "no write");
        text(0x80019C6C, "no end");
        constexpr u32 kSilence = 0x80034488, kReverbStarts = 0x800345F8, kReverbPresets = 0x80034628;
        words(kSilence, {0x0700});  // a block that repeats itself
        for (u32 mode = 0; mode < 10; ++mode) {
            words(kReverbStarts + 4 * mode, {0xF600 + 0x10 * mode});
            for (u32 i = 0; i < 16; ++i)
                words(kReverbPresets + 68 * mode + 4 + 4 * i, {mode * 0x01000100 + i * 0x20002});
        }
        const auto factor = [](double octaves) { return u16(std::lround(0x8000 * std::exp2(octaves))); };
        for (u32 i = 0; i < 12; ++i) *Ptr<Ram<u16>>{0x80038DD8 + 2 * i} = factor(i / 12.0);
        for (u32 i = 0; i < 128; ++i) *Ptr<Ram<u16>>{0x80038DF0 + 2 * i} = factor(i / 1536.0);
    }

    // SYS.BIN: which sounds belong to what.
    static void lay_game_sound_data() {
        constexpr u32 kArctangents = 0x80032588, kSines = 0x80014E9C;
        constexpr u32 kMusicLengths = 0x800453CC, kSpeechSets = 0x80045444, kGroups = 0x8004535C;
        const auto sine = [](u32 angle) { return u16(std::lround(4096 * std::sin(angle * std::numbers::pi / 2048))); };
        for (u32 i = 0; i < 4096; ++i) words(kSines + 4 * i, {u32(sine(i) | sine(i + 1024) << 16)});
        for (u32 i = 0; i <= 1024; ++i)
            *Ptr<Ram<s16>>{kArctangents + 2 * i} = s16(std::lround(std::atan(i / 1024.0) * 2048 / std::numbers::pi));
        text(0x800396C8, "\\VORNGOMM.XA;1");
        // By class of shot
        words(0x800396D8, {0x8003E21C, 0x8003E26C, 0x8003E22C, 0x8003E23C, 0x8003E24C, 0x8003E25C});
        words(0x800396F0, {0x00010000, 0x00030002, 0x00050004, 0x00070006});  // kinds 36 to 43 sound like 0 to 7
        words(0x80045358, {3});                                               // seconds of silence before chatter
        words(0x800453B8, {0x00010000, 0x00030002, 0x00050004, 6});
        *Ptr<Ram<u16>>{0x8004543E} = 0x3FFF;  // main volume
        for (u32 i = 0; i < 24; ++i) words(kMusicLengths + 4 * i, {300});
        for (u32 i = 0; i < 12; ++i) *Ptr<Ram<u8>>{kSpeechSets + i} = u8(i % 8);
        for (u32 i = 0; i < 89; ++i) *Ptr<Ram<u8>>{kGroups + i} = u8(i);
    }
};
