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
Ptr<Scenery> eng_map_object_construct(Ptr<Scenery> record, bool is_registered);
// Takes it out of the world, and ends its base's alarm.
void eng_map_object_teardown(CpuState&, Ptr<Scenery> object);
// Gives it its kind, and its part in the battle by its model's name.
void eng_map_object_by_name(Ptr<Scenery> object, u32 kind);
// Gives it a shape by its model and places it. A spare one gets none.
void eng_world_object_shape_setup(CpuState&, Ptr<Scenery> object);
// Pushes a unit that stands on wobbling scenery, unless it moves against it.
void eng_wobble_push(Ptr<Scenery> scenery, Ptr<ShortVector> point, Ptr<ShortVector> push, Ptr<ShortVector> velocity);

// --- At the start of a match -----------------------------------------------------------------------
// On some levels: wrecks all buildings but key objects and the builder.
void eng_map_objects_setup();
// In battle type 4: gives houses and flag poles their team's colour and base.
void eng_map_objects_place(CpuState&);
// The nearest or farthest scenery with one of these flags. Null: none.
Ptr<Scenery> eng_placed_objects_scan(Ptr<ShortVector> point, u32 flags, Ptr<Scenery> except, bool wants_nearest);
// How much scenery has one of these flags.
u16 eng_level_objects_count(u16 flags);
// Replaces what falls out of scenery by things that the level has.
void eng_crate_zone_entries_set(CpuState&);
// Builds the level's kinds of scenery from its data.
void eng_level_entry_tables_create(Ptr<SceneryKindList> list);
