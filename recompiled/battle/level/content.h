// Loads what a level needs from the disc: models, textures, fonts and motions of all that can appear in it.
#pragma once
#include "battle/map_objects/map_object_type.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/weapon.h"

#include <string>

struct BindArchive;
struct FontHandle;
struct LevelEntry;

// What crates give
struct CrateAmount {
    Ram<u32> unread;  // from the second list of the file
    Ram<u32> amount;  // from the first list
};
static_assert(sizeof(CrateAmount) == 8);

// the second font, or the third with three or more humans
inline constexpr Ptr<Ram<Ptr<FontHandle>>> hud_font{0x800BA5E4};
inline constexpr Ptr<Ram<Ptr<FontHandle>>> second_font{0x800BA5E8};  // its glyphs from the second on are the big digits
// its glyphs from the second on are the small digits
inline constexpr Ptr<Ram<Ptr<FontHandle>>> third_font{0x800BA5EC};
inline constexpr Ptr<Ram<u32>> crate_amount_count{0x800BD9FC};
inline constexpr Ptr<Ram<Ptr<CrateAmount>>> crate_amounts{0x800BDA00};  // by a crate entry's value
inline constexpr Ptr<Ram<s16>> common_unit_model{0x800BDF58};  // model of all unit kinds without their own; -1 not yet
inline constexpr Ptr<Ram<s16>> second_models{0x800BDF5A};      // numbers used in model category 2
// font of the engine's texts; its texture has the radar's marks at 128, 120 and 136, 120
inline constexpr Ptr<Ram<Ptr<FontHandle>>> engine_font{0x800BDF5C};

// Without what is missing there is no level: says so on the screen, and the game starts again.
[[noreturn]] void level_give_up(CpuState&, const std::string& missing);
// An archive that the level cannot do without, at the heap's top.
Ptr<BindArchive> level_archive_load(CpuState&, s16 file, bool (*is_whole)(Ptr<BindArchive>) = nullptr);

// Loads the file that all levels share.
void eng_content_file_load(CpuState&, s16 file);
// Makes the empty tables of model numbers for units, weapons, shots and map objects.
void eng_model_indexes_init();
// Loads the files of all units, weapons and map objects that the level needs.
void eng_level_content_load(CpuState&);

// --- What is the same for all levels ---------------------------------------------------------------
// Loads what is the same for every level: entries, amounts, scoring, tasks, slots.
void eng_level_data_load(CpuState&, u32 level);
// Hands each kind of unit in use its bank of decisions.
void eng_decision_banks_load(CpuState&, Ptr<BindArchive> archive);
// Loads the amounts that crates give.
void eng_crate_amounts_load(Ptr<Ram<u32>> data);
// Finds the five models that crate effects put on units.
void eng_crate_effect_models_find();

// --- Files -----------------------------------------------------------------------------------------
// Loads models, textures, icon and motions of one thing of the level.
void eng_object_file_load(CpuState&, u16 file, Ptr<LevelEntry> entry, Ptr<UnitType> kind, Ptr<WeaponType> weapon,
                          Ptr<MapObjectType> map_object);
