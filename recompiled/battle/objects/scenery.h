// Scenery: buildings, flag poles, portals and what else belongs to a level's map.
#pragma once
#include "battle/objects/world_object.h"

struct Block;
struct LevelEntry;
struct PlacedUnit;
struct Team;
struct TeamBase;

// Crates of one content that fall out of scenery
struct SceneryCrate {
    Ram<Ptr<LevelEntry>> entry;  // what is in them; 0 nothing
    Ram<u32> count;              // how many
};
static_assert(sizeof(SceneryCrate) == 8);

enum SceneryKindFlag : u32 {
    kSceneryKindIsSharp = 0x1,          // bursts inflated units
    kSceneryKindColdHurts = 0x2,        // only cold shots do damage
    kSceneryKindHeatHurts = 0x4,        // only cold and hot shots do damage
    kSceneryKindCrumbles = 0x8,         // throws pieces when hit or wrecked; can be shaken
    kSceneryKindIsProtected = 0x20,     // hits do no damage
    kSceneryKindCountsForTasks = 0x40,  // counted around a sector
    kSceneryKindIsOtherGoal = 0x200,    // sets the flag of that name
    kSceneryKindIsGoal = 0x400,         // sets the flag of that name

    kSceneryKindIsAnnounced = 0x80000000  // an addition to the game's: the level's script tells of its loss
};
// What scenery of a kind is like
struct SceneryType {
    Ram<u32> number;         // its own
    Ram<u32> strength;       // damage that it can take; low half used
    Ram<u32> flags;          // SceneryKindFlag
    Ram<u32> insulation;     // share of its temperature kept each frame, 4096 all
    Ram<u32> crate_chance;   // that crates fall out, in 4096ths
    Ram<u32> crate_kinds;    // used entries of crates
    SceneryCrate crates[5];  // what falls out
    Ram<u32> blast_size;     // of the explosion when it is wrecked
    Ram<u32> unread;         // from the level data
};
static_assert(sizeof(SceneryType) == 72);

enum SceneryFlag : u32 {
    kSceneryIsBuilding = 0x1,        // of a base; shakes and smokes when damaged, sounds an alarm
    kSceneryLeansX = 0x2,            // wobble[0] runs
    kSceneryLeansZ = 0x4,            // wobble[1] runs
    kSceneryIsFlagPole = 0x10,       // its flag shows the strength of the base's building
    kSceneryIsWrecked = 0x20,        // smokes, ignores hits, shows the second part of its model
    kSceneryIsSpare = 0x80,          // dropped from the sky: no shape, no kind
    kSceneryCannotBeTarget = 0xB0,   // any of three
    kSceneryIsFalling = 0x100,       // until it lies on the ground
    kSceneryShowsColour = 0x200,     // drawn in shown_palette_row; a portal flashes that way
    kSceneryIsBuilder = 0x400,       // the base builder of level 22
    kSceneryHasCubes = 0x800,        // a box; 3 x 3 x 3 cubes are drawn on it
    kSceneryStandsFirm = 0x1000,     // hits neither tilt it nor break pieces off
    kSceneryIsPortal = 0x2000,       // takes units to another one; a text tells its end
    kSceneryIsKey = 0x4000,          // keeps bases 1 to 3 alive, together with others
    kSceneryKeepsDome = 0x8000,      // while one stands, map object 82 is a dome
    kSceneryIsTeamMarker = 0x10000,  // gives its team to what stands near; ignores hits
    kSceneryIsGoal = 0x20000,        // kind detail 13; tasks of kind 86 look for it
    kSceneryIsOtherGoal = 0x40000,   // tasks of kind 87 look for it
};
// What belongs to the level's map: buildings, flag poles, portals and the like
struct Scenery : WorldObject {
    Ram<u32> flags;                     // SceneryFlag
    Ram<Ptr<TeamBase>> base;            // that it belongs to; 0 none
    Ram<Ptr<PlacedUnit>> rider;         // clings to it; counted reference
    Ram<Ptr<Team>> last_hit_by;         // team that gets the wreck
    Ram<Ptr<Scenery>> previous_active;  // in the active list; 0 the first
    Ram<Ptr<Scenery>> next_active;      // in the active list; 0 the last
    Ram<s16> wobble[3];                 // lean along x, along z, squash; 4096 is 1.0
    Ram<s16> wobble_speed[3];           // of each; hits push the first two
    Ram<u16> flash_left;                // frames a portal still flashes; 90 at first
    Ram<u16> blocks;                    // that fall out of the wreck; nobody sets it
    Ram<Ptr<SceneryType>> type;         // 0: none, as in a tutorial's wreck
    Ram<u8> turning_nodes[2];           // class builder: model parts turned by beam, each its way
    Ram<u8> sliding_nodes[2];           // class builder: model parts pushed apart by charge
    Ram<Ptr<Block>> block;              // class builder: on its way down; counted reference
    Ram<u16> unused;
    Ram<u16> last_landing;  // class builder: frame, low half
    Ram<u16> charge;        // class builder: 0 to 540; releases units from 512 on
    Ram<u16> beam;          // class builder: 0 to 256, while a block is near
};
static_assert(offsetof(Scenery, flags) == 184 && sizeof(Scenery) == 244);

constexpr u32 kSpareScenery = 10;                                          // falls from the sky during the battle
inline constexpr Ptr<Ram<Ptr<Scenery>>> scenery{0x800BB40C};               // the first; the spare ones follow the last
inline constexpr Ptr<Ram<Ptr<Scenery>>> first_active_scenery{0x800BDA90};  // 0 none
inline constexpr Ptr<Ram<u32>> scenery_kind_count{0x800BDAB8};             // of the level
inline constexpr Ptr<Ram<Ptr<SceneryType>>> scenery_types{0x800BDABC};     // the first
inline constexpr Ptr<Ram<s16>> scenery_count{0x800BE000};                  // without the spare ones

// for (const Ptr<Scenery> object : level_scenery()) ...
// The spare ones are left out.
class level_scenery {
    struct Iterator {
        Ptr<Scenery> object;
        Ptr<Scenery> operator*() const { return object; }
        Iterator& operator++() { return object = object + 1, *this; }
        bool operator==(const Iterator&) const = default;
    };

public:
    Iterator begin() const { return {*scenery}; }
    Iterator end() const { return {*scenery + u32(*scenery_count > 0 ? *scenery_count : 0)}; }
};

// A number of its kind: of_kind(*object, &SceneryType::blast_size). All are 0 for a wreck without kind.
inline u32 of_kind(const Scenery& object, Ram<u32> SceneryType::*number) {
    return object.type ? u32((*object.type).*number) : 0;
}
