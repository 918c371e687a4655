// What the files of the game's CD library share: its data, as they lie in the executable.
#pragma once
#include "console/io.h"
#include "sdk/cd/cd_commands.h"

// A word for each of the drive's commands.
struct CdCommandTable {
    Ram<u32> word[32];
    u32 operator[](u32 command) const { return word[command % 32]; }
};

struct CdState {
    Ram<u32> read_callback;  // called with how a read has ended, and the answer's address
    Ram<u32> read_options;   // 1: the transfers of a read end by an interrupt
    Ram<u32> unused[4];

    Ram<u32> completion_callback, ready_callback;  // called with a state and its answer's address
    Ram<s32> debug_level;
    Ram<u32> status, error;  // the first two bytes of the last answer
    Ram<u32> lid_openings;
    CdPosition position;       // that the drive was sent to last
    Ram<u8> mode, command;     // likewise
    Ram<u32> other_callbacks;  // 1: the stream sets others when it ends. Nobody writes it

    Ram<Text> command_name[32], state_name[8];
    CdCommandTable answers_twice;        // first that it has begun, then that it is done
    CdCommandTable drops_data;           // what was ready to be read is not any more
    CdCommandTable answers_with_status;  // at once
    CdCommandTable parameter_count;

    // The drive's registers. Their meaning changes with the bank that the index selects.
    Ram<IoPtr<u8>> index;
    Ram<IoPtr<u8>> request;  // bank 1: the interrupt that is pending
    Ram<IoPtr<u32>> bus_delay;
    Ram<IoPtr<u8>> command_port;  // reads the answer
    Ram<IoPtr<u8>> parameter;     // bank 1: which interrupts it may raise
    Ram<IoPtr<u16>> sound;        // the sound chip's registers

    Ram<u8> completion, data, data_end;  // a CdEvent, or 0
    Ram<u8> unused2, version[24];        // a text
    Ram<IoPtr<u32>> dma_control;
};
static_assert(sizeof(CdState) == 0x800341EC - 0x80033ED8);
inline constexpr Ptr<CdState> cd{0x80033ED8};

enum CdBank : u8 { kCdCommands, kCdInterrupts, kCdVolumes, kCdMoreVolumes };

constexpr u32 kSlowBus = 0x1325, kFastBus = 0x1323;           // the delay of the bus that the drive is on
constexpr u32 kInOneGo = 0x11000000, kInPieces = 0x11400100;  // a sector's DMA. The CPU may work between the pieces
