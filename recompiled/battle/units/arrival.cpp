#include "battle/units/arrival.h"

#include "battle/effects/effects.h"
#include "battle/effects/small_effects.h"
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/match/match.h"
#include "battle/match/shown_unit.h"
#include "battle/models/motions.h"
#include "battle/models/poses.h"
#include "battle/objects/condition.h"
#include "battle/teams/searches.h"
#include "battle/units/animation.h"
#include "battle/units/camouflage.h"
#include "battle/units/control.h"
#include "battle/units/voices.h"
#include "battle/views/cameras.h"
#include "host/log.h"
#include "sdk/drawing/gte.h"
#include "sdk/random.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr u32 kArriving = kActorHasNotArrived | kActorIsBusy;

// The member of a team that a player has
Ptr<Unit> player_of_team(Ptr<Team> team) { return eng_team_shown_member(team).as<Unit>(); }

void stop_arriving(CpuState& cpu, Ptr<Actor> unit) {
    unit->state &= ~kArriving;
    unit->object_flags &= ~kObjectTumbles;
    eng_object_end_flight(cpu, unit);
}

void show_own_unit(CpuState& cpu, Ptr<Unit> own) {
    if (!own) return;
    eng_player_camera_mode(own->player);
    player_show_unit(cpu, own->player, own);
}

void go_back_to_own_unit(CpuState& cpu, Ptr<Unit> own) {
    show_own_unit(cpu, own);
    player_look_at(own->player, own);
}

// A player who watches an arrival goes back to the own unit by moving it.
void watch_arrival(CpuState& cpu, Ptr<Unit> unit, Ptr<Unit> own) {
    const UnitInput& input = own->input;
    const bool acts = unit->state & kActorIsBusy && input.pressed & ~kButtonSpecial;
    if (acts || input.stick_x || input.stick_z) go_back_to_own_unit(cpu, own);
    else own->player->keeps_unit = 7;
}

void greet(CpuState& cpu, Ptr<Unit> unit) {
    unit_says(cpu, unit, kSaysArrival);
    unit->has_greeted = 1;
}

void start_falling(Ptr<Unit> unit) {
    constexpr s16 kHeight = 256;
    unit->velocity.y = s16(unit->type->jump_speed * 16);
    unit->position.y = s16(eng_ground_height(FIELD(unit, position)) - kHeight);
    const s16 heading = unit->owner->arrival_heading;
    if (heading >= 0) unit->heading = unit->wanted_heading = heading;
    for (Ram<u32>& action : unit->next_action) action = kActionJumps;
    unit->mind.task_times[0] = 0;  // in an arrival: the frame until which the player keeps watching
    unit->state |= kActorIsBusy;
    unit->object_flags &= ~kObjectKeepsToGround;
    unit->object_flags |= kObjectFalls | kObjectTumbles;
}

// A frame of landing. True: the motion is over.
bool land(Ptr<Unit> unit, Ptr<MotionEntry> motion) {
    constexpr u32 kWatchedFrames = 15;
    Ram<u32>& watched_until = unit->mind.task_times[0];
    if (unit->motion[kUpperBody] != motion && !watched_until) {
        unit_start_motion(unit, motion);
        for (Ram<u32>& action : unit->action) action = kActionIdles;
    } else {
        if (motion->last_frame == unit->frame[kUpperBody]) return true;
        unit->state |= kArriving;
        unit->object_flags |= kObjectTumbles;
    }
    if (!watched_until) watched_until = match_clock->frames + kWatchedFrames;
    return false;
}

}  // namespace

void unit_end_arrival(CpuState& cpu, Ptr<Actor> unit) {
    stop_arriving(cpu, unit);
    show_own_unit(cpu, player_of_team(unit->owner));
}

bool eng_unit_arrive(CpuState& cpu, Ptr<Unit> unit) {
    cpu_enter(cpu);
    const Ptr<MotionEntry> present = unit->motion[kUpperBody];
    if (!unit->has_greeted && present && present->flags & kMotionLands &&
        unit->frame[kUpperBody] - present->first_frame >= 6)
        greet(cpu, unit);
    const bool falls = !unit->carrier && unit->type->arrives_falling & 1 && !match_settings->is_tutorial;
    if (!falls || match_settings->humans == 0) {
        unit_end_arrival(cpu, unit);
        unit_says(cpu, unit, kSaysArrival);
        return true;
    }

    const Ptr<Unit> own = player_of_team(unit->owner);
    if (own) watch_arrival(cpu, unit, own);
    unit->object_flags |= kObjectTumbles;
    if (!(unit->state & kActorIsBusy)) {
        start_falling(unit);
        return false;
    }
    if (unit->velocity.y < 0 || unit->position.y < eng_ground_height(FIELD(unit, position))) return false;

    unit->object_flags |= kObjectKeepsToGround;
    const Ptr<MotionEntry> landing = eng_motion_of_category(unit->type->motions, 0, kMotionsOfLanding);
    if (landing && !land(unit, landing)) return false;
    stop_arriving(cpu, unit);
    if (!landing) {
        if (own && own->player->unit != own) go_back_to_own_unit(cpu, own);
        return true;
    }
    for (const u32 half : {kUpperBody, kLowerBody}) {
        unit->action[half] = unit->next_action[half] = 0;
        unit->motion[half] = {};
    }
    if (unit->mind.task_times[0] < match_clock->frames) show_own_unit(cpu, own);
    return true;
}

namespace {

// A player who has watched to the end
void return_view(CpuState& cpu, Ptr<Unit> unit, Ptr<Unit> own) {
    if (own && own->player->unit == unit) go_back_to_own_unit(cpu, own);
}

void draw_beam(CpuState& cpu, const Vector& from, const Vector& to, u16 width, u16 kind) {
    StackLocal<Point> start(cpu), end(cpu);
    start->set(s16(from.x), s16(from.y), s16(from.z));
    end->set(s16(to.x), s16(to.y), s16(to.z));
    eng_beam_construct(eng_small_effect_alloc(), start, end, width, kind, false);
}

bool eng_sparking_unit_arrive(CpuState& cpu, Ptr<Unit> unit) {
    cpu_enter(cpu);
    if (!eng_unit_arrive(cpu, unit)) {
        unit->state |= kArriving;
        unit->object_flags |= kObjectTumbles;
        const s32 frame = unit->frame[kUpperBody] - unit->first_frame[kUpperBody];
        if ((frame & 3) == 1 && frame < 32) {
            const SineCosine& direction = sine_table[sdk_rand() & 0xFFF];
            const Vector from = {unit->position.x, unit->position.y - 8 * frame, unit->position.z};
            draw_beam(cpu, from,
                      {from.x + (direction.sine >> 5) + (direction.sine >> 6), from.y,
                       from.z + (direction.cosine >> 5) + (direction.cosine >> 6)},
                      75, kBeamStrikes);
        }
        return false;
    }
    const Ptr<Unit> own = player_of_team(unit->owner);
    return_view(cpu, unit, own);
    const Ptr<Camera> camera = own ? own->player->camera : Ptr<Camera>{};
    if (camera && !camera->shake_time && unit->state & kActorIsBusy) {
        camera->shake_time = 20;
        camera->shake = 64;
    } else {
        stop_arriving(cpu, unit);
    }
    return true;
}

// Where a part of the model was in a frame of the motion, in the world
Vector place_of_part(CpuState& cpu, Ptr<Unit> unit, u16 frame, u32 part) {
    StackLocal<PartPose> pose(cpu);
    eng_motion_pose_part(motion_data[unit->type->motions->data], frame, pose, part);
    gte_load_matrix(kGteRotation, FIELD(unit, matrix));
    gte_load_translation(unit->position.x, unit->position.y, unit->position.z);
    return gte_transform(pose->position);
}

bool eng_boxing_unit_arrive(CpuState& cpu, Ptr<Unit> unit) {
    cpu_enter(cpu);
    if (eng_unit_arrive(cpu, unit)) return true;
    if (!unit->motion[kUpperBody] || unit->frame[kUpperBody] <= unit->first_frame[kUpperBody]) return false;
    const u16 frame = u16(unit->frame[kUpperBody]);
    for (const u32 hand : unit->hand_numbers)
        draw_beam(cpu, place_of_part(cpu, unit, frame - 1, hand), place_of_part(cpu, unit, frame, hand), 150,
                  kBeamIsStraight);
    return false;
}

bool eng_hiding_unit_arrive(CpuState& cpu, Ptr<Unit> unit) {
    cpu_enter(cpu);
    constexpr u16 kPartlyHidden = 60;
    if (!eng_unit_arrive(cpu, unit)) {
        unit->camouflage = kPartlyHidden;
        unit->holder_flags |= kHolderIsHidden;
        return false;
    }
    eng_holder_end_camouflage(cpu, unit);
    return_view(cpu, unit, player_of_team(unit->owner));
    return true;
}

// --- Lifting off -------------------------------------------------------------------------------------------

void rise(CpuState& cpu, Ptr<Unit> unit) {
    constexpr s16 kGreetingHeight = -256;
    unit->velocity.y = 0;
    unit->object_flags |= kObjectTumbles;
    unit->object_flags &= ~kObjectKeepsToGround;
    unit->heading = (unit->heading + 256) & 0xFFF;
    unit->position.y -= 20;
    StackLocal<Point> point(cpu);
    *point = unit->shape.centre;
    point->y += unit->shape.round.height / 2;
    eng_effect_spawn(cpu, kSpawnLift, point, {});
    if (unit->position.y < kGreetingHeight && !unit->has_greeted) greet(cpu, unit);
}

bool eng_hovering_unit_arrive(CpuState& cpu, Ptr<Unit> unit) {
    cpu_enter(cpu);
    constexpr s32 kHeight = 768;
    const s16 ground = eng_ground_height(FIELD(unit, position));
    const Ptr<Unit> own = player_of_team(unit->owner);
    if (ground - unit->position.y > kHeight) {
        stop_arriving(cpu, unit);
        unit->object_flags |= kObjectFalls;
        return_view(cpu, unit, own);
        return bool(own);
    }
    if (own && unit->state & kActorIsBusy) {
        watch_arrival(cpu, unit, own);
    } else if (own) {
        unit->position.y = ground;
        unit->state |= kActorIsBusy;
        eng_camera_set_mode(own->player->camera, kCameraOfScene);
        player_show_unit(cpu, own->player, unit);
    }
    rise(cpu, unit);
    return false;
}

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x80061180, translated<eng_unit_arrive>},
    {0x80062E2C, translated<eng_sparking_unit_arrive>},
    {0x800636E0, translated<eng_boxing_unit_arrive>},
    {0x80063D3C, translated<eng_hiding_unit_arrive>},
    {0x8006404C, translated<eng_hovering_unit_arrive>},
});
