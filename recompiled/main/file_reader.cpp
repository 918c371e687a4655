#include "main/file_reader.h"

#include "sdk/cd/cd_drive.h"
#include "sdk/cd/cd_reports.h"
#include "sdk/cd/cd_sectors.h"
#include "sdk/kernel.h"

#include <algorithm>

namespace {

// What the drive is doing. Its next step follows when it has told that it is done.
enum Step : u16 {
    kIdle = 0,
    kSeeking = 0x01,
    kSettingMode = 0x10,
    kReading = 0x02,
    kPausing = 0x08,
    kSeekingAgain = 0x20,  // after an error, to the first sector that is missing
    kFailed = 0x04         // beside one of the others
};

constexpr Text kSeekErrorText{0x80014DFC}, kNoModeText{0x80014E0C}, kNoReadText{0x80014E24},
    kNoSecondReadText{0x80014E3C}, kReadErrorText{0x80014E54}, kNoPauseText{0x80014E64}, kAgainText{0x80014E7C};
constexpr u32 kSectorWords = 512;

bool send(CpuState& cpu, u16 step) {
    switch (step) {
        case kSettingMode: {
            const StackLocal<Ram<u8>> mode(cpu);
            *Ptr<Ram<u8>>(mode) = kCdDoubleSpeed;
            return sdk_cd_control_nowait(cpu, kCdSetMode, mode);
        }
        case kReading: return sdk_cd_control_nowait(cpu, kCdRead, {});
        case kPausing: return sdk_cd_control_nowait(cpu, kCdPause, {});
        default: return sdk_cd_control_nowait(cpu, kCdSeek, {cd_reader.address});
    }
}

// Gives the step that the reader is at then: a pause that was accepted needs no more attention. While the command goes
// out the handlers hear of whatever else arrives. It belongs to no step: a sector, say, that comes before a new seek.
u16 begin(CpuState& cpu, u16 step) {
    cd_reader->step = kFailed;
    if (!send(cpu, step)) return step | kFailed;
    return step == kPausing ? u16(kIdle) : step;
}
u16 begin(CpuState& cpu, u16 step, Text complaint) {
    const u16 then = begin(cpu, step);
    if (then & kFailed) sdk_printf(cpu, complaint);
    return then;
}

void set_step(u16 step) {
    cd_reader->busy = step != kIdle;
    cd_reader->step = step;
}

u16 after_command(CpuState& cpu, u16 step) {
    if (step & kSeeking) return begin(cpu, kSettingMode, kNoModeText);
    if (step & kSettingMode) return begin(cpu, kReading, kNoReadText);
    if (step & kSeekingAgain) return begin(cpu, kReading, kNoSecondReadText);
    if (step & kPausing) return kIdle;
    return step;
}

void main_cd_sync_handler(CpuState& cpu, u8 event) {
    cpu_enter(cpu);
    if (!cd_reader->busy) return;
    const u16 step = cd_reader->step;
    if (event == kCdComplete) {
        set_step(after_command(cpu, step));
    } else if (event == kCdError) {
        sdk_printf(cpu, kSeekErrorText);
        set_step(step | kFailed);
    }
}

// Counts a pair of decimal digits on. True: it was the last, and the next pair's turn has come.
bool count_on(Ram<u8>& digits, u32 last) {
    const bool full = digits == last;
    digits = u8(full ? 0 : digits % 16 == 9 ? digits + 7 : digits + 1);
    return full;
}
void main_cd_loc_advance() {
    CdPosition& position = cd_reader->position;
    if (count_on(position.frame, 0x74) && count_on(position.second, 0x59)) count_on(position.minute, ~0u);
}

u16 take_sector(CpuState& cpu, u16 step) {
    const u32 words = std::min(cd_reader->bytes / 4, kSectorWords);
    sdk_cd_get_sector(cpu, cd_reader->to, words);
    cd_reader->to += 4 * words;
    cd_reader->bytes -= 4 * words;
    main_cd_loc_advance();
    return --cd_reader->sectors ? step : begin(cpu, kPausing, kNoPauseText);
}

void main_cd_ready_handler(CpuState& cpu, u8 event) {
    cpu_enter(cpu);
    const u16 step = cd_reader->step;
    if (!cd_reader->busy || step == kIdle) return;
    if (event == kCdDataReady && step & kReading) {
        set_step(take_sector(cpu, step));
    } else if (event == kCdError) {
        sdk_printf(cpu, kReadErrorText);
        set_step(step | kFailed);
    }
}

void main_cd_install_handlers(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_enter_critical_section(cpu);
    sdk_cd_sync_callback(address_of<main_cd_sync_handler>());
    sdk_cd_ready_callback(address_of<main_cd_ready_handler>());
    sdk_exit_critical_section(cpu);
}

}  // namespace

void main_cd_vblank_service(CpuState& cpu) {
    cpu_enter(cpu);
    if (!cd_reader->busy || !(cd_reader->step & kFailed)) return;
    sdk_printf(cpu, kAgainText);
    const u16 step = cd_reader->step & ~kFailed;
    if (step != kReading) set_step(begin(cpu, step));
    else set_step(begin(cpu, cd_reader->sectors ? kSeekingAgain : kPausing));
}

void main_cd_init(CpuState& cpu) {
    cpu_enter(cpu);
    set_step(kIdle);
    sdk_cd_init(cpu);
    sdk_cd_set_debug_level(0);
    main_cd_install_handlers(cpu);
}

void main_cd_read_start(CpuState& cpu, Ptr<CdPosition> from, u32 to, u32 size) {
    cpu_enter(cpu);
    cd_reader->position = *from;
    cd_reader->to = to;
    cd_reader->sectors = (size + 2047) / 2048;
    cd_reader->bytes = (size + 3) & ~3u;
    set_step(kSeeking);
    if (!send(cpu, kSeeking)) cd_reader->step |= kFailed;
}

void cd_reader_wait(CpuState& cpu) {
    while (cd_reader->busy & 1) cpu_wait(cpu);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001A4B4, translated<main_cd_sync_handler>},
    {0x8001A5E8, translated<main_cd_loc_advance>},
    {0x8001A6A4, translated<main_cd_ready_handler>},
    {0x8001A808, translated<main_cd_vblank_service>},
    {0x8001A968, translated<main_cd_init>},
    {0x8001A9A8, translated<main_cd_install_handlers>},
    {0x8001AA84, translated<main_cd_read_start>},
});
