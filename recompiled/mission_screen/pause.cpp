#include "mission_screen/pause.h"

#include "battle/drawing/blocks.h"
#include "battle/drawing/scene.h"
#include "battle/models/matrices.h"
#include "mission_screen/browsing.h"
#include "mission_screen/markers.h"
#include "mission_screen/pictures.h"
#include "mission_screen/screen.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "sys/pad_status.h"
#include "sys/pads.h"
#include "sys/sound/sound_manager.h"
#include "sys/sound/sound_music.h"
#include "sys/text_drawing.h"

void rot_pads_reassign() {
    bool is_given = false;
    for (u8 pad = 0; pad < kPads; ++pad) {
        pad_flags[pad] &= kPadPresent;
        if (is_given || !sys_pad_is_connected(pad)) continue;
        pad_flags[pad] |= kPadPresent | kPadAssigned;
        is_given = true;
    }
}

namespace {

constexpr u32 kIcons = 8;

// Two rows of four. There may be too few markers for all.
void make_icons() {
    constexpr s16 kRowHeight = 1024;
    for (u32 i = 0; i < kIcons; ++i) {
        const Ptr<RotMarker> icon = rot_marker_new();
        pause_icons[i] = icon;
        if (!icon) continue;
        rot_marker_construct(icon);
        const Point& first = *first_pause_icon;
        icon->position = first;
        icon->position.x += s32(i % 4) * pause_icon_step->x;
        icon->position.y += s32(i / 4) * kRowHeight;
        icon->up.set(0, 4096, 0);
    }
}

// Neighbours turn in opposite directions.
void turn_icons() {
    constexpr u32 kSpeed = 60;
    s16 yaw = s16((*rot_milliseconds * kSpeed) & 0xFFF);
    for (u32 i = kIcons; i-- > 0; yaw = s16(4096 - yaw)) {
        const Ptr<RotMarker> icon = pause_icons[i];
        if (!icon) continue;
        icon->angles.set(0, yaw, 0);
        eng_matrix_turn_zyx(FIELD(icon, angles), FIELD(icon, matrix));
    }
}

bool player_goes_on() {
    for (u8 pad = 0; pad < kPads; ++pad)
        if (sys_pad_is_connected(pad) && pad_flags[pad] & (kPadRequired | kPadAssigned) &&
            game_pads[pad].pressed & kPadStart)
            return true;
    return false;
}

void end_pause(CpuState& cpu) {
    rot_pads_reassign();
    *rot_phase = kRotBrowses;
    sys_xa_resume(cpu);
    sys_snd_resume_all();
    for (u32 i = kIcons; i-- > 0;)
        if (pause_icons[i]) rot_marker_destruct(pause_icons[i], 3);
    gte_restore_view(kRotationChanged | kTranslationChanged);
}

}  // namespace

void rot_pause_enter(CpuState& cpu) {
    cpu_enter(cpu);
    *rot_phase = kRotPause;
    sys_xa_stop(cpu);
    sys_snd_pause_all();
    pause_matrix->rotation.rows[0].set(s16(screen->width * 4096 / 640), 0, 0);
    pause_matrix->rotation.rows[1].set(0, s16(screen->height * 4096 / 480), 0);
    pause_matrix->rotation.rows[2].set(0, 0, 4096);
    pause_matrix->x = pause_matrix->y = pause_matrix->z = 0;
    make_icons();
}

void rot_pause_step(CpuState& cpu) {
    cpu_enter(cpu);
    const bool can_go_on = sys_pad_status_text();
    turn_icons();
    if (can_go_on && player_goes_on()) end_pause(cpu);
    count_rot_frame();
}

void rot_pause_draw() {
    sys_pad_status_text();
    sys_text_wrap(*rot_font, pad_status, 600);
    sys_text_draw(*rot_font, 16, 96, pad_status, 0, 256, true, 0x808080);
    for (u32 i = kIcons; i-- > 0;) {
        const Ptr<RotMarker> icon = pause_icons[i];
        if (!icon) continue;
        gte_load_transform(pause_matrix);
        gte_load_matrix(kGteLight, {FIELD(lights, directions).address});
        eng_draw_cube({FIELD(icon, position).address}, FIELD(icon, up), eng_block_texture(0));
    }
}

static const TranslatedFunctions functions(kRot, {
    {0x800C6550, translated<rot_pads_reassign>},
    {0x800C65BC, translated<rot_pause_enter>},
    {0x800C6764, translated<rot_pause_step>},
    {0x800C69B8, translated<rot_pause_draw>},
});
