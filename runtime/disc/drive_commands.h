// What programs can tell the CD drive, and what it answers.
#pragma once
#include "host/types.h"

enum CdCommand : u8 {
    kCdStatus = 1,
    kCdSetLocation = 2,
    kCdPlay = 3,
    kCdForward = 4,
    kCdBackward = 5,
    kCdRead = 6,
    kCdStartMotor = 7,
    kCdStop = 8,
    kCdPause = 9,
    kCdInitialise = 10,
    kCdMute = 11,
    kCdDemute = 12,
    kCdSetFilter = 13,
    kCdSetMode = 14,
    kCdMode = 15,
    kCdLastHeader = 16,
    kCdLocation = 17,
    kCdSetSession = 18,
    kCdTracks = 19,
    kCdTrackTime = 20,
    kCdSeek = 21,
    kCdSeekSound = 22,
    kCdTest = 25,
    kCdIdentify = 26,
    kCdReadStream = 27,  // goes on when a sector cannot be read
    kCdReset = 28,
    kCdReadContents = 30
};
enum CdEvent : u8 { kCdDataReady = 1, kCdComplete, kCdAcknowledged, kCdDataEnd, kCdError };
enum CdStatusBits : u32 {
    kCdHasFailed = 0x01,
    kCdMotorRuns = 0x02,
    kCdLidOpened = 0x10,
    kCdReads = 0x20,
    kCdSeeks = 0x40,
    kCdPlays = 0x80,
    kCdAtWork = kCdReads | kCdSeeks | kCdPlays
};
enum CdModeBits : u32 {
    kCdPausesAtEnd = 0x02,    // of a track
    kCdReports = 0x04,        // where it plays
    kCdFilters = 0x08,        // by the file and the channel of a sector
    kCdWithoutHeader = 0x10,  // 2328 bytes a sector, behind the header
    kCdWholeSectors = 0x20,   // 2340 bytes, all but the first 12
    kCdPlaysXa = 0x40,        // sound among the data
    kCdDoubleSpeed = 0x80
};
