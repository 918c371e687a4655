// Reading sectors of the disc into memory.
//
//     sdk_cd_control_ack(cpu, kCdSetLocation, position, {});
//     sdk_cd_read(cpu, count, to, kCdDoubleSpeed);
//     const bool done = sdk_cd_read_sync(cpu, false, {}) == 0;
//
// The sectors come by interrupt while the game goes on. When one is missing, the read starts again from the first.
#pragma once
#include "sdk/cd/cd_commands.h"

bool sdk_cd_read(CpuState&, s32 count, u32 to, u32 mode);

// Waits for the end, or only asks. Gives the sectors to come, 1 also while the drive comes to rest. kCdFailed: it took
// 20 seconds.
s32 sdk_cd_read_sync(CpuState&, bool ask, Ptr<CdAnswer>);

// The sector that is ready, from its next word on. False: there is none.
bool sdk_cd_get_sector(CpuState&, u32 to, u32 words);

s32 sdk_cd_pos_to_int(Ptr<CdPosition>);  // sector 0 lies at 00:02:00
Ptr<CdPosition> sdk_cd_int_to_pos(s32 sector, Ptr<CdPosition>);

u32 sdk_stream_set_dma_callback(CpuState&, u32 callback);  // hears when a sector's transfer has ended
