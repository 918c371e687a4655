#include "battle/map_objects/walkers.h"

#include "battle/drawing/rings.h"
#include "battle/effects/effects.h"
#include "battle/effects/small_effects.h"
#include "battle/ground/normals.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/vehicle_frame.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "battle/models/poses.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/units/aiming.h"
#include "battle/weapons/weapon.h"
#include "sdk/drawing/gte.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>
#include <cstdlib>

// --- Motions -----------------------------------------------------------------------------------------

namespace {

enum WalkerMotion : u32 {
    kStands,
    kSits,
    kRises,  // backward: sits down
    kSetsOff,
    kWalks,
    kStrikes = 6,
    kStrikesOtherWay,
    kPutsDown = 9
};
enum MotionSlot : u16 { kBody, kAction };

// Range of frames of a motion
struct WalkerFrames {
    Ram<u16> first;
    Ram<u16> last;
};
static_assert(sizeof(WalkerFrames) == 4);
constexpr Ptr<WalkerFrames> walker_frames{0x801173C4};  // [11] by motion
constexpr Ptr<Ram<u16>> walker_part_masks{0x801173F0};  // [11] by motion: parts that it poses
constexpr Ptr<Ram<u16>> giant_part_masks{0x8011740C};   // [11] by motion: parts that it poses, 16 of 25

// What both classes have, each in a place of its own
struct Legs {
    Ptr<Hovercraft> body;
    WalkerState& walk;
    Ram<u32> (&motions)[2];
    Ptr<Transform> parts;
    Ptr<Ram<u16>> part_masks;
    Ptr<MotionData> poses;

    explicit Legs(Ptr<Walker> walker)
        : body(walker),
          walk(walker->walk),
          motions(walker->motions),
          parts(FIELD(walker, parts)),
          part_masks(walker_part_masks),
          poses(*map_object_motion) {}
    explicit Legs(Ptr<GiantWalker> giant)
        : body(giant),
          walk(giant->walk),
          motions(giant->motions),
          parts(FIELD(giant, parts)),
          part_masks(giant_part_masks),
          poses(*giant_walker_motion) {}
};

void start(const Legs& legs, u32 motion, u32 slot, bool repeats, bool runs_forward = true) {
    if (motion == kWalks && legs.motions[slot] == kWalks) return;
    const WalkerFrames& frames = walker_frames[motion];
    legs.motions[slot] = motion;
    legs.walk.frames[slot] = runs_forward ? frames.first : frames.last;
    legs.walk.repeats[slot] = repeats;
    legs.walk.runs_forward[slot] = runs_forward;
}

// What has ended gives way to standing.
void move_on(const Legs& legs, u32 slot) {
    const WalkerFrames& frames = walker_frames[legs.motions[slot]];
    const bool runs_forward = legs.walk.runs_forward[slot];
    const s32 frame = s16(legs.walk.frames[slot] + (runs_forward ? 1 : -1));
    legs.walk.frames[slot] = u16(frame);
    if (runs_forward ? frame <= frames.last : frame >= frames.first) return;
    if (legs.walk.repeats[slot]) legs.walk.frames[slot] = runs_forward ? frames.first : frames.last;
    else start(legs, kStands, slot, true);
}

void play(const Legs& legs) {
    for (const u32 slot : {kBody, kAction}) {
        const u32 motion = legs.motions[slot];
        move_on(legs, slot);
        const bool shows = slot == kBody || motion != kStands;
        if (shows && legs.poses)
            eng_motion_pose_parts(legs.poses, legs.walk.frames[slot], legs.parts, legs.part_masks[motion]);
    }
}

// --- What its driver makes it do ---------------------------------------------------------------------

void sound_steps(const Legs& legs) {
    switch (legs.walk.frames[kBody]) {
        case 18:
        case 28:
        case 38:
        case 48: sys_sfx_play_map_object(kSoundWalkerStamps, FIELD(legs.body, position));
    }
}

void follow_driver(const Legs& legs) {
    constexpr u16 kMostFrames = 15, kHasSetOff = 20;
    constexpr s32 kSlow = 50, kTurnsSlowly = 10;
    const Hovercraft& body = *legs.body;
    WalkerState& walk = legs.walk;
    if (walk.ridden_frames < kMostFrames && ++walk.ridden_frames == 1) start(legs, kRises, kBody, false);
    if (body.controls & kVehicleAims) walk.kept_heading = body.heading;
    const u32 motion = legs.motions[kBody];
    if (body.controls & (kVehicleDrives | kVehicleStickLeft | kVehicleStickRight)) {
        if (motion == kStands) start(legs, kSetsOff, kBody, false);
        else if (motion == kSetsOff && walk.frames[kBody] == kHasSetOff) start(legs, kWalks, kBody, true);
    } else if (body.forward_speed < kSlow && body.turn < kTurnsSlowly && motion != kRises) {
        start(legs, kStands, kBody, true);
    }
}

void sit_down(const Legs& legs) {
    if (legs.walk.ridden_frames) {
        legs.walk.ridden_frames = 0;
        start(legs, kRises, kBody, false, false);
    }
    if (legs.motions[kBody] == kRises && legs.walk.frames[kBody] == 1) start(legs, kSits, kBody, true);
}

}  // namespace

void game_walker_start_motion(Ptr<Walker> walker, u32 motion, u16 slot, bool repeats, bool runs_forward) {
    start(Legs(walker), motion, slot, repeats, runs_forward);
}
void game_giant_start_motion(Ptr<GiantWalker> giant, u32 motion, u16 slot, bool repeats, bool runs_forward) {
    start(Legs(giant), motion, slot, repeats, runs_forward);
}

bool giant_has_put_down(const GiantWalker& giant) {
    return giant.motions[kAction] == kPutsDown && giant.walk.frames[kAction] == walker_frames[kPutsDown].last;
}

// --- Blows -------------------------------------------------------------------------------------------

namespace {

// 0 or -1: how the next blow goes; all walkers share it
constexpr Ptr<Ram<s32>> walker_blow_side{0x80117408};

void begin_blow(const Legs& legs) {
    legs.walk.is_acting = 1;
    legs.walk.has_struck = 0;
    const bool is_other = *walker_blow_side == -1;
    *walker_blow_side = ~*walker_blow_side;
    start(legs, is_other ? kStrikesOtherWay : kStrikes, kAction, false);
}

// When a blow can hit, and with which foot
struct Blow {
    u32 motion;
    u16 first, last;
    u32 foot;
};
constexpr Blow kBlows[] = {{kStrikes, 61, 64, 0}, {kStrikesOtherWay, 76, 80, 0}, {9, 118, 120, 1}, {10, 145, 148, 2}};

void strike_all_around(CpuState& cpu, Ptr<Walker> walker, Ptr<Point> foot) {
    constexpr u32 kStruck = 1 << kCategoryUnit | 1 << kCategoryBlock | 1 << kCategoryMapObject | 1 << kCategoryScenery;
    const Ptr<CollisionShape> shape = FIELD(walker, strike_shape);
    eng_shape_set_centre(shape, foot);
    const ObjectList struck = eng_find_touched_objects(cpu, kStruck, shape);
    walker->strikes = kMapObjectRams;
    for (const Ptr<WorldObject> object : struck) {
        if (object == walker) continue;
        object_touched(cpu, object, walker);
        walker->walk.has_struck = 1;
    }
    walker->strikes = kMapObjectIsPeaceful;
}

void dent_ground(CpuState& cpu, Ptr<Walker> walker, Ptr<Point> foot) {
    constexpr s32 kReach = 1200;
    constexpr u16 kRippleSize = 600;
    if (std::abs(foot->y - eng_ground_height(foot)) >= kReach) return;
    walker->walk.has_struck = 1;
    eng_ground_make_crater(cpu, foot, 1000, 2800, 200);
    if (const Ptr<SmallEffect> ripple = eng_small_effect_alloc())
        eng_ripple_construct(ripple, foot, kRippleSize, kRingFlat);
    const Ptr<MatchPlayer> player = walker->driver ? walker->driver->player.get() : Ptr<MatchPlayer>{};
    if (!player || !player->camera) return;
    player->camera->shake_time = 10;
    player->camera->shake = 40;
}

void game_walker_strike(CpuState& cpu, Ptr<Walker> walker) {
    constexpr u16 kHitsGround = 63;
    cpu_enter(cpu);
    WalkerState& walk = walker->walk;
    const u32 body = walker->motions[kBody], action = walker->motions[kAction];
    walk.rise_time = body == kRises ? s16(walk.rise_time + 1) : body == kSits ? -1 : 0;

    const u16 frame = walk.frames[kAction];
    const Blow* const blow = std::ranges::find(kBlows, action, &Blow::motion);
    const bool strikes = blow != std::end(kBlows);
    if (!strikes) walk.is_acting = 0;
    walk.is_striking = strikes && frame >= blow->first && frame <= blow->last;
    if (!walk.is_striking || walk.has_struck) return;

    const Ptr<Point> foot = FIELD(walker, feet) + blow->foot;
    strike_all_around(cpu, walker, foot);
    if (action == kStrikes && frame == kHitsGround) dent_ground(cpu, walker, foot);
    if (!walk.has_struck) return;
    eng_holder_work_weapon(cpu, walker);
    sys_sfx_play_map_object(kSoundWalkerHits, FIELD(walker, position));
    if (const Ptr<Weapon> weapon = walker->mounted_weapons[0])
        sys_sfx_play_weapon(kSoundsHit, FIELD(walker, position), kFullVolume, weapon->type->number);
}

// Where its first part was in the last frames: the trail of a blow
void remember_trail(Walker& walker) {
    if (walker.walk.is_striking) {
        walker.strike_trail[2] = walker.strike_trail[1];
        walker.strike_trail[1] = walker.strike_trail[0];
    }
    walker.strike_trail[0] = walker.parts[0];
}

void game_walker_pose(Ptr<Walker> walker) { play(Legs(walker)); }

void game_walker_animate(CpuState& cpu, Ptr<Walker> walker) {
    constexpr u16 kSwings = 61;
    cpu_enter(cpu);
    const Legs legs(walker);
    sound_steps(legs);
    if (walker->walk.frames[kAction] == kSwings) sys_sfx_play_map_object(kSoundWalkerSwings, FIELD(walker, position));
    remember_trail(*walker);
    if (const Ptr<Actor> driver = walker->driver) {
        follow_driver(legs);
        if (driver->input.buttons & kButtonFire && !walker->walk.is_acting) begin_blow(legs);
    } else {
        sit_down(legs);
    }
    play(legs);
    game_walker_strike(cpu, walker);
}

// --- The giant walker --------------------------------------------------------------------------------

// Its head turns with the turret.
void turn_head(GiantWalker& giant) {
    if (!giant.driver || !giant.driver->mind.target) return;
    const SineCosine& heading = sine_table[giant.turret_heading & 0xFFF];
    gte_load_heading(heading.sine, heading.cosine);
    RotationMatrix& head = giant.parts[0].rotation;
    set_axes(head, gte_rotate(right_of(head)), gte_rotate(down_of(head)), gte_rotate(ahead_of(head)));
}

// It swells while units come aboard.
void swell_head(CpuState& cpu, Ptr<GiantWalker> giant) {
    constexpr u32 kFirst = 400, kEnd = 3524;
    if (giant->is_loaded || giant->boarding_time > 0) return;
    const u32 time = match_clock->milliseconds - giant->boarding_start;
    if (time <= kFirst) return;
    const s16 width = s16((kEnd - time) * 4);
    const StackLocal<Point> factors(cpu);
    factors->set(width, 4096, width);
    eng_matrix_stretch(FIELD(giant, parts).as<RotationMatrix>(), factors);
}

void game_giant_pose(CpuState& cpu, Ptr<GiantWalker> giant) {
    cpu_enter(cpu);
    play(Legs(giant));
    turn_head(*giant);
    swell_head(cpu, giant);
}

void game_giant_animate(CpuState& cpu, Ptr<GiantWalker> giant) {
    cpu_enter(cpu);
    const Legs legs(giant);
    sound_steps(legs);
    if (giant->driver && giant->motions[kAction] != kPutsDown) {
        if (giant->carried_object && !giant->flight_state && !giant->flies_to_object)
            start(legs, kPutsDown, kAction, false);
        follow_driver(legs);
    } else {
        sit_down(legs);
    }
    game_giant_pose(cpu, giant);
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800FC008, translated<game_walker_animate>},
    {0x800FC334, translated<game_walker_start_motion>},
    {0x800FC3C8, translated<game_walker_pose>},
    {0x800FC57C, translated<game_walker_strike>},
    {0x800FF454, translated<game_giant_animate>},
    {0x800FF69C, translated<game_giant_start_motion>},
    {0x800FF730, translated<game_giant_pose>},
});
