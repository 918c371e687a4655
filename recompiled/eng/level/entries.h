// The kinds of things that a level has: crates, map objects, weapons and units, with icon and name.
#pragma once
#include "console/calls.h"

enum LevelEntryCategory : s32 { kEntryCrate = 0, kEntryMapObject = 1, kEntryWeapon = 2, kEntryUnit = 3 };
// A kind of thing that the level has: what crates hold and slots name
struct LevelEntry {
    Ram<u32> number;        // its place in the array; 62, 63 and 84 are special
    Ram<s32> category;      // a LevelEntryCategory
    Ram<s32> value;         // map-object id, weapon type, unit kind or crate amount
    Ram<s16> sprite;        // first picture of the crate; -1 none
    Ram<u16> icon;          // texture number of its icon
    Ram<Text> name;         // shown when it is met; 0 none
    Ram<u32> is_announced;  // its name was shown once
};
static_assert(sizeof(LevelEntry) == 24);

struct LevelEntrySource {
    Ram<s32> category;  // as in LevelEntry
    Ram<s32> value;     // as in LevelEntry
    Ram<s16> sprite;    // -1 becomes 0 for crates
    Ram<u16> unused;
};
static_assert(sizeof(LevelEntrySource) == 12);

struct LevelEntryList {
    Ram<u32> count;               // of the entries
    LevelEntrySource entries[1];  // really `count` of them
};

inline constexpr Ptr<Ram<u32>> level_entry_count{0x800BC328};  // entries of the level
inline constexpr Ptr<Ram<Ptr<LevelEntry>>> level_entries{0x800BC32C};

// Builds the level's list of things from its data.
constexpr GameRoutine<void(Ptr<LevelEntryList> list)> eng_level_entries_create{0x80071AB8};
// The level entry of a number.
constexpr GameRoutine<Ptr<LevelEntry>(u16 number)> eng_level_entry{0x80071B70};
// Gives the crates' entries their icons.
constexpr GameRoutine<void()> eng_level_entries_prepare{0x80071B90};
// Shares units' icons with the entries of linked kinds.
constexpr GameRoutine<void()> eng_level_entries_start{0x80071C74};
// Loads the names, for missions.
constexpr GameRoutine<void(CpuState&)> eng_level_entries_load{0x80071DBC};
// Shows the name when the thing is first met; urgent ones at once.
constexpr GameRoutine<void(Ptr<LevelEntry> entry, bool is_urgent)> eng_level_entry_announce{0x80071F5C};
// The last entry of a category with a value. Null: none.
constexpr GameRoutine<Ptr<LevelEntry>(s32 category, s32 value)> eng_level_entry_find{0x80071FF8};
