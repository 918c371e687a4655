#include "console/kernel/kernel.h"
#include "console/kernel/kernel_parts.h"
#include "host/log.h"

#include <algorithm>

namespace {

struct ExecutableHeader {
    char mark[8];
    u32 unused[2];
    u32 entry, gp;
    u32 text, text_size;
    u32 data, data_size;
    u32 clear, clear_size;
    u32 stack, stack_size;
};
static_assert(sizeof(ExecutableHeader) == 0x38);
constexpr std::size_t kHeaderSize = 2048;

constexpr u32 kDefaultStack = 0x801FFFF0;

// Where the game keeps the end of its heap. This console has more memory than the game knows of.
constexpr u32 kHeapEndWord = 0x80014E94, kOldHeapEnd = 0x200000, kNewHeapEnd = 0xF00000;

ExecutableHeader read_header(std::span<const u8> executable) {
    ExecutableHeader header{};
    std::copy_n(executable.begin(), std::min(executable.size(), sizeof header), reinterpret_cast<u8*>(&header));
    return header;
}

void raise_heap_end() {
    if (!kEditionHasFunctions) return;  // nobody knows where it keeps the word
    Ram<u32>& heap_end = *Ptr<Ram<u32>>{kHeapEndWord};
    if (heap_end == kOldHeapEnd) heap_end = kNewHeapEnd;
}

}  // namespace

const char* kernel_executable_fault(std::span<const u8> executable) {
    if (executable.size() < kHeaderSize) return "it is shorter than its header";
    const ExecutableHeader header = read_header(executable);
    if (std::memcmp(header.mark, "PS-X EXE", sizeof header.mark)) return "it does not begin as an executable does";
    const bool can_start = header.entry % 4 == 0 && (header.entry & 0x1FFFFFFF) < EmulatedRam::kRamSize;
    if (!can_start) return "its entry point lies outside the memory";
    return nullptr;
}

void kernel_boot(CpuState& cpu, std::span<const u8> executable) {
    const ExecutableHeader header = read_header(executable);
    const auto text = executable.subspan(std::min(executable.size(), kHeaderSize));
    const u32 size = u32(std::min<std::size_t>(header.text_size, text.size()));
    if (size < header.text_size)
        log_printf("boot: the executable is cut short, %X of %X bytes\n", size, header.text_size);

    kernel_write(header.text & 0xFFFFFF, text.first(size));
    kernel_fill(header.clear & 0xFFFFFF, 0, header.clear_size);
    raise_heap_end();

    cpu.pc = header.entry;
    cpu.r[28] = header.gp;
    cpu.sp() = cpu.r[30] = header.stack ? header.stack + header.stack_size : kDefaultStack;
    cpu.ra() = 0;
    log_printf("boot: entry %08X sp %08X gp %08X text %08X+%X\n", cpu.pc, cpu.sp(), cpu.r[28], header.text, size);
}
