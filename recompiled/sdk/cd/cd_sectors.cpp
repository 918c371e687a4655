/*
 * Reads runs of sectors into memory while the game goes on. sdk_cd_read puts the caller's
 * callbacks aside and starts the drive at the position it was last sent to, so that position must
 * be set beforehand. Each sector that is ready then calls sdk_cd_read_sector_ready, which moves it
 * by DMA and counts it. The last one ends the read: the drive is paused and the callbacks go back.
 * sdk_cd_read_sync watches the same state from outside and restarts a read that failed or fell
 * silent. A restart begins again at the first sector.
 */
#include "sdk/cd/cd_sectors.h"

#include "sdk/callbacks.h"
#include "sdk/cd/cd_library.h"
#include "sdk/device_wait.h"
#include "sdk/dma_callbacks.h"
#include "sdk/print.h"
#include "sdk/vblank.h"

namespace {

// Shared by the callbacks that run at interrupts and by whoever waits for the read. There is one
// such record, so one read at a time.
struct CdReadState {
    Ram<s32> count;
    Ram<u32> start, to;
    Ram<u32> mode, sector_words;
    Ram<s32> left;                        // below 0: the read has failed and starts again
    Ram<s32> last_sector_at, started_at;  // in vertical blanks
    Ram<s32> next_sector;
    Ram<u32> pausing;                                         // 1: the drive comes to rest
    Ram<u32> callers_completion, callers_ready, callers_dma;  // callbacks that they get back
    Ram<u32> answer;
};
static_assert(sizeof(CdReadState) == 56);
constexpr Ptr<CdReadState> read{0x800341F8};

constexpr u32 kHeaderWords = 3, kDataWords = 512;
constexpr u32 words_in_sector(u32 mode) {
    // Without the header comes first when both bits are set. The two sizes differ by the header's
    // three words: 585 - 3 = 582.
    if (mode & kCdWithoutHeader) return 582;
    return mode & kCdWholeSectors ? 585 : kDataWords;
}
constexpr s32 kMostSilence = 60, kMostTime = 1200;  // vertical blanks

constexpr Text kWrongSectorText{0x80019988}, kLidText{0x800199A0}, kAgainText{0x800199B8};

s32 now() { return s32(*vertical_blanks); }
// The limit itself is still in time: a read started at blank 100 runs out at 1301.
bool out_of_time() { return read->started_at + kMostTime < now(); }

// --- Moving a sector -----------------------------------------------------------------------------

struct SectorPorts {
    Ram<IoPtr<u8>> index, request;
    Ram<IoPtr<u32>> bus_delay, drive_delay, dma_enable, dma_control, dma_address, dma_size;
};
static_assert(sizeof(SectorPorts) == 32);
constexpr Ptr<SectorPorts> ports{0x80034DA8}, ports2{0x80038F08};  // two copies

// The index selects the bank before the request for data is written. Enabling the channel keeps
// the bits of the others. The size holds the words below and one block above: 512 words give
// 0x00010200. It can fail with the bus already set to fast, so a caller that moves in one go has
// to slow it again.
bool start_transfer(CpuState& cpu, Ptr<SectorPorts> port, u32 to, u32 words, u32 control) {
    constexpr u8 kHasData = 0x40;
    *port->index = kCdCommands;
    *port->request = 0x80;
    *port->drive_delay = control == kInOneGo ? 0x00020943 : 0x21020843;
    *port->bus_delay = control == kInOneGo ? kFastBus : kSlowBus;
    *port->dma_enable |= dma_channel_on(kDmaCd);
    *port->dma_address = to;
    *port->dma_size = words | 1 << 16;
    // The DMA may start only once the drive has data to give, so its control register is written
    // last.
    if (!device_answers(cpu, [&] { return *port->index & kHasData; })) return false;
    *port->dma_control = control;
    return true;
}

s32 sdk_cd_dma_read(CpuState& cpu, u32 to, u32 words) {
    cpu_enter(cpu);
    // Failure at either step falls through to the line that slows the bus again, so it is restored
    // on every way out.
    const bool done = start_transfer(cpu, ports, to, words, kInOneGo) &&
                      device_answers(cpu, [] { return !(*ports->dma_control & kDmaRunning); });
    *ports->bus_delay = kSlowBus;
    return done ? 0 : kCdFailed;
}

// These do not wait for the end of the transfer.
s32 sdk_cd_dma_begin(CpuState& cpu, u32 to, u32 words) {
    cpu_enter(cpu);
    // Moving in pieces uses the slow bus from the start, so nothing has to be set back afterwards.
    return start_transfer(cpu, ports2, to, words, kInPieces) ? 0 : kCdFailed;
}
bool sdk_cd_begin_sector(CpuState& cpu, u32 to, u32 words) { return sdk_cd_dma_begin(cpu, to, words) == 0; }

// --- The sectors of a read -----------------------------------------------------------------------

// A read can also count its sectors when their transfers have ended. The game never asks for that.
bool counts_transfers() { return cd->read_options & 1; }
u32 set_transfer_callback(CpuState& cpu, u32 callback) {
    // The option is looked up at each call, so it must not change during a read: the caller's
    // callback is taken and given back through here.
    return counts_transfers() ? sdk_stream_set_dma_callback(cpu, callback) : 0;
}

// Runs when the pause that closes a read is done. The caller's completion callback returns only
// now, so that it does not hear of a command that the caller never gave.
void sdk_cd_read_pause_done() {
    sdk_cd_sync_callback(read->callers_completion);
    read->pausing = 0;
}

void end_read(CpuState& cpu, CdEvent how, u32 answer) {
    sdk_cd_ready_callback(read->callers_ready);
    set_transfer_callback(cpu, read->callers_dma);
    // This has to be in place before the pause is sent, or nobody would clear pausing.
    sdk_cd_sync_callback(address_of<sdk_cd_read_pause_done>());
    sdk_cd_control_nowait(cpu, kCdPause, {});
    read->pausing = 1;
    // The callback is told while the drive still comes to rest. A read begun from here on first
    // waits for that.
    if (const u32 callback = cd->read_callback) call_at(cpu, callback, how, answer);
}

void count_sector() {
    // 512 words move the target on by 2048 bytes.
    read->to += 4 * read->sector_words;
    read->left -= 1;
    read->next_sector += 1;
}

void sdk_cd_read_dma_done(CpuState& cpu) {
    // Used when transfers are counted. The count is then taken here and not in take_sector, since
    // a transfer that has begun has not yet arrived.
    cpu_enter(cpu);
    count_sector();
    if (read->left == 0) end_read(cpu, kCdComplete, read->answer);
}

bool move_data(CpuState& cpu, u32 to, u32 words) {
    // The first way returns once the transfer has begun, the second when it has ended.
    return counts_transfers() ? sdk_cd_begin_sector(cpu, to, words) : sdk_cd_get_sector(cpu, to, words);
}

bool is_next_sector(CpuState& cpu) {
    const StackLocal<Ram<u32>[kHeaderWords]> header(cpu);
    const u32 address = Ptr<Ram<u32>[kHeaderWords]>(header).address;
    // The header's transfer must not be counted as a sector, so the callback is off while it runs.
    // It also has to end before the data can use the channel.
    set_transfer_callback(cpu, 0);
    const bool moved =
        move_data(cpu, address, kHeaderWords) && (!counts_transfers() || sdk_cd_dma_sync(cpu, false) == 0);
    set_transfer_callback(cpu, address_of<sdk_cd_read_dma_done>());
    // The header begins with the sector's position. 00:02:16 is sector 16, and any other than the
    // expected one means that the drive skipped or repeated some.
    return moved && sdk_cd_pos_to_int({address}) == read->next_sector;
}

bool take_sector(CpuState& cpu) {
    // The drive is always told to send whole sectors. For plain data, reading the header here also
    // takes it out of the way, so that the next 512 words are the data. Larger sizes go to the
    // caller unchecked.
    if (read->sector_words == kDataWords && !is_next_sector(cpu)) {
        sdk_puts(cpu, kWrongSectorText);
        return false;
    }
    if (!move_data(cpu, read->to, read->sector_words)) return false;
    if (!counts_transfers()) count_sector();
    return true;
}

s32 sdk_cd_read_restart(CpuState&, bool again);

void sdk_cd_read_sector_ready(CpuState& cpu, u8 event, u32 answer) {
    cpu_enter(cpu);
    read->answer = answer;
    // Any other event, or a sector that cannot be taken, spoils the read. A sector that comes when
    // none are left to take is ignored.
    if (event != kCdDataReady || (read->left > 0 && !take_sector(cpu))) read->left = -1;
    read->last_sector_at = now();

    if (read->left < 0) sdk_cd_read_restart(cpu, true);
    // Time is looked at after the restart as well. A read that is out of time ends as an error,
    // even if this was its last sector.
    if (out_of_time()) read->left = -1;
    if (read->left == 0) end_read(cpu, kCdComplete, answer);
    else if (out_of_time()) end_read(cpu, kCdError, answer);
}

// --- The read as a whole -------------------------------------------------------------------------

// The game may wait for the player to shut the lid: that time does not count as long as the drive answers.
void wait_for_lid(CpuState& cpu) {
    // Called over and over while the lid is open, so the text is held to blanks that 64 divides.
    if (now() % 64 == 0) sdk_puts(cpu, kLidText);
    const bool answers = sdk_cd_sync(cpu, false, {}) != kCdFailed;
    // Not waited for here; the next call's sdk_cd_sync does that.
    sdk_cd_control_nowait(cpu, kCdStatus, {});
    if (answers) read->started_at = now();
}

// Where the read begins, and how the drive reads.
bool prepare(CpuState& cpu, bool again) {
    constexpr CdParameters position{FIELD(cd, position).address};
    constexpr CdParameters mode{FIELD(read, mode).address};
    // The drive has moved on since the read began, so it is paused and sent back to the first
    // sector.
    if (again) {
        sdk_puts(cpu, kAgainText);
        sdk_cd_control_ack(cpu, kCdPause, {}, {});
        if (!sdk_cd_control_ack(cpu, kCdSetLocation, position, {})) return false;
    }
    sdk_cd_flush();
    // The mode is sent when it differs from the last one sent. After a failure it is sent in any
    // case.
    if ((again || cd->mode != *mode) && !sdk_cd_control_ack(cpu, kCdSetMode, mode, {})) return false;
    read->next_sector = sdk_cd_pos_to_int({position.address});
    return true;
}

s32 sdk_cd_read_restart(CpuState& cpu, bool again) {
    cpu_enter(cpu);
    // With no callbacks set, the answers to the commands below reach neither the caller nor
    // sdk_cd_read_sector_ready.
    sdk_cd_sync_callback(0);
    sdk_cd_ready_callback(0);
    set_transfer_callback(cpu, 0);
    const bool open = cd->status & kCdLidOpened;
    if (open) wait_for_lid(cpu);
    // -1 counts as stalled, so the next look by sectors_to_come tries again.
    if (open || !prepare(cpu, again)) return read->left = -1;

    sdk_cd_ready_callback(address_of<sdk_cd_read_sector_ready>());
    set_transfer_callback(cpu, address_of<sdk_cd_read_dma_done>());
    // What had arrived is read again: target and count both go back to the beginning.
    read->to = read->start;
    sdk_cd_control_nowait(cpu, kCdRead, {});
    read->left = read->count;
    read->last_sector_at = now();
    return read->left;
}

void wait_for_last_pause(CpuState& cpu) {
    constexpr f64 kMostPause = 2;
    const auto has_paused = [] { return !read->pausing; };
    // If the pause is never reported, its end is carried out by hand, so that the caller's
    // callback still comes back.
    if (!device_answers(cpu, has_paused, kMostPause)) sdk_cd_read_pause_done();
}

bool is_stalled() { return read->left < 0 || read->last_sector_at + kMostSilence < now(); }

s32 sectors_to_come(CpuState& cpu) {
    // The order matters: a finished read is reported as such even when its time has run out since,
    // and a stalled one is restarted only while time is left.
    if (read->left == 0 && !read->pausing) return 0;
    if (out_of_time()) return kCdFailed;
    if (!is_stalled()) return read->left;
    sdk_cd_read_restart(cpu, true);
    // Gives the full count even if the restart failed. In that case left is -1 and the next
    // question tries once more.
    return read->count;
}

u32 sdk_cd_set_dma_callback(CpuState& cpu, u32 callback) { return sdk_stream_set_dma_callback(cpu, callback); }

// 0x59 gives 5 * 10 + 9 = 59.
u8 from_digits(u8 byte) { return u8((byte >> 4) * 10 + (byte & 15)); }
// The reverse: 74 gives 0x74. Two digits hold values up to 99.
u8 to_digits(s32 value) { return u8((value / 10 << 4) + value % 10); }

}  // namespace

bool sdk_cd_read(CpuState& cpu, s32 count, u32 to, u32 mode) {
    cpu_enter(cpu);
    // Must come before the callbacks are saved: until the pause is over, the completion callback
    // is the library's own and would be saved as the caller's.
    wait_for_last_pause(cpu);
    read->mode = mode | kCdWholeSectors;
    // Taken from the mode as the caller gave it, without the bit added above, so that a plain read
    // still counts 512 words.
    read->sector_words = words_in_sector(mode);
    read->start = to;
    read->count = count;
    read->callers_completion = sdk_cd_sync_callback(0);
    read->callers_ready = sdk_cd_ready_callback(0);
    read->callers_dma = set_transfer_callback(cpu, 0);
    read->started_at = now();
    // A drive that is still busy is brought to rest first, and this waits until it is.
    if (cd->status & kCdAtWork) sdk_cd_control_done(cpu, kCdPause, {}, {});
    return sdk_cd_read_restart(cpu, false) > 0;
}

s32 sdk_cd_read_sync(CpuState& cpu, bool ask, Ptr<CdAnswer> answer) {
    cpu_enter(cpu);
    s32 left = 0;
    const auto is_over = [&] {
        left = sectors_to_come(cpu);
        // Asking looks once and leaves. Waiting goes on until failure, or until every sector is in
        // and the drive rests.
        return ask || left < 0 || (left == 0 && !read->pausing);
    };
    bool has_ended = false, waited_for_lid = false;
    do {
        const s32 started = read->started_at;
        has_ended = device_answers(cpu, is_over, kMostTime / 60);
        // wait_for_lid moves the start on while the lid is open. If that happened, the wait that
        // just ran out is begun anew.
        waited_for_lid = started != read->started_at;
    } while (!has_ended && waited_for_lid);
    if (!has_ended) left = kCdFailed;
    sdk_cd_ready_sync(cpu, true, answer);
    // With every sector in but the drive still pausing, asking gives 1, so that 0 means that both
    // are over.
    return left == 0 && read->pausing ? 1 : left;
}

bool sdk_cd_get_sector(CpuState& cpu, u32 to, u32 words) { return sdk_cd_dma_read(cpu, to, words) == 0; }

// Two seconds of 75 frames.
constexpr s32 kLeadIn = 150;

s32 sdk_cd_pos_to_int(Ptr<CdPosition> position) {
    // 00:02:16 gives 2 * 75 + 16 - 150 = sector 16.
    const s32 seconds = from_digits(position->minute) * 60 + from_digits(position->second);
    return seconds * 75 + from_digits(position->frame) - kLeadIn;
}
Ptr<CdPosition> sdk_cd_int_to_pos(s32 sector, Ptr<CdPosition> position) {
    // Sector 10000 becomes 10150 frames: 135 seconds and 25 frames, so 02:15:25. The fourth byte
    // of the position is not written.
    const s32 frames = sector + kLeadIn;
    position->frame = to_digits(frames % 75);
    position->second = to_digits(frames / 75 % 60);
    position->minute = to_digits(frames / 75 / 60);
    return position;
}

u32 sdk_stream_set_dma_callback(CpuState& cpu, u32 callback) { return sdk_set_dma_callback(cpu, kDmaCd, callback); }

static const TranslatedFunctions functions(kMain, {
    {0x80023D40, translated<sdk_cd_pos_to_int>},
    {0x80023DC0, translated<sdk_cd_int_to_pos>},
    {0x80025C60, translated<sdk_cd_get_sector>},
    {0x800277B0, translated<sdk_cd_read_pause_done>},
    {0x800277E4, translated<sdk_cd_read_sector_ready>},
    {0x80027A58, translated<sdk_cd_read_dma_done>},
    {0x80027B28, translated<sdk_cd_read_restart>},
    {0x80027EB0, translated<sdk_cd_read>},
    {0x8002804C, translated<sdk_cd_read_sync>},
    {0x800282B0, translated<sdk_cd_set_dma_callback>},
    {0x80028300, translated<sdk_stream_set_dma_callback>},
    {0x8002F9F0, translated<sdk_cd_dma_read>},
    {0x8002FB00, translated<sdk_cd_begin_sector>},
    {0x800306E0, translated<sdk_cd_dma_begin>},
});
