#include "sys/sound/sound_music.h"

#include "sdk/cd/cd_drive.h"
#include "sdk/cd/cd_files.h"
#include "sdk/cd/cd_sectors.h"
#include "sdk/device_wait.h"
#include "sdk/vblank.h"
#include "sys/frames.h"
#include "sys/options.h"
#include "sys/sound/sound_manager.h"
#include "sys/video.h"

namespace {

constexpr u32 kChannels = 8;

// A channel can start again in steps, each with a command that must have ended before the next.
enum RestartStep : u8 { kPlaying, kPausing, kSeeking, kStarting };
constexpr u8 kStepCommands[] = {0, kCdPause, kCdSeekSound, kCdReadStream};

struct ChannelLengths {
    Ram<s32> sectors[kChannels];
};
struct MusicState {
    Ram<Ptr<ChannelLengths>> lengths;  // of the open file
    ChannelLengths tables[3];
    Ram<u8> step, channel;
    Ram<u16> unused;
    Ram<u32> others;  // the sound manager's
    Ram<u32> again_and_again;
    Ram<u8> is_playing, failed_command, frames, checks, is_open;
};
static_assert(offsetof(MusicState, is_open) == 0x8004543C - 0x800453C8);
constexpr Ptr<MusicState> music{0x800453C8};

struct MusicFile {
    Ram<u8> mode, unused[3];
    CdAnswer answer;
    Ram<u32> unused2[2];
    CdFileRecord file;
    Ram<u8> filter_file, filter_channel, unused3[2];
    Ram<s32> start, end, sector;  // of the channel; the drive was at `sector` when it was last asked
};
static_assert(sizeof(MusicFile) == 0x80046550 - 0x80046514);
constexpr Ptr<MusicFile> disc{0x80046514};

constexpr CdParameters kMode{disc.address}, kStart{FIELD(disc, file).address};
constexpr CdParameters kFilter{FIELD(disc, filter_file).address};
constexpr Ptr<CdAnswer> kAnswer = FIELD(disc, answer);

// The drive may refuse at first, after the lid was open. False: it goes on refusing, and there is no music.
bool insist(CpuState& cpu, u8 command, CdParameters parameters) {
    constexpr f64 kPatience = 5;
    const auto obeys = [&] { return sdk_cd_control_done(cpu, command, parameters, {}); };
    if (device_answers(cpu, obeys, kPatience)) return true;
    music->is_playing = 0;
    return false;
}

void sys_xa_read_start(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_cd_control_done(cpu, kCdReadStream, kStart, {});
    disc->sector = disc->start;
}

bool start_channel(CpuState& cpu, u8 channel) {
    disc->filter_file = 1;
    disc->filter_channel = channel;
    if (!insist(cpu, kCdSetFilter, kFilter)) return false;

    const s16 length = sounds->music_length;
    disc->start = sdk_cd_pos_to_int({kStart.address});
    disc->end = disc->start + (length >= 0 ? length : s32(music->lengths->sectors[channel % kChannels]));
    sys_xa_read_start(cpu);
    music->channel = channel;
    music->step = kPlaying;
    return true;
}

void sys_xa_set_channel(CpuState& cpu, u8 channel) { start_channel(cpu, channel); }

s32 sys_xa_music_level() { return game_options->music_volume * 4; }

// --- Looking for the end -------------------------------------------------------------------------

void end_channel(CpuState& cpu, u8 command) {
    if (!music->again_and_again) {
        if (command != kCdPause) sys_xa_stop(cpu);
        return;
    }
    sdk_cd_control_nowait(cpu, kCdPause, {});
    sys_xa_set_channel(cpu, music->channel < kChannels ? u8(music->channel) : 0);
}

// The answer to the question of one check is read at the next.
void follow(CpuState& cpu, u8 command) {
    if (disc->sector > disc->end) return end_channel(cpu, command);
    constexpr u32 kOnDisc = 5;
    if (command == kCdLocation)
        if (const s32 sector = sdk_cd_pos_to_int({kAnswer.address + kOnDisc}); sector > 0) disc->sector = sector;
    sdk_cd_control_nowait(cpu, kCdLocation, {});
}

// The game itself starts a channel all at once, and never leaves a step to be gone on with.
void restart(CpuState& cpu, u8 command, bool failed) {
    if (music->step > kStarting) {
        if (failed) sdk_cd_control_nowait(cpu, kCdStatus, {});
        return;
    }
    if (command != kStepCommands[music->step]) return;
    if (!failed && music->step == kStarting) {
        music->step = kPlaying;
        disc->sector = disc->start;
        return;
    }
    if (!failed) ++music->step;
    const u8 next = kStepCommands[music->step];
    sdk_cd_control_nowait(cpu, next, next == kCdSeekSound ? kStart : CdParameters{});
}

}  // namespace

void sys_xa_open(CpuState& cpu, Text file, u32 lengths) {
    cpu_enter(cpu);
    sys_xa_stop(cpu);
    music->is_open = bool(sdk_cd_search_file(cpu, {kStart.address}, file));
    if (music->is_open) music->lengths = FIELD(music, tables) + lengths;
}

void sys_xa_play(CpuState& cpu, u8 channel, bool again_and_again) {
    cpu_enter(cpu);
    music->is_playing = 0;
    if (!music->is_open) return;
    disc->mode = kCdDoubleSpeed | kCdPlaysXa | kCdFilters;
    if (!insist(cpu, kCdSetMode, kMode)) return;
    sdk_cd_control_nowait(cpu, kCdPause, {});
    sdk_vsync(cpu, 4);
    if (!start_channel(cpu, channel)) return;
    music->is_playing = 1;
    music->again_and_again = again_and_again;
}

void sys_xa_stop(CpuState& cpu) {
    cpu_enter(cpu);
    if (!music->is_open || !music->is_playing) return;
    music->is_playing = 0;
    music->step = kPlaying;
    sdk_cd_control_done(cpu, kCdPause, {}, {});
    sys_xa_mix_full(cpu);
}

void sys_xa_resume(CpuState& cpu) {
    cpu_enter(cpu);
    if (!music->is_open || !insist(cpu, kCdReadStream, {})) return;
    music->step = kPlaying;
    music->is_playing = 1;
}

// Nothing gets quieter: the music goes on for a moment that is longer the louder it is, and who calls then stops it.
void sys_xa_fade_out(CpuState& cpu) {
    cpu_enter(cpu);
    for (s32 level = sys_xa_music_level(); level != 0;) {
        sys_xa_mix_full(cpu);
        level = level * 3 / 4;
        wait_for_blank(cpu);
    }
}

void sys_xa_mix_full(CpuState& cpu) {
    cpu_enter(cpu);
    const StackLocal<CdVolumes> volumes(cpu);
    volumes->left_to_left = volumes->right_to_right = 127;
    sdk_cd_mix(volumes);
}

void sys_xa_monitor(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u8 kFramesBetweenChecks = 64;
    if (!music->is_playing || ++music->frames % kFramesBetweenChecks != 1) return;
    ++music->checks;
    const s32 event = sdk_cd_sync(cpu, true, kAnswer);
    if (event != kCdComplete && event != kCdError) return;

    const bool failed = event == kCdError;
    const u8 command = sdk_cd_current_command();
    if (failed) music->failed_command = command;
    if (music->step != kPlaying) restart(cpu, command, failed);
    else if (!failed) follow(cpu, command);
    else sdk_cd_control_nowait(cpu, command == kCdLocation ? kCdLocation : kCdReadStream, {});
}

static const TranslatedFunctions functions(kSys, {
    {0x8003D7DC, translated<sys_xa_read_start>},
    {0x8003D814, translated<sys_xa_monitor>},
    {0x8003DA6C, translated<sys_xa_open>},
    {0x8003DAE4, translated<sys_xa_play>},
    {0x8003DC34, translated<sys_xa_mix_full>},
    {0x8003DC68, translated<sys_xa_music_level>},
    {0x8003DC78, translated<sys_xa_stop>},
    {0x8003DCFC, translated<sys_xa_resume>},
    {0x8003DD50, translated<sys_xa_set_channel>},
    {0x8003DE28, translated<sys_xa_fade_out>},
});
