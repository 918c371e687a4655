// A movie comes from the disc without a stop: its sectors go into the ring (stream_ring.h) as the drive reads them.
//
//     sdk_stream_set_ring(ring, slots);
//     sdk_stream_init(cpu, kStreamInPieces, 0, kStreamForever, 0, 0);
//     sdk_cd_control_done(cpu, kCdSeek, position, {});
//     sdk_stream_start_read(cpu, kStreamHandlers | kCdDoubleSpeed);
#pragma once
#include "console/calls.h"

constexpr u32 kStreamInPieces = 0, kStreamInOneGo = 1;  // the CPU may work between the pieces of a transfer
constexpr u32 kStreamForever = 0xFFFFFFFF;

// Frames from `start` on, 0: from the next one, up to `end`. Callbacks for each frame, and for the end; 0: none.
void sdk_stream_init(u32 transfer, u32 start, u32 end, u32 frame_callback, u32 end_callback);

constexpr u32 kStreamHandlers = 0x100;  // beside the drive's mode
bool sdk_stream_start_read(CpuState&, u32 mode);
void sdk_stream_remove_handlers(CpuState&);  // after the drive was stopped

// Takes the sector that is ready. The player calls it for one that was left in the drive (StreamState::postponed).
void sdk_stream_read_sector(CpuState&);
