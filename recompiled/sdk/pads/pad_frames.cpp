/*
 * Judges what came back from a pad and chooses what to send next. sdk_pad_decode_frame takes a
 * good frame: it fills the pad's buffer and advances the configuration. sdk_pad_exchange_failed
 * counts the bad ones and in the end gives up the configuration or the pad. sdk_pad_choose_command
 * picks the command for the current step, and sdk_pad_actuator_enable shares out power among
 * motors. A port's record may stand for a multitap, whose four slots have records of their own and
 * answer a frame later.
 */
#include "sdk/pads/pad_frames.h"

#include "sdk/pads/pad_configuration.h"

#include <algorithm>

namespace {

constexpr u8 kGood = 0, kNoData = 0xFF;
constexpr u8 kMultitapId = 0x80;

void empty_buffer(Ptr<PadRecord> pad) {
    pad->buffer->status = kNoData;
    pad->buffer->id = 0;
    pad->buffer_size = 0;
    pad->type = kNoPad;
}

u8 frame_type(Ptr<PadRecord> pad) { return pad->frame->id >> 4; }
bool is_configuring(Ptr<PadRecord> pad) { return pad->frame->id == kConfigurationId; }
bool is_query(u8 step) { return step >= kFirstQuery && step < kLeaveConfiguration; }

template <class Test>
bool any_slot(Ptr<PadRecord> port, Test test) {
    for (u32 slot = 0; slot < 4; ++slot)
        if (test(pad_slot(port, slot))) return true;
    return false;
}
bool has_last_command(Ptr<PadRecord> pad) { return pad->last_command != 0; }

// --- A frame that has come -----------------------------------------------------------------------

void store_data(Ptr<PadRecord> pad) {
    PadBuffer& buffer = *pad->buffer;
    const PadFrame& frame = *pad->frame;
    if (pad->type == kMultitap) buffer.status = kGood;  // its slots have the data
    // In its configuration a pad sends answers and not its input, so the buffer keeps its last
    // contents.
    if (pad->type == kMultitap || frame_type(pad) == kPadInConfiguration) return;

    pad->type = frame_type(pad);
    buffer.status = kGood;
    buffer.id = frame.id;
    // Status and id count as the first two bytes, so 8 copies six bytes of data and 2 copies none.
    pad->buffer_size = !is_port(pad) ? 8 : pad->type == kMultitap ? 2 : pad->received.get();
    for (u32 i = 2; i < pad->buffer_size; ++i) buffer.data[i - 2] = frame.data[i - 2];
}

void begin(Ptr<PadRecord> pad) {
    if (!is_port(pad) && pad->command) return;
    // A multitap with nothing in its first slot (id 0xFF) is settled at once, without a
    // configuration.
    const bool no_first_pad = pad->type == kMultitap && pad_slot(pad, 0)->frame->id == 0xFF;
    pad->state = no_first_pad ? kPadIsSimple : kPadStarting;
    pad->step = no_first_pad ? kPadSettled : kEnterConfiguration;
}

void take_reply(CpuState& cpu, Ptr<PadRecord> pad) {
    const u32 reply = pad->take_reply;
    const bool next = reply ? call_at<bool>(cpu, reply, pad) : sdk_pad_caps_reply_default(pad);
    // A reply may set the step itself, as finish_sizes does, and then answers false. So the step
    // is read after the call.
    pad->step += next;
}

void advance(CpuState& cpu, Ptr<PadRecord> pad) {
    if (pad->step == kPadSettled) return;
    // The pad has fallen out of its configuration: what it told so far is dropped, and it starts
    // again from kPadFound.
    if (is_query(pad->step) && !is_configuring(pad)) return sdk_pad_reset_caps(pad);
    if (pad->step == kPadFound) return begin(pad);
    if (pad->type == kMultitap) {
        ++pad->step;
        return;
    }
    // Without a command there is no answer in this frame, and the step stays.
    const u8 answered = is_port(pad) ? pad->command : pad->last_command;
    if (!answered) return;
    switch (pad->step) {
        case kEnterConfiguration:
            pad->table_index = 0;
            pad->step = kFirstQuery;
            break;
        case kLeaveConfiguration: pad->step = kPadSettled; break;
        default: take_reply(cpu, pad);
    }
}

// --- A frame that has not ------------------------------------------------------------------------

constexpr u8 kMostFailures = 10, kMostFailuresOfKnownPad = 20;

// While a multitap handles a command, its other pads do not answer.
bool is_excused(Ptr<PadRecord> pad) {
    if (is_port(pad)) return !pad->command && any_slot(pad, has_last_command);
    return !pad->last_command && (pad->port->command || any_slot(pad->port, has_last_command));
}

// A pad that does not accept the configuration goes on as a simple one. State and step are set
// after the reset, which would overwrite them.
void give_up_configuration(Ptr<PadRecord> pad) {
    if (pad->mode) sdk_pad_reset_caps(pad);
    pad->state = kPadIsSimple;
    pad->step = pad->type == kMultitap ? kLeaveConfiguration : kPadSettled;
    if (pad->type != kMultitap && is_port(pad)) pad->command = pad->last_command = 0;
}

void lose_pad(Ptr<PadRecord> pad) {
    if (pad->state) {
        empty_buffer(pad);
        sdk_pad_reset_caps(pad);
    }
    if (frame_type(pad) == kMultitap && is_port(pad)) {
        pad->type = kMultitap;
        pad->buffer->id = kMultitapId;
    } else if (pad->type == kMultitap) {
        pad->type = kNoPad;
        pad->buffer->id = 0;
    }
}

bool may_try_again(Ptr<PadRecord> pad) {
    if (pad->step == kPadFound) return false;
    // The count is compared before it goes up: 0 to 10 allow another try, 11 does not. A pad whose
    // mode is known gets up to 20 to enter its configuration.
    if (pad->step != kEnterConfiguration) return pad->failures <= kMostFailures;
    return (pad->failures <= kMostFailures && pad->type != kMultitap) ||
           (pad->mode && pad->failures <= kMostFailuresOfKnownPad);
}

// --- The next command ----------------------------------------------------------------------------

// A slot's command goes out in one frame and its answer comes in the next.
void repeat_lost_command(Ptr<PadRecord> slot) {
    if (pad_engine->result[pad_engine->port] == 0 || slot->last_command == kConfigurePad) return;
    // Moved back, so that it goes out again and advance does not take it for answered.
    slot->command = slot->last_command;
    slot->last_command = 0;
}

bool begins_configuration(Ptr<PadRecord> pad) {
    // `parameters` is read just for kConfigurePad, since other commands may have none. 1 enters, 0
    // leaves.
    return (pad->command == kConfigurePad || pad->last_command == kConfigurePad) && *pad->parameters == 1;
}

// For a pad that is in its configuration and should not be. False: it should.
bool end_stray_configuration(Ptr<PadRecord> pad) {
    const bool simple = pad->state == kPadIsSimple;
    const bool leaves = pad->step == kLeaveConfiguration && pad->type != kMultitap;
    if (leaves || pad->type == kNoPad || (pad->step == kPadSettled && !simple)) sdk_pad_ask_configure(pad, 0);
    else if (simple && pad->type != kMultitap) sdk_pad_reset_caps(pad);
    else return false;
    return true;
}

// A multitap's pads enter their configuration one at a time.
bool choose_for_slots(CpuState& cpu, Ptr<PadRecord> port) {
    // The slot is handled inside the test, and true ends the search, so a call serves one slot at
    // most. The result is true when no slot was waiting to enter.
    return !any_slot(port, [&](Ptr<PadRecord> slot) {
        if (slot->step != kEnterConfiguration) return false;
        sdk_pad_choose_command(cpu, slot);
        return true;
    });
}

void choose_query(CpuState& cpu, Ptr<PadRecord> pad) {
    if (const u32 query = pad->choose_query) call_at(cpu, query, pad);
    else sdk_pad_caps_query_default(pad);
}

// --- Motors: together they may take so much power in a frame, and who comes first is served first

constexpr u32 kMostPower = 60;

bool take_power(u32 power) {
    // The sum is shared by the pads. With 50 used, 10 more still fit and 11 do not; a refused
    // motor adds nothing.
    if (pad_engine->power + power > kMostPower) return false;
    pad_engine->power += power;
    return true;
}

bool wants_motor(Ptr<PadRecord> pad, u8 motor) {
    // For a motor of size 0 just bit 0 counts, for others any value but 0. So a 2 starts the
    // second kind and not the first.
    const u8 mask = pad->motors[motor].size ? 0xFF : 0x01;
    const u32 size = std::min<u32>(pad->motor_data_size, 6);
    for (u32 i = 0; i < size; ++i)
        if (pad->alignment[i] == motor && pad->motor_data[i] & mask) return true;
    return false;
}

void enable_known_motors(Ptr<PadRecord> pad) {
    for (u8 motor = 0; motor < pad->motor_count; ++motor) {
        // Power is taken once for a motor, however many of the 6 bytes are assigned to it.
        if (!wants_motor(pad, motor) || !take_power(pad->motors[motor].power)) continue;
        for (u32 i = 0; i < 6; ++i)
            if (pad->alignment[i] == motor) pad->motor_enabled[i] = 1;
    }
}

// Devices that have not told about their motors.
void enable_unknown_motors(Ptr<PadRecord> pad) {
    const auto enable = [&](u32 count) {
        for (u32 i = 0; i < count; ++i) pad->motor_enabled[i] = 1;
    };
    switch (pad->type) {
        case kDigitalPad:
        case kAnalogStick:
        case kAnalogPad: {
            // The size is checked before motor_data is read. The motor is wanted with 0x40 to 0x7F
            // in the first byte and bit 0 set in the second.
            const bool wanted =
                pad->motor_data_size >= 2 && (pad->motor_data[0] & 0xC0) == 0x40 && pad->motor_data[1] & 1;
            if (wanted && take_power(10)) enable(2);
            break;
        }
        case kGunPad: enable(1); break;
        default: enable(6);
    }
}

}  // namespace

void sdk_pad_decode_frame(CpuState& cpu, Ptr<PadRecord> pad) {
    cpu_enter(cpu);
    // old_type is kept because store_data changes the type. A change means another device, and
    // what was learned about the old one is dropped.
    const u8 id = pad->frame->id, ready = pad->frame->ready, old_type = pad->type;
    if (id < 0x10) {
        empty_buffer(pad);
        return sdk_pad_reset_caps(pad);
    }
    const bool sound = (ready == 0 || ready == kPadReadyByte) && frame_type(pad) != kMultitap;
    if (!is_port(pad) && !sound) return sdk_pad_exchange_failed(pad);

    if (ready == kPadReadyByte) store_data(pad);
    // A ready byte of 0 is accepted just while the pad enters its configuration for the first
    // sequence.
    const bool answers = ready || (pad->step == kEnterConfiguration && !pad->choose_query);
    if (!answers || pad->type != old_type) sdk_pad_reset_caps(pad);
    if (is_port(pad) || !pad->command) pad->failures = 0;
    advance(cpu, pad);
}

void sdk_pad_exchange_failed(Ptr<PadRecord> pad) {
    if (is_port(pad) && frame_type(pad) == kMultitap && pad->type != kMultitap) {
        empty_buffer(pad);
        pad->buffer->id = kMultitapId;
        pad->buffer_size = 2;
        pad->type = kMultitap;
    }
    // The slots come first: is_excused looks at the port's command, which is cleared below.
    if (pad->type == kMultitap)
        for (u32 slot = 0; slot < 4; ++slot) sdk_pad_exchange_failed(pad_slot(pad, slot));
    if (is_excused(pad)) {
        if (pad->failures == 0) pad->failures = 1;
        return;
    }
    pad->older_command = pad->last_command;
    pad->last_command = pad->command;
    pad->command = 0;
    ++pad->all_failures;
    if (may_try_again(pad)) ++pad->failures;
    else if (pad->step == kEnterConfiguration) give_up_configuration(pad);
    else lose_pad(pad);
}

bool sdk_pad_choose_command(CpuState& cpu, Ptr<PadRecord> pad) {
    cpu_enter(cpu);
    // While a slot's last command is open, no new one is chosen; at most the old one is repeated.
    if (!is_port(pad) && pad->last_command) {
        repeat_lost_command(pad);
        return false;
    }
    if (!is_port(pad) && any_slot(pad->port, begins_configuration)) return false;
    if (is_configuring(pad) && end_stray_configuration(pad)) return false;
    switch (pad->step) {
        case kPadFound: break;
        case kEnterConfiguration: sdk_pad_ask_configure(pad, 1); break;
        case kLeaveConfiguration:
            if (pad->state == kPadIsSimple) pad->command = 0;
            else sdk_pad_ask_configure(pad, 0);
            break;
        // The one case that can answer true: a settled multitap with no slot waiting to enter its
        // configuration.
        case kPadSettled: return is_port(pad) && pad->type == kMultitap && choose_for_slots(cpu, pad);
        default: choose_query(cpu, pad);
    }
    return false;
}

void sdk_pad_reset_caps(Ptr<PadRecord> pad) {
    if (!pad->state) return;
    pad->state = kPadAbsent;
    pad->step = kPadFound;
    pad->mode = 0;
    pad->choose_query = pad->take_reply = 0;
    // take_counts compares the next answer with these, so old values could pass for a first
    // reading.
    pad->mode_count = pad->mode_index = pad->motor_count = pad->combination_count = 0;
    pad->modes = {};
    pad->motors = {};
    pad->combinations = {};
    pad->command = pad->last_command = pad->older_command = 0;
    // 0xFF assigns no motor to the byte.
    for (Ram<u8>& motor : pad->alignment) motor = 0xFF;
}

// A pad with no known mode counts as busy too. A multitap and its pads wait for each other: a slot
// needs a settled port, and a port needs slots that are settled or still at kPadFound.
bool sdk_pad_caps_busy(Ptr<PadRecord> pad) {
    if (!pad->mode || pad->step != kPadSettled) return true;
    if (!is_port(pad)) return pad->port->step != kPadSettled;
    return any_slot(pad, [](Ptr<PadRecord> slot) { return slot->step != kPadFound && slot->step != kPadSettled; });
}

void sdk_pad_actuator_enable(Ptr<PadRecord> pad) {
    // Power is shared out anew, so the motors start off. A known pad without motor_data stays that
    // way.
    for (Ram<u8>& enabled : pad->motor_enabled) enabled = 0;
    if (!pad->mode) enable_unknown_motors(pad);
    else if (pad->motor_data) enable_known_motors(pad);
}

static const TranslatedFunctions functions(kMain, {
    {0x8002E9A8, translated<sdk_pad_reset_caps>},
    {0x8002EC88, translated<sdk_pad_actuator_enable>},
    {0x8002EF74, translated<sdk_pad_choose_command>},
    {0x8002F1E4, translated<sdk_pad_decode_frame>},
    {0x8002F5CC, translated<sdk_pad_exchange_failed>},
    {0x8002F918, translated<sdk_pad_caps_busy>},
});
