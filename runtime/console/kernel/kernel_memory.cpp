/*
 * Copies blocks and texts between the emulated memory and host containers. Reads, writes and fills
 * share one walker, which picks scratchpad or RAM once and cuts the block wherever it wraps past
 * the end. Writes and fills then report their bytes to the memory watch, since they bypass the
 * bus; texts are read through the bus, a byte at a time.
 */
#include "console/bus.h"
#include "console/kernel/kernel_parts.h"

#include <algorithm>

// Calls visit(host bytes, offset in the block, count) for each piece of a block that lies in a row.
template <class Visit>
static void for_each_piece(u32 address, u32 size, Visit visit) {
    // The mask drops the top three address bits, so 0x9F800010 is scratchpad as well.
    const bool scratchpad = (address & 0x1FFFFC00) == 0x1F800000;
    u8* const bytes = scratchpad ? memory.scratchpad : memory.ram;
    const u32 end = scratchpad ? EmulatedRam::kScratchpadSize : EmulatedRam::kRamSize;
    size = std::min<u32>(size, EmulatedRam::kRamSize);
    for (u32 done = 0; done < size;) {
        // The mask needs a size that is a power of two. A block of 10 bytes that starts 4 before
        // the end is visited as 4 bytes and then 6 from the start.
        const u32 at = (address + done) & (end - 1), count = std::min(size - done, end - at);
        visit(bytes + at, done, count);
        done += count;
    }
}

static void report_to_watch(const u8* bytes, u32 count) {
    if (!memory.watch.length) return;
    for (u32 i = 0; i < count; ++i) memory.watched(u32(bytes + i - memory.ram), bytes[i], 1);
}

std::vector<u8> kernel_read(u32 address, u32 size) {
    std::vector<u8> out(std::min<u32>(size, EmulatedRam::kRamSize));
    for_each_piece(address, size, [&](u8* bytes, u32 done, u32 count) { std::memcpy(&out[done], bytes, count); });
    return out;
}

void kernel_write(u32 address, std::span<const u8> in) {
    const u32 size = u32(std::min<std::size_t>(in.size(), EmulatedRam::kRamSize));
    for_each_piece(address, size, [&](u8* bytes, u32 done, u32 count) {
        std::memcpy(bytes, &in[done], count);
        report_to_watch(bytes, count);
    });
}

void kernel_fill(u32 address, u8 value, u32 size) {
    for_each_piece(address, size, [&](u8* bytes, u32, u32 count) {
        std::memset(bytes, value, count);
        report_to_watch(bytes, count);
    });
}

// Without a NUL the text ends at the limit.
std::string kernel_text(u32 address, u32 limit) {
    std::string text;
    while (text.size() < limit) {
        const u8 c = bus_read8(address++);
        if (!c) break;
        text += char(c);
    }
    return text;
}
