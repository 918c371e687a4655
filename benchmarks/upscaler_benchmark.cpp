// The network's multiply-adds a second on one core, and how much of the processor's peak that is. The peak is measured
// before and after, in the same run.
#include "graphics/upscaler/upscaler_network.h"

#include <benchmark/benchmark.h>
#include <immintrin.h>

#include <algorithm>
#include <chrono>

namespace {

f64 seconds(auto&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<f64>(std::chrono::steady_clock::now() - start).count();
}

// Multiply-adds a second that depend on nothing but themselves, in as many registers as it takes to hide their latency.
__attribute__((target("avx2,fma"))) void peak_avx2(int rounds) {
    __m256 sum[12] = {};
    const __m256 factor = _mm256_set1_ps(0.5f);
    for (int i = 0; i < rounds; ++i)
#pragma GCC unroll 12
        for (__m256& value : sum) {
            value = _mm256_fmadd_ps(value, factor, factor);
            asm volatile("" : "+x"(value));
        }
}
void peak_sse2(int rounds) {
    __m128 sum[12] = {};
    const __m128 factor = _mm_set1_ps(0.5f);
    for (int i = 0; i < rounds; ++i)
#pragma GCC unroll 12
        for (__m128& value : sum) {
            value = value * factor + factor;
            asm volatile("" : "+x"(value));
        }
}

void network(benchmark::State& state, AiConvRow* conv_row, void (*peak)(int), int lanes) {
    if (!ai_use_avx2() && conv_row == ai_conv_row_avx2) return state.SkipWithError("no AVX2 here");
    constexpr int kSide = 64 + 2 * kAiPad, kRounds = 10'000'000;
    const AiTensor input(kSide, kSide, 3);
    AiTensor work[2] = {{kSide, kSide, kAiChannels}, {kSide, kSide, kAiChannels}};
    f64 multiply_adds = 0;
    for (const AiLayer& layer : ai_network_layers())
        multiply_adds += 9.0 * layer.inputs * layer.outputs * kSide * kSide;

    f64 best = 1e9, best_peak = 1e9;
    for (auto _ : state) {
        best_peak = std::min(best_peak, seconds([&] { peak(kRounds); }));
        best = std::min(best, seconds([&] { ai_network_run(input, work, 1, {}, conv_row); }));
    }
    state.counters["GMAC/s"] = multiply_adds / best / 1e9;
    state.counters["percent_of_peak"] = 100 * (multiply_adds / best) / (12.0 * lanes * kRounds / best_peak);
}
BENCHMARK_CAPTURE(network, avx2, ai_conv_row_avx2, peak_avx2, 8)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(network, sse2, ai_conv_row_sse2, peak_sse2, 4)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace
