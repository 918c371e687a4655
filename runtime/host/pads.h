// What the players hold, as the input poll leaves it for the controller port and the kernel.
#pragma once
#include "host/types.h"

struct PadPortState {
    bool connected;
    u16 buttons;                          // a set bit is held; the console's pad bits
    u8 left_x, left_y, right_x, right_y;  // 128: centred
    u8 small_motor, large_motor;          // written by the controller port for the gamepads to play
};
inline PadPortState pad_ports[8];  // player 1 first

enum PadButton : u16 {
    kPadSelect = 0x0001,
    kPadL3 = 0x0002,
    kPadR3 = 0x0004,
    kPadStart = 0x0008,
    kPadUp = 0x0010,
    kPadRight = 0x0020,
    kPadDown = 0x0040,
    kPadLeft = 0x0080,
    kPadL2 = 0x0100,
    kPadR2 = 0x0200,
    kPadL1 = 0x0400,
    kPadR1 = 0x0800,
    kPadTriangle = 0x1000,
    kPadCircle = 0x2000,
    kPadCross = 0x4000,
    kPadSquare = 0x8000
};
