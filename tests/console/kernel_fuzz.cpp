// Any file is the disc's executable, and what follows its header are calls to the kernel with any arguments.
#include "console/cards/cards.h"
#include "fresh_console.h"

#include <algorithm>
#include <vector>

// The low 7 bits of the first word are the function's number, passed in register 9; the bits from
// 8 up pick one of the three vectors. The other four words become a0 to a3.
static void call_kernel(const u32 (&words)[5]) {
    constexpr u32 kVectors[] = {0xA0, 0xB0, 0xC0};
    std::copy_n(words + 1, 4, &cpu_state.a(0));
    cpu_state.r[9] = words[0] & 0x7F;
    kernel_bios_call(cpu_state, kVectors[(words[0] >> 8) % 3]);
}

extern "C" int LLVMFuzzerTestOneInput(const u8* bytes, std::size_t size) {
    constexpr std::size_t kFields = 0x38, kHeader = 2048;
    std::vector<u8> file(bytes, bytes + size);
    // Zeros fill the header up from byte 56 to 2048, so that the input's bytes after the fields
    // are already calls.
    if (size > kFields) file.insert(file.begin() + kFields, kHeader - kFields, 0);
    run_on_fresh_console([&] {
        card_install_image(0, {});
        // The verdict is not used: the file is booted even if it has a fault.
        kernel_executable_fault(file);
        kernel_boot(cpu_state, file);
        u32 words[5];
        for (std::size_t at = kHeader; at + sizeof words <= file.size(); at += sizeof words) {
            std::memcpy(words, &file[at], sizeof words);
            call_kernel(words);
        }
    });
    return 0;
}
