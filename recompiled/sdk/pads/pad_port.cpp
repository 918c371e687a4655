/*
 * Talks to the controller ports byte by byte at the vertical blank, polling the port's registers,
 * and gathers each device's answer in its record's frame. sdk_pad_vblank_check starts the
 * exchange, and sdk_pad_vblank_exchange calls sdk_pad_port_step until the port number in
 * pad_engine has passed the last port. A step sends a byte and takes in the answer to the byte
 * before; the last step runs through all the data. sdk_pad_port_finish records the result, marks a
 * good frame as undecoded and starts the next port. Decoding waits for the gaps in the other
 * port's exchange, or for the next start of the same port.
 */
#include "sdk/pads/pad_port.h"

#include "console/interrupts.h"
#include "sdk/device_wait.h"
#include "sdk/pads/pad_frames.h"

namespace {

enum PortStatus : u16 {
    kReadyToSend = 0x001,
    kByteReceived = 0x002,
    kAcknowledging = 0x080,
    kInterruptRequest = 0x200
};
enum PortControl : u16 {
    kSelect = 0x0002,
    kClearInterrupt = 0x0010,
    kReset = 0x0040,
    kSelectPort1 = 0x1003,
    kSelectPort2 = 0x3003
};
// The divisor 0x22 is a quarter of 0x88, so a multitap's bytes go four times as fast.
constexpr u16 kEightBits = 0x000D, kUsualBaud = 0x88, kMultitapBaud = 0x22;

// These return a handle on the register, not its value. Copy a byte into a u8, as the callers do:
// each read of the data register takes a byte out of it.
auto port_data() { return *IoPtr<u8>{pad_engine->registers}; }
auto port_status() { return *IoPtr<u16>{pad_engine->registers + 4}; }
auto port_mode() { return *IoPtr<u16>{pad_engine->registers + 8}; }
auto port_control() { return *IoPtr<u16>{pad_engine->registers + 10}; }
auto port_baud() { return *IoPtr<u16>{pad_engine->registers + 14}; }

// How an exchange ended.
enum PadResult : s32 {
    kComplete = 0,
    kNoAnswer = -2,
    kStuckAcknowledge = -3,
    kNotReady = -4,
    kNoAnswerInData = -20,
    // Unlike the other failures this is not negative. No step returns it; it goes straight to the
    // finish routine, where any result but 0 is a failure.
    kNotExchanged = 0xFFFF
};

// --- Time: root counter 2 runs freely. A tick is an eighth of the system clock --------------------

struct TimeOut {
    Ram<u32> start, ticks;
};
// There is one time-out for everything here. A new start replaces the one before, so a wait goes
// by the latest sdk_pad_timer_start, even when another routine made it.
constexpr Ptr<TimeOut> time_out{0x8001436C};
constexpr IoPtr<u16> counter{0x1F801120}, counter_mode{0x1F801124}, counter_target{0x1F801128};
constexpr u16 kCountsEighths = 0x200;

void sdk_pad_timer_start(u32 ticks) {
    time_out->start = *counter;
    time_out->ticks = ticks;
}

bool sdk_pad_timer_expired() {
    s32 elapsed = *counter - s32(time_out->start);
    // The counter wrapped at its target, or at 0x10000 if that is 0. From 65500 to 40 gives
    // -65460, and adding 65536 makes 76. One wrap is all that this can tell.
    if (elapsed < 0) elapsed += *counter_target ? *counter_target : 0x10000;
    // Without that bit the counter is taken to run at the full clock: 480 counts are then 60
    // ticks.
    return (*counter_mode & kCountsEighths ? elapsed : elapsed >> 3) >= s32(time_out->ticks);
}

// --- Waiting. A byte takes less than a scan line, so the turns are short ones --------------------

// Every wait ends, also with a dead port and while the game's clock stands. False: in vain.
bool wait_until(CpuState& cpu, auto done) {
    // The longest time-out is 2000 ticks, about 472 microseconds at 4.23 MHz, so the timer
    // normally runs out before this limit.
    constexpr f64 kLongest = 0.0006;  // seconds: more than any time-out below
    return device_answers(cpu, done, kLongest, cpu_turn);
}
bool wait_in_time(CpuState& cpu, auto done) {
    wait_until(cpu, [&] { return done() || sdk_pad_timer_expired(); });
    // Asked once more, so that an answer which comes just as the time runs out still counts. The
    // condition must therefore bear being asked again.
    return done();
}
void pause(CpuState& cpu) { wait_until(cpu, sdk_pad_timer_expired); }

constexpr u32 kInterruptBit = 1 << kControllerInterrupt;
// Writing 0 clears a status bit and writing 1 leaves it, so other pending interrupts survive.
void clear_interrupt() { *pad_engine->interrupts = ~kInterruptBit; }
bool wait_for_interrupt(CpuState& cpu) {
    return wait_in_time(cpu, [] { return (*pad_engine->interrupts & kInterruptBit) != 0; });
}

bool sdk_pad_wait_rx(CpuState& cpu) {
    cpu_enter(cpu);
    return wait_until(cpu, [] { return (port_status() & kByteReceived) != 0; });
}

// The device pulls a line low for a moment.
bool sdk_pad_wait_ack(CpuState& cpu) {
    cpu_enter(cpu);
    // The pulse is held twice, in the interrupt status and in the port's own request bit. Both
    // have to be cleared before the next byte is acknowledged, or wait_for_interrupt would take
    // the old pulse for the new one.
    clear_interrupt();
    if (!wait_in_time(cpu, [] { return !(port_status() & kAcknowledging); })) return false;
    port_control() |= kClearInterrupt;
    return true;
}
bool end_acknowledge(CpuState& cpu) {
    sdk_pad_timer_start(60);
    return sdk_pad_wait_ack(cpu);
}
void take_acknowledge() {
    clear_interrupt();
    port_control() |= kClearInterrupt;
}

// --- One byte out, and the answer to the last one in ---------------------------------------------

bool is_multitap_frame(Ptr<PadRecord> port) { return port->frame->id >> 4 == kMultitap; }

// A multitap answers at once what it has read before.
u16 baud_of_next(Ptr<PadRecord> port) {
    // The first frame bytes still come at the usual rate; from the tenth, with received at 9, the
    // fast one applies.
    return is_multitap_frame(port) && port->received > 8 ? kMultitapBaud : kUsualBaud;
}

u8 keep(Ptr<PadRecord> port, u8 byte) {
    ++port->exchanged;
    // The answer to the address arrives while received is 0xFF: it is dropped, and the increment
    // wraps to 0, where the identifier goes. With 32 bytes of data the last index is 33, inside
    // the 35 bytes of a frame.
    if (port->received != 0xFF) Ptr<Ram<u8>>{port->frame.get().address}[port->received] = byte;
    ++port->received;
    return byte;
}

s32 sdk_pad_exchange_byte(CpuState& cpu, Ptr<PadRecord> port, u8 byte) {
    cpu_enter(cpu);
    u16 baud = baud_of_next(port);
    if (!sdk_pad_wait_rx(cpu)) return kNoAnswer;
    sdk_pad_timer_start(400);
    const u8 answer = port_data();
    // This answer is the identifier itself. It is not in the frame yet, so baud_of_next could not
    // know about the multitap.
    if (port->received == 0 && answer >> 4 == kMultitap) baud = kMultitapBaud;
    port_baud() = baud;
    // The interrupt is the device's acknowledgement of the byte before. An empty port gives none,
    // and the exchange ends here.
    if (!wait_for_interrupt(cpu)) return kNoAnswer;

    if (port->type != kMultitap && pad_engine->step == 2) {  // before the command, a pad needs a moment
        sdk_pad_timer_start(60);
        pause(cpu);
    }
    port_data() = byte;
    // After a multitap's identifier the pulse is cleared at once, without waiting for the line.
    // sdk_pad_port_step knows this case and skips its own wait.
    if (pad_engine->step == 3 && answer == 0x80) take_acknowledge();
    return keep(port, answer);
}

u8 send_address(CpuState& cpu, Ptr<PadRecord> port, u8 address) {
    // Reading empties the data register; otherwise the next step could take an old byte for the
    // answer to the address.
    const u8 left_over = port_data();
    port->received = 0xFF;
    port->exchanged = 1;
    *port->sent = address;
    wait_until(cpu, [] { return (port_status() & kReadyToSend) != 0; });
    // Waits out what is left of the time-out from sdk_pad_port_start, between selection and
    // address.
    pause(cpu);
    port_data() = address;
    return left_over;
}

// A byte below 0 is an address, inverted.
s32 sdk_pad_exchange_data_byte(CpuState& cpu, Ptr<PadRecord> port, s32 byte) {
    cpu_enter(cpu);
    if (byte < 0) return send_address(cpu, port, u8(~byte));
    const u16 baud = baud_of_next(port);
    // Started before the byte has come in, so these ticks cover both its arrival and the
    // acknowledgement.
    sdk_pad_timer_start(430);
    if (!sdk_pad_wait_rx(cpu)) return kNoAnswerInData;
    const u8 answer = port_data();
    port_baud() = baud;
    if (!wait_for_interrupt(cpu)) return kNoAnswerInData;
    port_data() = u8(byte);
    if (baud == kMultitapBaud) take_acknowledge();
    return keep(port, answer);
}

// --- A port's exchange: address, command, identifier, ready byte, data ----------------------------

u8 command_byte(Ptr<PadRecord> pad) {
    const u8 command = pad->command;
    return command ? command : u8(kReadPad);
}

Ptr<PadRecord> current_port() { return pad_port(pad_engine->port); }

bool choose_command(CpuState& cpu, Ptr<PadRecord> pad) { return call_at<bool>(cpu, pad_engine->choose_command, pad); }
void choose_slot_commands(CpuState& cpu, Ptr<PadRecord> port, u32 first) {
    // The slots are chosen in pairs, during the command and identifier steps. All four have to be
    // ready before the first data byte goes out, since that is slot 0's command.
    if (!pad_engine->slots_want_commands) return;
    choose_command(cpu, pad_slot(port, first));
    choose_command(cpu, pad_slot(port, first + 1));
}

// A command's parameters take the motors' place, and a device that has just failed gets no motor data.
void enable_motors(CpuState& cpu, Ptr<PadRecord> pad) {
    const bool commands = pad->command || pad->last_command || (pad->older_command && !is_port(pad));
    if (!commands && pad->buffer->status == 0) call_at(cpu, pad_engine->enable_motors, pad);
}
u8 next_byte(CpuState& cpu, Ptr<PadRecord> port) {
    return call_at<u8>(cpu, pad_engine->next_byte, port, pad_engine->slots_answer);
}

s32 sdk_pad_step_address(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    pad_engine->slots_want_commands = choose_command(cpu, port);
    // An old multitap identifier would make baud_of_next pick the fast rate for the command,
    // because received is 0xFF by then and so above 8.
    port->frame->id = 0;
    return sdk_pad_exchange_data_byte(cpu, port, ~1);
}

s32 sdk_pad_step_command(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    if (pad_engine->extensions_on && pad_engine->port == pad_engine->first_port) {
        call_at(cpu, pad_engine->extensions[1], port);
        call_at(cpu, pad_engine->extensions[0], port);
    }
    choose_slot_commands(cpu, port, 0);
    return sdk_pad_exchange_byte(cpu, port, command_byte(port));
}

s32 sdk_pad_step_id(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    choose_slot_commands(cpu, port, 2);
    const s32 id = sdk_pad_exchange_byte(cpu, port, port->command ? 0 : u8(pad_engine->multitaps_on));
    if (id < 0) return id;
    // The low digit counts pairs of bytes, and 0 stands for 16 pairs: 0x41 gives 2 bytes, 0x73
    // gives 6, and 0x80 gives 32, eight for each of four slots.
    pad_engine->bytes_left = id & 0x0F ? (id & 0x0F) * 2 : 32;
    return 0;
}

s32 sdk_pad_step_first_data(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    pad_engine->slots_answer = pad_engine->multitaps_on && is_multitap_frame(port) && !port->command;
    // Comes before next_byte, which looks at motor_enabled. When the slots answer,
    // exchange_first_slot_bytes does this instead.
    if (!pad_engine->slots_answer) enable_motors(cpu, port);
    const s32 ready = sdk_pad_exchange_byte(cpu, port, next_byte(cpu, port));
    return ready <= 0 || ready == kPadReadyByte ? ready : kNotReady;
}

// --- The data. While bytes are under way there is time for other work ----------------------------

s32 exchange_data(CpuState& cpu, Ptr<PadRecord> port) {
    const s32 answer = sdk_pad_exchange_data_byte(cpu, port, next_byte(cpu, port));
    if (answer < 0) return answer;
    // At the fast rate sdk_pad_exchange_data_byte has already cleared the acknowledgement, so
    // there is nothing to wait for.
    return port_baud() == kMultitapBaud || end_acknowledge(cpu) ? 0 : kStuckAcknowledge;
}

// Each slot's motors are decided just before their bytes are due.
s32 exchange_first_slot_bytes(CpuState& cpu, Ptr<PadRecord> port) {
    enable_motors(cpu, port);
    // The turn for slot 0 sends data byte 2, the first of its motor bytes. The other slots are
    // decided in the turns after it, well ahead of their bytes at 10, 18 and 26.
    for (s32 slot = -1; slot < 4 && --pad_engine->bytes_left > 0; ++slot) {
        if (slot >= 0) enable_motors(cpu, pad_slot(port, u32(slot)));
        const s32 answer = sdk_pad_exchange_byte(cpu, port, next_byte(cpu, port));
        if (answer < 0) return answer;
        if (!end_acknowledge(cpu)) return kStuckAcknowledge;
    }
    return 0;
}

// A multitap's frame takes three turns: slot 3, slots 2 and 1, slot 0 and the port.
void decode_some(CpuState& cpu, u32 index) {
    const Ptr<PadRecord> port = pad_port(index);
    const auto decode = [&](Ptr<PadRecord> pad) { call_at(cpu, pad_engine->decode_frame, pad); };
    Ram<s32>& undecoded = pad_engine->undecoded[index];
    switch (undecoded) {
        case 4:
            decode(pad_slot(port, 3));
            undecoded = 3;
            break;
        case 3:
            decode(pad_slot(port, 2));
            decode(pad_slot(port, 1));
            undecoded = 1;
            break;
        case 1: decode(pad_slot(port, 0)); [[fallthrough]];
        default:
            undecoded = -1;
            decode(port);
            // The commands move on only when the whole frame is decoded, so decoding still finds
            // them as they were when it was exchanged.
            call_at(cpu, pad_engine->shift_commands, port);
    }
}

s32 sdk_pad_step_data(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    Ram<s32>& bytes_left = pad_engine->bytes_left;
    s32 result = pad_engine->slots_answer ? exchange_first_slot_bytes(cpu, port) : 0;
    // Each turn decodes part of the other port's frame and then moves one byte. A pad with 2 bytes
    // of data allows one turn: enough for a plain frame, but a multitap's keeps two turns for
    // later.
    for (const u32 other = !pad_engine->port; result == 0 && bytes_left >= 2 && pad_engine->undecoded[other] >= 0;
         --bytes_left) {
        decode_some(cpu, other);
        result = exchange_data(cpu, port);
    }
    while (result == 0 && --bytes_left > 0) result = exchange_data(cpu, port);
    if (result < 0) return result;
    if (!sdk_pad_wait_rx(cpu)) return kNoAnswerInData;
    // The last byte has no successor to send and no acknowledgement to await, so n bytes of data
    // take n - 1 exchanges and this read.
    keep(port, port_data());
    call_at(cpu, pad_engine->finish_port, kComplete);
    return 0;
}

void sdk_pad_port_step(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    const u32 step = pad_engine->step;
    // Raised before the call, so inside a step the number is one higher: 2 during the command, 3
    // during the identifier.
    pad_engine->step = step + 1;
    const s32 result = call_at<s32>(cpu, pad_engine->steps[step], port);
    const auto fail = [&](s32 reason) { call_at(cpu, pad_engine->finish_port, reason); };
    if (result < 0) return fail(result);
    const bool acknowledge_taken = pad_engine->step == 3 && port->frame->id == 0x80;
    // Step 0 means that the finish routine has already run and the engine has moved on to the next
    // port.
    if (pad_engine->step != 0 && !acknowledge_taken && !end_acknowledge(cpu)) return fail(kStuckAcknowledge);
    if (pad_engine->step > 4) pad_engine->step = 4;
}

// --- From port to port ---------------------------------------------------------------------------

// A device that holds the line is in the middle of an exchange. Three bytes bring it to an end.
void resynchronise(CpuState& cpu) {
    pause(cpu);
    for (u32 i = 0; i < 3; ++i) {
        port_data() = i == 1 ? kReadPad : 1;
        sdk_pad_timer_start(i == 0 ? 2000 : 60);
        if (!sdk_pad_wait_ack(cpu) || !sdk_pad_wait_rx(cpu)) return;
        static_cast<void>(u8(port_data()));
        sdk_pad_timer_start(430);
        // The third byte ends the exchange, so no acknowledgement is awaited after it.
        if (i < 2 && !wait_for_interrupt(cpu)) return;
    }
}

// False when the port has to be left alone this time.
bool sdk_pad_port_start(CpuState& cpu, Ptr<PadRecord> port) {
    cpu_enter(cpu);
    port_control() = kReset;
    port_control() = 0;
    port_mode() = kEightBits;
    port_baud() = kUsualBaud;
    // The time runs while the loop below decodes the rest of this port's last frame. That must be
    // done before new bytes overwrite the frame.
    sdk_pad_timer_start(port->type == kMultitap ? 80 : 145);  // what the device needs between selection and address
    port_control() = pad_engine->port == 0 ? kSelectPort1 : kSelectPort2;
    while (pad_engine->undecoded[pad_engine->port] >= 0) decode_some(cpu, pad_engine->port);

    if (!(port_status() & kInterruptRequest)) return true;
    port_control() |= kClearInterrupt;
    if (port_status() & kInterruptRequest) {
        resynchronise(cpu);
        return false;
    }
    clear_interrupt();
    return true;
}

void count_idle_blank(u32 port, bool off) {
    if (off && idle_blanks[port] < kMostIdleBlanks) idle_blanks[port] += 1;
}

u32 sdk_pad_vblank_exchange(CpuState& cpu) {
    cpu_enter(cpu);
    if (port_control() & kSelect) {  // the last exchange was cut off
        // Deselects the device and gives up this blank; the next one starts afresh.
        port_control() = 0;
        return 0;
    }
    // Port 1 is off when the range begins after it, port 2 when the range ends before it. The
    // count goes on even while the engine is disabled.
    count_idle_blank(0, pad_engine->first_port > 0);
    count_idle_blank(1, pad_engine->last_port == 0);
    const u32 first = pad_engine->first_port, last = pad_engine->last_port;
    if (!pad_engine->enabled || first > last || last > 1) return 0;

    pad_engine->step = 0;
    pad_engine->port = first;
    if (!sdk_pad_port_start(cpu, current_port())) call_at(cpu, pad_engine->finish_port, kNotExchanged);
    // The motors' power is counted anew for each blank, over both ports, so this stands before the
    // first step.
    pad_engine->power = 0;
    while (pad_engine->port <= last) sdk_pad_port_step(cpu, current_port());
    port_baud() = kUsualBaud;
    return 0;
}

// The kernel asks this at every interrupt. True when it was the blank's.
bool sdk_pad_vblank_check(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kBlank = 1 << kVblankInterrupt;
    const IoPtr<u32> interrupts = pad_engine->interrupts;
    if (!(interrupts[1] & interrupts[0] & kBlank)) return false;
    if (const u32 exchange = pad_engine->exchange) call_at(cpu, exchange);
    return true;
}

}  // namespace

void sdk_pad_port_finish(CpuState& cpu, s32 result) {
    cpu_enter(cpu);
    for (;;) {
        const Ptr<PadRecord> port = current_port();
        *IoPtr<u16>{pad_engine->registers_again + 10} = 0;
        pad_engine->result[pad_engine->port] = result;
        if (result) sdk_pad_exchange_failed(port);
        else pad_engine->undecoded[pad_engine->port] = is_multitap_frame(port) ? 4 : 0;

        pad_engine->step = 0;
        // A port that cannot start is finished in the next round of the loop, with kNotExchanged.
        if (++pad_engine->port > pad_engine->last_port) return;
        if (sdk_pad_port_start(cpu, current_port())) return;
        result = kNotExchanged;
    }
}

u32 sdk_pad_shift_commands(Ptr<PadRecord> port) {
    const auto shift = [](Ptr<PadRecord> pad) {
        pad->last_command = pad->command;
        pad->command = 0;
    };
    shift(port);
    for (u32 slot = 0; slot < 4; ++slot) {
        const Ptr<PadRecord> pad = pad_slot(port, slot);
        // Has to come before the shift, which overwrites last_command.
        pad->older_command = pad->last_command;
        shift(pad);
    }
    return 0;
}

u8 sdk_pad_next_send_byte(Ptr<PadRecord> pad, bool slots_answer) {
    // The address, command and third byte come before the data. With slots, 21 bytes exchanged
    // give place 18: slot 2, and 18 % 8 - 2 = 0, its first parameter or motor byte.
    s32 place = pad->exchanged - 3;  // among the data
    if (slots_answer) {
        pad = pad_slot(pad, u32(place) / 8);
        place = place % 8 - 2;  // each slot's share begins with its command
    }
    const u8 command = pad->command;
    if (place == -2) return command_byte(pad);
    if (place < 0) return 0;
    if (command) {
        if (place < pad->parameter_count) return pad->parameters[u32(place)];
        return command == kAlignPadMotors ? 0xFF : 0;
    }
    // Just the first six bytes have a switch; later ones depend on motor_data_size alone.
    const bool off = place < 6 && !pad->motor_enabled[place];
    return off || place >= pad->motor_data_size ? 0 : pad->motor_data[u32(place)];
}

Ptr<PadRecord> sdk_pad_port_record(u32 pad) {
    const Ptr<PadRecord> port = pad_port(pad & 0xF0 ? 1 : 0);
    const u32 slot = pad & 3;
    // With multitaps on, 0x12 is slot 2 of the second port. 0x10 is slot 0 if a multitap is
    // plugged in there, otherwise the port's own record. With multitaps off the slot number is
    // ignored.
    return pad_engine->multitaps_on && (slot || port->type == kMultitap) ? pad_slot(port, slot) : port;
}

static const TranslatedFunctions functions(kMain, {
    {0x8002C920, translated<sdk_pad_vblank_check>},
    {0x8002C988, translated<sdk_pad_vblank_exchange>},
    {0x8002CB18, translated<sdk_pad_port_start>},
    {0x8002CE4C, translated<sdk_pad_port_step>},
    {0x8002CF3C, translated<sdk_pad_exchange_data_byte>},
    {0x8002D160, translated<sdk_pad_exchange_byte>},
    {0x8002D3DC, translated<sdk_pad_wait_ack>},
    {0x8002D46C, translated<sdk_pad_wait_rx>},
    {0x8002DDEC, translated<sdk_pad_timer_start>},
    {0x8002DE0C, translated<sdk_pad_timer_expired>},
    {0x8002DEAC, translated<sdk_pad_step_address>},
    {0x8002DEF4, translated<sdk_pad_step_command>},
    {0x8002DFCC, translated<sdk_pad_step_id>},
    {0x8002E078, translated<sdk_pad_step_first_data>},
    {0x8002E194, translated<sdk_pad_step_data>},
    {0x8002EA1C, translated<sdk_pad_port_finish>},
    {0x8002EB34, translated<sdk_pad_shift_commands>},
    {0x8002EB78, translated<sdk_pad_next_send_byte>},
    {0x8002EF04, translated<sdk_pad_port_record>},
});
