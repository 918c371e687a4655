// Makes the sample disc: make_disc GAME.bin FOLDER
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <exception>
#include <fstream>
#include <iterator>
#include <memory>
#include <numeric>

#include "sample/disc/orchestra.h"
#include "sample/disc/painter.h"
#include "tools/disc/disc_builder.h"

namespace {

using Bytes = DiscBuilder::Bytes;

Bytes text(const std::string& words) { return {words.begin(), words.end()}; }

Bytes read_file(const char* path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// A PS-X EXE: a header of one sector, then the program as it lies in memory.
Bytes executable(Bytes program) {
    // The program is loaded at kStatusAddress and entered 0x100 bytes further on. The stack
    // address is the one that SYSTEM.CNF names too.
    constexpr std::uint32_t kAddress = kStatusAddress, kEntry = kAddress + 0x100, kStack = 0x801FFFF0;
    // Rounded up to whole sectors: 5000 bytes become 6144. Taken before the header goes in,
    // because the size field counts the program alone.
    const std::size_t size = (program.size() + 2047) / 2048 * 2048;
    program.resize(size);
    program.insert(program.begin(), 2048, 0);
    std::memcpy(program.data(), "PS-X EXE", 8);
    const auto put = [&](std::size_t at, std::uint32_t value) {
        // Lowest byte first, whatever machine this tool runs on.
        for (int i = 0; i < 4; i++) program[at + i] = std::uint8_t(value >> 8 * i);
    };
    put(0x10, kEntry);
    put(0x18, kAddress);
    put(0x1C, std::uint32_t(size));
    put(0x30, kStack);
    return program;
}

Bytes garden_pack() {
    const auto pack = std::make_unique<Pack>();
    paint_garden(*pack);
    paint_sheet(*pack);
    make_instruments(*pack);
    // memcpy takes the whole Pack, so its size must be a multiple of four.
    std::vector<std::uint32_t> words(sizeof *pack / 4);
    std::memcpy(words.data(), pack.get(), sizeof *pack);
    // Makes the sum of the pack's 32-bit words kPackSum, modulo 2 to the 32nd. This holds as long
    // as balance is still zero while the words are added up.
    pack->balance = kPackSum - std::accumulate(words.begin(), words.end(), 0u);
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(pack.get());
    return {bytes, bytes + sizeof *pack};
}

// The data file of the big game, with a few words in each place where that one keeps a level.
Bytes data_file() {
    std::map<unsigned, Bytes> members;
    for (unsigned i = 213; i <= 260; i++) members[i] = text("sample level " + std::to_string(i) + "\n");
    return disc_data_file(members);
}

DiscBuilder::Samples twice(DiscBuilder::Samples samples) {
    const std::size_t size = samples.size();
    // Grown first, because resizing may move the samples and would leave earlier iterators
    // dangling.
    samples.resize(size * 2);
    std::copy_n(samples.begin(), size, samples.begin() + std::ptrdiff_t(size));
    return samples;
}

}  // namespace

// The usage message returns 2; an exception from reading, drawing or writing ends in the handler
// below and returns 1.
int main(int count, char** words) try {
    if (count != 3) return std::fputs("make_disc GAME.bin FOLDER\n", stderr), 2;
    DiscBuilder disc;
    // BOOT has to name the executable as it is added on the next line.
    disc.add_file("SYSTEM.CNF", text("BOOT = cdrom:\\SLUS_099.31;1\r\nTCB = 4\r\nEVENT = 16\r\nSTACK = 801FFFF0\r\n"));
    disc.add_file("SLUS_099.31", executable(read_file(words[1])));
    disc.add_file("MOTHLAMP/GARDEN.PAK", garden_pack());
    disc.add_file("GOMMELS.DAT", data_file());
    // 37800 is the sample rate of XA sound, 44100 that of a CD's audio tracks. The night tune is
    // on the disc in both forms, slower on the audio track.
    disc.add_xa_file("VORNGOMM.XA", {twice(play_tune(kDawnTune, 37800, 0.14)), play_tune(kNightTune, 37800, 0.14)});
    disc.add_audio_track(play_tune(kNightTune, 44100, 0.19));
    disc.write(words[2], "sample");
} catch (const std::exception& error) {
    std::fprintf(stderr, "make_disc: %s\n", error.what());
    return 1;
}
