#include "mission_screen/browsing.h"

#include "battle/effects/effects.h"
#include "mission_screen/loading.h"
#include "mission_screen/location_models.h"
#include "mission_screen/locations.h"
#include "mission_screen/markers.h"
#include "mission_screen/panel_contents.h"
#include "mission_screen/panels.h"
#include "mission_screen/scene.h"
#include "sys/match_settings.h"
#include "sys/pads.h"
#include "sys/players.h"

#include <cstdlib>

void rot_mission_choose(Ptr<RotLocation> location) {
    const u16 number = location->number;
    if (!rot_location_visited(location)) match_settings->info_page = s16(number);
    const Ptr<PlayerRecord> player = sys_player_current();
    player->place = s16(number);
    player->visited |= 1 << number;
    match_set_level(current_mission(location)->level);
    match_settings->place = number;
    *rot_state = kRotMovieFollows;
}

void rot_refuse() {
    if (rot_scene->refusal_delay) return;
    rot_play_sound(kRefusedSound, FIELD(rot_scene->location.get(), position));
    rot_scene->refusal_delay = 15;
}

// --- What the player wants -------------------------------------------------------------------------

// A mission starts, or the menus follow: nothing else is obeyed.
static bool is_decided(const RotLocation& location) {
    return location.state == kLocationStarts || location.state == kLocationLeaves;
}

RotCommand rot_pad_command() {
    const u16 pressed = game_pads->pressed;
    const Ptr<RotLocation> location = rot_scene->location;
    if (pressed & kPadTriangle) return mission_panel->state == kPanelIsOpen ? kShowPanel : kGoBack;
    if (pressed & (kPadCross | kPadStart)) return mission_panel->state == kPanelIsHidden ? kConfirm : kNoCommand;
    if (pressed & kPadLeft) return kPreviousMission;
    if (pressed & kPadRight) return kNextMission;
    if (pressed & kPadL1) return kPreviousLocation;
    if (pressed & kPadR1) return kNextLocation;
    if (!panels_are_hidden()) return kNoCommand;
    if (pressed & kPadCircle)
        return current_mission(rot_scene->location)->kind == kTrainingMission ? kNoCommand : kShowPanel;
    if (pressed & kPadSquare && !is_decided(*location)) rot_mission_choose(location);
    return kNoCommand;
}

// --- A location's frame ----------------------------------------------------------------------------

namespace {

// The shorter way round. A wanted angle of a full turn is reached as that, not as 0.
void turn_towards(Ram<u16>& angle, u16 wanted, s32 step) {
    const s32 round = (wanted - angle) & 0xFFF, way = round > 2048 ? round - 4096 : round;
    const s32 next = std::abs(way) < step ? wanted : angle + (way > 0 ? step : -step);
    angle = (next - wanted) & 0xFFF ? next & 0xFFF : wanted;
}

void bring_model(Ptr<RotLocation> location) {
    if (location->model) rot_location_model_destruct(location->model, 3);
    location->model = rot_location_model_new();
    if (location->model) rot_location_model_setup(location->model, location->model_def, location);
}

void send_model_away(Ptr<RotLocation> location) {
    if (location->model) location->model->state = kLocationModelLeaves;
    location->model = {};
    rot_location_remove_markers(location, false);
}

// It spins while its markers fly off; then the menus follow.
void leave_screen(Ptr<RotLocation> location) {
    constexpr u32 kFarAway = 0x63FFFF;
    if (rot_location_marker_extent(location) > kFarAway) *rot_state = kRotMenusFollow;
    else location->yaw = (location->yaw + 512) & 0xFFF;
}

// False: the player's command does not reach it.
bool step_state(Ptr<RotLocation> location) {
    switch (location->state) {
        case kLocationStepsBack:
        case kLocationSteps:
            if (location->yaw == location->wanted_yaw) location->state = kLocationRests;
            return true;
        case kLocationIsCurrent:
            bring_model(location);
            location->state = kLocationRests;
            return true;
        case kLocationIsLeft:
            send_model_away(location);
            location->state = kLocationRests;
            return true;
        case kLocationLeaves: leave_screen(location); return true;
        case kLocationFlightBegins: rot_camera_flight_start(location, ~0u); return false;
        case kLocationFlight: rot_camera_flight_step(location); return false;
        case kLocationOpens:
            rot_location_open(location);
            location->state = kLocationRests;
            return true;
        default: return true;
    }
}

void place_in_scene(RotLocation& location) {
    const SineCosine& turn = sine_table[rot_scene->turn & 0xFFF];
    const s32 x = location.home.x, z = location.home.z;
    location.position.x = s16((x * turn.cosine + z * turn.sine) >> 12);
    location.position.z = s16((z * turn.cosine - x * turn.sine) >> 12);
}

// The camera flies to the location above the others and back; among those the scene turns.
void move_to(Ptr<RotLocation> from, Ptr<RotLocation> to) {
    if (!to) return;
    const bool flies = from->number == kUpperLocation || to->number == kUpperLocation;
    rot_scene->location = to;
    from->state = kLocationIsLeft;
    to->state = flies ? kLocationFlightBegins : kLocationIsCurrent;
    if (!rot_location_visited(to)) rot_mission_choose(to);
    if (flies) return;
    rot_location_open(to);
    rot_scene->wanted_turn = turn_to_front(*to);
    rot_location_face_mission(to);
    to->yaw = to->wanted_yaw;
    rot_play_sound(kLocationComesSound, FIELD(to, position));
}

void confirm(Ptr<RotLocation> location) {
    const RotMission& mission = *current_mission(location);
    if (mission.kind == kNoMission || !is_open(mission) || rot_scene->turn != rot_scene->wanted_turn)
        return rot_refuse();
    if (mission.kind == kTrainingMission) return;  // the lessons open
    rot_location_remove_markers(location, true);
    location->state = kLocationStarts;
}

void obey(Ptr<RotLocation> location, RotCommand command) {
    switch (command) {
        case kNextLocation: return move_to(location, rot_location_next(location));
        case kPreviousLocation: return move_to(location, rot_location_prev(location));
        case kNextMission: return rot_mission_next(location);
        case kPreviousMission: return rot_mission_prev(location);
        case kConfirm: return confirm(location);
        case kGoBack: location->state = kLocationLeaves; return;
        default: return;
    }
}

}  // namespace

void rot_location_update(Ptr<RotLocation> location, RotCommand command, bool scene_turns) {
    if (location->state == kLocationStarts) return;
    const bool is_current = location == rot_scene->location, obeys = step_state(location);
    if (scene_turns) place_in_scene(*location);
    if (location->yaw != location->wanted_yaw) turn_towards(location->yaw, location->wanted_yaw, rot_scene->turn_step);
    if (is_current && obeys) obey(location, command);
}

// --- A frame ---------------------------------------------------------------------------------------

namespace {

// Whoever has a panel open moves in there. Gives what is left for the scene. A lesson begins as its marker explodes, so
// there must be one: it comes when the camera has arrived.
RotCommand step_panels(CpuState& cpu, RotCommand command) {
    const RotMission& mission = *current_mission(rot_scene->location);
    const bool opens_lessons = mission.kind == kTrainingMission && mission.marker &&
                               training_panel->state == kPanelIsHidden &&
                               (command == kConfirm || command == kShowPanel);
    if (opens_lessons) rot_training_panel_step(cpu, training_panel, kShowPanel);
    else rot_training_panel_step(cpu, training_panel, command == kShowPanel ? kNoCommand : command);
    if (training_panel->state != kPanelIsHidden) command = kNoCommand;

    rot_panel_step(cpu, mission_panel, command);
    if (mission_panel->state == kPanelIsHidden) return command;
    if (mission_panel->state != kPanelIsOpen) rot_mission_panel_sync(mission_panel);
    return kNoCommand;
}

bool has_level(LevelSet set, u32 level) { return player_has_level(sys_player_current(), level, set); }

u16 result_picture(const RotMission& mission) {
    constexpr u16 kWon = 16, kMastered = 17, kNotWon = 23;
    if (!has_level(kWonLevels, mission.level)) return kNotWon;
    if (mission.variant >= 2) return u16(kWon + mission.variant);
    return has_level(kMasteredLevels, mission.level) ? kMastered : kWon;
}

// What the last battle said of it, if it was there.
u32 result_caption(u16 level) {
    constexpr s16 kFirstMessage = 32;
    enum Caption : u32 { kIsNotWon, kIsWon, kIsMastered };
    const auto& last = match_settings->last_mission;
    if (last.caption != -1 && u16(last.level) == level) return u32(last.caption - kFirstMessage);
    if (!has_level(kWonLevels, level)) return kIsNotWon;
    return has_level(kMasteredLevels, level) ? kIsMastered : kIsWon;
}

// The panel's last icon follows the current mission while the panel comes and goes.
void show_result() {
    constexpr u32 kResultItem = 6;
    if (mission_panel->state == kPanelIsHidden || mission_panel->state == kPanelIsOpen) return;
    const Ptr<RotPanelItem> item = FIELD(mission_panel, items) + kResultItem;
    const RotMission& mission = *current_mission(rot_scene->location);
    rot_item_set_texture(item, result_picture(mission));
    rot_item_set_caption(item, result_caption(mission.level));
}

}  // namespace

void count_rot_frame() {
    ++*rot_frames;
    *rot_milliseconds += 33;
}

void rot_browse(CpuState& cpu) {
    cpu_enter(cpu);
    count_rot_frame();
    RotScene& scene = *rot_scene;
    const bool scene_turns = scene.turn != scene.wanted_turn;
    if (scene_turns) turn_towards(scene.turn, scene.wanted_turn, scene.turn_step / 4);

    RotCommand command = rot_pad_command();
    if (is_decided(*scene.location)) command = kNoCommand;
    command = step_panels(cpu, command);
    if (command == kShowPanel) {
        *rot_phase = *rot_phase == kRotBrowsesAgain ? kRotBrowses : kRotBrowsesAgain;
        command = kNoCommand;
    }
    for (u32 i = 0; i < kLocations; ++i) {
        const Ptr<RotLocation> location = rot_locations + i;
        const bool takes_it = command == kNextLocation && location == scene.location;
        rot_location_update(location, command, scene_turns);
        if (takes_it) command = kNoCommand;  // the next one is current now, and its turn comes too
    }
    rot_markers_update(cpu);
    rot_location_models_update();
    rot_arrows_update();
    eng_effects_update(cpu);
    if (scene.refusal_delay) --scene.refusal_delay;
    show_result();
}

static const TranslatedFunctions functions(kRot, {
    {0x800C27B0, translated<rot_mission_choose>},
    {0x800C3204, translated<rot_pad_command>},
    {0x800C339C, translated<rot_browse>},
    {0x800C3820, translated<rot_location_update>},
});
