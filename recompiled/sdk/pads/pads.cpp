/*
 * Keeps the records of the two controller ports and of the four multitap places under each, and
 * gives the game its calls to start, stop, choose and question them. sdk_pad_init must run first,
 * since it builds the records and fills the table of routine addresses in pad_engine through which
 * the later calls look up a pad or ask if it is busy. sdk_pad_start then hooks the vertical blank.
 * The calls that concern vibration only leave pointers, a step and two callbacks in a pad's
 * record, and the work is done after they return.
 */
#include "sdk/pads/pads.h"

#include "console/interrupts.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/kernel.h"
#include "sdk/memory.h"
#include "sdk/pads/pad_configuration.h"
#include "sdk/pads/pad_frames.h"
#include "sdk/pads/pad_port.h"

#include <algorithm>

namespace {

// Where the library keeps what it shares with nobody else.
constexpr Ptr<PadRecord> ports{0x80014380};
constexpr Ptr<PadRecord> slots[2] = {{0x80014560}, {0x80014920}};
constexpr Ptr<PadFrame> frames{0x80014CE0};
// The two lie 35 bytes apart: three bytes for the port, then eight for each of its four slots.
constexpr Ptr<Ram<u8>> sent[2] = {{0x80014D28}, {0x80014D4B}};

constexpr Ptr<Ram<IoPtr<u32>>> interrupts{0x80033EC8};  // status and mask
constexpr u32 kInterruptChain = 2;
constexpr u32 kInterruptLink = FIELD(pad_engine, interrupt_link).address;

// This and forget call through the table in pad_engine, so install_routines must have run before.
Ptr<PadRecord> find(CpuState& cpu, u32 pad) { return call_at<Ptr<PadRecord>>(cpu, pad_engine->find_pad, pad); }
void forget(CpuState& cpu, u32 port) { call_at(cpu, pad_engine->reset_capabilities, pad_port(port)); }

// --- Start ---------------------------------------------------------------------------------------

void install_routines() {
    pad_engine->finish_port = address_of<sdk_pad_port_finish>();
    pad_engine->reset_capabilities = address_of<sdk_pad_reset_caps>();
    pad_engine->next_byte = address_of<sdk_pad_next_send_byte>();
    pad_engine->enable_motors = address_of<sdk_pad_actuator_enable>();
    pad_engine->find_pad = address_of<sdk_pad_port_record>();
    pad_engine->choose_command = address_of<sdk_pad_choose_command>();
    pad_engine->is_busy = address_of<sdk_pad_caps_busy>();
    pad_engine->decode_frame = address_of<sdk_pad_decode_frame>();
    pad_engine->shift_commands = address_of<sdk_pad_shift_commands>();
}

void sdk_pad_reset_records() {
    sdk_bzero({ports.address}, 2 * sizeof(PadRecord));
    // One call clears the slots of both ports, so the second four records must lie directly behind
    // the first four. The pointers below are set after it, or they would be wiped.
    sdk_bzero({slots[0].address}, 8 * sizeof(PadRecord));
    for (u32 port = 0; port < 2; ++port) {
        ports[port].frame = frames + port;
        ports[port].sent = sent[port];
        ports[port].slots = slots[port];
    }
    install_routines();
    pad_engine->ports = ports;
}

void set_up(Ptr<PadRecord> pad, Ptr<PadRecord> port, Ptr<PadBuffer> buffer) {
    pad->port = port;
    pad->buffer = buffer;
    // Until an answer arrives the game finds "no data" here, and no byte drives a motor.
    buffer->status = 0xFF;
    buffer->id = 0;
    for (Ram<u8>& motor : pad->alignment) motor = 0xFF;
}

void set_up_port(u32 index, Ptr<PadBuffer> buffer) {
    const Ptr<PadRecord> port = pad_port(index);
    // A port's record names itself as its port, while a slot's names the port above it.
    set_up(port, port, buffer);
    pad_engine->result[index] = 0;
    for (u32 i = 0; i < 4; ++i) {
        const Ptr<PadRecord> slot = pad_slot(port, i);
        // A slot's buffer lies inside the port's, behind the two bytes of status and id: slot 2
        // starts at 2 + 16 = 18, and slot 3 ends at 34, the size of a PadBuffer.
        set_up(slot, port, {buffer.address + 2 + 8 * i});
        slot->frame = {port->frame.get().address + 2 + 8 * i};
        slot->sent = port->sent.get() + 3 + 8 * i;
        // Not zero, so sdk_pad_get_state counts the slot as busy for as long as this value stands.
        slot->last_command = 0xFF;
    }
}

// --- Vibration: how the wanted alignment reaches the pad -----------------------------------------

void sdk_pad_align_query(Ptr<PadRecord> pad) { sdk_pad_set_command(pad, kAlignPadMotors, pad->wanted_alignment, 6); }

// A motor whose value takes several bytes runs only with all of them.
bool sdk_pad_align_reply(Ptr<PadRecord> pad) {
    const Ptr<Ram<u8>> wanted = pad->wanted_alignment;
    for (u8 motor = 0; motor < pad->motor_count; ++motor) {
        const u8 size = pad->motors[motor].size;
        // First the bytes given to this motor are counted, then all of them are accepted or
        // refused together. A motor of size 2 that is named by one byte gets 0xFF there; named by
        // two, it keeps both. Size 0 counts as 1.
        u32 bytes = 0;
        for (u32 i = 0; i < 6; ++i) bytes += wanted[i] == motor;
        for (u32 i = 0; i < 6; ++i)
            if (wanted[i] == motor) pad->alignment[i] = bytes < std::max<u32>(size, 1) ? 0xFF : motor;
    }
    pad->step = kLeaveConfiguration;
    return false;
}

}  // namespace

bool sdk_pad_init(Ptr<PadBuffer> port_1, Ptr<PadBuffer> port_2) {
    // Off while the records are torn down and rebuilt, and on again only when both ports are
    // complete.
    pad_engine->enabled = 0;
    pad_engine->multitaps_on = 1;
    sdk_pad_reset_records();
    set_up_port(0, port_1);
    set_up_port(1, port_2);
    pad_engine->enabled = 1;
    return true;
}

bool sdk_pad_start(CpuState& cpu) {
    cpu_enter(cpu);
    pad_engine->enabled = 0;
    sdk_enter_critical_section(cpu);
    // Taken out first, so that starting twice does not put the same link into the chain twice.
    bios_remove_from_chain(cpu, kInterruptChain, kInterruptLink);
    // A 0 bit written to the status acknowledges that interrupt and 1 bits leave the others
    // pending. So an old blank is dropped before the mask lets new ones through.
    bios_add_to_chain(cpu, kInterruptChain, kInterruptLink);
    (*interrupts)[0] = ~(1u << kVblankInterrupt);
    (*interrupts)[1] |= 1u << kVblankInterrupt;
    bios_set_counter_acknowledge(cpu, 3, false);  // else the kernel hides the blank from the chain
    sdk_exit_critical_section(cpu);

    for (u32 port = 0; port < 2; ++port) {
        forget(cpu, port);
        idle_blanks[port] = 0;
    }
    pad_engine->enabled = 1;
    return true;
}

void sdk_pad_stop(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_enter_critical_section(cpu);
    // Undoes what sdk_pad_start changed: the kernel acknowledges the blank again, and the link
    // leaves the chain.
    bios_set_counter_acknowledge(cpu, 3, true);
    bios_remove_from_chain(cpu, kInterruptChain, kInterruptLink);
    sdk_exit_critical_section(cpu);
}

// The two bits are kept as a range of ports: 3 gives 0 to 1, 2 gives 1 to 1, and 0 gives first 1
// and last 0, an empty range.
u32 sdk_pad_setup(CpuState& cpu, u32 wanted) {
    cpu_enter(cpu);
    const u32 old = (pad_engine->first_port == 0) | pad_engine->last_port << 1;
    if (wanted == old) return old;
    pad_engine->enabled = 0;
    for (u32 port = 0; port < 2; ++port) {
        if (!(wanted >> port & 1)) continue;
        // What was learned about the device is dropped once the port's idle count has reached the
        // limit. The count starts again in either case.
        if (idle_blanks[port] >= kMostIdleBlanks) forget(cpu, port);
        idle_blanks[port] = 0;
    }
    pad_engine->first_port = !(wanted & 1);
    pad_engine->last_port = wanted >> 1 & 1;
    pad_engine->enabled = 1;
    return old;
}

u8 sdk_pad_get_state(CpuState& cpu, u32 number) {
    cpu_enter(cpu);
    const Ptr<PadRecord> pad = find(cpu, number);
    // A settled state is reported only when no command is under way and the buffer holds good
    // data. Otherwise simple becomes starting and ready becomes busy, so a game that waits for
    // kPadReady has data too.
    const bool busy = pad->command || pad->last_command || (!is_port(pad) && pad->older_command) || pad->buffer->status;
    if (!busy) return pad->state;
    switch (pad->state) {
        case kPadIsSimple: return kPadStarting;
        case kPadReady: return kPadBusy;
        default: return pad->state;
    }
}

u32 sdk_pad_query_info(CpuState& cpu, u32 number, u32 term, s32 index) {
    cpu_enter(cpu);
    const Ptr<PadRecord> pad = find(cpu, number);
    switch (term) {
        case kPadType: return pad->type;
        case kPadMode: return pad->mode;
        case kPadModeIndex: return pad->mode_index;
        case kPadModes:
            if (index < 0) return pad->mode_count;
            // An index past the end gives 0, as an unknown term does.
            return index < pad->mode_count ? pad->modes[u32(index)] : 0;
        case kPadFailures: return pad->all_failures;
        default: return 0;
    }
}

void sdk_pad_act(CpuState& cpu, u32 number, Ptr<Ram<u8>> data, u8 size) {
    cpu_enter(cpu);
    const Ptr<PadRecord> pad = find(cpu, number);
    // Only the address is kept, so the array has to stay in place after the call.
    pad->motor_data = data;
    pad->motor_data_size = size;
}

// True means that the request is noted, not that the pad has obeyed. sdk_pad_align_query sends the
// six bytes, and sdk_pad_align_reply then takes them into the record and has the pad leave its
// configuration.
bool sdk_pad_act_align(CpuState& cpu, u32 number, Ptr<Ram<u8>> alignment) {
    cpu_enter(cpu);
    const Ptr<PadRecord> pad = find(cpu, number);
    if (call_at<bool>(cpu, pad_engine->is_busy, pad)) return false;
    pad->step = kEnterConfiguration;
    pad->choose_query = address_of<sdk_pad_align_query>();
    // The query and the reply both read the array through this pointer, so it must stay unchanged
    // until the reply is in.
    pad->wanted_alignment = alignment;
    pad->take_reply = address_of<sdk_pad_align_reply>();
    return true;
}

static const TranslatedFunctions functions(kMain, {
    {0x800254F0, translated<sdk_pad_query_info>},
    {0x80025640, translated<sdk_pad_get_state>},
    {0x80025710, translated<sdk_pad_init>},
    {0x80025870, translated<sdk_pad_start>},
    {0x8002593C, translated<sdk_pad_stop>},
    {0x80025980, translated<sdk_pad_act_align>},
    {0x800259FC, translated<sdk_pad_align_query>},
    {0x80025A24, translated<sdk_pad_align_reply>},
    {0x80025B00, translated<sdk_pad_act>},
    {0x80025B40, translated<sdk_pad_setup>},
    {0x8002E890, translated<sdk_pad_reset_records>},
});
