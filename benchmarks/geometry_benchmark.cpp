// The geometry coprocessor and the movie decoder.
#include "console/mdec.h"
#include "graphics/gpu.h"
#include "graphics/gte.h"
#include "tools/movies/mdec_encoder.h"

#include <benchmark/benchmark.h>

namespace {

void project_three(benchmark::State& state) {
    gpu_flip();  // what the settings ask of each vertex
    gte_reset();
    for (u32 reg : {0u, 2u, 4u}) gte_write_control(reg, 0x1000);
    gte_write_control(7, 0x1000);
    gte_write_control(26, 0x100);
    for (u32 reg : {0u, 2u, 4u}) gte_write_data(reg, 0x00800100 + reg * 50);
    for (auto _ : state) gte_execute(0x80030);
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(project_three);

void movie_frames(benchmark::State& state) {
    std::vector<std::array<u8, 3>> picture(320 * 240);
    for (int i = 0; i < 320 * 240; ++i)
        picture[i] = {u8(i / 16 + i % 7 * 9), u8(i / 300), u8((i & 15) * (i >> 6 & 15))};
    mdec_reset();
    const auto send = [](const std::vector<u32>& words) { mdec_write_data(words.data(), u32(words.size())); };
    send(MdecEncoder::quantisation_command());
    send(MdecEncoder::scale_command());
    const std::vector<u32> frame = MdecEncoder::decode_command(MdecEncoder::encode(picture));
    std::vector<u32> pixels(320 * 240 / 2);
    for (auto _ : state) {
        send(frame);
        mdec_read_data(pixels.data(), u32(pixels.size()));
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(movie_frames);

}  // namespace
