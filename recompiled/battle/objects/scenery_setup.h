// Makes scenery, and decides by its model's name what part it plays.
#pragma once
#include "battle/objects/scenery.h"
#include "console/image_tables.h"

struct SceneryCrateRow {
    Ram<u16> entry;  // number of a LevelEntry
    Ram<u16> unused;
    Ram<u32> count;  // how many
};
static_assert(sizeof(SceneryCrateRow) == 8);

struct SceneryTypeRow {
    Ram<u32> unused[8];
    Ram<u32> flags;         // of SceneryType
    Ram<u32> strength;      // of SceneryType
    Ram<u32> insulation;    // of SceneryType
    Ram<u32> crate_kinds;   // at most 5
    Ram<u32> first_crate;   // index of its first SceneryCrateRow
    Ram<u32> crate_chance;  // of SceneryType
    Ram<u32> unread;        // copied
    Ram<u32> blast_size;    // of SceneryType
};
static_assert(sizeof(SceneryTypeRow) == 64);

// The SceneryCrateRows follow the last kind
struct SceneryTypeList {
    Ram<u32> unused;
    Ram<u32> count;  // of the kinds
    Ram<u32> unused2;
    SceneryTypeRow kinds[1];  // really `count` of them
};

// By their models' names; of a building's, four letters count.
inline constexpr Text building_name{0x80051890}, flag_pole_name{0x800518A4};
inline constexpr auto scenery_vtable = method_table<kEng, 0x80051920, 12>;

// Makes a piece of scenery without model or kind.
Ptr<Scenery> eng_scenery_construct(Ptr<Scenery> record, bool is_registered);
// Gives it its kind, and its part in the battle by its model's name.
void eng_scenery_set_role(Ptr<Scenery> object, u32 kind);
// Gives it a shape by its model and places it. A spare one gets none.
void eng_scenery_setup_shape(CpuState&, Ptr<Scenery> object);
// Pushes a unit that stands on wobbling scenery, unless it moves against it.
void eng_scenery_push_off(Ptr<Scenery> scenery, Ptr<ShortVector> point, Ptr<ShortVector> push,
                          Ptr<ShortVector> velocity);

// --- At the start of a match -----------------------------------------------------------------------
// On some levels: wrecks all buildings but key objects and the builder.
void eng_scenery_wreck_buildings();
// In battles with bombs: gives houses and flag poles their team's colour and base.
void eng_scenery_colour_bases(CpuState&);
// The nearest or farthest scenery with one of these flags. Null: none.
Ptr<Scenery> eng_scenery_find(Ptr<ShortVector> point, u32 flags, Ptr<Scenery> except, bool wants_nearest);
// How much scenery has one of these flags.
u16 eng_scenery_count(u16 flags);
// Replaces what falls out of scenery by things that the level has.
void eng_scenery_crates_replace(CpuState&);
// Builds the level's kinds of scenery from its data.
void eng_scenery_types_build(Ptr<SceneryTypeList> list);
