/*
 * Holds the state machines that carry out a card check, a read and a write. A call looks at
 * task->state, does what can be done without waiting, and returns false to be called again in a
 * later vertical blank or true when its task is finished. The three requests push the probe as a
 * task of its own; it leaves its outcome in mcrd->result, where the step below picks it up. Events
 * are cleared before a request goes to the kernel, so that the next report seen is the answer to
 * it.
 */
#include "sdk/cards/card_steps.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/print.h"

namespace {

struct McrdProgress {
    Ram<u32> probe_failures, probe_report, unused;
    Ram<u32> load_failures, unused2, load_report;
    Ram<u32> is_new;  // the card of this check
};
constexpr Ptr<McrdProgress> progress{0x80013EF0};

// One record serves both ports, since one request runs at a time.
struct McrdPort {
    Ram<u32> blanks, unsettled;  // as they were when the probe began and when it was answered
    Ram<u32> read_failures, write_failures;
};
constexpr Ptr<McrdPort> probed{0x800323B8};

constexpr u32 kMostErrors = 16, kMostTimeOuts = 3, kMostTransfers = 4;
constexpr Text kProbeStateText{0x800193D0};

u32 port() { return mcrd->card >> 4 & 1; }

constexpr bool kGoesOn = false, kDone = true;

bool go_to(Ptr<CardTask> task, u32 next) {
    task->state = next;
    return kGoesOn;
}
bool end_with(s32 result) {
    mcrd->result = result;
    return kDone;
}

void acknowledge(CpuState& cpu) {
    sdk_card_clear_events(cpu);
    sdk_card_acknowledge(cpu, mcrd->card);
}

// --- The probe: is a card there, and is it one that the game knows? ------------------------------

enum ProbeStep : u32 { kBeginProbe = 0, kAskCard = 10, kCardAnswers = 11, kAcknowledged = 21 };

bool end_probe(s32 result, bool unsettled) {
    mcrd->unsettled[port()] = unsettled;
    return end_with(result);
}

bool take_answer(CpuState& cpu, Ptr<CardTask> task) {
    const s32 report = sdk_card_wait_status_event(cpu);
    progress->probe_report = u32(report);
    probed->unsettled = mcrd->unsettled[port()];
    switch (report) {
        case kCardDone:
            // A card that answers but has no bit in accepted is turned into a new one: report 0
            // becomes 4, and the result kNewCard.
            if (!(mcrd->accepted & card_bit(mcrd->card))) progress->probe_report = kCardNew;
            return end_probe(sdk_mcrd_result_code(s32(progress->probe_report)), false);
        case kCardError:
            // Errors and time-outs share one counter. Sixteen errors are tried again and the
            // seventeenth ends the probe; a time-out ends it once the count reaches three, so two
            // errors and a time-out are enough.
            if (++progress->probe_failures <= kMostErrors) return go_to(task, kAskCard);
            return end_probe(kCardFailed, false);
        case kCardTimeOut:
            if (++progress->probe_failures < kMostTimeOuts) return go_to(task, kAskCard);
            return end_probe(kNoCard, true);
        case kCardNew:
            // The kernel calls the card new. That is believed if the port was unsettled or its
            // last probe lies 128 blanks or more back, about two seconds at 60 a second; otherwise
            // the card is acknowledged and probed again.
            if (probed->unsettled || probed->blanks >= 128) return end_probe(kNewCard, true);
            acknowledge(cpu);  // the port was settled a moment ago: it is the same card
            return go_to(task, kAcknowledged);
        default: return end_probe(sdk_mcrd_result_code(report), false);
    }
}

bool sdk_mcrd_probe_step(CpuState& cpu, Ptr<CardTask> task) {
    cpu_enter(cpu);
    switch (task->state) {
        case kBeginProbe:
            progress->probe_report = 0;
            progress->probe_failures = 0;
            // Copied before it is cleared: take_answer needs the time since the last probe, and
            // the count starts anew for the next.
            probed->blanks = mcrd->blanks[port()];
            mcrd->blanks[port()] = 0;
            [[fallthrough]];
        case kAskCard:
            sdk_card_clear_events(cpu);
            sdk_card_probe(cpu, mcrd->card);
            return go_to(task, kCardAnswers);
        case kCardAnswers: return sdk_card_poll_status_events() ? take_answer(cpu, task) : kGoesOn;
        case kAcknowledged:
            if (!sdk_card_poll_sector_events()) return kGoesOn;
            sdk_card_wait_sector_event(cpu);
            return go_to(task, kBeginProbe);
        default: sdk_printf(cpu, kProbeStateText); return kGoesOn;
    }
}

// --- A check: the probe, and then the kernel reads the card's directory --------------------------

enum CheckStep : u32 {
    kBeginCheck = 0,
    kProbe = 1,
    kProbed = 10,
    kAccepted = 21,
    kLoad = 30,
    kLoaded = 31,
    kProbedAgain = 50
};

bool probe(CpuState& cpu, Ptr<CardTask> task, u32 next) {
    // The probe now lies on top, so this step is not called again until the probe has finished.
    sdk_card_task_push(cpu, address_of<sdk_mcrd_probe_step>());
    return go_to(task, next);
}

// Reads the probe's outcome. A new card is accepted and acknowledged here, and is_new keeps the
// fact until the directory has been read, as the check would otherwise end with kCardOk.
bool take_probe(CpuState& cpu, Ptr<CardTask> task) {
    if (mcrd->result == kCardOk) return go_to(task, kLoad);
    if (mcrd->result != kNewCard) return kDone;
    progress->is_new = 1;
    mcrd->accepted |= card_bit(mcrd->card);
    acknowledge(cpu);
    return go_to(task, kAccepted);
}

bool take_load(CpuState& cpu, Ptr<CardTask> task) {
    const s32 report = sdk_card_wait_status_event(cpu);
    progress->load_report = u32(report);
    switch (report) {
        case kCardDone: return end_with(progress->is_new ? kNewCard : kCardOk);
        case kCardError: return ++progress->load_failures <= kMostErrors ? go_to(task, kLoad) : end_with(kCardFailed);
        // Starts again with a probe, which finds out whether the card is still there.
        // load_failures is kept, because kProbe lies behind the reset.
        case kCardTimeOut: return go_to(task, kProbe);
        case kCardNew:
            sdk_card_clear_events(cpu);
            sdk_card_probe(cpu, mcrd->card);
            return go_to(task, kProbedAgain);
        default: return end_with(sdk_mcrd_result_code(report));
    }
}

}  // namespace

// A known card goes through states 0, 10, 30 and 31; a new one takes 21 between 10 and 30.
bool sdk_mcrd_check_step(CpuState& cpu, Ptr<CardTask> task) {
    cpu_enter(cpu);
    switch (task->state) {
        case kBeginCheck:
            progress->load_failures = 0;
            progress->is_new = 0;
            progress->load_report = 0;
            [[fallthrough]];
        case kProbe: return probe(cpu, task, kProbed);
        case kProbed: return take_probe(cpu, task);
        case kAccepted:
            if (!sdk_card_poll_sector_events()) return kGoesOn;
            sdk_card_wait_sector_event(cpu);
            [[fallthrough]];
        case kLoad:
            sdk_card_clear_events(cpu);
            sdk_card_refresh(cpu, mcrd->card);
            return go_to(task, kLoaded);
        case kLoaded: return sdk_card_poll_status_events() ? take_load(cpu, task) : kGoesOn;
        case kProbedAgain:  // the card answers, but has no directory
            if (!sdk_card_poll_status_events()) return kGoesOn;
            progress->load_report = u32(sdk_card_wait_status_event(cpu));
            return progress->load_report == kCardDone ? end_with(kCardUnformatted) : go_to(task, kProbe);
        default: return kGoesOn;
    }
}

namespace {

// --- A read or a write: the probe, and then the kernel moves the data ----------------------------

enum TransferStep : u32 { kBeginTransfer = 0, kTransfer = 10, kTransferred = 30, kNoticed = 32 };

using FileCall = GameRoutine<u32(CpuState&, u32 file, u32 address, u32 size)>;

// The kernel refuses a file that it no longer knows.
bool begin_transfer(CpuState& cpu, const FileCall& move) {
    // Each attempt seeks anew, so a repeated transfer starts from the same offset. The events are
    // cleared after the seek and before the move, whose report is the one waited for.
    if (bios_seek_file(cpu, mcrd->file, mcrd->offset, 0) != u32(mcrd->offset)) return false;
    sdk_card_clear_events(cpu);
    return move(cpu, mcrd->file, mcrd->buffer, mcrd->size) == 0;
}

bool transfer_failed(CpuState& cpu, Ptr<CardTask> task, Ram<u32>& failures, s32 report) {
    // Three failures are tried again and the fourth counts. If that one is a new-card report, the
    // card is acknowledged and the transfer starts over with a probe; other reports end it.
    if (++failures < kMostTransfers) return go_to(task, kTransfer);
    if (report != kCardNew) return end_with(sdk_mcrd_result_code(report));
    acknowledge(cpu);
    return go_to(task, kNoticed);
}

bool transfer_step(CpuState& cpu, Ptr<CardTask> task, const FileCall& move, Ram<u32>& failures) {
    switch (task->state) {
        case kBeginTransfer: failures = 0; return probe(cpu, task, kTransfer);
        case kTransfer:
            // A new card ends the transfer here with kNewCard, since a transfer does not accept
            // cards. On a further attempt the result is still kCardOk.
            if (mcrd->result != kCardOk) return kDone;
            if (!begin_transfer(cpu, move)) return transfer_failed(cpu, task, failures, kCardError);
            return go_to(task, kTransferred);
        case kTransferred: {
            if (!sdk_card_poll_status_events()) return kGoesOn;
            const s32 report = sdk_card_wait_status_event(cpu);
            return report == kCardDone ? end_with(kCardOk) : transfer_failed(cpu, task, failures, report);
        }
        case kNoticed:
            if (!sdk_card_poll_sector_events()) return kGoesOn;
            sdk_card_wait_sector_event(cpu);
            return go_to(task, kBeginTransfer);
        default: return kGoesOn;
    }
}

}  // namespace

bool sdk_mcrd_read_step(CpuState& cpu, Ptr<CardTask> task) {
    cpu_enter(cpu);
    return transfer_step(cpu, task, bios_read_file, probed->read_failures);
}
bool sdk_mcrd_write_step(CpuState& cpu, Ptr<CardTask> task) {
    cpu_enter(cpu);
    return transfer_step(cpu, task, bios_write_file, probed->write_failures);
}

s32 sdk_mcrd_result_code(s32 report) {
    switch (report) {
        case kCardDone: return kCardOk;
        case kCardError: return kCardFailed;
        case kCardTimeOut: return kNoCard;
        case kCardNew: return kNewCard;
        // Several reports at once have no code of their own: error with new card is 5 and gives
        // 0x8005.
        default: return report | kOtherReport;
    }
}

static const TranslatedFunctions functions(kMain, {
    {0x80020B38, translated<sdk_mcrd_probe_step>},
    {0x80020EBC, translated<sdk_mcrd_check_step>},
    {0x800213E8, translated<sdk_mcrd_read_step>},
    {0x80021650, translated<sdk_mcrd_write_step>},
    {0x80022138, translated<sdk_mcrd_result_code>},
});
