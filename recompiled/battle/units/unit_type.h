// Numbers of a kind of unit: speeds, strength, weapon, motions.
#pragma once
#include "sdk/drawing/geometry.h"

struct LevelEntry;
struct ModelHandle;
struct MotionSet;

// Kinds of units that have rules of their own. Most come in pairs, of which the second is stronger.
enum UnitKind : u32 {
    kUnitCommon = 1,
    kUnitPump = 3,
    kUnitMegaPump = 41,
    kUnitThief = 4,
    kUnitMegaThief = 40,
    kUnitFloater = 5,  // has no weapon, takes no block and no seat
    kUnitMegaFloater = 39,
    kUnitSwallower = 22,
    kUnitStamper = 26,
    kUnitSpinner = 31,
    kUnitMegaSpinner = 38,
    kUnitTosser = 33,
    kUnitMegaTosser = 37,
    kUnitWaiting = 34,  // for a figure to change; nobody's target
    kUnitRouted = 35,
    kUnitRival = 47,
    kUnitWalkingBomb = 49,
    kUnitKing = 52,
    kUnitStoppedByAreas = 53,
    kUnitGuard = 57,
    kFirstPrize = 58,  // those that teams capture from each other
    kLastPrize = 61
};
constexpr u32 kUnitKinds = 62;

// Numbers of a kind of unit, built when the match starts
struct UnitType {
    Ram<u32> number;         // 0 to 61
    Ram<u32> special_class;  // not 0: takes no partner; 2: sees the hidden
    Ram<u16> walking_speed;
    Ram<u16> unread_walking;  // read by nobody
    Ram<u16> loaded_speed;    // with a block or a partner
    Ram<u16> unread_loaded;   // read by nobody
    Ram<u16> heavy_speed;     // with a mega block
    Ram<u16> unread_heavy;    // read by nobody
    Ram<s16> jump_speed;      // world units a frame
    Ram<u16> unread_jump;     // read by nobody
    Ram<u16> acceleration, drag;
    Ram<u16> turn_rate;      // largest turn in a frame
    Ram<s16> insulation;     // 4096 keeps its temperature; raised for kind 35 on level 4
    Ram<u16> strength;       // of a new unit
    Ram<u16> hit_strength;   // damage of its blows
    Ram<u16> unread_number;  // read by nobody
    Ram<u16> unused;
    Ram<u32> is_in_use;  // the level has this kind
    Ram<u32> can_hide;   // its camouflage grows
    Ram<s16> weapon;     // that it gets at its start; -1 none
    Ram<s16> carrier;    // map object made for it at its start; -1 none
    Ram<u32> look_distance;
    Ram<u32> aim_turn;            // factor of the weapon's turning
    Ram<u32> aim_arc;             // factor of the weapon's arc and elevation
    Ram<Ptr<MotionSet>> motions;  // 0 until the motions are built
    Ram<u16> arrives_falling;     // 1 for all kinds
    Ram<u16> unused2;
    Ram<Ptr<ModelHandle>> second_model;  // drawn over it; some kinds only at times. 0 until it is loaded
    Ram<u16> stun_threshold;             // 5 in battles of type 2, for some kinds
    Ram<u16> stun_time;                  // frames; 30 where the disc has 0
    Ram<u32> stun_decay;                 // a frame
    Ram<u32> throw_speed;                // that it gives a partner it lets go
    Ram<u32> unread_factor;              // 4096, read by nobody
    Ram<u16> struggle_pause;             // longest time between a captive's presses
    Ram<u16> struggle_count;             // presses until it breaks free
    Ram<s16> respawn_delay;              // frames; below 0 never
    Ram<u16> place_count;                // in `places`
    Point places[8];                     // where the level has placed it, at first
    Ram<u16> route_number;               // of its start route, low byte; 0 none
    Ram<u16> owners[4];                  // numbers of the teams that have this kind
    Ram<u16> owner_count;                // of the owners; 0 at first
    Ram<s16> icon_kind;                  // shares its icon and second model; -1 none
    Ram<s16> model_number;               // of its decisions as well; -1: its kind
    Ram<u32> shape_kind;                 // 4: not taken from a unit yet
    Ram<u16> shape_sizes[4];             // box: edges and offset; cylinder: radius, height, offset
    Ram<Ptr<LevelEntry>> entry;          // of category 3 for this kind; 0 none
};
static_assert(sizeof(UnitType) == 196);

inline constexpr Ptr<Ram<u32>> kind_count{0x80117660};  // kinds of units; whose files may be loaded
// [62] by kind; 0: the match does not have it. Others share the motions of kind 1
inline constexpr Ptr<Ram<Ptr<UnitType>>> unit_types{0x8011766C};
