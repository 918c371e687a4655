// What the files of the controller library share: a record for each pad, and the engine that asks them.
//
// At every vertical blank pad_port.cpp exchanges a frame with each port. pad_frames.cpp turns it into what the game
// sees and chooses the next command; pad_configuration.cpp asks a new pad for its modes and motors. All of it runs
// inside the interrupt. Slots are a multitap's places, each with a record like a port's.
#pragma once
#include "console/io.h"
#include "sdk/pads/pads.h"

enum PadCommand : u8 {
    kReadPad = 0x42,
    kConfigurePad = 0x43,  // 1: begin, 0: end
    kGetPadCounts = 0x45,
    kGetPadMotor = 0x46,
    kGetPadCombination = 0x47,
    kContinuePadCombination = 0x4B,
    kGetPadMode = 0x4C,
    kAlignPadMotors = 0x4D
};

// What came from the device.
struct PadFrame {
    Ram<u8> id, ready;  // ready: 0x5A
    Ram<u8> data[33];
};
static_assert(sizeof(PadFrame) == 35);
constexpr u8 kPadReadyByte = 0x5A, kConfigurationId = 0xF3;

struct PadMotor {
    Ram<u8> function, subfunction;
    Ram<u8> size;  // bytes of data that it takes; 0: a single bit
    Ram<u8> power;
    Ram<u8> flag;
};
static_assert(sizeof(PadMotor) == 5);

// Motors that can run together.
struct PadCombination {
    Ram<u8> size;
    Ram<Ptr<Ram<u8>>> motors;
};
static_assert(sizeof(PadCombination) == 8);

// How far the library is with a pad. Between the first two and the last two it asks questions, one in each state.
enum PadStep : u8 {
    kPadFound = 0,
    kEnterConfiguration = 1,
    kFirstQuery = 2,
    kLeaveConfiguration = 0xFE,
    kPadSettled = 0xFF
};

struct PadRecord {
    Ram<Ptr<Ram<u16>>> modes;
    Ram<Ptr<PadMotor>> motors;
    Ram<Ptr<PadCombination>> combinations;
    Ram<Ptr<PadRecord>> slots;          // of a port
    Ram<Ptr<PadRecord>> port;           // a port names itself
    Ram<u32> choose_query, take_reply;  // routines of the configuration under way; 0: the usual ones
    Ram<u32> unused;
    Ram<Ptr<Ram<u8>>> wanted_alignment;
    Ram<u8> parameter;  // of a command that has one
    Ram<Ptr<Ram<u8>>> motor_data, parameters;
    Ram<Ptr<PadBuffer>> buffer;
    Ram<u8> motor_data_size, buffer_size, parameter_count;
    Ram<u8> command, last_command, older_command;  // 0: a plain read. A multitap's answers come one frame late
    Ram<Ptr<PadFrame>> frame;
    Ram<Ptr<Ram<u8>>> sent;
    Ram<u8> received;   // bytes of the frame; 0xFF: the next one is none of it
    Ram<u8> exchanged;  // bytes so far, with the address
    Ram<u8> step;
    Ram<u8> table_index;
    Ram<u8> list_bytes_left;
    Ram<u8> state;     // PadState
    Ram<u8> failures;  // in a row
    Ram<u32> all_failures;
    Ram<u8> unused2[7];
    Ram<u8> motor_enabled[6], alignment[6];  // of each byte of the motor data
    Ram<u8> tables[128];
    Ram<u8> mode_count, mode_index;
    Ram<u16> mode;  // 0: not known
    Ram<u8> type, motor_count, combination_count;
    Ram<u16> lists_size;
    Ram<u16> last_reading;  // an answer counts when it came twice
};
static_assert(offsetof(PadRecord, frame) == 60 && offsetof(PadRecord, all_failures) == 76);
static_assert(offsetof(PadRecord, tables) == 99 && offsetof(PadRecord, lists_size) == 236);
static_assert(sizeof(PadRecord) == 240);

struct PadEngine {
    // Its own routines, by address: who extends the library puts others in.
    Ram<u32> finish_port, reset_capabilities, next_byte, enable_motors, unused, find_pad, choose_command, is_busy,
        decode_frame, shift_commands;
    Ram<u32> exchange;          // at every vertical blank
    Ram<u32> extensions[2];     // with the first port's command, when they are on
    Ram<Ptr<PadRecord>> ports;  // two
    Ram<u32> enabled;
    Ram<u32> extensions_on;
    Ram<u32> port, step;  // of the exchange under way
    Ram<u32> power;       // that the motors take in this frame
    Ram<u32> multitaps_on;
    Ram<u32> first_port, last_port;
    Ram<s32> undecoded[2];       // what is left of each port's last frame; -1: nothing
    Ram<u32> interrupt_link[3];  // for the kernel's chain
    Ram<u32> unused2[2];
    Ram<IoPtr<u32>> interrupts;  // status and mask
    Ram<u32> registers;          // of the controller port
    Ram<s32> bytes_left;
    Ram<u32> slots_want_commands;
    Ram<u32> slots_answer;  // this frame is a multitap's
    Ram<u32> steps[5];      // of an exchange, by address
    Ram<u32> unused3[7];
    Ram<s32> result[2];
    Ram<u32> registers_again;
};
static_assert(sizeof(PadEngine) == 0xC4);
constexpr Ptr<PadEngine> pad_engine{0x80034CE0};

inline bool is_port(Ptr<PadRecord> pad) { return pad->port.get() == pad; }
inline Ptr<PadRecord> pad_port(u32 index) { return pad_engine->ports.get() + index; }
inline Ptr<PadRecord> pad_slot(Ptr<PadRecord> port, u32 slot) { return port->slots.get() + slot; }

constexpr Ptr<Ram<u32>> idle_blanks{0x80014378};  // of each port, while it is off
constexpr u32 kMostIdleBlanks = 150;              // after them it counts as new
