/*
 * Moves samples into the chip's memory, either through the data port while the caller waits or by
 * DMA in the background. The target address is kept in `sound` in units of 8 bytes, and a write
 * takes it from there. A DMA transfer sets the address, then the direction, then starts the
 * channel; its interrupt ends in sdk_spu_dma_done, which calls the callback or delivers the event
 * that the waiting functions test. The event has to be opened first, as that also installs the
 * interrupt's handler.
 */
#include "sdk/sound/sound_transfer.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/callbacks.h"
#include "sdk/device_wait.h"
#include "sdk/dma_callbacks.h"
#include "sdk/kernel.h"
#include "sdk/sound/sound_library.h"

#include <algorithm>

namespace {

// The most bytes are what fits behind the first address: 0x1010 + 0x7EFF0 = 0x80000.
constexpr u32 kFirstAddress = 0x1010, kLastAddress = 0x7FFF8, kMostBytes = 0x7EFF0;
constexpr u32 kSoundEvents = 0xF0000009, kTransferEnd = 0x20, kNoHandler = 0x2000;

constexpr u16 kTransferBits = kTransferByPort | kTransferByDma;
// Both transfer bits are replaced together and the other control bits kept; 0 ends a transfer.
void set_transfer_by(u16 who) { sound->chip[kSoundControl] = u16((sound->chip[kSoundControl] & ~kTransferBits) | who); }

// --- Through the data port, while the caller waits -----------------------------------------------

constexpr Text kWriteText{0x80019C58}, kEndText{0x80019C6C};
constexpr u32 kPortBytes = 64;  // that the chip keeps until it is told to write them
constexpr u16 kPortIsBusy = 0x400;

u16 transfer_status() { return sound->chip[kSoundStatus] & 0x7FF; }

// The samples go into the port first, and switching the transfer on then makes the chip write
// them. An odd size is rounded up to a whole sample: 63 bytes take 32 writes.
void write_port(CpuState& cpu, u32 from, u32 size) {
    const Ptr<Ram<u16>> samples{from};
    for (u32 i = 0; i < (size + 1) / 2; ++i) sound->chip[kTransferData] = samples[i];
    set_transfer_by(kTransferByPort);
    sdk_spu_delay(cpu);
    if (!device_answers(cpu, [] { return !(transfer_status() & kPortIsBusy); })) report_silent_chip(cpu, kWriteText);
    sdk_spu_delay(cpu);
    sdk_spu_delay(cpu);
}

// --- By DMA --------------------------------------------------------------------------------------

constexpr u32 kDmaBlock = 64;
constexpr u32 kBusSpeed = 0x0F000000, kBusToChip = 0x20000000, kBusFromChip = 0x22000000;
constexpr u32 kDmaToChip = 0x01000201, kDmaFromChip = 0x01000200;
constexpr s32 kTimeOut = -2;

void set_dma_address(u32 address) {
    sound->transfer_address = u16(address / kSoundUnit);
    sound->chip[kTransferAddress] = sound->transfer_address;
}

// The chip has to show the new address before the direction is set; start_dma waits for the
// direction in the same way.
s32 prepare_dma(CpuState& cpu, bool back) {
    sound->transfers_back = back;
    if (!device_answers(cpu, [] { return sound->chip[kTransferAddress] == sound->transfer_address; })) return kTimeOut;
    set_transfer_by(back ? kTransferBack : kTransferByDma);
    return 0;
}

// The two directions differ in 0x02000000, which lies in the cleared field, so nothing of the
// former direction remains.
void sdk_spu_bus_for_write() { *sound->bus = (*sound->bus & ~kBusSpeed) | kBusToChip; }
void sdk_spu_bus_for_read() { *sound->bus = (*sound->bus & ~kBusSpeed) | kBusFromChip; }

s32 start_dma(CpuState& cpu, u32 address, u32 size) {
    const bool back = sound->transfers_back;
    const u16 expected = back ? kTransferBack : kTransferByDma;
    if (!device_answers(cpu, [&] { return (sound->chip[kSoundControl] & kTransferBits) == expected; })) return kTimeOut;
    back ? sdk_spu_bus_for_read() : sdk_spu_bus_for_write();

    // Whole blocks are sent: 100 bytes become 2 blocks, or 128 bytes, so the source is read past
    // `size`. The control word is written last because it starts the channel.
    const u32 blocks = (size + kDmaBlock - 1) / kDmaBlock;
    sound->last_transfer = address;
    sound->last_transfer_blocks = blocks;
    *sound->dma_address = address;
    *sound->dma_blocks = blocks << 16 | kDmaBlock / 4;
    *sound->dma_control = back ? kDmaFromChip : kDmaToChip;
    return 0;
}

// A write takes the operations 2, 1 and 3 in this order, as send_by_dma does; an unknown one does
// nothing and gives 0.
s32 sdk_spu_dma_op(CpuState& cpu, u32 operation, u32 address, u32 size) {
    cpu_enter(cpu);
    switch (operation) {
        case 0: return prepare_dma(cpu, true);
        case 1: return prepare_dma(cpu, false);
        case 2: set_dma_address(address); return 0;
        case 3: return start_dma(cpu, address, size);
        default: return 0;
    }
}

// At the interrupt that ends a transfer
void sdk_spu_dma_done(CpuState& cpu) {
    cpu_enter(cpu);
    if (!sound->transfers_back) sdk_spu_delay(cpu);
    set_transfer_by(0);
    device_answers(cpu, [] { return !(sound->chip[kSoundControl] & kTransferBits); });
    // Either the callback or the event, not both: while a callback is set, waiting for the event
    // is in vain.
    if (const u32 callback = sound->transfer_callback) call_at(cpu, callback);
    else bios_deliver_event(cpu, kSoundEvents, kTransferEnd);
}

u32 sdk_spu_write_start(CpuState& cpu, u32 from, u32 size) {
    cpu_enter(cpu);
    if (sound->transfers_by_port) sdk_spu_write_io(cpu, from, size);
    else send_by_dma(cpu, sound->transfer_address * kSoundUnit, from, size);
    return size;
}

bool sdk_wait_event(CpuState& cpu, u32 event) { return bios_wait_event(cpu, event); }

// 0x1011 becomes 0x1018, while 0x1010 stays. The mask needs a unit that is a power of two.
u32 next_unit(u32 address) { return (address + kSoundUnit - 1) & ~(kSoundUnit - 1); }

u32 sdk_spu_set_dma_callback(CpuState& cpu, u32 callback) { return sdk_set_dma_callback(cpu, kDmaSound, callback); }

}  // namespace

void sdk_spu_open_transfer_event(CpuState& cpu) {
    cpu_enter(cpu);
    if (sound->event_is_open) return;
    // Marked at once, so that a second call opens no second event.
    sound->event_is_open = 1;
    const CriticalSection section(cpu);
    sdk_spu_set_dma_callback(cpu, address_of<sdk_spu_dma_done>());
    sound->transfer_event = bios_open_event(cpu, kSoundEvents, kTransferEnd, kNoHandler, 0);
    bios_enable_event(cpu, sound->transfer_event);
}

void sdk_spu_write_io(CpuState& cpu, u32 from, u32 size) {
    cpu_enter(cpu);
    // The status from before the transfer is what the chip has to return to at the end.
    const u16 status = transfer_status();
    sound->chip[kTransferAddress] = sound->transfer_address;
    sdk_spu_delay(cpu);
    // The address is set once for all pieces; 150 bytes go as 64, 64 and 22.
    for (u32 sent = 0; sent < size; sent += kPortBytes) write_port(cpu, from + sent, std::min(size - sent, kPortBytes));
    set_transfer_by(0);
    if (!device_answers(cpu, [&] { return transfer_status() == status; })) report_silent_chip(cpu, kEndText);
}

// Time-outs are not passed on; the caller notices them when the event does not come.
void send_by_dma(CpuState& cpu, u32 to, u32 from, u32 size) {
    set_dma_address(to);
    prepare_dma(cpu, false);
    start_dma(cpu, from, size);
}

bool transfer_event_came(CpuState& cpu) {
    return device_answers(cpu, [&] { return bios_test_event(cpu, sound->transfer_event); });
}

u32 sdk_spu_set_transfer_mode(u32 mode) {
    sound->transfer_mode = mode;
    sound->transfers_by_port = mode == kTransferAtOnce;
    return sound->transfers_by_port;
}

u32 sdk_spu_set_addr_reg(u32 number, u32 address) {
    address = next_unit(address);
    // The two special numbers leave the chip alone: 0x1011 gives 0x203 in units and 0x1018 in
    // bytes.
    if (number == kInUnits) return u16(address / kSoundUnit);
    if (number != kInBytes) sdk_spu_write_reg(number, address, true);
    return address;
}

u32 sdk_spu_set_transfer_addr(u32 address) {
    // A refused address leaves the former one in place. The highest one allowed is a multiple of 8
    // already, so rounding cannot leave the range.
    if (address < kFirstAddress || address > kLastAddress) return 0;
    sound->transfer_address = u16(next_unit(address) / kSoundUnit);
    return next_unit(address);
}

u32 sdk_spu_write(CpuState& cpu, u32 from, u32 size) {
    cpu_enter(cpu);
    size = std::min(size, kMostBytes);
    sdk_spu_write_start(cpu, from, size);
    // With a callback no event will come, so the flag is not cleared and a later wait has nothing
    // new to wait for.
    if (!sound->transfer_callback) sound->transfer_is_over = 0;
    return size;
}

// A transfer whose end is never told is over too: nobody waits for it twice.
bool sdk_spu_transfer_wait(CpuState& cpu, bool wait) {
    cpu_enter(cpu);
    if (sound->transfer_mode == kTransferAtOnce || sound->transfer_is_over) return true;
    const bool came = wait ? transfer_event_came(cpu) : bios_test_event(cpu, sound->transfer_event);
    // A mere look that finds nothing leaves the flag clear, so the caller can ask again.
    if (came || wait) sound->transfer_is_over = 1;
    return came;
}

static const TranslatedFunctions functions(kMain, {
    {0x80023F30, translated<sdk_spu_set_transfer_mode>},
    {0x80023F60, translated<sdk_spu_set_transfer_addr>},
    {0x800246A0, translated<sdk_spu_write>},
    {0x80025440, translated<sdk_spu_transfer_wait>},
    {0x8002A880, translated<sdk_spu_write_io>},
    {0x8002AA40, translated<sdk_spu_dma_done>},
    {0x8002ABA4, translated<sdk_spu_dma_op>},
    {0x8002AE24, translated<sdk_spu_write_start>},
    {0x8002AF50, translated<sdk_spu_set_addr_reg>},
    {0x8002B088, translated<sdk_spu_bus_for_write>},
    {0x8002B0B0, translated<sdk_spu_bus_for_read>},
    {0x8002B6E8, translated<sdk_spu_open_transfer_event>},
    {0x8002C640, translated<sdk_wait_event>},
    {0x8002FF50, translated<sdk_spu_set_dma_callback>},
});
