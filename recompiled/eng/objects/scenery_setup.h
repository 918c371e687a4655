// Makes scenery, and decides by its model's name what part it plays.
#pragma once
#include "eng/objects/scenery.h"

struct SceneryCrateRow {
    Ram<u16> entry;  // number of a LevelEntry
    Ram<u16> unused;
    Ram<u32> count;  // how many
};
static_assert(sizeof(SceneryCrateRow) == 8);

struct SceneryKindRow {
    Ram<u32> unused[8];
    Ram<u32> flags;         // of SceneryKind
    Ram<u32> strength;      // of SceneryKind
    Ram<u32> insulation;    // of SceneryKind
    Ram<u32> crate_kinds;   // at most 5
    Ram<u32> first_crate;   // index of its first SceneryCrateRow
    Ram<u32> crate_chance;  // of SceneryKind
    Ram<u32> unread;        // copied
    Ram<u32> blast_size;    // of SceneryKind
};
static_assert(sizeof(SceneryKindRow) == 64);

// The SceneryCrateRows follow the last kind
struct SceneryKindList {
    Ram<u32> unused;
    Ram<u32> count;  // of the kinds
    Ram<u32> unused2;
    SceneryKindRow kinds[1];  // really `count` of them
};

inline constexpr Ptr<VirtualSlot> scenery_vtable{0x80051920};  // [12]

// Makes a piece of scenery without model or kind.
constexpr GameRoutine<Ptr<Scenery>(Ptr<Scenery> record, bool is_registered)> eng_map_object_construct{0x8008D308};
// Takes it out of the world, and ends its base's alarm.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object)> eng_map_object_teardown{0x8008D43C};
// Gives it its kind, and its part in the battle by its model's name.
constexpr GameRoutine<void(Ptr<Scenery> object, u32 kind)> eng_map_object_by_name{0x8008D4DC};
// Gives it a shape by its model and places it. A spare one gets none.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object)> eng_world_object_shape_setup{0x8008D6F8};
// Pushes a unit that stands on wobbling scenery, unless it moves against it.
constexpr GameRoutine<void(Ptr<Scenery> scenery, Ptr<ShortVector> point, Ptr<ShortVector> push,
                           Ptr<ShortVector> velocity)>
    eng_wobble_push{0x8008FABC};

// --- At the start of a match -----------------------------------------------------------------------
// On some levels: wrecks all buildings but key objects and the builder.
constexpr GameRoutine<void()> eng_map_objects_setup{0x80090714};
// In battle type 4: gives houses and flag poles their team's colour and base.
constexpr GameRoutine<void(CpuState&)> eng_map_objects_place{0x800907B8};
// The nearest or farthest scenery with one of these flags. Null: none.
constexpr GameRoutine<Ptr<Scenery>(Ptr<ShortVector> point, u32 flags, Ptr<Scenery> except, bool wants_nearest)>
    eng_placed_objects_scan{0x80090A98};
// How much scenery has one of these flags.
constexpr GameRoutine<u16(u16 flags)> eng_level_objects_count{0x80090BB8};
// Replaces what falls out of scenery by things that the level has.
constexpr GameRoutine<void(CpuState&)> eng_crate_zone_entries_set{0x80091030};
// Builds the level's kinds of scenery from its data.
constexpr GameRoutine<void(Ptr<SceneryKindList> list)> eng_level_entry_tables_create{0x800914A4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys it; its record is never freed.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object, u32)> eng_map_object_destruct{0x8008D3B4};
// 6: its category is that of scenery.
constexpr GameRoutine<u32(Ptr<Scenery>)> eng_map_object_kind{0x8008D400};
// 10 for a base's building, 13 for a goal of tasks, else 6.
constexpr GameRoutine<u32(Ptr<Scenery> object)> eng_map_object_kind_detail{0x8008D408};
// Share of its temperature that it keeps in a frame.
constexpr GameRoutine<u16(Ptr<Scenery> object)> eng_map_object_desc_value{0x8008F83C};
// Forgets an object that goes away.
constexpr GameRoutine<void(Ptr<Scenery> object, Ptr<WorldObject> other)> eng_map_object_forget{0x8008F850};
// Flashes in the colour of an order.
constexpr GameRoutine<void(Ptr<Scenery> object, u32 order, u8 time)> eng_map_object_command{0x8008FA90};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text building_name{0x80051890};       // model name of a base's building, 4 characters compared
inline constexpr Text team_marker_name{0x80051898};    // building that gives others its team, 9 characters compared
inline constexpr Text flag_pole_name{0x800518A4};      // compared whole
inline constexpr Text builder_name{0x800518B0};        // the base builder, 6 characters compared
inline constexpr Text cubes_name{0x800518B8};          // scenery with cubes, 16 characters compared
inline constexpr Text portal_name{0x800518CC};         // 6 characters compared
inline constexpr Text key_building_name{0x800518D4};   // 12 characters compared
inline constexpr Text dome_keeper_name{0x800518E4};    // 9 characters compared
inline constexpr Ptr<Ram<u16>> cubes_box{0x800518F0};  // [3] edges of the box of scenery with cubes
// builder's model parts, 7 characters compared, the ninth is 1 or 2
inline constexpr Text turning_part_name{0x80051900};
inline constexpr Text sliding_part_name{0x80051908};  // 4 characters compared, the sixth is 1 or 2
