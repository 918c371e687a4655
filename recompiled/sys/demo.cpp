#include "sys/demo.h"

#include "host/hooks.h"
#include "main/random.h"
#include "sys/loops.h"
#include "sys/pads.h"

namespace {

struct Team;

struct Unit {
    Ram<u32> number;
    Ram<Ptr<VirtualSlot>> vtable;
    Ram<u32> unused[18], flags, unused2[132];
    Ram<Ptr<Team>> team;  // that has it as its current unit
};
static_assert(offsetof(Unit, flags) == 80 && offsetof(Unit, team) == 612);
constexpr u32 kUnitCategory = 3;
constexpr u32 kUnitMarked = 0x10;

struct HudLabel {
    Ram<u32> words[8];
};
struct View {
    Ram<u32> unused[15], camera;  // 0 to 7
};
struct Team {
    Ram<Ptr<Unit>> unit;
    Ram<Ptr<View>> view;
    Ram<u32> text, unused[2], unit_change, unused2;
    HudLabel labels[9];
};
static_assert(sizeof(Team) == 316);
Ptr<Team> first_team() { return {six_player_mode ? 0x8000A400 : 0x800BA764}; }

constexpr GameRoutine<Ptr<Unit>(Ptr<Unit>)> game_unit_list_next{0x800E18B8};
constexpr GameRoutine<void(Ptr<HudLabel>, Ptr<Team>, Ptr<Unit>, u32 text)> eng_hud_label_init{0x800794E8};
constexpr GameRoutine<void(Ptr<HudLabel>, Ptr<Unit>, u32 text)> eng_hud_label_set{0x800916F0};

void set_labels(CpuState& cpu, Ptr<Team> team, Ptr<Unit> unit) {
    const Ptr<HudLabel> labels{team.address + u32(offsetof(Team, labels))};
    for (const u32 i : {0, 2, 4}) eng_hud_label_set(cpu, labels + i, unit, team->text);
    eng_hud_label_init(cpu, labels + 8, team, unit, team->text);
    eng_hud_label_set(cpu, labels + 6, unit, team->text);
}

void show_next_unit(CpuState& cpu, Ptr<Team> team) {
    const Ptr<Unit> old = team->unit, unit = game_unit_list_next(cpu, old);
    if (old) old->flags |= kUnitMarked;
    if (unit == old) return;

    if (old) old->team = {};
    team->unit = unit;
    if (!unit || !call_virtual<u32>(cpu, unit, unit->vtable[kUnitCategory])) set_labels(cpu, team, unit);
    if (unit) unit->team = team;
    team->unit_change = 6;
}

void change_camera(Ptr<Team> team) {  // always to another one
    const u32 steps = sdk_rand() & 7;
    team->view->camera = (team->view->camera + (steps < 3 ? steps + 3 : steps)) & 7;
}

void blink(Ptr<Unit> unit, u32 frames_left) {
    if (!unit) return;
    if (frames_left == 0 || frames_left & 2) unit->flags |= kUnitMarked;
    else unit->flags &= ~kUnitMarked;
}

}  // namespace

u32 sys_demo_state_loop(CpuState& cpu) {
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
            if (with_unit == 0) show_next_unit(cpu, first_team());
            if (with_unit < kBlinkFrames) blink(first_team()->unit, kBlinkFrames - 1 - with_unit);
        }
        if (frame % kCameraFrames == 0) change_camera(first_team());
        if (result) return is_over ? kToMenus : result;
    }
}

static const TranslatedFunctions functions(kSys, {
    {0x80039CE0, translated<sys_demo_state_loop>},
});
