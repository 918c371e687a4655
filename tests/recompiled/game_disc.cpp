#include "tests/recompiled/game_disc.h"

#include "main/loader.h"

#include <algorithm>
#include <cstring>

namespace {

using Bytes = DiscBuilder::Bytes;

constexpr u32 kEntry = 0x8001AB14, kIndexed = 767, kFirstIndexed = 64;

Bytes words_of(std::initializer_list<u32> words) {
    Bytes bytes(words.size() * 4);
    std::memcpy(bytes.data(), words.begin(), bytes.size());
    return bytes;
}

// An overlay is known by some words of its code.
Bytes cut_image(ImageId id) {
    const CodeImage& image = code_images[id];
    u8* start = memory.at(image.start);
    if (id >= kMplr && id <= kGame) {
        std::fill_n(start, image.end - image.start, 0);
        disc_data_lay(id);
    }
    return {start, start + (image.end - image.start)};
}

Bytes boot_file() {
    const CodeImage& image = code_images[kMain];
    constexpr u32 kRamSizeWord = 0x80014E94, kRamSize = 0x200000;  // that the game knows of
    Bytes file = words_of({0, 0, 0, 0, kEntry, 0, image.start, image.end - image.start});
    std::memcpy(file.data(), "PS-X EXE", 8);
    file.resize(2048);
    Bytes text = cut_image(kMain);
    std::memcpy(&text[kRamSizeWord - image.start], &kRamSize, 4);
    file.insert(file.end(), text.begin(), text.end());
    return file;
}

Bytes table_file(const u32 (&modules)[16]) {
    constexpr std::pair<GameFile, ImageId> kFiles[] = {{kSysFile, kSys}, {kEngFile, kEng}, {kMplrFile, kMplr},
                                                       {kMnuFile, kMnu}, {kRotFile, kRot}, {kGameFile, kGame},
                                                       {kTutoFile, kTuto}};
    Bytes table(512);
    for (const auto& [file, id] : kFiles) {
        const CodeImage& image = code_images[id];
        const std::string path = std::string("\\") + image.name + ";1";
        const u32 place[] = {image.start, image.end - image.start};
        std::ranges::copy(path, &table[file * sizeof(FileTableEntry)]);
        std::memcpy(&table[file * sizeof(FileTableEntry) + offsetof(FileTableEntry, start)], place, sizeof place);
    }
    std::memcpy(&table[kGameFiles * sizeof(FileTableEntry)], modules, sizeof modules);
    return table;
}

// Files below 64 are not in the index that the game reads: their places stand in SYS.BIN. They lie behind the others.
Bytes data_file(const std::map<u32, Bytes>& members) {
    std::map<unsigned, Bytes> by_index;
    for (const auto& [number, bytes] : members)
        by_index[number < kFirstIndexed ? kIndexed + number : number - kFirstIndexed] = bytes;
    Bytes file = disc_data_file(by_index);
    std::memcpy(&file[2], &kIndexed, 2);
    constexpr u32 kPlaces = 0x80043960;
    for (const auto& [number, bytes] : members)
        if (number < kFirstIndexed)
            std::memcpy(memory.at(kPlaces + 8 * number), &file[4 + 8 * (kIndexed + number)], 8);
    return file;
}

}  // namespace

void GameDisc::insert() {
    const std::string system = std::string("BOOT = cdrom:\\") + kBootFile + ";1\r\n";
    disc.add_file("SYSTEM.CNF", {system.begin(), system.end()});
    disc.add_file(kBootFile, boot_file());
    disc.add_file("FILES.TAB", table_file(modules));
    disc.add_file("GOMMELS.DAT", data_file(members));
    for (const ImageId id : {kSys, kEng, kMplr, kMnu, kRot, kGame, kTuto})
        disc.add_file(code_images[id].name, cut_image(id));
    ASSERT_TRUE(disc_open_image(disc.write(folder.path, "game")));
}

void GameDisc::boot(CpuState& cpu) const {
    std::fill_n(memory.ram + 0x10000, sizeof memory.ram - 0x10000, 0);
    kernel_boot(cpu, disc_read_file(kBootFile));
}
