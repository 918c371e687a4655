/*
 * Asks a pad in its configuration what it can do and fills tables in its record with the answers.
 * The first sequence finds the counts, the current mode and the size of the combination lists;
 * finish_sizes then attaches the tables, and the second sequence reads modes, motors and
 * combinations into them. Both use the same step numbers from kFirstQuery on, and choose_query and
 * take_reply tell which is meant. `last_reading` carries what is needed to compare an answer with
 * the one before.
 */
#include "sdk/pads/pad_configuration.h"

#include "sdk/pads/pad_frames.h"

namespace {

// --- Questions -----------------------------------------------------------------------------------

void ask(Ptr<PadRecord> pad, PadCommand command) { sdk_pad_set_command(pad, command, {}, 0); }
void ask(Ptr<PadRecord> pad, PadCommand command, u8 parameter) {
    // Kept in the record, because sdk_pad_set_command stores the parameter's address and not its
    // value.
    pad->parameter = parameter;
    sdk_pad_set_command(pad, command, FIELD(pad, parameter), 1);
}

void sdk_pad_ask_counts(Ptr<PadRecord> pad) { ask(pad, kGetPadCounts); }
void sdk_pad_ask_motor(Ptr<PadRecord> pad, u8 motor) { ask(pad, kGetPadMotor, motor); }
void sdk_pad_ask_combination(Ptr<PadRecord> pad, u8 combination) { ask(pad, kGetPadCombination, combination); }
void sdk_pad_ask_combination_rest(Ptr<PadRecord> pad) { ask(pad, kContinuePadCombination); }
void sdk_pad_ask_mode(Ptr<PadRecord> pad, u8 mode) { ask(pad, kGetPadMode, mode); }

// --- Answers: the data of the frame. Each must come twice ----------------------------------------

struct CountsReply {
    Ram<u8> model, modes, mode_index, motors, combinations, error;
};
struct ValuesReply {
    Ram<u8> error[2], values[4];
};
const CountsReply& counts_reply(Ptr<PadRecord> pad) { return *Ptr<CountsReply>{pad->frame.get().address + 2}; }
const ValuesReply& values_reply(Ptr<PadRecord> pad) { return *Ptr<ValuesReply>{pad->frame.get().address + 2}; }

bool is_taken(const ValuesReply& reply) { return !reply.error[0] && !reply.error[1]; }
u16 mode_of(const ValuesReply& reply) { return u16(reply.values[0] << 8 | reply.values[1]); }

constexpr u16 kDiffers = 0xFFFF;

// Stores a reading and notes when it is not the same as the last one.
void store(Ptr<PadRecord> pad, Ram<u8>& to, u8 value) {
    if (to != value) pad->last_reading = kDiffers;
    to = value;
}

// --- First sequence: how large the tables will be ------------------------------------------------

enum SizeStep : u8 { kAskCounts = kFirstQuery, kAskCurrentMode, kAskCombinationSize };

constexpr u32 round_up(u32 size) { return (size + 3) & ~3u; }

u32 modes_size(Ptr<PadRecord> pad) { return round_up(pad->mode_count * 2); }
u32 motors_size(Ptr<PadRecord> pad) { return round_up(pad->motor_count * u32(sizeof(PadMotor))); }
// lists_size already counts the PadCombination entries. The 4 spare bytes cover what is lost when
// sdk_pad_caps_attach_tables rounds the buffer's address up.
u32 sdk_pad_caps_table_size(Ptr<PadRecord> pad) {
    constexpr u32 kAlignment = 4;
    return modes_size(pad) + motors_size(pad) + kAlignment + pad->lists_size;
}

bool take_counts(Ptr<PadRecord> pad) {
    const CountsReply& reply = counts_reply(pad);
    if (reply.error) return false;
    // Still 0 after the four stores if they changed nothing, and then the answer has come twice.
    // take_current_mode starts from this 0.
    pad->last_reading = 0;
    store(pad, pad->mode_count, reply.modes);
    store(pad, pad->mode_index, reply.mode_index);
    store(pad, pad->motor_count, reply.motors);
    store(pad, pad->combination_count, reply.combinations);
    pad->mode = 0;
    pad->lists_size = 0;
    return pad->last_reading == 0;
}

bool take_current_mode(Ptr<PadRecord> pad) {
    const ValuesReply& reply = values_reply(pad);
    if (!is_taken(reply)) return false;
    pad->mode = mode_of(reply);
    // After the 0 from take_counts, a first answer of 7 is kept and the question repeated; a
    // second 7 matches. kDiffers then keeps finish_sizes from taking its first total for a second
    // one.
    const bool same = pad->mode == pad->last_reading;
    pad->last_reading = same ? kDiffers : pad->mode.get();
    if (same) pad->table_index = 0;
    return same;
}

bool sdk_pad_caps_attach_tables(Ptr<PadRecord>, u32 buffer);

// Runs after the last combination of a pass. Two passes in a row must give the same total before
// tables are attached; otherwise the new total is kept and the combinations are asked again from
// 0.
void finish_sizes(Ptr<PadRecord> pad) {
    if (sdk_pad_caps_table_size(pad) > sizeof pad->tables) {
        sdk_pad_reset_caps(pad);
        pad->step = kLeaveConfiguration;
        pad->state = kPadIsSimple;
    } else if (pad->lists_size == pad->last_reading) {
        pad->last_reading = 0;
        pad->step = kPadSettled;  // only such a pad takes tables
        sdk_pad_caps_attach_tables(pad, FIELD(pad, tables).address);
        // The pad is in its configuration already, so the kEnterConfiguration set by the attaching
        // is skipped. If that was refused, choose_query is still 0 and the first sequence starts
        // over.
        pad->step = kFirstQuery;
    } else {
        pad->last_reading = pad->lists_size;
        pad->table_index = 0;
        pad->lists_size = 0;
    }
}

void take_combination_size(Ptr<PadRecord> pad) {
    const ValuesReply& reply = values_reply(pad);
    if (!is_taken(reply)) return;
    // A list of 5 bytes counts as 8, the same rounding as in begin_list.
    pad->lists_size += sizeof(PadCombination) + round_up(reply.values[0]);
    if (++pad->table_index >= pad->combination_count) finish_sizes(pad);
}

// --- Second sequence: the tables, one after the other in the record ------------------------------

enum TableStep : u8 { kAskMode = kFirstQuery, kAskMotor, kAskCombination };

// True after the last entry of a table.
bool next_entry(Ptr<PadRecord> pad, u8 count) {
    // With 3 entries, indexes 0 and 1 go on; after 2 the index is 0 again for the next table.
    if (++pad->table_index < count) return false;
    pad->table_index = 0;
    return true;
}

bool take_mode(Ptr<PadRecord> pad) {
    const ValuesReply& reply = values_reply(pad);
    if (!is_taken(reply)) return false;
    const u16 mode = mode_of(reply);
    pad->modes[pad->table_index] = mode;
    const bool same = mode == pad->last_reading;
    pad->last_reading = same ? 0 : mode;
    return same && next_entry(pad, pad->mode_count);
}

bool take_motor(Ptr<PadRecord> pad) {
    const ValuesReply& reply = values_reply(pad);
    if (!is_taken(reply)) return false;
    PadMotor& motor = pad->motors[pad->table_index];
    pad->last_reading = 0;
    store(pad, motor.function, reply.values[0]);
    // One byte holds both: 0x81 gives subfunction 1 here and flag 1 below.
    store(pad, motor.subfunction, reply.values[1] & 0x7F);
    store(pad, motor.size, reply.values[2]);
    store(pad, motor.power, reply.values[3]);
    store(pad, motor.flag, reply.values[1] >> 7);
    // Makes the first combination start with its size and not in the middle of a list.
    pad->list_bytes_left = 0;
    return pad->last_reading == 0 && next_entry(pad, pad->motor_count);
}

// The lists lie behind the array of entries. A list's place follows from the one before, so they
// must be read in order: after a list of 5 bytes the next begins 8 further. A second reading of
// the same list gives the same place.
void begin_list(Ptr<PadRecord> pad, u8 size) {
    const u8 index = pad->table_index;
    PadCombination& entry = pad->combinations[index];
    if (index == 0) {
        entry.motors = {(pad->combinations.get() + pad->combination_count).address};
    } else {
        const PadCombination& previous = pad->combinations[index - 1u];
        entry.motors = previous.motors.get() + round_up(previous.size);
    }
    entry.size = size;
    pad->list_bytes_left = size;
}

// False when the list runs out of the record: then all combinations are read again.
bool take_list_bytes(Ptr<PadRecord> pad, Ptr<Ram<u8>> bytes, u32 count) {
    const PadCombination& entry = pad->combinations[pad->table_index];
    const u32 end = FIELD(pad, tables).address + sizeof pad->tables;
    // Bytes of the frame behind the list's end are ignored: a list of 7 takes 3 from the first
    // frame and 4 of the 5 in the second.
    for (; count > 0 && pad->list_bytes_left; --count, --pad->list_bytes_left, bytes = bytes + 1) {
        const Ptr<Ram<u8>> to = entry.motors.get() + (entry.size - pad->list_bytes_left);
        if (to.address >= end) {
            pad->table_index = pad->list_bytes_left = 0;
            return false;
        }
        store(pad, *to, *bytes);
    }
    return true;
}

// A list's first three bytes come with its size, then five in a frame.
void take_combination(Ptr<PadRecord> pad) {
    const Ptr<Ram<u8>> data{pad->frame.get().address + 2};
    if (data[0]) {
        // After an error the list is asked for from its beginning.
        pad->list_bytes_left = 0;
        return;
    }
    const bool begins = pad->list_bytes_left == 0;
    if (begins) begin_list(pad, data[2]);
    if (!take_list_bytes(pad, data + (begins ? 3 : 1), begins ? 3 : 5) || pad->list_bytes_left) return;

    // store has met a byte that was not there before, so this cannot count as the second equal
    // reading.
    if (pad->last_reading) {
        pad->last_reading = 0;  // the same list again
    } else if (++pad->table_index >= pad->combination_count) {
        pad->state = kPadReady;
        pad->step = kLeaveConfiguration;
    }
}

void sdk_pad_caps_query_tables(Ptr<PadRecord> pad) {
    switch (pad->step) {
        case kAskMode: return sdk_pad_ask_mode(pad, pad->table_index);
        case kAskMotor: return sdk_pad_ask_motor(pad, pad->table_index);
        case kAskCombination:
            if (pad->list_bytes_left) sdk_pad_ask_combination_rest(pad);
            else sdk_pad_ask_combination(pad, pad->table_index);
    }
}

bool sdk_pad_caps_reply_tables(Ptr<PadRecord> pad) {
    switch (pad->step) {
        case kAskMode: return take_mode(pad);
        case kAskMotor: return take_motor(pad);
        // take_combination moves the step itself, so the answer is false and the caller adds
        // nothing to it.
        case kAskCombination: take_combination(pad);
    }
    return false;
}

bool sdk_pad_caps_attach_tables(Ptr<PadRecord> pad, u32 buffer) {
    // Motors that are set mean that tables are attached already; sdk_pad_reset_caps clears them.
    if (!buffer || pad->motors || sdk_pad_caps_busy(pad)) return false;
    pad->state = kPadBusy;
    pad->step = kEnterConfiguration;
    pad->choose_query = address_of<sdk_pad_caps_query_tables>();
    pad->take_reply = address_of<sdk_pad_caps_reply_tables>();
    pad->table_index = 0;
    // One buffer for three tables: modes, motors, then combinations with their lists. The counts
    // from the first sequence fix the borders.
    const u32 modes = round_up(buffer), motors = modes + modes_size(pad);
    pad->modes = {modes};
    pad->motors = {motors};
    pad->combinations = {motors + motors_size(pad)};
    return true;
}

}  // namespace

// Notes the command without sending it. The parameters must stay in place until they have gone
// out.
void sdk_pad_set_command(Ptr<PadRecord> pad, u8 command, Ptr<Ram<u8>> parameters, u8 count) {
    pad->command = command;
    pad->parameters = parameters;
    pad->parameter_count = count;
}
void sdk_pad_ask_configure(Ptr<PadRecord> pad, u8 enter) { ask(pad, kConfigurePad, enter); }

// kAskCurrentMode needs the mode index that came with the counts. kAskCombinationSize is repeated
// until finish_sizes sets another step.
void sdk_pad_caps_query_default(Ptr<PadRecord> pad) {
    switch (pad->step) {
        case kAskCounts: return sdk_pad_ask_counts(pad);
        case kAskCurrentMode: return sdk_pad_ask_mode(pad, pad->mode_index);
        case kAskCombinationSize: return sdk_pad_ask_combination(pad, pad->table_index);
    }
}

bool sdk_pad_caps_reply_default(Ptr<PadRecord> pad) {
    switch (pad->step) {
        case kAskCounts: return take_counts(pad);
        case kAskCurrentMode: return take_current_mode(pad);
        case kAskCombinationSize: take_combination_size(pad);
    }
    return false;
}

static const TranslatedFunctions functions(kMain, {
    {0x8002D494, translated<sdk_pad_set_command>},
    {0x8002D4A4, translated<sdk_pad_caps_query_default>},
    {0x8002D528, translated<sdk_pad_caps_reply_default>},
    {0x8002D798, translated<sdk_pad_caps_table_size>},
    {0x8002D7D0, translated<sdk_pad_caps_attach_tables>},
    {0x8002D8A4, translated<sdk_pad_caps_query_tables>},
    {0x8002D94C, translated<sdk_pad_caps_reply_tables>},
    {0x8002DD44, translated<sdk_pad_ask_configure>},
    {0x8002DD64, translated<sdk_pad_ask_counts>},
    {0x8002DD78, translated<sdk_pad_ask_mode>},
    {0x8002DD98, translated<sdk_pad_ask_motor>},
    {0x8002DDB8, translated<sdk_pad_ask_combination>},
    {0x8002DDD8, translated<sdk_pad_ask_combination_rest>},
});
