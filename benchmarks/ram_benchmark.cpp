// What a typed store into the console's RAM costs beside a plain one.
#include "console/ram.h"

#include <benchmark/benchmark.h>

namespace {

// Two 4-byte fields make 8 bytes, the stride by which typed_store steps through RAM.
struct Unit {
    Ram<s32> x, y;
};
struct PlainUnit {
    s32 x, y;
};

void typed_store(benchmark::State& state) {
    for (auto _ : state)
        for (u32 i = 0; i < 1024; ++i) {
            // The last i, 1023, gives 0x80101FF8, so 8 KB are touched, as in plain_store.
            const Ptr<Unit> unit{0x80100000 + i * 8};
            unit->x += 1;
            // Makes the compiler finish every store here instead of merging or vectorising the
            // loop.
            benchmark::ClobberMemory();
        }
    state.SetItemsProcessed(state.iterations() * 1024);
}
BENCHMARK(typed_store);

void plain_store(benchmark::State& state) {
    static PlainUnit units[1024];
    for (auto _ : state)
        for (PlainUnit& unit : units) {
            unit.x += 1;
            benchmark::ClobberMemory();
        }
    state.SetItemsProcessed(state.iterations() * 1024);
}
BENCHMARK(plain_store);

}  // namespace
