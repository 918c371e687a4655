#include "console/kernel/kernel.h"

#include "console/bus.h"
#include "console/interrupts.h"
#include "console/kernel/kernel_parts.h"
#include "host/log.h"
#include "host/settings.h"

#include <algorithm>

namespace {

constexpr u32 kInterruptsOn = 0x401;  // of the CPU's status: enabled, and the line that carries them all

// A0, B0 and C0 in a row. RAM holds a table of addresses for each; cpu_call knows the calls that come through them.
HostFunction functions[3 * 256];

struct VectorTable {
    u32 at, entries, first_vector;
};
constexpr VectorTable kVectorTables[] = {{0x200, 192, 0x80001000}, {0x874, 96, 0x80001400}, {0x674, 32, 0x80001800}};

void run(CpuState& cpu, u32 id) {
    if (const HostFunction function = functions[id - 0xA00]) return function(cpu);
    const char table[] = {char('A' + ((id >> 8) - 0xA)), '0', 0};
    const u32 number = id & 0xFF;
    log_once(table + std::to_string(number), "unimplemented BIOS %s:%02X\n", table, number);
    cpu.v0() = 0;
}

bool is_card_call(u32 id, u32 a0) {
    if (id == 0xB35 && a0 == 1) return false;  // console output
    constexpr u32 kSingle[] = {0xA55, 0xA70, 0xA71, 0xAAB, 0xAAC};
    return std::ranges::count(kSingle, id) || (id >= 0xB32 && id <= 0xB36) || (id >= 0xB41 && id <= 0xB45) ||
           (id >= 0xB4A && id <= 0xB50);
}
bool takes_name(u32 id) { return id == 0xB32 || id == 0xB41 || id == 0xB42 || id == 0xB45; }

}  // namespace

KernelFunctions::KernelFunctions(std::initializer_list<KernelFunction> rows) {
    for (const KernelFunction& row : rows) functions[row.id - 0xA00] = row.function;
}

void kernel_reset() {
    kernel_events_reset();
    kernel_exceptions_reset();
    kernel_files_reset();
    kernel_heap_reset();
    kernel_pads_reset();
    kernel_random_reset();
    for (const VectorTable& table : kVectorTables)
        for (u32 i = 0; i < table.entries; ++i) bus_write32(table.at + 4 * i, table.first_vector + 4 * i);
}

void kernel_bios_call(CpuState& cpu, u32 vector) {
    const u32 number = cpu.r[9] & 0xFF, id = (vector >> 4) << 8 | number;
    ++kernel_call_count;
    kernel_last_call = id;
    if (settings.log_level >= 3) log_printf("bios %02X:%02X a0=%08X a1=%08X\n", vector, number, cpu.a(0), cpu.a(1));
    if (vector != 0xA0 && vector != 0xB0 && vector != 0xC0) return;

    const u32 a0 = cpu.a(0), a1 = cpu.a(1), a2 = cpu.a(2);
    run(cpu, id);
    if (settings.log_level >= 2 && is_card_call(id, a0)) {
        const std::string name = takes_name(id) ? " \"" + kernel_text(a0) + '"' : "";
        log_printf("card: %02X:%02X(%08X, %08X, %08X)%s -> %08X ra=%08X\n", vector, number, a0, a1, a2, name.c_str(),
                   cpu.v0(), cpu.ra());
    }
}

void kernel_syscall(CpuState& cpu) {
    switch (cpu.a(0)) {
        case 1:  // enter a critical section
            cpu.v0() = (cpu.status() & kInterruptsOn) == kInterruptsOn;
            cpu.status() &= ~kInterruptsOn;
            break;
        case 2:  // leave it
            cpu.status() |= kInterruptsOn;
            irq_update();
            break;
        case 3: cpu.v0() = 1; break;
    }
}

// --- Calls of a line each ------------------------------------------------------------------------

static void nothing() {}
template <u32 Value>
static u32 answer() {
    return Value;
}
static void gpu_command(u32 word) { bus_io_write32(0x1F801810, word); }
static u32 gpu_status() { return bus_io_read32(0x1F801814); }

static const KernelFunctions calls({
    {0xA44, translated<nothing>},  // flush the instruction cache
    {0xA49, translated<gpu_command>},
    {0xA4D, translated<gpu_status>},
    {0xA55, translated<answer<1>>},           // start the card library
    {0xA56, translated<nothing>},             // leave the CD library
    {0xA70, translated<answer<1>>},           // start the card library
    {0xA72, translated<nothing>},             // leave the CD library
    {0xAAD, translated<answer<0>>},           // format cards without asking
    {0xB50, translated<answer<1>>},           // acknowledge a new card
    {0xB54, translated<answer<0>>},           // the last error
    {0xB55, translated<answer<0>>},           // the last error of a file
    {0xB56, translated<answer<0x80000674>>},  // the C0 table
    {0xB57, translated<answer<0x80000874>>},  // the B0 table
    {0xB5C, translated<answer<1>>},           // status of a card
});
