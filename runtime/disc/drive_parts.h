// The CD drive from the inside: what it keeps, and its parts by the file that does their work.
#pragma once
#include "disc/drive_commands.h"
#include "disc/image.h"

#include <array>
#include <deque>

struct ServedLevel;

struct DriveAnswer {
    CdEvent event;
    std::vector<u8> response;
    u64 due;                 // CPU cycles
    std::vector<u8> sector;  // of kCdDataReady
};

struct DriveVolumes {
    u8 left_to_left = 128, left_to_right = 0, right_to_right = 128, right_to_left = 0;
};

struct DriveState {
    // Registers
    u8 index;  // selects what registers 1 to 3 mean
    std::vector<u8> parameters, response;
    u32 response_at;
    u8 interrupt_enable = 0x1F, interrupt_flag;
    bool busy;
    DriveVolumes pending_volumes, volumes;
    bool xa_muted;

    // What the commands set
    u8 status = kCdMotorRuns;
    bool reading, playing, muted;
    u8 mode, filter_file, filter_channel;
    u32 position, seek_target;  // sectors
    bool seek_pending;
    bool read_normal;  // kCdRead, not kCdReadStream
    u32 track;         // that plays

    // Answers to come, and the data of the last one
    std::deque<DriveAnswer> answers;
    std::array<u8, 8> last_header;  // and subheader
    std::vector<u8> sector;
    std::array<u8, kRawSector> fifo;
    u32 fifo_at, fifo_end;

    // The custom level that is being played, and what its tunes need
    const ServedLevel* level;
    DiscFile tunes;  // the disc's file of them
    bool channel_told;
};
inline DriveState drive;

// drive.cpp
u8 drive_status();
void drive_answer(CdEvent, std::vector<u8> response, u64 delay, std::vector<u8> sector = {});
void drive_report_data(std::vector<u8> response, u64 delay, std::vector<u8> sector = {});
void drive_forget_data();  // that nobody has taken yet
void drive_start(bool playing, u64 delay);
void drive_halt();
const ServedLevel* drive_level();  // null: none of its own

// drive_commands.cpp
void drive_obey(u8 command);  // with drive.parameters
DiscTime drive_time_in_track(u32 track, u32 lba);

// drive_sound.cpp
void drive_play_sector(u32 lba, const u8* sector);     // of a sound track
void drive_play_xa_sector(u32 lba, const u8* sector);  // of sound among the data
void drive_tell_mix();                                 // for the status report
