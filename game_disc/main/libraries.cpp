// What the executable holds for its libraries.
#include "game_disc/data.h"
#include "sdk/drawing/geometry.h"
#include "tools/movies/mdec_encoder.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

// What the executable's data section holds for its libraries.

void lay_library_data() {
    constexpr u32 kCallbackTable = 0x80033E8C;
    disc_words(0x80014E94, {0x00F00000});  // the size of RAM, as the boot leaves it: the executable is there
    disc_words(0x80033E78, {kCallbackTable, 0x1F801070, 0x1F801074, 0x1F8010F0, 0});
    disc_words(kCallbackTable, {0, 0, 0x8002393C, 0x80023694, 0, 0});
    disc_words(0x800323A0, {0x1F801814, 0x1F801110, 0, 0});  // vertical blank
    disc_words(0x8003429C, {0x1F801114});
    disc_text({0x80019368}, "no blank comes\n");
    disc_words(0x80034538, {0x1F8010F4});  // DMA
    disc_words(0x8003455C, {0x1F801080});
}

// The main program's own, before its libraries.

void lay_start_data() {
    disc_text({0x80014DEC}, "\\FILES.TAB;1");
    disc_text({0x80014DFC}, "cd: error\n");
    disc_text({0x80014E0C}, "cd: mode refused\n");
    disc_text({0x80014E24}, "cd: read refused\n");
    disc_text({0x80014E3C}, "cd: re-read refused\n");
    disc_text({0x80014E54}, "cd: bad read\n");
    disc_text({0x80014E64}, "cd: pause refused\n");
    disc_text({0x80014E7C}, "cd: try again\n");
    disc_text({0x80014E8C}, "\\");
    disc_text({0x80014E90}, ";1");
    disc_words(0x80014E98, {0x8000});  // the stack's size
}

void lay_card_data() {
    disc_words(0x800342B8, {0xFFFFFFFF});  // no task
    disc_text({0x8001956C}, "bu00:");
}

// Characters, and the two formatters: which code served which letter.

void lay_text_data() {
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

    disc_text({0x80019578}, "0123456789ABCDEF");
    disc_text({0x8001958C}, "0123456789abcdef");
    disc_text({0x800199E8}, "0123456789abcdef");
    disc_text({0x80019A04}, "0123456789ABCDEF");
    disc_text({0x800199D8}, "<no text>");
    disc_text({0x800199FC}, "<none>");

    for (u32 c = 'L'; c <= 'x'; ++c) disc_words(kToMemory + 4 * (c - 'L'), {0x80022A1C});
    constexpr std::pair<char, u32> kConversions[] = {
        {'h', 0x80022554}, {'l', 0x80022560}, {'L', 0x8002256C}, {'d', 0x80022598}, {'i', 0x80022598},
        {'u', 0x800225F0}, {'o', 0x80022710}, {'p', 0x80022810}, {'X', 0x80022824}, {'x', 0x80022830},
        {'c', 0x8002293C}, {'s', 0x8002295C}, {'n', 0x800229E8}};
    for (const auto& [c, code] : kConversions) disc_words(kToMemory + 4 * u32(c - 'L'), {code});

    for (u32 c = 0; c <= 'x'; ++c) disc_words(kToConsole + 4 * c, {c >= '1' && c <= '9' ? 0x800289E0 : 0x80028EA4});
    for (const auto& [c, code] : std::initializer_list<std::pair<char, u32>>{
             {0, 0x80028E90},   {' ', 0x8002890C}, {'#', 0x8002891C}, {'*', 0x80028924}, {'-', 0x80028940},
             {'+', 0x80028948}, {'.', 0x80028950}, {'0', 0x800289D8}, {'L', 0x80028A3C}, {'h', 0x80028A44},
             {'l', 0x80028A4C}, {'c', 0x80028A54}, {'D', 0x80028A70}, {'d', 0x80028A74}, {'i', 0x80028A74},
             {'n', 0x80028AB8}, {'O', 0x80028AF4}, {'o', 0x80028AF8}, {'p', 0x80028B2C}, {'s', 0x80028B3C},
             {'U', 0x80028B9C}, {'u', 0x80028BA0}, {'X', 0x80028BD4}, {'x', 0x80028BE0}})
        disc_words(kToConsole + 4 * u32(c), {code});
}

void lay_gpu_data() {
    constexpr u32 kDriver = 0x80031F60, kPrintf = 0x80020944;
    disc_words(kDriver, {0, 0, 0x8001D92C, 0x8001D148, 0x8001D834, 0x8001D850, 0x8001D890, 0x8001D5B4, 0x8001D378, 0, 0,
                         0x8001D068, 0, 0x8001DE3C, 0x8001D050, 0x8001DF78});
    disc_words(0x80031FA0, {kDriver, kPrintf});
    disc_words(0x80032028, {1024, 1024, 1024, 512, 512, 512});  // VRAM by type
    disc_words(0x80032054, {0x00FFFFFF});                       // the end of every ordering table
    constexpr u32 kLine = 0x0C600260;                           // from clock 608 to 3168, at every resolution
    disc_words(0x8003207C, {kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, kLine, 0x0507080A, 4});
    disc_words(0x800320AC, {0x1F801810, 0x1F801814, 0x1F8010A0, 0x1F8010A4, 0x1F8010A8, 0x1F8010E0, 0x1F8010E4,
                            0x1F8010E8, 0x1F8010F0});
}

void lay_pad_data() {
    disc_words(0x80033EC8, {0x1F801070});
    disc_words(0x80034D08, {0x8002C988});
    disc_words(0x80034D40, {0, 0, 0x8002C920});  // the vertical blank's entry in the kernel's chain
    disc_words(0x80034D54, {0x1F801070, 0x1F801040});
    disc_words(0x80034D68, {0x8002DEAC, 0x8002DEF4, 0x8002DFCC, 0x8002E078, 0x8002E194});
    disc_words(0x80034DA0, {0x1F801040});
}

void lay_cd_data() {
    constexpr u32 kTwice = 0x80033FB4, kDropsData = 0x80034034, kStatus = 0x800340B4, kParameters = 0x80034134;
    constexpr u32 kPosition = 0x80032308;
    const auto mark = [](u32 table, std::initializer_list<u32> commands) {
        for (const u32 command : commands) disc_words(table + 4 * command, {1});
    };
    mark(kTwice, {7, 8, 9, 10, 18, 21, 22, 26, 30});
    mark(kDropsData, {3, 6, 27});
    for (u32 command = 0; command < 32; ++command) mark(kStatus, {command});
    for (const u32 command : {16, 17, 25}) disc_words(kStatus + 4 * command, {0});
    disc_words(kParameters + 4 * 2, {3});
    disc_words(kParameters + 4 * 13, {2, 1});
    mark(kPosition, {6, 21, 22, 27});

    disc_words(0x800341B4, {0x1F801800, 0x1F801803, 0x1F801020, 0x1F801801, 0x1F801802, 0x1F801C00, 2});
    disc_words(0x800341E8, {0x1F8010B8});
    for (const u32 ports : {0x80034DA8, 0x80038F08})
        disc_words(ports, {0x1F801800, 0x1F801803, 0x1F801020, 0x1F801018,  //
                           0x1F8010F0, 0x1F8010B8, 0x1F8010B0, 0x1F8010B4});
    disc_text({0x80018FA0}, "CD001");
    disc_text({0x80019090}, ".");
    disc_text({0x80019094}, "..");
}

void lay_movie_data() {
    disc_words(0x80032258, {0x1F801080, 0x1F801084, 0x1F801088, 0x1F801090, 0x1F801094, 0x1F801098});
    disc_words(0x80032288, {0x1F801820, 0x1F801824, 0x1F8010F0});
    disc_words(0x800320F8, {0x1F801800, 0x1F801801, 0x1F801802, 0x1F801803, 0x1F801018, 0x1F801020, 0x1F8010F0,
                            0x1F8010F4, 0x1F801098, 0, 0, 0, 0x1F8010B8});
    disc_words(0x80032298, {0x1F801800, 0, 0, 0x1F801803});
    for (auto [address, command] : {std::pair{0x80032148u, MdecEncoder::quantisation_command()},
                                    std::pair{0x800321CCu, MdecEncoder::scale_command()}})
        for (const u32 word : command) disc_words(address, {word}), address += 4;
    disc_text({0x800192F8}, "movie: a sector moves: %08x\n");
    disc_text({0x80019318}, "movie: no mode %d\n");
    disc_text({0x80019334}, "takes codes");
    disc_text({0x80019344}, "gives pixels");
    disc_text({0x80019354}, "movie: still %s\n");
}

void lay_sound_data() {
    disc_words(0x80034448, {0x1F801C00, 0x1F8010C0, 0x1F8010C4, 0x1F8010C8, 0x1F8010F0, 0x1F801014});
    disc_text({0x80019C38}, "sound: %s\n");
    disc_text({0x80019C48}, "no reset");
    disc_text({0x80019C58}, "no write");
    disc_text({0x80019C6C}, "no end");
    constexpr u32 kSilence = 0x80034488, kReverbStarts = 0x800345F8, kReverbPresets = 0x80034628;
    disc_words(kSilence, {0x0700});  // a block that repeats itself
    for (u32 mode = 0; mode < 10; ++mode) {
        disc_words(kReverbStarts + 4 * mode, {0xF600 + 0x10 * mode});
        for (u32 i = 0; i < 16; ++i)
            disc_words(kReverbPresets + 68 * mode + 4 + 4 * i, {mode * 0x01000100 + i * 0x20002});
    }
    const auto factor = [](double octaves) { return u16(std::lround(0x8000 * std::exp2(octaves))); };
    for (u32 i = 0; i < 12; ++i) *Ptr<Ram<u16>>{0x80038DD8 + 2 * i} = factor(i / 12.0);
    for (u32 i = 0; i < 128; ++i) *Ptr<Ram<u16>>{0x80038DF0 + 2 * i} = factor(i / 1536.0);
}

// Angles and roots. 4096 is 1.0, and a full turn.
void lay_maths_tables() {
    const auto lay = [](u32 address, u32 count, auto formula) {
        for (u32 i = 0; i < count; ++i) *Ptr<Ram<s16>>{address + 2 * i} = s16(std::lround(formula(i)));
    };
    constexpr double kAngle = std::numbers::pi / 2048;
    const auto sine_cosine = [](u32 i) { return 4096 * (i % 2 ? std::cos(i / 2 * kAngle) : std::sin(i / 2 * kAngle)); };
    lay(sine_table.address, 2 * 4096, sine_cosine);
    lay(0x80034DC8, 2 * 4096, sine_cosine);
    lay(0x80032588, 1025, [](u32 i) { return std::atan(i / 1024.0) / kAngle; });
    lay(0x800342C8, 192, [](u32 i) { return 4096 * std::sqrt((i + 64) / 64.0); });
    lay(0x800323FC, 192, [](u32 i) { return 4096 / std::sqrt((i + 64) / 64.0); });
}

const DiscData data(kMain, {lay_library_data, lay_start_data, lay_card_data, lay_text_data, lay_gpu_data, lay_pad_data,
                            lay_cd_data, lay_movie_data, lay_sound_data, lay_maths_tables});

}  // namespace
