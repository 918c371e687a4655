// Weapons and their types.
#pragma once
#include "battle/objects/world_object.h"

struct Actor;
struct IndexPool;
struct WeaponMotionEntry;
struct MotionEntry;
struct ShotType;
struct VoiceSlot;

enum WeaponTypeFlag : u16 {
    kWeaponTypeSpreads = 0x1,         // each shot gets a random angle
    kWeaponTypeUnreadFlag = 0x2,      // read by nobody
    kWeaponTypeAimsAtBody = 0x4,      // it has a range
    kWeaponTypeWaitsForMotion = 0x8,  // fires at a frame of the holder's motion
    kWeaponTypeShotsGlow = 0x10,      // the disc has a table
    kWeaponTypeHums = 0x20,           // one sound as long as it fires
};
// Numbers of types that have rules of their own
enum SpecialWeapon : u16 {
    kTimeBomb = 11,
    kMissionWeapon = 60,  // on its level it is thrown, and lies there until somebody takes it
    kPullingWeapon = 81,
    kNoWeapon = 85  // nothing to hold; walking bombs sound like it
};
constexpr u32 kMostWeapons = 28;
// Numbers of a type of weapon, built when the match starts
struct WeaponType {
    Ram<u16> unread;            // cleared at match start
    Ram<u16> unread2;           // cleared at match start
    Ram<u16> file;              // file 557 + this; 0xffff none
    Ram<u16> number;            // 0 to 88; of its model and its sounds too
    Ram<u16> reach;             // 0: the shot's
    Ram<u16> reload_time;       // frames
    Ram<u16> delay;             // frames after each trigger
    Ram<s16> spread;            // width of the random angle of its shots
    Ram<u16> load;              // triggers until it reloads
    Ram<u16> cost;              // ammunition for a shot; type 11 gives it instead
    Ram<u16> ammunition;        // that comes with the weapon
    Ram<u16> shot_speed;        // world units a frame
    Ram<u32> launch_elevation;  // angle that shots leave at; low 12 bits
    Ram<Ptr<ShotType>> shot;    // numbers of its shots; 0 until they are built
    Ram<u32> shot_kind;         // index into shot_types
    Ram<u32> near_range;        // of its target
    Ram<u32> range;             // of its target
    Ram<u32> elevation;         // factor of the aim's highest angle
    Ram<u32> arc;               // factor; also half the angle of the target search
    Ram<u32> turn;              // factor of the aim's turning a frame
    Ram<u32> unused;
    Ram<u16> target_kinds;                        // bits 0 to 5 and 8: which categories it seeks
    Ram<u16> shots;                               // that one trigger fires
    Ram<s16> recoil;                              // pushes its holder back, 4096 is 1.0
    Ram<u16> flags;                               // WeaponTypeFlag
    Ram<Ptr<WeaponMotionEntry>> carrying_motion;  // of its holder; 0 none
    Ram<Ptr<MotionEntry>> first_motion;           // of its holder: fires, then a second one
    Ram<u16> trigger_frame;                       // of the holder's motion
    Ram<u16> motion;                              // number of its data among the weapons'; 0 to 13 known
    Ram<u16> worth;                               // only scoring reads it
    Ram<u16> unused2;
    Ram<u32> second_worth;  // only scoring reads it
    Ram<u32> has_data;      // 1 when its file was loaded
};
static_assert(sizeof(WeaponType) == 92);

// Which of its type's sounds
enum WeaponSound : s16 { kSoundsFiring = 0, kSoundsReady = 1, kSoundsHit = 2, kSoundsParting = 4 };

// A weapon that a unit holds or a map object mounts
struct Weapon : WorldObject {
    Ram<u32> muzzle_reach;      // from the grip to the muzzle: the longer of x and z
    Ram<u16> delay_left;        // frames until it can fire again; type 11: its fuse
    Ram<u16> reload_left;       // frames; counts only while delay_left is 0
    Ram<Ptr<WeaponType>> type;  // its numbers; 0 none yet
    Point muzzle_point;         // in the world, of the last step; shots start there
    Ram<u16> unread;            // cleared
    Ram<u16> triggers;          // since it was loaded; at type->load it reloads
    Ram<u16> ammunition;        // that came with it, until a holder has it
    Ram<u16> unused;
    Ram<Ptr<HoldingObject>> holder;  // a unit or a map object; 0 none
    Ram<u32> is_triggered;           // 1 fires in the next step; waits until it can
    Ram<u32> level_slot;             // of its type, as game_slot_find gives it; 0xffffffff none
    Ram<u16> muzzles[4];             // numbers of model nodes
    Ram<u16> muzzle_count;           // of these
    Ram<u16> muzzle;                 // which of them the next shot leaves from
    Ram<u16> unread_node;            // node of its model with the second name
    Ram<u16> hand_node;              // node of its model that is seen in the hand
    Ram<u32> last_triggered;         // frame
    Ram<Ptr<VoiceSlot>> sound;       // that goes with it; 0 none
    Ram<Ptr<Actor>> pulled;          // unit that it draws in; counted reference
    Ram<u32> pulled_since;           // frame; the pull grows for 64 frames
    Ram<u32> sound_fades;            // the sound loses 150 of its volume a frame
    Ram<u16> busy_time;              // delay_left and reload_left after the last step; 0: ready
    Ram<u16> unused2;
};
static_assert(offsetof(Weapon, muzzle_reach) == 184 && sizeof(Weapon) == 264);

inline constexpr Ptr<IndexPool> weapon_pool{0x80117444};     // 28 slots
inline constexpr Ptr<Ram<Ptr<Weapon>>> weapons{0x8011808C};  // first of 28, 8 bytes behind the start of its heap block
inline constexpr Ptr<Ram<Ptr<WeaponType>>> weapon_types{0x80118094};  // [89] by number; 0: the match does not have it
