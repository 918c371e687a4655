#include "disc/drive_commands.h"

#include "disc/drive_parts.h"
#include "host/log.h"
#include "host/settings.h"

#include <algorithm>
#include <string>
#include <utility>

static u32 track_start(u32 number) {
    const auto track = disc_track(number);
    return track ? track->lba : 0;
}
DiscTime drive_time_in_track(u32 track, u32 lba) {
    const u32 start = track_start(track);
    return disc_time(lba < start ? start - lba : lba - start);  // the pregap counts down
}

namespace {

u32 from_bcd(u8 value) { return (value >> 4) * 10u + (value & 15); }

bool take_seek() {
    if (!drive.seek_pending) return false;
    drive.position = drive.seek_target;
    drive.seek_pending = false;
    return true;
}

void acknowledge(std::vector<u8> response, u64 delay = 20000) {
    drive_answer(kCdAcknowledged, std::move(response), delay);
}
void complete(u64 delay) { drive_answer(kCdComplete, {drive_status()}, delay); }

void set_location(const std::vector<u8>& time) {
    if (time.size() >= 3) {
        const u32 sectors = (from_bcd(time[0]) * 60 + from_bcd(time[1])) * 75 + from_bcd(time[2]);
        drive.seek_target = std::max(sectors, kLeadIn) - kLeadIn;
        drive.seek_pending = true;
    }
    acknowledge({drive_status()});
}

void play(const std::vector<u8>& parameters) {
    const auto track = parameters.empty() ? std::nullopt : disc_track(from_bcd(parameters[0]));
    if (track) drive.position = track->lba;
    else take_seek();
    drive.track = disc_track_of_lba(drive.position);
    drive_start(true, 0);
    acknowledge({u8(drive.status | kCdPlays)});
}

void read(bool normal) {
    drive.read_normal = normal;
    drive_start(false, take_seek() ? 30000 : 0);
    acknowledge({drive_status()});
}

void stop() {
    drive_halt();
    acknowledge({drive_status()});
    drive.status &= u8(~kCdMotorRuns);
    complete(300000);
}

void pause() {
    acknowledge({drive_status()});
    const bool was_busy = drive.reading || drive.playing;
    drive_halt();
    drive_forget_data();
    complete(was_busy ? 200000 : 9000);
}

void initialise() {
    drive_halt();
    drive.mode = 0;
    drive.status = kCdMotorRuns;
    acknowledge({drive_status()}, 60000);
    complete(120000);
}

void tell_location() {
    const u32 track = disc_track_of_lba(drive.position);
    const DiscTime relative = drive_time_in_track(track, drive.position),
                   absolute = disc_time(drive.position + kLeadIn);
    acknowledge({disc_bcd(track), 1, relative.minute, relative.second, relative.frame, absolute.minute, absolute.second,
                 absolute.frame});
}

void tell_track_time(const std::vector<u8>& parameters) {
    const u32 number = parameters.empty() ? 0 : from_bcd(parameters[0]);
    const auto [minute, second, frame] = disc_time((number ? track_start(number) : disc_sectors()) + kLeadIn);
    acknowledge({drive_status(), minute, second});
}

void log_command(u8 command) {
    std::string text;
    for (std::size_t i = 0; i < drive.parameters.size() && i < 8; ++i)
        text += {' ', "0123456789ABCDEF"[drive.parameters[i] >> 4], "0123456789ABCDEF"[drive.parameters[i] & 15]};
    log_printf("cd cmd %02X%s (pos %u mode %02X)\n", command, text.c_str(), drive.position, drive.mode);
}

}  // namespace

void drive_obey(u8 command) {
    if (settings.log_level > 1) log_command(command);
    const std::vector<u8> parameters = std::exchange(drive.parameters, {});
    drive.busy = true;
    const auto just = [] { acknowledge({drive_status()}); };
    switch (command) {
        case kCdStatus:
            just();
            drive.status &= u8(~kCdLidOpened);
            return;
        case kCdSetLocation: return set_location(parameters);
        case kCdPlay: return play(parameters);
        case kCdRead: return read(true);
        case kCdReadStream: return read(false);
        case kCdStartMotor:
            drive.status |= kCdMotorRuns;
            just();
            return complete(300000);
        case kCdStop: return stop();
        case kCdPause: return pause();
        case kCdInitialise: return initialise();
        case kCdMute:
        case kCdDemute:
            drive.muted = command == kCdMute;
            drive_tell_mix();
            return just();
        case kCdSetFilter:
            if (parameters.size() >= 2) drive.filter_file = parameters[0], drive.filter_channel = parameters[1];
            return just();
        case kCdSetMode:
            if (!parameters.empty()) drive.mode = parameters[0];
            return just();
        case kCdMode: return acknowledge({drive_status(), drive.mode, 0, drive.filter_file, drive.filter_channel});
        case kCdLastHeader: return acknowledge({drive.last_header.begin(), drive.last_header.end()});
        case kCdLocation: return tell_location();
        case kCdSetSession: just(); return complete(100000);
        case kCdTracks: return acknowledge({drive_status(), 1, disc_bcd(u32(disc_tracks().size()))});
        case kCdTrackTime: return tell_track_time(parameters);
        case kCdSeek:
        case kCdSeekSound:
            drive_halt();
            take_seek();
            just();
            return complete(120000);
        case kCdTest:  // 0x20 asks for the date of the drive's program
            if (!parameters.empty() && parameters[0] == 0x20) return acknowledge({0x94, 0x09, 0x19, 0xC0});
            return just();
        case kCdIdentify:  // a licensed disc
            just();
            return drive_answer(kCdComplete, {0x02, 0x00, 0x20, 0x00, 'S', 'C', 'E', 'A'}, 33000);
        case kCdReadContents: just(); return complete(500000);
        case kCdForward:
        case kCdBackward:
        case kCdReset: return just();
    }
    log_once("cd" + std::to_string(command), "cd: unknown command %02X\n", command);
    drive_answer(kCdError, {u8(drive_status() | kCdHasFailed), 0x40}, 20000);
}
