/*
 * Copies words from the game's own data over kernel routines, which it finds through the kernel's
 * call tables and fixed byte offsets. The patches made through those tables keep their return
 * address first and flush the cache last. The copied fragment is reached by a jump that is patched
 * into the exception handling, and way_back holds the address behind that jump.
 */
#include "sdk/kernel_patches.h"

#include "console/io.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/kernel.h"
#include "sdk/memory.h"

namespace {

using Code = Words;

// Where each group of patches keeps its return address: the calls in between overwrite the register.
constexpr Ptr<Ram<u32>> geometry_return{0x80014358}, card_return{0x80014DAC};

constexpr Code expected_handler{0x8002B5CC}, new_handler{0x8002B5E4};
constexpr u32 kHandlerWords = 6;

// The 28 words end at 0xDFF0, below way_back at 0xDFFC, so the copy leaves that word alone.
constexpr Code fragment{0x80030464}, fragment_in_kernel{0xDF80};
constexpr u32 kFragmentWords = 28;
constexpr Code jump_to_fragment{0x800304D4}, new_pad_acknowledge{0x800304E8};
constexpr u32 kPatchWords = 5;
constexpr Ptr<Ram<u32>> way_back{0x8000DFFC};  // from the fragment to the handler

bool same(Code a, Code b, u32 words) {
    for (u32 i = 0; i < words; ++i)
        if (a[i] != b[i]) return false;
    return true;
}

u32 exception_handler(CpuState& cpu) { return Code{bios_c0_table(cpu)}[6]; }
u32 pad_acknowledge(CpuState& cpu) { return Code{bios_b0_table(cpu)}[0x5B]; }

// The fragment: drives the controller port's control register, and gives the device time.
void sdk_card_kernel_fragment(CpuState& cpu) {
    cpu_enter(cpu);
    const IoPtr<u16> control{cpu.r[3] + 10};
    *control |= u16(cpu.v0() | 0x12);
    cpu_spend(cpu, 80);
}
// 0xA000DFAC lies 44 bytes into the copied fragment, seen through the uncached addresses.
void sdk_card_kernel_jump(CpuState& cpu) { cpu_jump(cpu, 0xA000DFAC, cpu.ra()); }

}  // namespace

void sdk_gte_patch_exception_handler(CpuState& cpu) {
    cpu_enter(cpu);
    *geometry_return = cpu.ra();
    sdk_enter_critical_section(cpu);
    const Code code{exception_handler(cpu) + 40};
    // Only the expected words are replaced, so a kernel that holds others stays as it is.
    if (same(code, expected_handler, kHandlerWords)) sdk_copy_words(code, new_handler, kHandlerWords);
    bios_flush_cache(cpu);
    sdk_exit_critical_section(cpu);
}

u32 sdk_card_copy_kernel_fragment() {
    sdk_copy_words(fragment_in_kernel, fragment, kFragmentWords);
    return (fragment + kFragmentWords).address;
}

void sdk_card_patch_exception_handler(CpuState& cpu) {
    cpu_enter(cpu);
    *card_return = cpu.ra();
    sdk_enter_critical_section(cpu);
    const Code handler{exception_handler(cpu)};
    // With lower halves 0x0000 and 0x0C80 the sum is 0x0C80; the five words then go to 0x0CA8, and
    // way_back becomes 0x0CBC, the first word behind them.
    const u32 called = (handler[28] << 16) + (handler[29] & 0xFFFF);  // the halves stand in two instructions
    const Code code{called + 40};
    sdk_copy_words(code, jump_to_fragment, kPatchWords);
    *way_back = (code + kPatchWords).address;
    bios_flush_cache(cpu);
}

void sdk_card_patch_pad_acknowledge(CpuState& cpu) {
    cpu_enter(cpu);
    *card_return = cpu.ra();
    sdk_enter_critical_section(cpu);
    // 2504 counts bytes, because it is added to the address before that becomes a pointer to
    // words.
    sdk_copy_words({pad_acknowledge(cpu) + 2504}, new_pad_acknowledge, kPatchWords);
    bios_flush_cache(cpu);
}

void sdk_card_clear_kernel_word(CpuState& cpu) {
    cpu_enter(cpu);
    *card_return = cpu.ra();
    *Code{pad_acknowledge(cpu) + 6536} = 0;
    bios_flush_cache(cpu);
}

static const TranslatedFunctions functions(kMain, {
    {0x8002B520, translated<sdk_gte_patch_exception_handler>},
    {0x80030420, translated<sdk_card_clear_kernel_word>},
    {0x80030464, sdk_card_kernel_fragment},
    {0x800304D4, sdk_card_kernel_jump},
    {0x800304FC, translated<sdk_card_patch_exception_handler>},
    {0x80030590, translated<sdk_card_patch_pad_acknowledge>},
    {0x80030600, translated<sdk_card_copy_kernel_fragment>},
});
