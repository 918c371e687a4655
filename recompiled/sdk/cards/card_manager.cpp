/*
 * Runs one memory card request at a time in the background and offers blocking calls beside it.
 * begin_request notes the request in mcrd and pushes its first step; from then on sdk_mcrd_vblank
 * runs one step in each vertical blank. When the task stack is empty, end_request moves the
 * outcome to `ended`, frees mcrd and calls the callback, and sdk_mcrd_sync hands the outcome to a
 * caller that polls or waits. sdk_mcrd_start must come first, since it sets up this state, opens
 * the events and installs the vblank handler.
 */
#include "sdk/cards/card_manager.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/callbacks.h"
#include "sdk/cards/card_files.h"
#include "sdk/cards/card_steps.h"
#include "sdk/device_wait.h"
#include "sdk/memory.h"
#include "sdk/print.h"
#include "sdk/text.h"

namespace {

struct EndedRequest {
    Ram<s32> request, result;
};
constexpr Ptr<EndedRequest> ended{0x80013F10};

constexpr u32 kBlankPosition = 7;
constexpr u32 kMostOpens = 5;
constexpr u32 kSectorSize = 128;
constexpr u32 kRequestSeconds = 10;

constexpr Text kPendingText{0x800193A8}, kOpenText{0x800194A4}, kNotOpenText{0x800194CC};
constexpr Text kSizeText{0x800194F0}, kOffsetText{0x8001951C}, kBusyText{0x8001954C};
constexpr Text kDeviceName{0x8001956C};

// The outcome is copied and the request cleared before the callback is called, so that the
// callback can begin the next request; its arguments come from the copy.
void end_request(CpuState& cpu) {
    ended->request = mcrd->request;
    ended->result = mcrd->result;
    mcrd->done = 1;
    mcrd->request = kNoRequest;
    mcrd->result = kCardOk;
    if (const u32 callback = mcrd->callback) call_at(cpu, callback, s32(ended->request), s32(ended->result));
}

void sdk_mcrd_vblank(CpuState& cpu) {
    cpu_enter(cpu);
    if (!sdk_card_tasks_idle()) {
        sdk_card_task_run(cpu);
        if (sdk_card_tasks_idle()) end_request(cpu);
    }
    for (Ram<u32>& blanks : mcrd->blanks) ++blanks;
}

// A card that stays silent ends its request like one that is not there.
template <class Done>
void wait_for_request(CpuState& cpu, Done done) {
    // After ten seconds the tasks are dropped and the request ends with kNoCard in the usual way,
    // callback included.
    if (device_answers(cpu, done, kRequestSeconds)) return;
    sdk_card_tasks_reset();
    mcrd->result = kNoCard;
    end_request(cpu);
}

bool is_pending(CpuState& cpu) {
    if (mcrd->request <= 0) return false;
    sdk_printf(cpu, kPendingText);
    return true;
}

bool begin_request(CpuState& cpu, CardRequest request, u32 step) {
    mcrd->request = request;
    mcrd->result = kCardOk;
    mcrd->done = 0;
    // Pushed last: the vblank handler acts once the stack is not empty, and must then find the
    // fields above set.
    sdk_card_task_push(cpu, step);
    return true;
}

bool begin_transfer_request(CpuState& cpu, CardRequest request, u32 step, u32 buffer, s32 offset, s32 size) {
    const auto refuse = [&](Text why) {
        sdk_printf(cpu, why);
        return false;
    };
    // Nothing is stored until the checks have passed, so a refused call leaves a request under way
    // untouched. A size of 256 passes; 200 leaves 72 over and is refused.
    if (mcrd->file < 0) return refuse(kNotOpenText);
    if (is_pending(cpu)) return false;
    if (size % kSectorSize) return refuse(kSizeText);
    if (offset % kSectorSize) return refuse(kOffsetText);
    mcrd->offset = offset;
    mcrd->size = size;
    mcrd->buffer = buffer;
    return begin_request(cpu, request, step);
}

bool is_busy(CpuState& cpu) {
    if (mcrd->request == kNoRequest) return false;
    sdk_printf(cpu, kBusyText);
    return true;
}

// "bu00:" and so on
void sdk_mcrd_device_name(s32 card, Text name) {
    // Six bytes are the five characters and the closing zero. Card 0x10 is 16: 16 / 16 gives '1'
    // and 16 % 16 gives '0', so the name is "bu10:".
    sdk_memcpy(name, kDeviceName, 6);
    name[2] = u8('0' + card / 16);
    name[3] = u8('0' + card % 16);
}

bool open_file(CpuState& cpu, u32 path, u32 flags) {
    constexpr u32 kRead = 1, kAsynchronous = 0x8000;
    // A plain opening for reading shows whether the file can be opened at all. It is closed again
    // and its reports are cleared before the asynchronous opening, whose file is kept.
    const s32 file = s32(bios_open_file(cpu, path, kRead));
    if (file == -1) return false;
    bios_close_file(cpu, u32(file));
    sdk_card_clear_events(cpu);
    mcrd->file = s32(bios_open_file(cpu, path, flags | kAsynchronous));
    return mcrd->file >= 0;
}

// A check of its own, which the game's callback does not hear of.
s32 check_now(CpuState& cpu, u32 card) {
    mcrd->saved_callback = sdk_mcrd_set_callback(0);
    sdk_mcrd_check_card(cpu, card);
    sdk_mcrd_sync(cpu, 0, {}, {});
    sdk_mcrd_set_callback(mcrd->saved_callback);
    // end_request has reset mcrd->result by now; the outcome is in the copy.
    return ended->result;
}

}  // namespace

void sdk_mcrd_start(CpuState& cpu) {
    cpu_enter(cpu);
    mcrd->accepted = 0;
    mcrd->callback = 0;
    sdk_card_tasks_reset();
    mcrd->request = kNoRequest;
    mcrd->result = kCardOk;
    mcrd->done = 0;
    mcrd->file = -1;
    for (u32 i = 0; i < kPorts; ++i) {
        mcrd->blanks[i] = 0;
        // With no card accepted and the ports unsettled, the first probe calls a card that answers
        // new.
        mcrd->unsettled[i] = 1;
    }
    sdk_card_open_events(cpu);
    sdk_set_vsync_callback_at(cpu, kBlankPosition, address_of<sdk_mcrd_vblank>());
}

void sdk_mcrd_stop(CpuState& cpu) {
    cpu_enter(cpu);
    wait_for_request(cpu, [] { return mcrd->request == kNoRequest; });
    sdk_set_vsync_callback_at(cpu, kBlankPosition, 0);
    sdk_card_close_events(cpu);
}

u32 sdk_mcrd_set_callback(u32 callback) {
    const u32 old = mcrd->callback;
    mcrd->callback = callback;
    return old;
}

bool sdk_mcrd_check_card(CpuState& cpu, u32 card) {
    cpu_enter(cpu);
    if (is_pending(cpu)) return false;
    mcrd->card = card;
    return begin_request(cpu, kCheckRequest, address_of<sdk_mcrd_check_step>());
}
bool sdk_mcrd_read_data(CpuState& cpu, u32 to, s32 offset, s32 size) {
    cpu_enter(cpu);
    return begin_transfer_request(cpu, kReadRequest, address_of<sdk_mcrd_read_step>(), to, offset, size);
}
bool sdk_mcrd_write_data(CpuState& cpu, u32 from, s32 offset, s32 size) {
    cpu_enter(cpu);
    return begin_transfer_request(cpu, kWriteRequest, address_of<sdk_mcrd_write_step>(), from, offset, size);
}

s32 sdk_mcrd_sync(CpuState& cpu, u32 mode, Ptr<Ram<s32>> request, Ptr<Ram<s32>> result) {
    cpu_enter(cpu);
    // An ended request is told once, as done is cleared below: polls with mode 1 give 0 while it
    // runs, then 1, then -1.
    if (mcrd->request == kNoRequest && !mcrd->done) return -1;
    if (mode == 0) wait_for_request(cpu, [] { return mcrd->done != 0; });
    const bool done = mcrd->done;
    if (result) *result = done ? ended->result : mcrd->result;
    if (request) *request = done ? ended->request : mcrd->request;
    mcrd->done = 0;
    return done;
}

s32 sdk_mcrd_open(CpuState& cpu, u32 card, Text name, u32 flags) {
    cpu_enter(cpu);
    if (mcrd->file >= 0) {
        sdk_printf(cpu, kOpenText);
        return -1;
    }
    const Text path = FIELD(mcrd, path);
    sdk_mcrd_device_name(s32(card), path);
    sdk_strcat(path, name);
    // Reads and writes of the file probe this card, as they take no card of their own.
    mcrd->card = card;

    s32 result = kCardOk;
    for (u32 i = 0; i < kMostOpens; ++i) {
        if (open_file(cpu, path.address, flags)) return kCardOk;
        // The check finds out why the file would not open. A new card has now been accepted and a
        // failed one may recover, so both are tried again, five times in all; a card in order
        // means that the file is missing.
        result = check_now(cpu, card);
        if (result != kNewCard && result != kCardFailed) break;
    }
    return result == kCardOk ? s32(kNoSuchFile) : result;
}

void sdk_mcrd_close(CpuState& cpu) {
    cpu_enter(cpu);
    if (mcrd->file < 0) return;
    bios_close_file(cpu, mcrd->file);
    mcrd->file = -1;
}

s32 sdk_mcrd_create_file(CpuState& cpu, u32 card, Text name, u32 blocks) {
    cpu_enter(cpu);
    if (is_busy(cpu)) return -1;
    // Counts the card as known, so that a later probe does not call it new for want of this bit.
    mcrd->accepted |= card_bit(card);
    // The faults are negative and so cannot be mistaken for a CardReport, which is 0 or more.
    switch (const s32 result = sdk_card_create_file(cpu, card, name, blocks)) {
        case kCardFull: return kNoFreeBlocks;
        case kCardNotFormatted: return kCardUnformatted;
        case kCardFileExists: return kFileExists;
        case kCardNew: return kCardFailed;
        default: return sdk_mcrd_result_code(result);
    }
}

s32 sdk_mcrd_format(CpuState& cpu, u32 card) {
    cpu_enter(cpu);
    if (is_busy(cpu)) return -1;
    const s32 result = sdk_card_format(cpu, card);
    return result == kCardNew ? s32(kCardFailed) : sdk_mcrd_result_code(result);
}

static const TranslatedFunctions functions(kMain, {
    {0x80020A20, translated<sdk_mcrd_start>},
    {0x80020A90, translated<sdk_mcrd_stop>},
    {0x80020E54, translated<sdk_mcrd_check_card>},
    {0x80021164, translated<sdk_mcrd_open>},
    {0x800212EC, translated<sdk_mcrd_close>},
    {0x80021330, translated<sdk_mcrd_read_data>},
    {0x80021598, translated<sdk_mcrd_write_data>},
    {0x80021E98, translated<sdk_mcrd_set_callback>},
    {0x80021EAC, translated<sdk_mcrd_sync>},
    {0x80021FC8, translated<sdk_mcrd_create_file>},
    {0x800220C4, translated<sdk_mcrd_format>},
    {0x8002218C, translated<sdk_mcrd_vblank>},
    {0x80022238, translated<sdk_mcrd_device_name>},
});
