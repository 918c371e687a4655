/*
 * Sends commands to the CD drive and collects its answers. sdk_cd_issue waits for the previous
 * command, clears cd->completion and writes parameters and command to the registers. The drive
 * answers by interrupt: sdk_cd_irq_callback has sdk_cd_service_interrupt read the bytes, store
 * them in `answers` and update the states in cd, and then calls the registered callbacks. The sync
 * functions wait for those states and copy the bytes out. The control functions stand above this
 * and add a status request after an opened lid, a position where the command takes one, and up to
 * four attempts.
 */
#include "sdk/cd/cd_commands.h"

#include "sdk/callbacks.h"
#include "sdk/cd/cd_library.h"
#include "sdk/cd/cd_reports.h"
#include "sdk/device_wait.h"
#include "sdk/dma_callbacks.h"
#include "sdk/memory.h"
#include "sdk/print.h"

namespace {

struct CdAnswers {
    CdAnswer command, data, data_end;
    Ram<u32> unused[3];
};
static_assert(sizeof(CdAnswers) == 36);
constexpr Ptr<CdAnswers> answers{0x80013F80};
constexpr Ptr<CdAnswer> command_answer{answers.address}, data_answer{answers.address + 8},
    data_end_answer{answers.address + 16};

constexpr Ptr<CdCommandTable> takes_position{0x80032308};

constexpr Text kTraceText{0x80019900}, kNoParametersText{0x80019908};
constexpr Text kErrorText{0x80019890}, kErrorDetailsText{0x8001989C};
constexpr Text kUnknownText{0x800198B8}, kUnknownCodeText{0x800198CC};
constexpr Text kTimeOutText{0x80019864}, kTimeOutDetailsText{0x80019874};
constexpr Text kSyncText{0x800198EC}, kReadyText{0x800198F4}, kIssueText{0x80019918}, kDmaText{0x80019970};

void copy(Ptr<CdAnswer> from, Ptr<CdAnswer> to) { sdk_memcpy({to.address}, {from.address}, sizeof(CdAnswer)); }

// --- Answers from the drive ----------------------------------------------------------------------

struct Received {
    // Starts as zeros, and keep copies all eight bytes: an answer of one byte leaves zeros behind
    // it, also for the error code that note_status reads.
    u8 byte[8] = {};
    u32 size = 0;

    void keep(Ptr<CdAnswer> answer) const {
        for (u32 i = 0; i < 8; ++i) answer->byte[i] = byte[i];
    }
};

u8 pending_interrupt() {
    *cd->index = kCdInterrupts;
    return *cd->request & 7;
}

// The code changes on its own: only one that is read twice is whole.
u8 settled_interrupt() {
    // Zero means that nothing is pending. If the code reads 1 and then 3, the loop takes the newer
    // value and leaves once two reads agree.
    u8 code = pending_interrupt();
    while (code && code != (*cd->request & 7)) code = *cd->request & 7;
    return code;
}

void acknowledge() {
    *cd->index = kCdInterrupts;
    *cd->request = 7;
    *cd->parameter = 7;  // and may raise all of them again
}

Received receive() {
    constexpr u8 kMore = 0x20;
    Received received;
    while (received.size < 8 && *cd->index & kMore) received.byte[received.size++] = *cd->command_port;
    return received;
}

// Gives whether it speaks of a failure.
bool note_status(const Received& received) {
    constexpr u8 kFailures = 0x1D;
    // Must come before the status is overwritten: an opening counts when the bit goes from clear
    // to set, so a lid that stays open counts once.
    if (received.byte[0] & kCdLidOpened && !(cd->status & kCdLidOpened)) ++cd->lid_openings;
    cd->status = received.byte[0];
    cd->error = received.byte[1];
    return received.byte[0] & kFailures;
}

void report_error(CpuState& cpu) {
    if (cd->debug_level <= 2) return;
    sdk_printf(cpu, kErrorText);
    sdk_printf(cpu, kErrorDetailsText, cd->command_name[cd->command % 32], u32(cd->status), u32(cd->error));
}

// What an interrupt brought news of.
enum News : u32 { kNone = 0, kBegun = 1, kOfCommand = 2, kOfData = 4 };

u32 take_answer(CpuState& cpu, u8 code, const Received& received, bool failed) {
    switch (code) {
        case kCdDataReady:
            // A failing status that comes alone, as one byte, still counts as data ready; with any
            // other size it is an error.
            cd->data = failed && received.size != 1 ? kCdError : kCdDataReady;
            received.keep(data_answer);
            *cd->index = kCdCommands;
            *cd->request = 0;
            return kOfData;
        case kCdComplete:
            cd->completion = failed ? kCdError : kCdComplete;
            received.keep(command_answer);
            return kOfCommand;
        case kCdAcknowledged:
            // Unless it failed, a command that answers twice has merely begun with this answer and
            // stays at kCdAcknowledged until the next one arrives. Others are finished here, and
            // kOfCommand lets the completion callback run.
            cd->completion = failed ? kCdError : cd->answers_twice[cd->command] ? kCdAcknowledged : kCdComplete;
            received.keep(command_answer);
            return cd->completion == kCdAcknowledged ? kBegun : kOfCommand;
        case kCdDataEnd:
            cd->data_end = kCdDataEnd;
            cd->data = kCdDataEnd;
            received.keep(data_end_answer);
            received.keep(data_answer);
            return kOfData;
        case kCdError:
            cd->data = kCdError;
            cd->completion = kCdError;
            received.keep(command_answer);
            received.keep(data_answer);
            return kOfCommand | kOfData;
        default:
            sdk_puts(cpu, kUnknownText);
            sdk_printf(cpu, kUnknownCodeText, code);
            return kNone;
    }
}

u32 sdk_cd_service_interrupt(CpuState& cpu) {
    cpu_enter(cpu);
    const u8 code = settled_interrupt();
    if (!code) return kNone;
    // Read before the acknowledgement, after which the drive may bring its next answer.
    const Received received = receive();
    acknowledge();
    // Some commands are acknowledged with a first byte that is not a status. The && keeps
    // note_status from storing it as one.
    const bool has_status = code != kCdAcknowledged || cd->answers_with_status[cd->command];
    const bool failed = has_status && note_status(received);
    if (code == kCdError) report_error(cpu);
    return take_answer(cpu, code, received, failed);
}

// --- Waiting -------------------------------------------------------------------------------------

constexpr f64 kPatience = 16;  // seconds

// Prints before it flushes, because the flush resets the states that the message names. After the
// flush the command counts as complete, so a later command does not wait for it.
void give_up(CpuState& cpu, Text waiting_for) {
    sdk_puts(cpu, kTimeOutText);
    sdk_printf(cpu, kTimeOutDetailsText, waiting_for, cd->command_name[cd->command % 32],
               cd->state_name[cd->completion % 8], cd->state_name[cd->data % 8]);
    sdk_cd_flush();
}

// An interrupt's handler that waits for the drive has to look for the drive's own interrupt.
template <class Answered>
bool drive_answers(CpuState& cpu, Text waiting_for, Answered answered) {
    const auto looks = [&] {
        if (sdk_in_interrupt()) sdk_cd_irq_callback(cpu);
        return answered();
    };
    if (device_answers(cpu, looks, kPatience)) return true;
    give_up(cpu, waiting_for);
    return false;
}

// --- Commands ------------------------------------------------------------------------------------

void write_command(u8 command, CdParameters parameters) {
    *cd->index = kCdCommands;
    // Parameters go in before the command, as the write to the command port starts it. cd->command
    // is set by then because the interrupt looks up its tables by it.
    for (u32 i = 0; i < cd->parameter_count[command]; ++i) *cd->parameter = parameters[i];
    cd->command = command;
    *cd->command_port = command;
}

void note_setting(u8 command, CdParameters parameters) {
    if (command == kCdSetMode) cd->mode = parameters[0];
    if (command != kCdSetLocation) return;
    cd->position.minute = parameters[0];
    cd->position.second = parameters[1];
    cd->position.frame = parameters[2];
    cd->position.unused = parameters[3];
}

bool prepare(CpuState& cpu, u8 command, CdParameters parameters, Ptr<CdAnswer> answer) {
    // Asks for a fresh status when the last one showed the lid open. kCdStatus itself is left out,
    // as it brings that status anyway.
    if (command != kCdStatus && cd->status & kCdLidOpened) sdk_cd_issue(cpu, kCdStatus, {}, {}, false);
    const bool has_position = parameters && (*takes_position)[command];
    return !has_position || sdk_cd_issue(cpu, kCdSetLocation, parameters, answer, false) == 0;
}

// The callback hears of the caller's own command alone.
bool control(CpuState& cpu, u8 command, CdParameters parameters, Ptr<CdAnswer> answer, bool no_wait) {
    const u32 callback = cd->completion_callback;
    for (int attempts = 4; attempts > 0; --attempts) {
        cd->completion_callback = 0;
        const bool prepared = prepare(cpu, command, parameters, answer);
        // The callback must be back in place before the real command is issued, as the answer may
        // come in at once.
        cd->completion_callback = callback;
        if (prepared && sdk_cd_issue(cpu, command, parameters, answer, no_wait) == 0) return true;
    }
    return false;
}

// --- What the game's code asks for ---------------------------------------------------------------

u32 sdk_cd_status() { return cd->status; }
u8 sdk_cd_get_mode() { return cd->mode; }
u32 sdk_cd_last_pos() { return FIELD(cd, position).address; }

}  // namespace

s32 sdk_cd_set_debug_level(s32 level) {
    const s32 old = cd->debug_level;
    cd->debug_level = level;
    return old;
}

u8 sdk_cd_current_command() { return cd->command; }

void sdk_cd_irq_callback(CpuState& cpu) {
    cpu_enter(cpu);
    // The interrupted code may have chosen a register bank and not used it yet, so the bank is put
    // back at the end.
    const u8 bank = *cd->index & 3;
    // Goes on until nothing is pending, as an acknowledgement can let the next interrupt through.
    // kBegun keeps the loop going without a callback.
    while (const u32 news = sdk_cd_service_interrupt(cpu)) {
        if (const u32 callback = cd->ready_callback; news & kOfData && callback)
            call_at(cpu, callback, u32(cd->data), data_answer);
        if (const u32 callback = cd->completion_callback; news & kOfCommand && callback)
            call_at(cpu, callback, u32(cd->completion), command_answer);
    }
    *cd->index = bank;
}

// Drops pending interrupts unread. Completion becomes kCdComplete rather than 0, or the next
// sdk_cd_sync would wait for an answer that is not coming.
void sdk_cd_flush() {
    while (pending_interrupt()) acknowledge();
    cd->data_end = 0;
    cd->data = 0;
    cd->completion = kCdComplete;
    *cd->index = kCdCommands;
    *cd->request = 0;
    *cd->bus_delay = kSlowBus;
}

s32 sdk_cd_issue(CpuState& cpu, u8 command, CdParameters parameters, Ptr<CdAnswer> answer, bool no_wait) {
    cpu_enter(cpu);
    const Text name = cd->command_name[command % 32];
    if (cd->debug_level > 1) sdk_printf(cpu, kTraceText, name);
    if (!parameters && cd->parameter_count[command]) {
        if (cd->debug_level > 0) sdk_printf(cpu, kNoParametersText, name);
        return kCdNoParameters;
    }
    sdk_cd_sync(cpu, false, {});
    note_setting(command, parameters);
    // Cleared before the command is written: the interrupt may come at once, and its answer must
    // not be wiped out.
    cd->completion = 0;
    if (cd->drops_data[command]) cd->data = 0;
    write_command(command, parameters);
    if (no_wait) return 0;

    // The first answer is enough here: a command that answers twice returns at kCdAcknowledged,
    // and its end is left to sdk_cd_sync.
    if (!drive_answers(cpu, kIssueText, [] { return cd->completion != 0; })) return kCdFailed;
    copy(command_answer, answer);
    return cd->completion == kCdError ? kCdFailed : 0;
}

// Gives kCdComplete or kCdError, 0 if ask is set and the command still runs, or kCdFailed after
// the time limit. An error is told once: the state goes back to kCdComplete, which the next call
// gives.
s32 sdk_cd_sync(CpuState& cpu, bool ask, Ptr<CdAnswer> answer) {
    cpu_enter(cpu);
    const auto is_done = [] { return cd->completion == kCdComplete || cd->completion == kCdError; };
    if (!drive_answers(cpu, kSyncText, [&] { return ask || is_done(); })) return kCdFailed;
    if (!is_done()) return 0;
    const u8 state = cd->completion;
    cd->completion = kCdComplete;
    copy(command_answer, answer);
    return state;
}

// The end of the data is told ahead of cd->data. With ask, 0 means that nothing has come.
s32 sdk_cd_ready_sync(CpuState& cpu, bool ask, Ptr<CdAnswer> answer) {
    cpu_enter(cpu);
    if (!drive_answers(cpu, kReadyText, [=] { return ask || cd->data_end || cd->data; })) return kCdFailed;
    if (const u8 state = cd->data_end) {
        cd->data_end = 0;
        copy(data_end_answer, answer);
        return state;
    }
    const u8 state = cd->data;
    cd->data = 0;
    if (state) copy(data_answer, answer);
    return state;
}

// With ask, 1 means still running and 0 ended; without it, 0 means ended and kCdFailed that time
// ran out. The drive's interrupt is not needed, as the control register itself shows the end.
s32 sdk_cd_dma_sync(CpuState& cpu, bool ask) {
    cpu_enter(cpu);
    const auto has_ended = [] { return !(*cd->dma_control & kDmaRunning); };
    if (ask) return !has_ended();
    if (device_answers(cpu, has_ended, kPatience)) return 0;
    give_up(cpu, kDmaText);
    return kCdFailed;
}

bool sdk_cd_control_ack(CpuState& cpu, u8 command, CdParameters parameters, Ptr<CdAnswer> answer) {
    cpu_enter(cpu);
    return control(cpu, command, parameters, answer, false);
}
// True means that the command was sent; what prepare sends before it is still waited for.
bool sdk_cd_control_nowait(CpuState& cpu, u8 command, CdParameters parameters) {
    cpu_enter(cpu);
    return control(cpu, command, parameters, {}, true);
}
// Waits twice, for the first answer and then for the end. If the first part fails, the second is
// skipped.
bool sdk_cd_control_done(CpuState& cpu, u8 command, CdParameters parameters, Ptr<CdAnswer> answer) {
    cpu_enter(cpu);
    return sdk_cd_control_ack(cpu, command, parameters, answer) && sdk_cd_sync(cpu, false, answer) == kCdComplete;
}

u32 sdk_cd_sync_callback(u32 callback) {
    const u32 old = cd->completion_callback;
    cd->completion_callback = callback;
    return old;
}
u32 sdk_cd_ready_callback(u32 callback) {
    const u32 old = cd->ready_callback;
    cd->ready_callback = callback;
    return old;
}

static const TranslatedFunctions functions(kMain, {
    {0x800200D4, translated<sdk_cd_control_ack>},
    {0x80020210, translated<sdk_cd_control_nowait>},
    {0x80020344, translated<sdk_cd_control_done>},
    {0x80024700, translated<sdk_cd_sync>},  // sdk_cd_sync_poll
    {0x80024720, translated<sdk_cd_current_command>},
    {0x80025DD0, translated<sdk_cd_sync_callback>},
    {0x80025EA0, translated<sdk_cd_ready_callback>},
    {0x80025EC0, translated<sdk_cd_set_debug_level>},
    {0x80026230, translated<sdk_cd_service_interrupt>},
    {0x80026794, translated<sdk_cd_sync>},
    {0x80026A14, translated<sdk_cd_ready_sync>},
    {0x80026CDC, translated<sdk_cd_issue>},
    {0x80027170, translated<sdk_cd_flush>},
    {0x80027560, translated<sdk_cd_dma_sync>},
    {0x800276D4, translated<sdk_cd_irq_callback>},
    {0x80028160, translated<sdk_cd_ready_sync>},  // sdk_cd_ready_sync_fwd
    {0x8002FB20, translated<sdk_cd_dma_sync>},    // sdk_cd_dma_sync_fwd
    {0x8002FB40, translated<sdk_cd_status>},
    {0x8002FB50, translated<sdk_cd_last_pos>},
    {0x8002FB60, translated<sdk_cd_flush>},  // sdk_cd_flush_fwd
    {0x8002FB80, translated<sdk_cd_get_mode>},
});
