// Reading a whole disc through the drive, as the game does, beside reading its file from the host's disk.
#include "console/bus.h"
#include "console/dma.h"
#include "console/scheduler.h"
#include "disc/drive.h"
#include "disc/image.h"
#include "host/files.h"

#include <benchmark/benchmark.h>
#include <algorithm>
#include <unistd.h>

namespace {

constexpr u32 kSectors = 60'000;  // 140 MB

struct Disc {
    const std::string folder =
        std::filesystem::temp_directory_path().string() + "/disc_benchmark_" + std::to_string(getpid()) + "/";
    Disc() {
        files_create_directories(folder);
        std::vector<u8> image(std::size_t(kSectors) * kRawSector);
        for (std::size_t i = 0; i < image.size(); i += 7) image[i] = u8(i / 7);
        for (std::size_t i = 0; i < image.size(); i += kRawSector) image[i + kSubheaderAt + 2] = 8;  // data
        files_write(folder + "disc.bin", image);
        const std::string sheet = "FILE \"disc.bin\" BINARY\nTRACK 01 MODE2/2352\nINDEX 01 00:00:00\n";
        files_write(folder + "disc.cue", {reinterpret_cast<const u8*>(sheet.data()), sheet.size()});
        disc_open_image(folder + "disc.cue");
    }
    ~Disc() { std::filesystem::remove_all(folder); }
};
Disc& disc() {
    static Disc disc;
    return disc;
}

void report(benchmark::State& state) { state.SetBytesProcessed(state.iterations() * s64(kSectors) * kRawSector); }

void host_file(benchmark::State& state) {
    std::vector<u8> block(64 << 10);
    for (auto _ : state) {
        std::FILE* file = files_open(disc().folder + "disc.bin", "rb");
        while (std::fread(block.data(), 1, block.size(), file) > 0) benchmark::DoNotOptimize(block.data());
        std::fclose(file);
    }
    report(state);
}
BENCHMARK(host_file)->Unit(benchmark::kMillisecond);

void write_register(u8 index, u32 port, u8 value) {
    bus_write8(0x1F801800, index);
    bus_write8(0x1F801800 + port, value);
}
void send(u8 command, std::initializer_list<u8> parameters = {}) {
    for (const u8 parameter : parameters) write_register(0, 2, parameter);
    write_register(0, 1, command);
}
u32 wait_for_answer() {
    for (;; sched_run_due()) {
        bus_write8(0x1F801800, 1);
        if (const u32 code = bus_read8(0x1F801803) & 7) {
            bus_write8(0x1F801803, 7);
            return code;
        }
        sched_update_next();
        cpu_instructions = std::max(cpu_next_event, cpu_instructions + 1);
    }
}

void whole_disc(benchmark::State& state) {
    disc();
    for (auto _ : state) {
        sched_reset();
        dma_reset();
        cd_reset();
        for (const auto& [command, parameters] :
             {std::pair<u8, std::initializer_list<u8>>{0x0E, {0x80}}, {0x02, {0, 2, 0}}, {0x06, {}}}) {
            send(command, parameters);
            wait_for_answer();
        }
        bus_write32(0x1F8010F0, 0x8000);
        for (u32 i = 0; i < kSectors; ++i) {
            wait_for_answer();
            write_register(0, 3, 0);
            write_register(0, 3, 0x80);
            bus_write32(0x1F8010B0, 0x100000 + i % 1024 * kSectorData);
            bus_write32(0x1F8010B4, 0x10000 | kSectorData / 4);
            bus_write32(0x1F8010B8, 0x11000000);
        }
    }
    report(state);
}
BENCHMARK(whole_disc)->Unit(benchmark::kMillisecond);

}  // namespace
