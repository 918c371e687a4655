// How fast the console's code runs: interpreted instructions a second, and calls by address.
#include "console/calls.h"
#include "console/interrupts.h"
#include "console/kernel/kernel.h"
#include "console/scheduler.h"
#include "tests/console/loaded_image.h"
#include "tests/console/mips.h"

#include <benchmark/benchmark.h>

using namespace mips;

namespace {

u32 twice(u32 n) { return n * 2; }
const TranslatedFunctions in_eng(kEng, {{0x800C1D48, translated<twice>}});

void start() {
    bus_init();
    cpu_build_registry();
    sched_reset();
    load_image(kEng);
    cpu_state.sp() = 0x80EFFFF0;
    cpu_state.ra() = 0xB0000000;
}

// Adds up a table of words and stores the sum on the way, like most loops of a game.
void interpreted_loop(benchmark::State& state) {
    start();
    const u32 code = place(0x80200000, {lui(t0, 0x8030), addiu(t1, zero, 10000), lw(t2, 0, t0), addiu(t1, t1, -1),
                                        addu(v0, v0, t2), sw(v0, 4, t0), special(0x2A, t3, t2, v0), addiu(t0, t0, 4),
                                        bne(t1, zero, -7), ori(t4, t3, 1), jr(ra), nop});
    const u64 before = cpu_instructions;
    for (auto _ : state) cpu_call(cpu_state, code);
    state.SetItemsProcessed(s64(cpu_instructions - before));
}
BENCHMARK(interpreted_loop);

void call_by_address(benchmark::State& state, ImageId image, u32 address) {
    start();
    load_image(image);
    u32 n = 1;
    for (auto _ : state) benchmark::DoNotOptimize(n = call_at<u32>(cpu_state, address, n));
}
BENCHMARK_CAPTURE(call_by_address, resident, kEng, 0x800C1D48);

const TranslatedFunctions in_game(kGame, {{0x80118348, translated<twice>}});
BENCHMARK_CAPTURE(call_by_address, overlay, kGame, 0x80118348);

// Loading a file takes thousands of interrupts a second. This one's handler is MIPS code, and ends as most do: by the
// kernel's return from exception.
void interrupt(benchmark::State& state) {
    start();
    kernel_reset();
    const u32 handler = place(0x80200000, {addiu(t2, zero, 0xB0), jr(t2), addiu(t1, zero, 0x17)});
    const u32 entry = place(0x80200100, {0, 0, handler});
    cpu_state.a(0) = 0, cpu_state.a(1) = entry, cpu_state.r[t1] = 2;
    kernel_bios_call(cpu_state, 0xC0);
    cpu_state.status() = 0x401;
    irq_mask = 1 << kControllerInterrupt;
    irq_raise(kControllerInterrupt);
    for (auto _ : state) cpu_poll(cpu_state);
}
BENCHMARK(interrupt);

}  // namespace
