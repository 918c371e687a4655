// Reads files from the disc while the game goes on.
//
//     main_cd_read_start(cpu, file, to, size);
//     cd_reader_wait(cpu);
//
// One read at a time. Whatever the drive refuses or fails at is tried again at the next vertical blank.
#pragma once
#include "sdk/cd/cd_files.h"

struct CdReaderState {
    CdPosition position;  // of the next sector
    Ram<u32> sectors;     // still to come
    Ram<u16> step;
    Ram<u32> bytes;  // still to come, in whole words
    Ram<u8> busy;
    Ram<u32> to;
};
static_assert(sizeof(CdReaderState) == 24);
inline constexpr Ptr<CdReaderState> cd_reader{0x80010208};

void main_cd_init(CpuState&);  // the drive as well
void main_cd_read_start(CpuState&, Ptr<CdPosition> from, u32 to, u32 size);
void cd_reader_wait(CpuState&);

void main_cd_vblank_service(CpuState&);  // once a vertical blank
