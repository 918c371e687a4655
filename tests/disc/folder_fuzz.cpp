// A disc whose file system and data file are damaged anywhere. The input is the damage: a place (two bytes) and a
// value.
#include "disc/data_file.h"
#include "host/files.h"

#include <cstring>
#include <unistd.h>

namespace {

constexpr u32 kDescriptor = 16, kFolder = 17, kDataFile = 18, kSectors = 30;

std::vector<u8> sound_disc() {
    std::vector<u8> disc(kSectors * kSectorData);
    const auto word = [&](u32 sector, u32 at, u32 value) { std::memcpy(&disc[sector * kSectorData + at], &value, 4); };
    word(kDescriptor, 158, kFolder);
    word(kDescriptor, 166, kSectorData);
    const std::string name = "GOMMELS.DAT;1";
    u8* record = &disc[kFolder * kSectorData];
    record[0] = u8(33 + name.size());
    record[32] = u8(name.size());
    std::memcpy(record + 33, name.data(), name.size());
    word(kFolder, 2, kDataFile);
    word(kFolder, 10, (kSectors - kDataFile) * kSectorData);
    std::memcpy(&disc[kDataFile * kSectorData], "BD", 2);
    for (u32 i = 0; i < 260; ++i) {
        word(kDataFile, 4 + i * 8, 6 + i / 50);
        word(kDataFile, 8 + i * 8, 100);
    }
    return disc;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    static const std::string folder = [] {
        const std::string path =
            std::filesystem::temp_directory_path().string() + "/folder_fuzz_" + std::to_string(getpid()) + "/";
        files_create_directories(path);
        const std::string sheet = "FILE \"disc.iso\" BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n";
        files_write(path + "disc.cue", {reinterpret_cast<const u8*>(sheet.data()), sheet.size()});
        return path;
    }();
    std::vector<u8> disc = sound_disc();
    for (; size >= 3; data += 3, size -= 3)
        disc[(kDescriptor * kSectorData + data[0] + data[1] * 256) % disc.size()] = data[2];
    files_write(folder + "disc.iso", disc);
    disc_open_image(folder + "disc.cue");
    disc_read_file("GOMMELS.DAT");
    disc_read_file("SYSTEM.CNF");
    for (u32 i = 0; i < 300; i += 7) disc_read_dat_entry(i);
    disc_find_bind_entry("TOYS.BIN");
    return 0;
}
