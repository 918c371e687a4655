#include "sys/demo.h"

#include "main/random.h"
#include "sys/engine_records.h"
#include "sys/loops.h"
#include "sys/pads.h"

namespace {

constexpr GameRoutine<Ptr<Unit>(Ptr<Unit>)> game_unit_list_next{0x800E18B8};
constexpr GameRoutine<void(Ptr<HudLabel>, Ptr<TeamInfo>, Ptr<Unit>, Ptr<ScreenView>)> eng_hud_label_init{0x800794E8};
constexpr GameRoutine<void(Ptr<HudLabel>, Ptr<Unit>, Ptr<ScreenView>)> eng_hud_label_set{0x800916F0};

void set_labels(CpuState& cpu, Ptr<TeamInfo> player, Ptr<Unit> unit) {
    const Ptr<HudLabel> labels = FIELD(player, labels);
    const Ptr<HudLabel> tint{FIELD(player, tint).address};  // it begins as a label does
    const Ptr<ScreenView> view = player->screen_view;
    for (u32 i = 0; i < 3; ++i) eng_hud_label_set(cpu, labels + i, unit, view);
    eng_hud_label_init(cpu, tint, player, unit, view);
    eng_hud_label_set(cpu, labels + 3, unit, view);
}

void show_next_unit(CpuState& cpu, Ptr<TeamInfo> player) {
    const Ptr<Unit> old = player->unit, unit = game_unit_list_next(cpu, old);
    if (old) old->flags |= kUnitMarked;
    if (unit == old) return;

    if (old) old->player = {};
    player->unit = unit;
    if (!unit || !call_virtual<u32>(cpu, unit, unit->vtable[kUnitCategory])) set_labels(cpu, player, unit);
    if (unit) unit->player = player;
    player->keeps_unit = 6;
}

void turn_camera(Ptr<ViewRecord> view) {  // always to another direction
    const u32 steps = sdk_rand() & 7;
    view->direction = (view->direction + (steps < 3 ? steps + 3 : steps)) & 7;
}

void blink(Ptr<Unit> unit, u32 frames_left) {
    if (!unit) return;
    if (frames_left == 0 || frames_left & 2) unit->flags |= kUnitMarked;
    else unit->flags &= ~kUnitMarked;
}

}  // namespace

u32 sys_demo_state_loop(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kLastFrame = 9000, kUnitFrames = 375, kCameraFrames = 250, kBlinkFrames = 30;
    constexpr u32 kToMenus = 2;

    match_enter(kMatchBegins);
    match_step(cpu);
    bool is_over = false;
    for (u32 frame = 1;; ++frame, cpu_turn(cpu)) {
        if (frame >= kLastFrame || game_pads->held) {
            is_over = true;
            match_enter(kMatchEnds);
        }
        const u32 result = match_step(cpu);

        if (frame > kUnitFrames) {
            const u32 with_unit = (frame - 1) % kUnitFrames;
            if (with_unit == 0) show_next_unit(cpu, first_player());
            if (with_unit < kBlinkFrames) blink(first_player()->unit, kBlinkFrames - 1 - with_unit);
        }
        if (frame % kCameraFrames == 0) turn_camera(first_player()->view);
        if (result) return is_over ? kToMenus : result;
    }
}

static const TranslatedFunctions functions(kSys, {
    {0x80039CE0, translated<sys_demo_state_loop>},
});
