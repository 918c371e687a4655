/*
 * Copies, fills and searches blocks of memory and reports the amount of work to cpu_block, in
 * bytes or in words. The byte functions take signed sizes, and a negative one touches nothing;
 * word counts are unsigned.
 */
#include "sdk/memory.h"

#include "console/kernel/kernel_calls.h"

#include <algorithm>

// A negative size cast directly to unsigned would become a huge amount.
static void charge(s32 size) { cpu_block(u32(std::max(size, 0))); }

Bytes sdk_memcpy(Bytes to, Bytes from, s32 size) {
    if (!to) return {};
    charge(size);
    for (s32 i = 0; i < size; ++i) to[i] = from[i];
    return to;
}

Bytes sdk_memmove(Bytes to, Bytes from, s32 size) {
    charge(size);
    // Moving 4 bytes from 0x100 to 0x102 runs downwards, so 0x102 and 0x103 are read before they
    // are overwritten.
    if (s32(to.address) < s32(from.address))
        for (s32 i = 0; i < size; ++i) to[i] = from[i];
    else
        for (s32 i = size; i > 0; --i) to[i - 1] = from[i - 1];
    return to;
}

Bytes sdk_memset(Bytes to, u8 value, s32 size) {
    if (!to || size <= 0) return {};
    charge(size);
    for (s32 i = 0; i < size; ++i) to[i] = value;
    return to;
}
Bytes sdk_bzero(Bytes to, s32 size) { return sdk_memset(to, 0, size); }

Bytes sdk_memchr(Bytes block, u8 value, s32 size) {
    if (!block) return {};
    s32 i = 0;
    while (i < size && block[i] != value) ++i;
    // Only the bytes passed before the hit are counted, so a hit at the start counts 0.
    charge(i);
    return i < size ? block + i : Bytes{};
}

void sdk_copy_words(Words to, Words from, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = from[i];
}
s32 sdk_clear_words(Words words, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) words[i] = 0;
    return -1;
}

void sdk_free(CpuState& cpu, u32 block) {
    cpu_enter(cpu);
    // A null block never reaches the kernel.
    if (block) bios_free(cpu, block);
}

static void sdk_nop() {}

static const TranslatedFunctions functions(kMain, {
    {0x8001F050, translated<sdk_copy_words>},
    {0x80022B14, translated<sdk_memcpy>},
    {0x80022F84, translated<sdk_free>},
    {0x80022FA8, translated<sdk_memset>},
    {0x80023238, translated<sdk_nop>},
    {0x80023B9C, translated<sdk_clear_words>},
    {0x800287B0, translated<sdk_clear_words>},  // sdk_zero_words
    {0x8002A4F0, translated<sdk_memchr>},
    {0x8002A540, translated<sdk_memmove>},
    {0x8002B4B8, translated<sdk_clear_words>},  // sdk_dma_clear_words
    {0x8002FE50, translated<sdk_bzero>},
});
