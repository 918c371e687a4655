/*
 * Makes the game's files as byte vectors and adds them to the disc. Programs are copied out of the
 * console's memory by cut_image, which first writes their constructor lists there, so building a
 * disc changes memory. The table of files repeats the same bounds and constructor lists for the
 * loader, and both take them from constructors_of, so that they agree.
 */
#include "game_disc/disc.h"

#include "game_disc/data.h"
#include "main/loader.h"

#include <algorithm>
#include <cstring>

namespace {

using Bytes = DiscBuilder::Bytes;

// Keeps the host's byte order, which must be little-endian like the console's.
Bytes words_of(std::initializer_list<u32> words) {
    Bytes bytes(words.size() * 4);
    std::memcpy(bytes.data(), words.begin(), bytes.size());
    return bytes;
}

// What makes the static objects of an image when it is loaded. The list lies where the game has code.
struct Constructors {
    u32 place;
    std::vector<u32> functions;
};
// A place of 0 means that the image has no list.
Constructors constructors_of(ImageId id) {
    if (id == kEng)
        return {0x800A2000,
                {0x8006C3D0, 0x80070F6C, 0x800731B4, 0x8007FBEC, 0x800838C0, 0x800941B8, 0x80094764, 0x8009E684,
                 0x800A4E18, 0x800AB700, 0x800ABBD0}};
    if (id == kGame)
        return {0x800E2C00,
                {0x800CC8E8, 0x800E1F90, 0x800E2EDC, 0x800E41AC, 0x800E93AC, 0x800E96AC, 0x800E9CB0, 0x800F0610,
                 0x801018B8, 0x80104D38}};
    if (id == kRot) return {0x800C2A00, {0x800C6BF0, 0x800C7790, 0x800C8C60}};
    return {};
}

// An overlay is known by some words of its code.
Bytes cut_image(ImageId id) {
    const CodeImage& image = code_images[id];
    u8* start = memory.at(image.start);
    // Zeroed first, so that nothing of an image that lay at these addresses before gets into the
    // file.
    if (id >= kMplr) {
        std::fill_n(start, image.end - image.start, 0);
        disc_data_lay(id);
    }
    // Must follow the laying, since the zeros above would wipe the list out.
    if (const auto [place, functions] = constructors_of(id); place)
        std::memcpy(memory.at(place), functions.data(), 4 * functions.size());
    // A copy, so the next image may overwrite this memory.
    return {start, start + (image.end - image.start)};
}

Bytes boot_file(const GameProgram& program) {
    const CodeImage& image = code_images[kMain];
    constexpr u32 kHeapEndWord = 0x80014E94;
    // The first four words leave room for the mark. Then come the entry, a global pointer of 0,
    // the load address and the size, which must equal the length of the text below.
    Bytes file = words_of({0, 0, 0, 0, program.entry, 0, image.start, program.end - image.start});
    std::memcpy(file.data(), "PS-X EXE", 8);
    // The console expects the program behind a head of one sector.
    file.resize(2048);
    Bytes text = cut_image(kMain);
    // Changes only the copy; memory keeps its own value.
    std::memcpy(&text[kHeapEndWord - image.start], &program.heap_end, 4);
    // Adds nothing while program.end is the image's end, as it is by default. It must not be
    // lower.
    text.insert(text.end(), memory.at(image.end), memory.at(program.end));
    file.insert(file.end(), text.begin(), text.end());
    return file;
}

Bytes table_file(const GameModules& modules) {
    constexpr std::pair<GameFile, ImageId> kFiles[] = {{kSysFile, kSys},  {kEngFile, kEng}, {kMplrFile, kMplr},
                                                       {kMnuFile, kMnu},  {kRotFile, kRot}, {kGameFile, kGame},
                                                       {kTutoFile, kTuto}};
    // The zeros also end each path, which is copied without a terminator.
    Bytes table(512);
    for (const auto& [file, id] : kFiles) {
        const CodeImage& image = code_images[id];
        const std::string path = std::string("\\") + image.name + ";1";
        const auto [constructors, functions] = constructors_of(id);
        // In the order of the entry's fields from start on. The last two bound the constructor
        // list: 0x800C2A00 and 0x800C2A0C for the three of kRot, and 0 twice where there are none.
        const u32 place[] = {image.start, image.end - image.start, constructors,
                             constructors + u32(4 * functions.size())};
        std::ranges::copy(path, &table[file * sizeof(FileTableEntry)]);
        std::memcpy(&table[file * sizeof(FileTableEntry) + offsetof(FileTableEntry, start)], place, sizeof place);
    }
    std::memcpy(&table[kGameFiles * sizeof(FileTableEntry)], modules.data(), sizeof modules);
    return table;
}

Bytes data_file(const GameFiles& members) {
    constexpr u16 kEntries = 767;  // the game wants to see exactly this
    Bytes file = disc_data_file(members);
    // Overwrites the count in the file's head, however many members there are.
    std::memcpy(&file[2], &kEntries, sizeof kEntries);
    return file;
}

}  // namespace

// The executable, kSys and kEng are cut before any overlay is laid, because they are taken from
// memory as it is.
void disc_add_game(DiscBuilder& disc, const GameFiles& files, const GameModules& modules, const GameProgram& program) {
    const std::string system = "BOOT = cdrom:\\" + program.name + ";1\r\n";
    disc.add_file("SYSTEM.CNF", {system.begin(), system.end()});
    disc.add_file(program.name, boot_file(program));
    disc.add_file("FILES.TAB", table_file(modules));
    disc.add_file("GOMMELS.DAT", data_file(files));
    for (const ImageId id : {kSys, kEng, kMplr, kMnu, kRot, kGame, kTuto})
        disc.add_file(code_images[id].name, cut_image(id));
}
