/*
 * Starts the CD drive and sets how its sound is mixed. sdk_cd_init tries a reset up to five times;
 * each try clears the library's state, takes over the drive's interrupt, sends the first commands
 * and then opens the sound path. The default callbacks are set after that, because a reset clears
 * those for commands and data. Until the game sets others, they turn the drive's news into kernel
 * events.
 */
#include "sdk/cd/cd_drive.h"

#include "console/interrupts.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/callbacks.h"
#include "sdk/cd/cd_library.h"
#include "sdk/print.h"
#include "sdk/sound/sound_library.h"

namespace {

constexpr Text kBannerText{0x80019958}, kVersionText{0x80019964}, kFailedText{0x80019708};

// --- Events that the kernel delivers until the game has callbacks of its own ---------------------

constexpr u32 kCdEvents = 0xF0000003, kCommandDone = 0x20, kDataArrived = 0x40;

void sdk_cd_default_sync_callback(CpuState& cpu) { bios_deliver_event(cpu, kCdEvents, kCommandDone); }
void sdk_cd_default_ready_callback(CpuState& cpu) { bios_deliver_event(cpu, kCdEvents, kDataArrived); }
void sdk_cd_default_read_callback(CpuState& cpu) { bios_deliver_event(cpu, kCdEvents, kDataArrived); }

// --- Start ---------------------------------------------------------------------------------------

bool run(CpuState& cpu, CdCommand command) { return sdk_cd_issue(cpu, command, {}, {}, false) == 0; }

s32 sdk_cd_reset_drive(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_puts(cpu, kBannerText);
    sdk_printf(cpu, kVersionText, FIELD(cd, version).address);
    cd->command = 0;
    cd->mode = 0;
    cd->ready_callback = 0;
    cd->completion_callback = 0;
    cd->error = 0;
    cd->status = 0;
    sdk_reset_callbacks(cpu);
    sdk_set_interrupt_callback(cpu, kCdInterrupt, address_of<sdk_cd_irq_callback>());
    sdk_cd_flush();

    // The first answer fills the status. If it tells of an opened lid, the status is asked for
    // once more before the drive is initialised.
    run(cpu, kCdStatus);
    if (cd->status & kCdLidOpened) run(cpu, kCdStatus);
    // The chain stops at the first command that fails, so the wait for completion is reached only
    // when both were issued.
    const bool ready = run(cpu, kCdInitialise) && run(cpu, kCdDemute) && sdk_cd_sync(cpu, false, {}) == kCdComplete;
    return ready ? 0 : kCdFailed;
}

// The index goes first in each half, as it decides which register a port means. The last write
// puts the four values into force together. 0x80, 0, 0x80, 0 keeps the sides apart at the disc's
// own loudness.
void write_volumes(u8 left_to_left, u8 left_to_right, u8 right_to_right, u8 right_to_left) {
    *cd->index = kCdVolumes;
    *cd->parameter = left_to_left;
    *cd->request = left_to_right;
    *cd->index = kCdMoreVolumes;
    *cd->command_port = right_to_right;
    *cd->parameter = right_to_left;
    *cd->request = 0x20;  // they hold from now on
}

u32 sdk_cd_audio_init() {
    constexpr u16 kLoudest = 0x3FFF;
    const IoPtr<u16> chip = cd->sound;
    // A main volume that already sounds on either side is left alone.
    if (!chip[kMainVolumeNow] && !chip[kMainVolumeNow + 1]) {  // silent so far
        chip[kMainVolume] = kLoudest;
        chip[kMainVolume + 1] = kLoudest;
    }
    chip[kCdVolume] = kLoudest;
    chip[kCdVolume + 1] = kLoudest;
    chip[kSoundControl] = kSoundOn | kCdMixed;
    write_volumes(0x80, 0, 0x80, 0);
    return 0;
}

bool sdk_cd_reset(CpuState& cpu) {
    cpu_enter(cpu);
    if (sdk_cd_reset_drive(cpu) != 0) return false;
    sdk_cd_audio_init();
    return true;
}

bool sdk_cd_mix_set(Ptr<CdVolumes> volumes) { return sdk_cd_mix(volumes) == 0; }

}  // namespace

bool sdk_cd_init(CpuState& cpu) {
    cpu_enter(cpu);
    // A failed try counts down, so the fifth failure reaches 0 and gives up.
    for (int attempts = 5; !sdk_cd_reset(cpu);)
        if (--attempts == 0) {
            sdk_printf(cpu, kFailedText);
            return false;
        }
    cd->completion_callback = address_of<sdk_cd_default_sync_callback>();
    cd->ready_callback = address_of<sdk_cd_default_ready_callback>();
    cd->read_callback = address_of<sdk_cd_default_read_callback>();
    cd->read_options = 0;
    return true;
}

// Reads four values, so volumes must point to a record. The result is a constant 0.
u32 sdk_cd_mix(Ptr<CdVolumes> volumes) {
    write_volumes(volumes->left_to_left, volumes->left_to_right, volumes->right_to_right, volumes->right_to_left);
    return 0;
}

static const TranslatedFunctions functions(kMain, {
    {0x80025420, translated<sdk_cd_mix_set>},
    {0x80025C80, translated<sdk_cd_init>},
    {0x80025D10, translated<sdk_cd_reset>},
    {0x80025D4C, translated<sdk_cd_default_sync_callback>},
    {0x80025D74, translated<sdk_cd_default_ready_callback>},
    {0x80025D9C, translated<sdk_cd_default_read_callback>},
    {0x800270E8, translated<sdk_cd_mix>},
    {0x80027244, translated<sdk_cd_audio_init>},
    {0x80027380, translated<sdk_cd_reset_drive>},
});
