// Which edition of the game this program plays: the name of its file says so. VornGommelsEU.exe and VornGommelsEU2.exe
// are VornGommels.exe under another name.
#include "console/images.h"
#include "host/platform.h"
#include "host/text.h"

#include <algorithm>
#include <cstring>
#include <string_view>

static constexpr char kTranslated[] = "SLUS_099.31";  // C++ exists for this edition only; others run on the interpreter

static const char* find_boot_file() {
    const std::string program = lower_case(platform_program_path());
    const std::string_view name = std::string_view(program).substr(program.find_last_of("/\\") + 1);
    if (name.starts_with("vorngommelseu2")) return "SCES_055.17";
    if (name.starts_with("vorngommelseu")) return "SCES_055.28";
    return kTranslated;
}
const char* const kBootFile = find_boot_file();
const bool kEditionHasFunctions = kBootFile == kTranslated;

// The files that have a load address of their own, SYS, ENG and TUTO, are there when the main executable is: it is
// known by its RAM-size word, as the boot has raised it.
static constexpr CodeImage::Signature kGameIsBooted = {0x80014E94, 0x00F00000};

// clang-format off
const CodeImage code_images[kImageCount] = {
    {kBootFile, 0x80014DEC, 0x80038F28, {kGameIsBooted}},
    {"SYS.BIN", 0x80038F28, 0x8004F420, {kGameIsBooted}},
    {"ENG.BIN", 0x8004F420, 0x800C1D4C, {kGameIsBooted}},
    {"MPLR.BIN", 0x800C1D4C, 0x800C2C00,
     {{0x800C1D5C, 0x3B525453}, {0x800C1E80, 0x27BDFFB0}, {0x800C21DC, 0x27BDFFB8}, {0x800C2638, 0x27BDFFE0},
      {0x800C26A4, 0x27BDFFD0}, {0x800C283C, 0x27BDFFE8}, {0x800C2910, 0x27BDFFE8}, {0x800C29D0, 0x3C02800C}}},
    {"MNU.BIN", 0x800C1D4C, 0x800CF3C4,
     {{0x800C1E80, 0x00000000}, {0x800C3048, 0x27BDFFC8}, {0x800C4EAC, 0x27BDFFE0}, {0x800C758C, 0x08031D66},
      {0x800CA5A0, 0x080329D5}, {0x800CAB78, 0x30C6FFFF}, {0x800CB344, 0x27BDFFE8}, {0x800CC0C0, 0x27BDFFE8}}},
    {"ROT.BIN", 0x800C1D4C, 0x800CDA8C,
     {{0x800C1D5C, 0x800C25E4}, {0x800C3820, 0x3C02800D}, {0x800C5C8C, 0x27BDFFE8}, {0x800C6BF0, 0x27BDFFE8},
      {0x800C77D8, 0x00801021}, {0x800C8C60, 0x27BDFFE8}, {0x800CA574, 0x99230000}, {0x800CB014, 0x86020000}}},
    {"GAME.BIN", 0x800C1D4C, 0x80118350,
     {{0x800C1D5C, 0x00000047}, {0x800CA1D4, 0x27BDFFE0}, {0x800D114C, 0x27BDFFE8}, {0x800DB5F0, 0x03E00008},
      {0x800E1FD8, 0x27BDFFE8}, {0x800EA760, 0x00003021}, {0x800F36B8, 0x03E00008}, {0x80100BEC, 0x27BDFFE8}}},
    {"TUTO.BIN", 0x80118350, 0x8011BFD4, {kGameIsBooted}},
};
// clang-format on

const char* disc_serial() {
    static const std::string serial = [] {
        std::string text = kBootFile;
        std::ranges::replace(text, '_', '-');
        std::erase(text, '.');
        return text;
    }();
    return serial.c_str();
}

const char* disc_region() {
    const std::string_view name = kBootFile;
    const auto begins = [&](auto... prefixes) { return (name.starts_with(prefixes) || ...); };
    if (begins("SLUS", "SCUS")) return "USA";
    if (begins("SLES", "SCES")) return "Europe";
    if (begins("SLPS", "SCPS")) return "Japan";
    return "";
}
