// The game's controller library: pads, multitaps and vibration. The devices are asked at every vertical blank; the game
// reads the answers from buffers of its own.
//
//     sdk_pad_init(port_1, port_2);
//     sdk_pad_start(cpu);
//     sdk_pad_setup(cpu, 3);
#pragma once
#include "console/calls.h"

// Of a port. With a multitap `id` is 0x80, and the data are the four buffers of its pads, eight bytes each.
struct PadBuffer {
    Ram<u8> status;  // 0: the data are good; 0xFF: there are none
    Ram<u8> id;      // high half: PadType, low half: half-words of data
    Ram<u8> data[32];
};
static_assert(sizeof(PadBuffer) == 34);

enum PadType : u8 {
    kNoPad = 0,
    kGunPad = 3,
    kDigitalPad = 4,
    kAnalogStick = 5,
    kAnalogPad = 7,
    kMultitap = 8,
    kPadInConfiguration = 15
};

bool sdk_pad_init(Ptr<PadBuffer> port_1, Ptr<PadBuffer> port_2);
bool sdk_pad_start(CpuState&);
void sdk_pad_stop(CpuState&);
u32 sdk_pad_setup(CpuState&, u32 ports);  // a bit for each port that is asked; gives the ones before

// A pad is named by its port, 0x00 or 0x10, plus its place in the port's multitap, 0 to 3.

enum PadState : u8 {
    kPadAbsent = 0,
    kPadStarting = 1,
    kPadIsSimple = 2,  // it can't be configured
    kPadBusy = 4,      // with its configuration
    kPadReady = 6      // for all below
};
u8 sdk_pad_get_state(CpuState&, u32 pad);

enum PadTerm : u32 { kPadType = 1, kPadMode = 2, kPadModeIndex = 3, kPadModes = 4, kPadFailures = 100 };
u32 sdk_pad_query_info(CpuState&, u32 pad, u32 term, s32 index);  // kPadModes: of that index, -1 for their number

// Vibration: `data` is sent at every blank. The alignment says of each byte which motor it drives, 0xFF for none.
void sdk_pad_act(CpuState&, u32 pad, Ptr<Ram<u8>> data, u8 size);
bool sdk_pad_act_align(CpuState&, u32 pad, Ptr<Ram<u8>> alignment);  // six bytes; false: not yet, try again
