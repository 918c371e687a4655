// Finding again what the game drew a frame ago: 4,000 records that mostly look alike.
#include "graphics/in_between/interp_matching.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

// Triangles of a few looks all over a screen of 320 x 240, moved by a few pixels.
InterpFrame busy_frame(u32 seed, s32 moved) {
    std::mt19937 random(seed);
    const auto number = [&](u32 below) { return s32(random() % below); };
    InterpFrame frame;
    for (int i = 0; i < 4000; ++i) {
        Primitive drawn{.kind = Primitive::polygon, .count = 3, .mode = kGouraud};
        if (i % 4 == 0) drawn.mode |= kTextured;
        const s32 x = number(300) + moved, y = number(220), size = 4 + number(28);
        drawn.vertex[0] = {.x = x, .y = y, .u = u8(number(200))};
        drawn.vertex[1] = {.x = x + size, .y = y};
        drawn.vertex[2] = {.x = x, .y = y + size};
        interp_new_primitive(frame)->drawn = drawn;
    }
    return frame;
}

void match(benchmark::State& state, bool cut) {
    InterpFrame previous = busy_frame(1, 0);
    interp_finish_frame(previous);
    const InterpFrame newest = busy_frame(cut ? 2 : 1, 3);
    for (auto _ : state) {
        state.PauseTiming();
        InterpFrame a = previous, b = newest;
        state.ResumeTiming();
        interp_finish_frame(b);
        interp_match(a, b);
        state.counters["matched"] = b.matched;
    }
}
BENCHMARK_CAPTURE(match, motion, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(match, cut, true)->Unit(benchmark::kMillisecond);

}  // namespace
