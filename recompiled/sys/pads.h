// The game's eight pads: who is there, what is held, and whether somebody who plays has lost his.
//
// Pads 0 to 3 are those of port 1, 4 to 7 those of port 2; a port without a multitap has only its first.
#pragma once
#include "console/calls.h"
#include "host/pads.h"
#include "sdk/memory.h"

constexpr u32 kPads = 8;

struct GamePad {
    Ram<u16> held, pressed;                   // a bit for each PadButton; pressed: not held at the read before
    Ram<u32> rumble_frames, rumble_strength;  // by which the engine sets the motors
    Ram<u8> motor[2];
    Ram<u8> x, y;  // 0: left, up. 128: in the middle
};
static_assert(sizeof(GamePad) == 16);
inline constexpr Ptr<GamePad> game_pads{0x8004A904};

enum PadFlag : u8 {
    kPadPresent = 1,
    kPadRequired = 2,  // whoever plays
    kPadAssigned = 4,  // to a player of the match
    kPadAwaited = 8    // the same, but the match has begun without it
};
inline constexpr Ptr<Ram<u8>> pad_flags{0x8004A98C};

// A bit for each port that has one; from bit 4 on as it was when the players got their pads.
inline constexpr Ptr<Ram<u8>> multitaps{0x8004A99C};

void sys_input_init(CpuState&);
void sys_input_stop(CpuState&);

bool sys_input_read(CpuState&);            // once a frame. True: a pad is missing, or one is back
void sys_input_assign_players(CpuState&);  // the pads that the match's players have now

bool sys_pad_is_connected(u8 pad);
bool pad_has_motors(u8 pad);
void pad_stand_in(u32 pad, u16 held, u16 pressed);     // a digital pad, until the pads are read again
u32 sys_pad_find_connected(u8 wanted, Bytes numbers);  // at most so many; gives how many
