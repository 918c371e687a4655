// Commands to the CD drive, and its answers.
//
// The answers come by interrupt, at a poll point of whatever the game is doing. They are kept until somebody asks
// (sdk_cd_sync, sdk_cd_ready_sync), and told to the two callbacks: one hears how commands end, the other of data.
#pragma once
#include "console/calls.h"
#include "disc/drive_commands.h"

constexpr s32 kCdFailed = -1, kCdNoParameters = -2;

// Two decimal digits a byte, counted from two seconds before the first sector.
struct CdPosition {
    Ram<u8> minute, second, frame, unused;
};
struct CdAnswer {
    Ram<u8> byte[8];  // the first is the drive's status
};
using CdParameters = Ptr<Ram<u8>>;

// These ask for the drive's status first when the lid was opened, send it to the position that a command takes, and try
// four times. Answers and parameters may be null.
bool sdk_cd_control_ack(CpuState&, u8 command, CdParameters, Ptr<CdAnswer>);   // until the drive has begun
bool sdk_cd_control_done(CpuState&, u8 command, CdParameters, Ptr<CdAnswer>);  // until it is done
bool sdk_cd_control_nowait(CpuState&, u8 command, CdParameters);

// One command and no more. 0, kCdFailed or kCdNoParameters.
s32 sdk_cd_issue(CpuState&, u8 command, CdParameters, Ptr<CdAnswer>, bool no_wait);

// They wait for a CdEvent, which is told once, or only ask: 0 is none yet. kCdFailed: the drive did not answer in time.
s32 sdk_cd_sync(CpuState&, bool ask, Ptr<CdAnswer>);
s32 sdk_cd_ready_sync(CpuState&, bool ask, Ptr<CdAnswer>);
s32 sdk_cd_dma_sync(CpuState&, bool ask);  // the transfer of a sector: 0 ended, 1 runs

u32 sdk_cd_sync_callback(u32 callback);  // these two give the callback that was there
u32 sdk_cd_ready_callback(u32 callback);

u8 sdk_cd_current_command();

void sdk_cd_irq_callback(CpuState&);
void sdk_cd_flush();  // forgets every answer
