#include "main/card_manager.h"

#include "console/kernel_calls.h"
#include "main/callbacks.h"
#include "main/card_files.h"
#include "main/card_kernel.h"
#include "main/memory.h"
#include "main/print.h"
#include "main/text.h"

namespace {

constexpr u32 kPorts = 2;

struct McrdState {
    Ram<s32> request, result, done;
    Ram<u32> accepted;  // a bit for each card
    Ram<u32> card;
    Ram<s32> file;  // -1: none is open
    Ram<s32> offset, size;
    Ram<u32> buffer;
    Ram<u8> path[32];
    Ram<u32> callback;
    Ram<u32> unsettled[kPorts];  // nobody knows yet which card is in the port
    Ram<u32> blanks[kPorts];     // since the port's last probe
    Ram<u32> saved_callback;
};
static_assert(sizeof(McrdState) == 92);
constexpr Ptr<McrdState> state{0x80013F20};

struct McrdProgress {
    Ram<u32> probe_failures, probe_report, unused;
    Ram<u32> load_failures, unused2, load_report;
    Ram<u32> is_new, unused3;
    Ram<s32> ended_request, ended_result;
};
static_assert(sizeof(McrdProgress) == 40);
constexpr Ptr<McrdProgress> progress{0x80013EF0};

struct McrdPort {
    Ram<u32> blanks, unsettled;  // as they were when the probe began and when it was answered
    Ram<u32> read_failures, write_failures;
};
constexpr Ptr<McrdPort> probed{0x800323B8};

constexpr u32 kBlankPosition = 7;
constexpr u32 kMostErrors = 16, kMostTimeOuts = 3, kMostTransfers = 4, kMostOpens = 5;
constexpr u32 kSectorSize = 128;
constexpr u32 kRequestSeconds = 10;

constexpr Text kPendingText{0x800193A8}, kProbeStateText{0x800193D0}, kOpenText{0x800194A4}, kNotOpenText{0x800194CC};
constexpr Text kSizeText{0x800194F0}, kOffsetText{0x8001951C}, kBusyText{0x8001954C};
constexpr Text kDeviceName{0x8001956C};

u32 port() { return state->card >> 4 & 1; }
u32 card_bit(u32 card) { return 1u << (card & 31); }

s32 sdk_mcrd_result_code(s32 report) {
    switch (report) {
        case kCardDone: return kCardOk;
        case kCardError: return kCardFailed;
        case kCardTimeOut: return kNoCard;
        case kCardNew: return kNewCard;
        default: return report | kOtherReport;
    }
}

// --- The steps of a request ----------------------------------------------------------------------
// A step answers true when its task is done. Until then it is called again in the next vertical blank.

constexpr bool kGoesOn = false, kDone = true;

bool go_to(Ptr<CardTask> task, u32 next) {
    task->state = next;
    return kGoesOn;
}
bool end_with(s32 result) {
    state->result = result;
    return kDone;
}

void acknowledge(CpuState& cpu) {
    sdk_card_clear_events(cpu);
    sdk_card_acknowledge(cpu, state->card);
}

// Is a card there, and is it one that the game knows?
enum ProbeStep : u32 { kBeginProbe = 0, kAskCard = 10, kCardAnswers = 11, kAcknowledged = 21 };

bool end_probe(s32 result, bool unsettled) {
    state->unsettled[port()] = unsettled;
    return end_with(result);
}

bool take_answer(CpuState& cpu, Ptr<CardTask> task) {
    const s32 report = sdk_card_wait_status_event(cpu);
    progress->probe_report = u32(report);
    probed->unsettled = state->unsettled[port()];
    switch (report) {
        case kCardDone:
            if (!(state->accepted & card_bit(state->card))) progress->probe_report = kCardNew;
            return end_probe(sdk_mcrd_result_code(s32(progress->probe_report)), false);
        case kCardError:
            if (++progress->probe_failures <= kMostErrors) return go_to(task, kAskCard);
            return end_probe(kCardFailed, false);
        case kCardTimeOut:
            if (++progress->probe_failures < kMostTimeOuts) return go_to(task, kAskCard);
            return end_probe(kNoCard, true);
        case kCardNew:
            if (probed->unsettled || probed->blanks >= 128) return end_probe(kNewCard, true);
            acknowledge(cpu);  // the port was settled a moment ago: it is the same card
            return go_to(task, kAcknowledged);
        default: return end_probe(sdk_mcrd_result_code(report), false);
    }
}

bool sdk_mcrd_probe_step(CpuState& cpu, Ptr<CardTask> task) {
    switch (task->state) {
        case kBeginProbe:
            progress->probe_report = 0;
            progress->probe_failures = 0;
            probed->blanks = state->blanks[port()];
            state->blanks[port()] = 0;
            [[fallthrough]];
        case kAskCard:
            sdk_card_clear_events(cpu);
            sdk_card_probe(cpu, state->card);
            return go_to(task, kCardAnswers);
        case kCardAnswers: return sdk_card_poll_status_events() ? take_answer(cpu, task) : kGoesOn;
        case kAcknowledged:
            if (!sdk_card_poll_sector_events()) return kGoesOn;
            sdk_card_wait_sector_event(cpu);
            return go_to(task, kBeginProbe);
        default: sdk_printf(cpu, kProbeStateText); return kGoesOn;
    }
}

// A check: the probe, and then the kernel reads the card's directory.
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
    sdk_card_task_push(cpu, address_of<sdk_mcrd_probe_step>());
    return go_to(task, next);
}

bool take_probe(CpuState& cpu, Ptr<CardTask> task) {
    if (state->result == kCardOk) return go_to(task, kLoad);
    if (state->result != kNewCard) return kDone;
    progress->is_new = 1;
    state->accepted |= card_bit(state->card);
    acknowledge(cpu);
    return go_to(task, kAccepted);
}

bool take_load(CpuState& cpu, Ptr<CardTask> task) {
    const s32 report = sdk_card_wait_status_event(cpu);
    progress->load_report = u32(report);
    switch (report) {
        case kCardDone: return end_with(progress->is_new ? kNewCard : kCardOk);
        case kCardError: return ++progress->load_failures <= kMostErrors ? go_to(task, kLoad) : end_with(kCardFailed);
        case kCardTimeOut: return go_to(task, kProbe);
        case kCardNew:
            sdk_card_clear_events(cpu);
            sdk_card_probe(cpu, state->card);
            return go_to(task, kProbedAgain);
        default: return end_with(sdk_mcrd_result_code(report));
    }
}

bool sdk_mcrd_check_step(CpuState& cpu, Ptr<CardTask> task) {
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
            sdk_card_refresh(cpu, state->card);
            return go_to(task, kLoaded);
        case kLoaded: return sdk_card_poll_status_events() ? take_load(cpu, task) : kGoesOn;
        case kProbedAgain:  // the card answers, but has no directory
            if (!sdk_card_poll_status_events()) return kGoesOn;
            progress->load_report = u32(sdk_card_wait_status_event(cpu));
            return progress->load_report == kCardDone ? end_with(kCardUnformatted) : go_to(task, kProbe);
        default: return kGoesOn;
    }
}

// A read or a write: the probe, and then the kernel moves the data.
enum TransferStep : u32 { kBeginTransfer = 0, kTransfer = 10, kTransferred = 30, kNoticed = 32 };

using FileCall = GameRoutine<u32(u32 file, u32 address, u32 size)>;

// The kernel refuses a file that it no longer knows.
bool begin_transfer(CpuState& cpu, const FileCall& move) {
    if (bios_seek_file(cpu, state->file, state->offset, 0) != u32(state->offset)) return false;
    sdk_card_clear_events(cpu);
    return move(cpu, state->file, state->buffer, state->size) == 0;
}

bool transfer_failed(CpuState& cpu, Ptr<CardTask> task, Ram<u32>& failures, s32 report) {
    if (++failures < kMostTransfers) return go_to(task, kTransfer);
    if (report != kCardNew) return end_with(sdk_mcrd_result_code(report));
    acknowledge(cpu);
    return go_to(task, kNoticed);
}

bool transfer_step(CpuState& cpu, Ptr<CardTask> task, const FileCall& move, Ram<u32>& failures) {
    switch (task->state) {
        case kBeginTransfer: failures = 0; return probe(cpu, task, kTransfer);
        case kTransfer:
            if (state->result != kCardOk) return kDone;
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

bool sdk_mcrd_read_step(CpuState& cpu, Ptr<CardTask> task) {
    return transfer_step(cpu, task, bios_read_file, probed->read_failures);
}
bool sdk_mcrd_write_step(CpuState& cpu, Ptr<CardTask> task) {
    return transfer_step(cpu, task, bios_write_file, probed->write_failures);
}

// --- Requests ------------------------------------------------------------------------------------

void end_request(CpuState& cpu) {
    progress->ended_request = state->request;
    progress->ended_result = state->result;
    state->done = 1;
    state->request = kNoRequest;
    state->result = kCardOk;
    if (const u32 callback = state->callback)
        call_at(cpu, callback, s32(progress->ended_request), s32(progress->ended_result));
}

void sdk_mcrd_vblank(CpuState& cpu) {
    if (!sdk_card_tasks_idle()) {
        sdk_card_task_run(cpu);
        if (sdk_card_tasks_idle()) end_request(cpu);
    }
    for (Ram<u32>& blanks : state->blanks) ++blanks;
}

// A card that stays silent ends its request like one that is not there.
template <class Done>
void wait_for_request(CpuState& cpu, Done done) {
    if (card_wait_until(cpu, kRequestSeconds, done)) return;
    sdk_card_tasks_reset();
    state->result = kNoCard;
    end_request(cpu);
}

bool is_pending(CpuState& cpu) {
    if (state->request <= 0) return false;
    sdk_printf(cpu, kPendingText);
    return true;
}

bool begin_request(CpuState& cpu, CardRequest request, u32 step) {
    state->request = request;
    state->result = kCardOk;
    state->done = 0;
    sdk_card_task_push(cpu, step);
    return true;
}

bool begin_transfer_request(CpuState& cpu, CardRequest request, u32 step, u32 buffer, s32 offset, s32 size) {
    const auto refuse = [&](Text why) {
        sdk_printf(cpu, why);
        return false;
    };
    if (state->file < 0) return refuse(kNotOpenText);
    if (is_pending(cpu)) return false;
    if (size % kSectorSize) return refuse(kSizeText);
    if (offset % kSectorSize) return refuse(kOffsetText);
    state->offset = offset;
    state->size = size;
    state->buffer = buffer;
    return begin_request(cpu, request, step);
}

bool is_busy(CpuState& cpu) {
    if (state->request == kNoRequest) return false;
    sdk_printf(cpu, kBusyText);
    return true;
}

// "bu00:" and so on
void sdk_mcrd_device_name(s32 card, Text name) {
    sdk_memcpy(name, kDeviceName, 6);
    name[2] = u8('0' + card / 16);
    name[3] = u8('0' + card % 16);
}

bool open_file(CpuState& cpu, u32 path, u32 flags) {
    constexpr u32 kRead = 1, kAsynchronous = 0x8000;
    const s32 file = s32(bios_open_file(cpu, path, kRead));
    if (file == -1) return false;
    bios_close_file(cpu, u32(file));
    sdk_card_clear_events(cpu);
    state->file = s32(bios_open_file(cpu, path, flags | kAsynchronous));
    return state->file >= 0;
}

// A check of its own, which the game's callback does not hear of.
s32 check_now(CpuState& cpu, u32 card) {
    state->saved_callback = sdk_mcrd_set_callback(0);
    sdk_mcrd_check_card(cpu, card);
    sdk_mcrd_sync(cpu, 0, {}, {});
    sdk_mcrd_set_callback(state->saved_callback);
    return progress->ended_result;
}

}  // namespace

void sdk_mcrd_start(CpuState& cpu) {
    state->accepted = 0;
    state->callback = 0;
    sdk_card_tasks_reset();
    state->request = kNoRequest;
    state->result = kCardOk;
    state->done = 0;
    state->file = -1;
    for (u32 i = 0; i < kPorts; ++i) {
        state->blanks[i] = 0;
        state->unsettled[i] = 1;
    }
    sdk_card_open_events(cpu);
    sdk_set_vsync_callback_at(cpu, kBlankPosition, address_of<sdk_mcrd_vblank>());
}

void sdk_mcrd_stop(CpuState& cpu) {
    wait_for_request(cpu, [] { return state->request == kNoRequest; });
    sdk_set_vsync_callback_at(cpu, kBlankPosition, 0);
    sdk_card_close_events(cpu);
}

u32 sdk_mcrd_set_callback(u32 callback) {
    const u32 old = state->callback;
    state->callback = callback;
    return old;
}

bool sdk_mcrd_check_card(CpuState& cpu, u32 card) {
    if (is_pending(cpu)) return false;
    state->card = card;
    return begin_request(cpu, kCheckRequest, address_of<sdk_mcrd_check_step>());
}
bool sdk_mcrd_read_data(CpuState& cpu, u32 to, s32 offset, s32 size) {
    return begin_transfer_request(cpu, kReadRequest, address_of<sdk_mcrd_read_step>(), to, offset, size);
}
bool sdk_mcrd_write_data(CpuState& cpu, u32 from, s32 offset, s32 size) {
    return begin_transfer_request(cpu, kWriteRequest, address_of<sdk_mcrd_write_step>(), from, offset, size);
}

s32 sdk_mcrd_sync(CpuState& cpu, u32 mode, Ptr<Ram<s32>> request, Ptr<Ram<s32>> result) {
    if (state->request == kNoRequest && !state->done) return -1;
    if (mode == 0) wait_for_request(cpu, [] { return state->done != 0; });
    const bool done = state->done;
    if (result) *result = done ? progress->ended_result : state->result;
    if (request) *request = done ? progress->ended_request : state->request;
    state->done = 0;
    return done;
}

s32 sdk_mcrd_open(CpuState& cpu, u32 card, Text name, u32 flags) {
    if (state->file >= 0) {
        sdk_printf(cpu, kOpenText);
        return -1;
    }
    const Text path{state.address + u32(offsetof(McrdState, path))};
    sdk_mcrd_device_name(s32(card), path);
    sdk_strcat(path, name);
    state->card = card;

    s32 result = kCardOk;
    for (u32 i = 0; i < kMostOpens; ++i) {
        if (open_file(cpu, path.address, flags)) return kCardOk;
        result = check_now(cpu, card);
        if (result != kNewCard && result != kCardFailed) break;
    }
    return result == kCardOk ? s32(kNoSuchFile) : result;
}

void sdk_mcrd_close(CpuState& cpu) {
    if (state->file < 0) return;
    bios_close_file(cpu, state->file);
    state->file = -1;
}

s32 sdk_mcrd_create_file(CpuState& cpu, u32 card, Text name, u32 blocks) {
    if (is_busy(cpu)) return -1;
    state->accepted |= card_bit(card);
    switch (const s32 result = sdk_card_create_file(cpu, card, name, blocks)) {
        case kCardFull: return kNoFreeBlocks;
        case kCardNotFormatted: return kCardUnformatted;
        case kCardFileExists: return kFileExists;
        case kCardNew: return kCardFailed;
        default: return sdk_mcrd_result_code(result);
    }
}

s32 sdk_mcrd_format(CpuState& cpu, u32 card) {
    if (is_busy(cpu)) return -1;
    const s32 result = sdk_card_format(cpu, card);
    return result == kCardNew ? s32(kCardFailed) : sdk_mcrd_result_code(result);
}

static const TranslatedFunctions functions(kMain, {
    {0x80020A20, translated<sdk_mcrd_start>},
    {0x80020A90, translated<sdk_mcrd_stop>},
    {0x80020B38, translated<sdk_mcrd_probe_step>},
    {0x80020E54, translated<sdk_mcrd_check_card>},
    {0x80020EBC, translated<sdk_mcrd_check_step>},
    {0x80021164, translated<sdk_mcrd_open>},
    {0x800212EC, translated<sdk_mcrd_close>},
    {0x80021330, translated<sdk_mcrd_read_data>},
    {0x800213E8, translated<sdk_mcrd_read_step>},
    {0x80021598, translated<sdk_mcrd_write_data>},
    {0x80021650, translated<sdk_mcrd_write_step>},
    {0x80021E98, translated<sdk_mcrd_set_callback>},
    {0x80021EAC, translated<sdk_mcrd_sync>},
    {0x80021FC8, translated<sdk_mcrd_create_file>},
    {0x800220C4, translated<sdk_mcrd_format>},
    {0x80022138, translated<sdk_mcrd_result_code>},
    {0x8002218C, translated<sdk_mcrd_vblank>},
    {0x80022238, translated<sdk_mcrd_device_name>},
});
