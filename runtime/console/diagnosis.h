// What a developer can ask of a running game, once a vertical blank: the status report (log_level 2), RAM written to a
// file (VG_RAM_DUMP=vblank), a trace of RAM (VG_RAM_TRACE=first:last), bytes held in RAM (VG_POKE8).
#pragma once
#include "host/types.h"

void diagnose_vblank();
u64 ram_hash();

// Who has something to report keeps it here; the report takes it.
struct StatusCounters {
    s64 present_us;  // spent in presenting pictures
    s32 xa_sectors;  // of sound that came from the disc
    u32 cd_mix;      // the drive's four volumes, as it was last told
};
inline StatusCounters status_counters;
