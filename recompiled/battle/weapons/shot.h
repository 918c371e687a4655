// Shots, strikes, blasts and burning patches, and the numbers of their kinds.
#pragma once
#include "battle/objects/world_object.h"

struct Actor;
struct Effect;
struct IndexPool;

enum ShotGuidance : u8 {
    kGuidesBolt = 1,     // jumps from target to target
    kGuidesGrenade = 3,  // its fuse starts on the ground
    kGuidesHoming = 4,
    kGuidesRocket = 6,  // bursts when it begins to fall
    kGuidesPatch = 7,
};
enum ShotTypeFlag : u32 {
    kShotKindBurstsWhenSpent = 0x1,  // without range or speed
    kShotKindBouncesAskew = 0x2,     // a bounce turns it a little
    kShotKindBurstsOnHit = 0x4,      // also when it comes to rest
    kShotKindBrakesInTurns = 0x8,    // homing shots
    kShotKindStaysLow = 0x10,        // homing without target: slow, near the ground
    kShotKindMakesCrater = 0x20,     // digs up the ground when it bursts
    kShotKindKnocksDown = 0x80,      // weapon and block are lost, the unit is dizzy
    kShotKindLeavesTrail = 0x200,    // the disc has a table
};
// Numbers of a kind of shot, built when the match starts
struct ShotType {
    Ram<u32> number;  // 0 to 83; of its model too; low half read
    Ram<u8> unused;
    Ram<u8> guidance;  // a ShotGuidance
    Ram<u8> damage;    // half as much again for boosted shots
    Ram<u8> unused2;
    Ram<u16> top_speed;        // world units a frame; can be 0
    Ram<u16> acceleration;     // a frame; 0: falls from the start
    Ram<u16> drag;             // of shots without acceleration
    Ram<u16> weight;           // added to gravity, 4096 is 1.0
    Ram<u16> braking;          // speed lost a frame; not below 64
    Ram<u16> turn;             // largest angle a frame
    Ram<u16> range;            // world units; 0 unlimited
    Ram<u16> radius;           // of its blast; its own sphere has at most 256
    Ram<u16> bounce;           // speed kept, 4096 is 1.0; 0 none
    Ram<u16> fuse;             // frames
    Ram<u32> has_fuse;         // 1 or 0
    Ram<u32> flags;            // ShotTypeFlag
    Ram<u16> search_range;     // of its target search
    Ram<u16> search_angle;     // half the cone ahead of it; low 12 bits
    Ram<s16> search_interval;  // frames between two target searches
    Ram<s16> lift;             // taken off weight
    Ram<s16> model;            // -1: it has none
    Ram<u16> unread[2];        // 10 each for kind 83; not written for others
    Ram<u16> sound_class;      // 0 to 5: how a victim speaks of it
    Ram<u32> is_instant;       // hits at once, along a line
    Ram<u32> seeks_all_round;  // no cone; and no model
    Ram<u16> unread2;          // read by nobody
    Ram<s16> heat;             // changes the victim's temperature; above 0 its flames are red
    Ram<u32> keeps_upright;    // does not spin about its direction
    Ram<u16> push;             // that a hit gives; at most 0x7000 counts
    Ram<s16> next_kind;        // of the shots that it bursts into; -1 none
    Ram<s16> next_count;       // how many; above 0: no fuse at launch
    Ram<u16> unused3;
    Ram<s16> palette_shift;  // rows, while it is drawn
    Ram<u16> unused4;
};
static_assert(sizeof(ShotType) == 80);

// Numbers of kinds that have rules of their own
enum SpecialShot : u16 {
    kShotWideBolt = 68,  // floating units cannot stand it
    kShotStream = 77,    // sweeps from side to side
    kShotOfWalkingBomb = 80,
    kShotFragment = 83  // behind those of the disc
};
constexpr u32 kShotKinds = 83;
constexpr u16 kSmallBlast = 64;  // radius; whatever reaches farther leaves a blast

enum ShotFlag : u32 {
    kShotHasFuse = 0x1,     // bursts when the fuse has run out, not on contact
    kShotFuseRuns = 0x2,    // counts down
    kShotHasRange = 0x4,    // range_left counts down
    kShotIsActive = 0x8,    // cleared: the next update ends it
    kShotIsBoosted = 0x10,  // half as strong again
    kShotGlows = 0x20,      // with a sprite around it; another trail
};
// A shot, a unit's strike, a blast or a burning patch
struct Shot : WorldObject {
    Ram<Ptr<ShotType>> type;  // its numbers; 0 for strikes
    union {
        Ram<s32> range_left;  // world units; counts with kShotHasRange
        Ram<u32> node;        // of a strike: the node of its unit's model that it sits on
    };
    Ram<u16> fuse;  // frames left; 0xffff after construction
    union {
        Ram<s16> search_time;  // frames until it looks for another target
        Ram<s16> half;         // of a strike: whose motion it lasts with, index of Actor::frame
    };
    Ram<u16> speed_limit;  // falls with each bounce; 0: no thrust any more
    Ram<u16> unread;       // cleared
    Ram<s16> spin;         // about its direction; 164 more each frame
    Ram<u16> unused;
    Ram<s32> drag;                  // part of its speed lost a frame, at most 4096
    Ram<u32> flags;                 // ShotFlag
    Ram<Ptr<WorldObject>> target;   // 0 none
    Ram<Ptr<WorldObject>> owner;    // who fired it; class Strike: the unit; 0 gone
    Ram<Ptr<WorldObject>> spared;   // never struck by it: what the owner rides in
    Ram<Ptr<WorldObject>> shooter;  // never its target; bolts: last target, counted reference
    Ram<Ptr<Effect>> effect;        // trail or glow that goes with it; 0 none
    Ram<u16> age;                   // frames; a patch ages only on the ground
    Ram<u16> weapon_type;           // number of the WeaponType that fired it: its sounds
};
static_assert(offsetof(Shot, type) == 184 && sizeof(Shot) == 236);

inline constexpr Ptr<IndexPool> shot_pool{0x80117464};   // 70 slots
inline constexpr Ptr<Ram<Ptr<Shot>>> shots{0x801181FC};  // first of 70, 8 bytes behind the start of its heap block
inline constexpr Ptr<Ram<Ptr<ShotType>>> shot_types{0x80118204};  // [83] by kind of shot

constexpr GameMethod<bool(CpuState&, Ptr<Shot> shot)> shot_hits{11};  // something
constexpr GameMethod<void(CpuState&, Ptr<Shot> shot)> shot_move{12};
constexpr GameMethod<u8(CpuState&, Ptr<Shot> shot)> shot_damage{13};  // that a hit does
constexpr GameMethod<bool(CpuState&, Ptr<Shot> shot, Ptr<ShotType> type, Ptr<WorldObject> owner)> shot_begin{14};
constexpr GameMethod<bool(CpuState&, Ptr<Shot> shot)> shot_frame{15};  // false: it has ended
// 1 a strike, 2 a strong one, 3 one that grabs
constexpr GameMethod<u32(CpuState&, Ptr<Shot> strike)> strike_class{16};
constexpr GameMethod<void(CpuState&, Ptr<Shot> strike)> strike_place{18};               // on its node
constexpr GameMethod<bool(CpuState&, Ptr<Shot> strike, bool strikes)> strike_pass{19};  // hits what it touches
constexpr GameMethod<void(CpuState&, Ptr<Shot> strike, Ptr<Actor> unit, u16 node, s16 half)> strike_attach{20};
