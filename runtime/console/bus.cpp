#include "console/bus.h"

#include "console/controller_port.h"
#include "console/dma.h"
#include "console/interrupts.h"
#include "console/mdec.h"
#include "console/scheduler.h"
#include "console/sound/sound.h"
#include "console/write_watch.h"
#include "disc/drive.h"
#include "graphics/gpu.h"
#include "host/log.h"

#include <algorithm>
#include <utility>

namespace {

struct Registers {
    u32 memory_control[9] = {0x1F000000, 0x1F802000, 0x0013243F, 0x00003022, 0x0013243F,
                             0x200931E1, 0x00020843, 0x00070777, 0x00031125};
    u32 ram_size = 0x00000B88;
    u32 cache_control = 0;
    u8 expansion_2[128] = {};
};
Registers registers;

constexpr u32 kCacheControl = 0xFFFE0130;

bool is_hardware(u32 physical) { return physical >= 0x1F801000 && physical < 0x1F803000; }
bool is_expansion_1(u32 physical) { return physical >= 0x1F000000 && physical < 0x1F800000; }
bool is_bios(u32 physical) { return physical >= 0x1FC00000 && physical < 0x1FC80000; }

u32 size_mask(u32 size) { return size == 4 ? 0xFFFFFFFF : (1u << size * 8) - 1; }

// What a store of part of a register makes of it.
u32 merged(u32 old, u32 address, u32 value, u32 size) {
    const u32 shift = address % 4 * 8, mask = size_mask(size) << shift;
    return (old & ~mask) | (value << shift & mask);
}

u32 read_cd(u32 address, u32 size) {
    u32 value = 0;
    for (u32 i = 0; i < size; ++i) value |= u32(cd_read_reg((address + i) % 4)) << i * 8;
    return value;
}
void write_cd(u32 address, u32 value, u32 size) {
    for (u32 i = 0; i < size; ++i) cd_write_reg((address + i) % 4, u8(value >> i * 8));
}

u32 read_sound(u32 offset, u32 size) {
    if (size == 4) return spu_read_reg(offset) | u32(spu_read_reg(offset + 2)) << 16;
    return spu_read_reg(offset & ~1u) >> offset % 2 * 8 & size_mask(size);
}
void write_sound(u32 offset, u32 value, u32 size) {
    spu_write_reg(offset & ~1u, u16(value));
    if (size == 4) spu_write_reg(offset + 2, u16(value >> 16));
}

void write_dma(u32 offset, u32 value, u32 size) {
    constexpr u32 kInterrupts = 0x74, kFlags = 0x7F000000;
    const u32 reg = offset & ~3u;
    u32 old = dma_read_reg(reg);
    if (reg == kInterrupts) old &= ~kFlags;  // writing a 1 clears a flag: only the bytes stored may do that
    dma_write_reg(reg, merged(old, offset, value, size));
}

// The first access of a run to memory that is not there, with where it came from.
void report_unmapped(bool& reported, const char* what, u32 address, u32 value) {
    if (std::exchange(reported, true)) return;
    log_printf("%s unmapped %08X\n", what, address);
    watch_report(address, value, 4);
}

}  // namespace

void bus_init() { bus_reset(); }

void bus_reset() {
    std::ranges::fill(memory.ram, 0);
    std::ranges::fill(memory.scratchpad, 0);
    std::ranges::fill(memory.unmapped, 0);
    registers = {};
}

// One hardware register, by its physical address; size 1, 2 or 4.
static u32 bus_hw_read(u32 address, u32 size) {
    address &= ~(size - 1);
    const auto in = [&](u32 start, u32 length) { return address - start < length; };
    const u32 shift = address % 4 * 8;
    if (in(0x1F801000, 0x24)) return registers.memory_control[(address - 0x1F801000) / 4];
    if (in(0x1F801040, 0x10)) return sio_read_reg(address - 0x1F801040);
    if (in(0x1F801050, 0x10)) return address == 0x1F801054 ? 5 : 0;  // serial port 2: nothing is plugged in
    if (in(0x1F801060, 4)) return registers.ram_size;
    if (in(0x1F801070, 4)) return irq_status >> shift;
    if (in(0x1F801074, 4)) return irq_mask >> shift;
    if (in(0x1F801080, 0x80)) return dma_read_reg((address - 0x1F801080) & ~3u) >> shift;
    if (in(0x1F801100, 0x30)) return timer_read_reg(address - 0x1F801100);
    if (in(0x1F801800, 4)) return read_cd(address, size);
    if (address == 0x1F801810 || address == 0x1F801814) return gpu_read_reg(address & 0xF);
    if (address == 0x1F801820 || address == 0x1F801824) return mdec_read_reg(address & 0xF);
    if (in(0x1F801C00, 0x400)) return read_sound(address - 0x1F801C00, size);
    if (in(0x1F802000, 0x80)) return registers.expansion_2[address & 0x7F];
    log_once("hwr", "unhandled hw read %08X (size %u)\n", address, size);
    return 0;
}

static void bus_hw_write(u32 address, u32 value, u32 size) {
    address &= ~(size - 1);
    const auto in = [&](u32 start, u32 length) { return address - start < length; };
    if (in(0x1F801000, 0x24)) registers.memory_control[(address - 0x1F801000) / 4] = value;
    else if (in(0x1F801040, 0x10)) sio_write_reg(address - 0x1F801040, value);
    else if (in(0x1F801050, 0x10)) return;
    else if (in(0x1F801060, 4)) registers.ram_size = value;
    else if (in(0x1F801070, 4)) irq_status &= merged(~0u, address, value, size), irq_update();  // a 0 acknowledges
    else if (in(0x1F801074, 4)) irq_mask = merged(irq_mask, address, value, size) & 0x7FF, irq_update();
    else if (in(0x1F801080, 0x80)) write_dma(address - 0x1F801080, value, size);
    else if (in(0x1F801100, 0x30)) timer_write_reg(address - 0x1F801100, value);
    else if (in(0x1F801800, 4)) write_cd(address, value, size);
    else if (address == 0x1F801810 || address == 0x1F801814) gpu_write_reg(address & 0xF, value);
    else if (address == 0x1F801820 || address == 0x1F801824) mdec_write_reg(address & 0xF, value);
    else if (in(0x1F801C00, 0x400)) write_sound(address - 0x1F801C00, value, size);
    else if (in(0x1F802000, 0x80)) {
        registers.expansion_2[address & 0x7F] = u8(value);
        if (address == 0x1F802023) log_printf("%c", int(value & 0xFF));  // the debug console
    } else log_once("hww", "unhandled hw write %08X = %08X (size %u)\n", address, value, size);
}

u32 bus_io_read32(u32 address) {
    static bool reported;
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) return bus_hw_read(physical, 4);
    if (address == kCacheControl) return registers.cache_control;
    if (is_expansion_1(physical)) return 0xFFFFFFFF;
    if (!is_bios(physical)) report_unmapped(reported, "read32 from", address, 0);
    return 0;
}
u16 bus_io_read16(u32 address) {
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) return u16(bus_hw_read(physical, 2));
    if (is_expansion_1(physical)) return 0xFFFF;
    if (!is_bios(physical)) log_once("r16", "read16 from unmapped %08X\n", address);
    return 0;
}
u8 bus_io_read8(u32 address) {
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) return u8(bus_hw_read(physical, 1));
    if (is_expansion_1(physical)) return 0xFF;
    if (!is_bios(physical)) log_once("r8", "read8 from unmapped %08X\n", address);
    return 0;
}

void bus_io_write32(u32 address, u32 value) {
    static bool reported;
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) bus_hw_write(physical, value, 4);
    else if (address == kCacheControl) registers.cache_control = value;
    else report_unmapped(reported, "write32 to", address, value);
}
void bus_io_write16(u32 address, u16 value) {
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) bus_hw_write(physical, value, 2);
    else log_once("w16", "write16 to unmapped %08X\n", address);
}
void bus_io_write8(u32 address, u8 value) {
    const u32 physical = address & 0x1FFFFFFF;
    if (is_hardware(physical)) bus_hw_write(physical, value, 1);
    else log_once("w8", "write8 to unmapped %08X\n", address);
}

// --- What the CPU does with the words it loads -------------------------------------------------

// LWL takes the word's low bytes into the register's high ones, up to the byte addressed; LWR the other way round.
u32 cpu_lwl(u32 value, u32 address) {
    const u32 up = 24 - address % 4 * 8;
    return (value & ~(~0u << up)) | bus_read32(address & ~3u) << up;
}
u32 cpu_lwr(u32 value, u32 address) {
    const u32 down = address % 4 * 8;
    return (value & ~(~0u >> down)) | bus_read32(address & ~3u) >> down;
}
void cpu_swl(u32 address, u32 value) {
    const u32 down = 24 - address % 4 * 8, word = bus_read32(address & ~3u);
    bus_write32(address & ~3u, (word & ~(~0u >> down)) | value >> down);
}
void cpu_swr(u32 address, u32 value) {
    const u32 up = address % 4 * 8, word = bus_read32(address & ~3u);
    bus_write32(address & ~3u, (word & ~(~0u << up)) | value << up);
}

void cpu_mult(CpuState& cpu, u32 a, u32 b) {
    const u64 product = u64(s64(s32(a)) * s32(b));
    cpu.lo = u32(product), cpu.hi = u32(product >> 32);
}
void cpu_multu(CpuState& cpu, u32 a, u32 b) {
    const u64 product = u64(a) * b;
    cpu.lo = u32(product), cpu.hi = u32(product >> 32);
}
void cpu_div(CpuState& cpu, u32 a, u32 b) {
    if (b == 0) cpu.lo = s32(a) < 0 ? 1 : ~0u, cpu.hi = a;
    else if (a == 0x80000000 && b == ~0u) cpu.lo = a, cpu.hi = 0;
    else cpu.lo = u32(s32(a) / s32(b)), cpu.hi = u32(s32(a) % s32(b));
}
void cpu_divu(CpuState& cpu, u32 a, u32 b) {
    if (b == 0) cpu.lo = ~0u, cpu.hi = a;
    else cpu.lo = a / b, cpu.hi = a % b;
}
