#include "battle/match/shown_unit.h"

#include "battle/hud/labels.h"
#include "battle/hud/team_row.h"
#include "battle/units/unit_type.h"
#include "battle/views/cameras.h"
#include "sys/match_settings.h"

void player_show_unit(CpuState& cpu, Ptr<MatchPlayer> player, Ptr<Unit> unit) {
    player->unit = unit;
    if (unit && object_category(cpu, unit) != kCategoryUnit) return;
    const Ptr<HudLabel> labels = FIELD(player, labels);
    const Ptr<ScreenView> view = player->screen_view;
    for (u32 i = 0; i < 3; ++i) eng_hud_label_show_unit(cpu, labels + i, unit, view);
    eng_team_row_setup(FIELD(player, team_row), player, unit, view);
    eng_hud_label_show_unit(cpu, labels + 3, unit, view);
}

void player_watch_arrival(CpuState& cpu, Ptr<MatchPlayer> player, Ptr<Unit> unit) {
    if (!(unit->type->arrives_falling & 1) || match_settings->type != kMatchStory) return;
    eng_camera_set_mode(player->camera, kCameraOfScene);
    player_show_unit(cpu, player, unit);
}

void player_look_at(Ptr<MatchPlayer> player, Ptr<Actor> unit) {
    const Ptr<Camera> camera = player->camera;
    if (!camera) return;
    camera->look_at = unit->position;
    camera->distance = 4480;
    camera->height = -4480;
    camera->yaw = camera->wanted_yaw = s32(camera->direction << 9);
}
