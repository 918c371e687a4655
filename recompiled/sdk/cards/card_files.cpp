/*
 * Formats memory cards and creates files in their directory. Sectors pass through the one buffer
 * in work: read_sector fills it, write_sector adds the checksum and sends it. To create a file,
 * the directory is read into entries, blocks that no file reaches are freed, and the blocks taken
 * are marked and written back. The marks serve two steps in turn, first for the blocks that files
 * reach, then for those of the new file, so these steps must keep their order.
 */
#include "sdk/cards/card_files.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/cards/card_kernel.h"
#include "sdk/memory.h"
#include "sdk/print.h"
#include "sdk/text.h"

namespace {

constexpr u32 kBlocks = 15, kBlockSize = 8192, kNameLength = 20;
constexpr u32 kHeaderSector = 0, kFirstEntrySector = 1, kFirstSpareSector = 16, kSpareSectors = 20;
constexpr u16 kNoNext = 0xFFFF;

// What a block is used for. Free ones that held a file before are 0xA1 to 0xAF.
enum BlockState : u32 { kFirst = 0x51, kMiddle = 0x52, kLast = 0x53, kFree = 0xA0 };

// The card keeps the entry of block n in sector n + 1.
struct CardDirEntry {
    Ram<u32> state, size;  // of the whole file, in its first block
    Ram<u16> next;         // the file's next block
    Ram<u8> name[22];

    // The low four bits do not count: 0xA0 to 0xAF all give 0xA0, while 0x51 gives 0x50 and is in
    // use.
    bool is_free() const { return (state & ~0xF) == kFree; }
};
static_assert(sizeof(CardDirEntry) == 32);

struct CardSector {
    Ram<u8> bytes[127], checksum;
};

struct CardWork {
    CardDirEntry entries[kBlocks];
    Ram<u32> spare[kSpareSectors];  // which sectors replace broken ones: none
    Ram<u8> marked[kBlocks], unused;
    CardSector sector;
};
static_assert(sizeof(CardWork) == 704);
constexpr Ptr<CardWork> work{0x80014084};
constexpr Bytes sector{FIELD(work, sector).address};
constexpr Ptr<CardDirEntry> entries{work.address};

Text name_of(u32 block) { return FIELD(entries + block, name); }

constexpr Text kExistsText{0x80019C28};

// --- Sectors -------------------------------------------------------------------------------------

constexpr int kAttempts = 8;

void acknowledge(CpuState& cpu, u32 card) {
    sdk_card_clear_events(cpu);
    sdk_card_acknowledge(cpu, card);
    sdk_card_wait_sector_event(cpu);
}

using SectorCall = GameRoutine<u32(CpuState&, u32 card, u32 number, u32 address)>;

// Tries up to eight times and gives the last report. Events are cleared before each call so that
// an old one is not taken for its answer, and a new card is acknowledged before the next try.
s32 transfer(CpuState& cpu, const SectorCall& call, u32 card, u32 number) {
    s32 report = kCardDone;
    for (int i = 0; i < kAttempts; ++i) {
        sdk_card_clear_events(cpu);
        call(cpu, card, number, sector.address);
        report = sdk_card_wait_sector_event(cpu);
        if (report == kCardDone) break;
        if (report == kCardNew) acknowledge(cpu, card);
    }
    return report;
}

void clear_sector() { sdk_bzero(sector, sizeof(CardSector)); }

s32 read_sector(CpuState& cpu, u32 card, u32 number) {
    clear_sector();
    return transfer(cpu, bios_read_card, card, number);
}
s32 write_sector(CpuState& cpu, u32 card, u32 number) {
    // The last byte of a sector is the XOR of the 127 before it. A header with only 'M' and 'C'
    // gets 0x4D ^ 0x43 = 0x0E.
    u8 checksum = 0;
    for (const u8 byte : work->sector.bytes) checksum ^= byte;
    work->sector.checksum = checksum;
    return transfer(cpu, bios_write_card, card, number);
}

s32 write_entry(CpuState& cpu, u32 card, u32 block) {
    // Clearing first leaves zeros behind the 32 bytes of the entry instead of remains of the last
    // sector.
    clear_sector();
    sdk_memcpy(sector, {(entries + block).address}, sizeof(CardDirEntry));
    return write_sector(cpu, card, kFirstEntrySector + block);
}

// The kernel takes up what has changed.
s32 refresh(CpuState& cpu, u32 card) {
    s32 report = kCardDone;
    for (int i = 0; i < kAttempts; ++i) {
        sdk_card_clear_events(cpu);
        sdk_card_refresh(cpu, card);
        report = sdk_card_wait_status_event(cpu);
        if (report == kCardDone) break;
        // Unlike transfer, this acknowledges the card after every failed try, whatever the report
        // was.
        acknowledge(cpu, card);
    }
    return report;
}

// --- The directory -------------------------------------------------------------------------------

s32 read_directory(CpuState& cpu, u32 card) {
    for (u32 block = 0; block < kBlocks; ++block) {
        // This test needs kCardDone to be 0: any other report ends the reading and goes to the
        // caller.
        if (const s32 report = read_sector(cpu, card, kFirstEntrySector + block)) return report;
        sdk_memcpy({(entries + block).address}, sector, sizeof(CardDirEntry));
    }
    return kCardDone;
}

void clear_marks() {
    for (Ram<u8>& marked : work->marked) marked = 0;
}

// A damaged card's links may run in a circle.
void mark_file(u32 block) {
    // The end mark 0xFFFF or a link out of range fails the first test; a circle is left by the
    // second after 15 steps.
    for (u32 length = 0; block < kBlocks && length < kBlocks; ++length) {
        work->marked[block] = 1;
        block = entries[block].next;
    }
}

// Only the copy in memory changes here. On the card, a freed block is rewritten only if the new
// file takes it.
void free_what_no_file_reaches() {
    clear_marks();
    for (u32 block = 0; block < kBlocks; ++block)
        if (entries[block].state == kFirst) mark_file(block);
    for (u32 block = 0; block < kBlocks; ++block)
        if (!work->marked[block]) entries[block].state = kFree;
}

bool file_exists(CpuState& cpu, Text name) {
    for (u32 block = 0; block < kBlocks; ++block) {
        if (entries[block].state != kFirst || sdk_strcmp(name_of(block), name) != 0) continue;
        sdk_printf(cpu, kExistsText, name_of(block), name);
        return true;
    }
    return false;
}

u32 free_blocks() {
    u32 count = 0;
    for (const CardDirEntry& entry : work->entries) count += entry.is_free();
    return count;
}

// Marks the blocks that it takes.
void allocate(Text name, u32 blocks) {
    clear_marks();
    u32 previous = kNoNext;
    // The caller must have checked that enough blocks are free, as the search has no other end.
    // With 1, 4 and 5 free, a file of 3 blocks puts the size 24576 in block 1, links 1 to 4 and 4
    // to 5, and block 5 ends the chain with 0xFFFF.
    for (u32 block = 0, taken = 0; taken < blocks; ++block) {
        CardDirEntry& entry = entries[block];
        if (!entry.is_free()) continue;
        if (++taken == 1) {
            entry.state = kFirst;
            entry.size = blocks * kBlockSize;
            sdk_strncpy(name_of(block), name, kNameLength);
        } else {
            entry.state = taken == blocks ? kLast : kMiddle;
            entries[previous].next = u16(block);
        }
        entry.next = kNoNext;
        work->marked[block] = 1;
        previous = block;
    }
}

}  // namespace

// The header comes last: until then the card counts as not formatted.
s32 sdk_card_format(CpuState& cpu, u32 card) {
    cpu_enter(cpu);
    for (u32 block = 0; block < kBlocks; ++block) {
        sdk_bzero({(entries + block).address}, sizeof(CardDirEntry));
        entries[block].state = kFree;
        entries[block].next = kNoNext;
        // A failed write ends the formatting at once, so the header is not written.
        if (const s32 report = write_entry(cpu, card, block)) return report;
    }
    for (u32 i = 0; i < kSpareSectors; ++i) {
        work->spare[i] = 0xFFFFFFFF;
        clear_sector();
        *Ptr<Ram<u32>>{sector.address} = work->spare[i];
        if (const s32 report = write_sector(cpu, card, kFirstSpareSector + i)) return report;
    }
    clear_sector();
    sector[0] = 'M';
    sector[1] = 'C';
    if (const s32 report = write_sector(cpu, card, kHeaderSector)) return report;
    return refresh(cpu, card);
}

// The first block is written last: until then the file is not there.
s32 sdk_card_create_file(CpuState& cpu, u32 card, Text name, u32 blocks) {
    cpu_enter(cpu);
    if (const s32 report = read_sector(cpu, card, kHeaderSector)) return report;
    if (sector[0] != 'M' || sector[1] != 'C') return kCardNotFormatted;
    if (const s32 report = read_directory(cpu, card)) return report;

    // This comes before the free blocks are counted, so that reclaimed ones can be used for the
    // new file.
    free_what_no_file_reaches();
    if (file_exists(cpu, name)) return kCardFileExists;
    // A request for 0 blocks gets the same answer as a full card.
    if (blocks == 0 || blocks > free_blocks()) return kCardFull;
    allocate(name, blocks);

    // allocate takes the lowest free blocks first, so counting down writes the file's first block
    // after its others. If a write fails before that, no first block leads to those already
    // written, and the next creation can free them.
    for (u32 block = kBlocks; block-- > 0;)
        if (work->marked[block])
            if (const s32 report = write_entry(cpu, card, block)) return report;
    return refresh(cpu, card);
}

static const TranslatedFunctions functions(kMain, {
    {0x80029A20, translated<sdk_card_format>},
    {0x80029DF0, translated<sdk_card_create_file>},
});
