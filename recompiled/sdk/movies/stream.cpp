/*
 * Moves a movie's sectors from the CD drive into the ring by DMA. The drive's ready callback leads
 * to sdk_stream_read_sector: take_sector reads the 32-byte header into the slot at `write`,
 * place_sector judges it, and accept_sector starts the transfer of the data. A frame's last sector
 * asks for an interrupt, on which sdk_stream_frame_done shows the frame to the player; until then
 * `finishing` keeps new sectors out. The ring and sdk_stream_init must come before
 * sdk_stream_start_read.
 */
#include "sdk/movies/stream.h"

#include "sdk/cd/cd_library.h"
#include "sdk/cd/cd_sectors.h"
#include "sdk/device_wait.h"
#include "sdk/dma_callbacks.h"
#include "sdk/kernel.h"
#include "sdk/memory.h"
#include "sdk/movies/stream_ring.h"
#include "sdk/print.h"

namespace {

struct StreamPorts {
    Ram<IoPtr<u8>> index, command, data, request;
    Ram<IoPtr<u32>> drive_delay, bus_delay, dma_enable, dma_interrupts, movie_dma, unused[3], dma_control;
};
static_assert(sizeof(StreamPorts) == 52);
constexpr Ptr<StreamPorts> ports{0x800320F8};
constexpr Ptr<Ram<IoPtr<u8>>> last_index{0x80032298}, last_request{0x800322A4};

struct LastFrame {
    Ram<u32> data_first;  // the drive sends no header before a sector's data
    Ram<u32> position, frame;
};
constexpr Ptr<LastFrame> last_frame{0x80013FB0};

// What became of the last sector.
enum Outcome : u32 {
    kNothing,
    kPostponed,
    kDriveFailed = 3,
    kRingFull,
    kForeign,  // not of this stream
    kOutOfOrder,
    kEndReached,
    kRingEnds,
    kNoRoom,
    kAccepted
};
constexpr Ptr<Ram<u32>> last_outcome{0x80032140};

// --- Moving a sector -----------------------------------------------------------------------------

bool sdk_stream_dma_from_cd(CpuState& cpu, u32 channel, u32 to, u32 blocks, u32 words, u32 control, u32 interrupt) {
    cpu_enter(cpu);
    constexpr Text kBusyText{0x800192F8};
    constexpr u8 kHasData = 0x40;
    const IoPtr<u32> address{0x1F801080 + 16 * channel}, size{address.address + 4}, state{address.address + 8};
    if (!device_answers(cpu, [=] { return !(*state & kDmaRunning); })) sdk_printf(cpu, kBusyText, u32(*state));

    // The top byte holds the channels' pending flags, and writing a 1 there clears one. It is
    // masked so that no other channel loses its interrupt.
    const u32 settings = *ports->dma_interrupts & 0x00FFFFFF, bit = 1 << (16 + channel);
    *ports->dma_interrupts = interrupt == 1 ? settings | bit : settings & ~bit;
    *ports->dma_enable |= dma_channel_on(channel);
    *address = to;
    *size = blocks << 16 | words;
    if (!device_answers(cpu, [] { return *ports->index & kHasData; })) return false;
    *state = control;
    return true;
}

// Lowest byte first: 0x12, 0x34, 0x56, 0x78 give 0x78563412.
u32 read_word() {
    u32 word = 0;
    for (int i = 0; i < 4; ++i) word |= u32(*ports->data) << 8 * i;
    return word;
}

// The stream's header, from the start of the sector's data.
bool read_header(CpuState& cpu, Ptr<StreamSlotHeader> slot) {
    *ports->index = kCdCommands;
    *ports->request = 0;
    *ports->request = 0x80;
    *ports->drive_delay = 0x20943;
    *ports->bus_delay = kFastBus;
    u32 position = 0;
    // Whole sectors begin with 4 bytes of position and 8 of subheader. They must be read away, or
    // the slot would be filled from the wrong place.
    if (!last_frame->data_first) {
        position = read_word();
        read_word(), read_word();  // the subheader, twice
    }
    constexpr u32 kWords = sizeof(StreamSlotHeader) / 4;
    const bool moved = sdk_stream_dma_from_cd(cpu, kDmaCd, slot.address, 0, kWords, kInOneGo, 0) &&
                       device_answers(cpu, [] { return !(*ports->dma_control & kDmaRunning); });
    *ports->drive_delay = 0x20843;
    *ports->bus_delay = kSlowBus;
    // Stored after the transfer, which fills the slot's 32 bytes and would overwrite this last
    // field.
    slot->position = position;
    return moved;
}

// The rest of it. The last sector of a frame tells when it is there.
bool read_data(CpuState& cpu, bool is_last) {
    const bool in_one_go = stream->in_one_go == 1;
    stream->data = stream->data_of(stream->write).address;
    *ports->drive_delay = in_one_go ? 0x20943 : 0x21020843;
    if (in_one_go) *ports->bus_delay = kFastBus;
    const u32 control = in_one_go ? kInOneGo : kInPieces;
    // 504 words, which with the header make the 2048 bytes of a sector. Nobody waits for them
    // here: is_last becomes the request for the interrupt.
    const bool moves = sdk_stream_dma_from_cd(cpu, kDmaCd, stream->data, 0, kStreamData / 4, control, is_last);
    *ports->bus_delay = kSlowBus;
    return moves;
}

// --- Finding its place ---------------------------------------------------------------------------

void call_back(CpuState& cpu, u32 callback) {
    if (callback) call_at(cpu, callback);
}

// Frees the slots that the frame has filled and goes back to its first one. The current sector's
// slot lies outside that range, so the callers free it.
void drop_partial_frame() {
    stream->frame = 0;
    stream->sectors = 0;
    sdk_stream_clear_slots(stream->frame_start, stream->write - stream->frame_start);
    stream->write = stream->frame_start;
}

void end_stream(CpuState& cpu) {
    stream->waiting = 1;
    call_back(cpu, stream->end_callback);
}

bool is_of_stream(Ptr<StreamSlotHeader> slot) {
    constexpr u16 kMovieSector = 0x0160;
    // One slot must stay free for the wrap mark: with 32 slots, a frame may have 31 sectors.
    const bool fits = slot->sectors > 0 && slot->sectors < stream->slots;
    return slot->state == kMovieSector && (slot->channel >> 10 & 31) == stream->channel && fits;
}

// Sectors must come without a gap and agree with the frame's first one. `frame` is 0 between
// frames, so any number may begin the next.
bool is_next(Ptr<StreamSlotHeader> slot) {
    if (slot->sector != stream->sectors) return false;
    if (stream->frame && stream->frame != u16(slot->frame)) return false;
    return slot->sector == 0 || slot->sectors == stream->ring[stream->frame_start].sectors;
}

// A frame lies in one piece, and a slot stays free behind it: the mark to go on at slot 0 must have room.
Outcome make_room(CpuState& cpu, Ptr<StreamSlotHeader> slot) {
    // With 32 slots and `write` at 24, seven are left beside the mark's: a frame of 7 stays here,
    // one of 8 goes to slot 0.
    if (stream->slots - stream->write - 1 >= slot->sectors) return kAccepted;
    if (!stream->end_frame) {
        // Without an end frame the stream ends here, and take_sector leaves this mark in place.
        slot->state = kSlotWrap;
        end_stream(cpu);
        return kRingEnds;
    }
    const Ptr<StreamSlotHeader> first = stream->ring;
    if (first->state != kSlotFree) return kNoRoom;
    // The header was already read into the old slot, so it moves to slot 0, where the data will
    // follow. The old slot sends the player round.
    sdk_copy_words({first.address}, {slot.address}, sizeof(StreamSlotHeader) / 4);
    slot->state = kSlotWrap;
    stream->write = 0;
    stream->slot = first;
    return kAccepted;
}

Outcome begin_frame(CpuState& cpu, Ptr<StreamSlotHeader> slot) {
    stream->frame = u16(slot->frame);
    // Frame numbers are cut to 16 bits, so they cannot reach kStreamForever.
    if (stream->end_frame && stream->frame >= stream->end_frame) {
        drop_partial_frame();
        end_stream(cpu);
        return kEndReached;
    }
    const Outcome outcome = make_room(cpu, slot);
    if (outcome == kAccepted) stream->frame_start = stream->write;
    return outcome;
}

Outcome place_sector(CpuState& cpu, Ptr<StreamSlotHeader> slot) {
    if (stream->waiting && stream->start_frame && stream->start_frame != u16(slot->frame)) return kNothing;
    stream->waiting = 0;
    if (!is_of_stream(slot)) return kForeign;
    if (!is_next(slot)) return drop_partial_frame(), kOutOfOrder;
    return slot->sector == 0 ? begin_frame(cpu, slot) : kAccepted;
}

Outcome accept_sector(CpuState& cpu, Ptr<StreamSlotHeader> slot) {
    const bool is_last = slot->sectors == slot->sector + 1;
    stream->sectors += 1;
    stream->finishing = is_last;  // first: the end of the transfer, an interrupt, resets it
    if (!read_data(cpu, is_last)) {
        // No transfer, so no interrupt to reset it: left at 1 it would keep out the sectors that
        // follow.
        stream->finishing = 0;
        drop_partial_frame();
        slot->state = kSlotFree;
        return kDriveFailed;
    }
    if (is_last) {
        stream->channel = stream->next_channel;
        stream->sectors = 0;
        stream->frame = 0;
    }
    slot->state = kSlotFilled;
    // After read_data, which finds the data's place by `write`. sdk_stream_frame_done makes this
    // value the next frame's start.
    stream->write += 1;
    return kAccepted;
}

Outcome take_sector(CpuState& cpu) {
    // While the movie decoder's transfer runs, the sector is left in the drive, and `postponed`
    // tells the player to fetch it.
    if (stream->in_one_go == 1 && *ports->movie_dma & kDmaRunning) {
        stream->postponed = 1;
        return kPostponed;
    }
    constexpr u8 kSeekFailed = 0x04;
    const StackLocal<CdAnswer> answer(cpu);
    if (sdk_cd_ready_sync(cpu, true, answer) != kCdDataReady) return kNothing;
    if (answer->byte[0] & kSeekFailed) return kDriveFailed;

    const Ptr<StreamSlotHeader> slot = stream->ring.get() + stream->write;
    stream->slot = slot;
    if (slot->state != kSlotFree) return kRingFull;
    const Outcome outcome = read_header(cpu, slot) ? place_sector(cpu, slot) : kDriveFailed;
    if (outcome == kAccepted) return accept_sector(cpu, stream->slot);  // which may be slot 0 now
    // The header from the disc has overwritten the state, so the slot is made free again. After
    // kRingEnds it holds the wrap mark.
    if (outcome != kRingEnds) slot->state = kSlotFree;
    return outcome;
}

void sdk_stream_data_ready(CpuState& cpu) { sdk_stream_read_sector(cpu); }

// Marks just the frame's first slot as complete: that is where the player looks, and its header
// tells how many slots belong to it.
void sdk_stream_frame_done(CpuState& cpu) {
    cpu_enter(cpu);
    const Ptr<StreamSlotHeader> slot = stream->ring.get() + stream->frame_start;
    slot->state = kSlotComplete;
    last_frame->position = slot->position;
    last_frame->frame = slot->frame;
    stream->frame_start = stream->write;
    call_back(cpu, stream->frame_callback);
    // Last, so that no new sector is taken while the callback is at work.
    stream->finishing = 0;
}

// --- Start and end -------------------------------------------------------------------------------

void sdk_stream_set_frames(u32 waiting, u32 start, u32 end) {
    stream->waiting = waiting;
    stream->start_frame = start;
    stream->end_frame = end;
}

u32 sdk_cd_set_aux_callback(u32 callback) {  // which nobody calls
    constexpr Ptr<Ram<u32>> kept{0x80014D74};
    const u32 old = *kept;
    *kept = callback;
    return old;
}

}  // namespace

void sdk_stream_read_sector(CpuState& cpu) {
    cpu_enter(cpu);
    if (stream->finishing) return;
    // kNothing is 0 and is not stored, so the last real outcome stays readable.
    if (const Outcome outcome = take_sector(cpu)) *last_outcome = outcome;
}

// Resets the place in the stream, but not the ring's slots and indexes, which sdk_stream_set_ring
// does. With a start frame of 0, `waiting` holds nothing back.
void sdk_stream_init(u32 transfer, u32 start, u32 end, u32 frame_callback, u32 end_callback) {
    sdk_stream_set_frames(1, start, end);
    stream->unused2 = 0;
    stream->frame_callback = frame_callback;
    stream->in_one_go = transfer & 1;
    stream->channel = 0;
    stream->next_channel = 0;
    stream->sectors = 0;
    stream->frame = 0;
    stream->end_callback = end_callback;
}

bool sdk_stream_start_read(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    // The command takes its parameter by address. kStreamHandlers is bit 8 and falls away in the
    // u8.
    const StackLocal<Ram<u8>> drive_mode(cpu);
    *Ptr<Ram<u8>>(drive_mode) = u8(mode);
    sdk_cd_control_ack(cpu, kCdSetMode, drive_mode, {});
    if (mode & kStreamHandlers) {
        // Decides whether read_header skips 12 bytes. Set before the read begins, as are the
        // callbacks.
        last_frame->data_first = !(mode & kCdWholeSectors);
        sdk_stream_set_dma_callback(cpu, address_of<sdk_stream_frame_done>());
        sdk_cd_ready_callback(address_of<sdk_stream_data_ready>());
    }
    return sdk_cd_control_ack(cpu, kCdReadStream, {}, {});
}

void sdk_stream_remove_handlers(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_enter_critical_section(cpu);
    sdk_stream_set_dma_callback(cpu, 0);
    if (cd->other_callbacks == 1) sdk_cd_set_aux_callback(0);
    else sdk_cd_ready_callback(0);
    **last_index = 0;
    **last_request = 0;
    sdk_exit_critical_section(cpu);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001E734, translated<sdk_stream_read_sector>},
    {0x8001F07C, translated<sdk_stream_dma_from_cd>},
    {0x8001F8B4, translated<sdk_stream_remove_handlers>},
    {0x8001F934, translated<sdk_stream_start_read>},
    {0x8001F9B8, translated<sdk_stream_data_ready>},
    {0x8001FD64, translated<sdk_stream_init>},
    {0x800281C0, translated<sdk_stream_frame_done>},
    {0x800282E0, translated<sdk_cd_set_aux_callback>},
    {0x80028330, translated<sdk_stream_set_frames>},
});
