#include "main/start_up_data.h"

#include "sdk/constructors.h"

namespace {

constexpr Ptr<Ram<u32>> constructors_ran{0x80031114};
constexpr Ptr<Ram<u32>> constructors{0x80019CF8};  // none

constexpr Ptr<Ram<u8>> packed_data{0x80031148};
constexpr u32 kUnpackedSize = 0x11000;

// A code below 0xF0 is followed by that many bytes and one more or, once a distance is set, repeats what was unpacked
// that far back. The others set the distance: 0xF0 to none, and the largest one is the end.
void unpack(CpuState& cpu, Ptr<Ram<u8>> in, Ptr<Ram<u8>> out) {
    constexpr u32 kEnd = 0xF00;
    const auto next = [&in] {
        const u32 byte = *in;
        in = in + 1;
        return byte;
    };
    for (u32 size = 0, distance = 0; distance != kEnd;) {
        cpu_turn(cpu);
        const u32 code = next(), start = size;
        if (code > 0xF0) {
            distance = (code << 8 | next()) - 0xF0FF;
        } else if (code == 0xF0) {
            distance = 0;
        } else {
            for (const u32 end = size + code + 1; size < end; ++size) {
                if (size == kUnpackedSize) return;
                if (distance == 0) out[size] = u8(next());
                else out[size] = distance <= size ? out[size - distance].get() : u8(0);
            }
            cpu_block(size - start);
        }
    }
}

}  // namespace

u32 sdk_heap_set_start(u32 start) {
    const u32 end = program_heap->start + program_heap->size;
    program_heap->start = start & 0xFFFFFF;
    return program_heap->size = end - program_heap->start;
}

void sdk_run_ctors_once(CpuState& cpu) {
    cpu_enter(cpu);
    if (*constructors_ran) return;
    *constructors_ran = 1;
    sdk_run_ctor_table(cpu, constructors, constructors);
}

u32 sdk_unpack_fixed_data(CpuState& cpu, Ptr<Ram<u8>> to) {
    cpu_enter(cpu);
    unpack(cpu, packed_data, to);
    const Ptr<Ram<u16>> codes{to.address};  // each was stored as its difference from the one four before it
    cpu_block(kUnpackedSize / 2);
    for (u32 i = 4; i < kUnpackedSize / 2; ++i) codes[i] ^= codes[i - 4];
    return 1;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001AB84, translated<sdk_heap_set_start>},
    {0x8001AD20, translated<sdk_run_ctors_once>},
    {0x8001B744, translated<sdk_unpack_fixed_data>},
});
