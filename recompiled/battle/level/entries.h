// The kinds of things that a level has: crates, map objects, weapons and units, with icon and name.
#pragma once
#include "console/calls.h"

enum LevelEntryCategory : s32 { kEntryCrate = 0, kEntryMapObject = 1, kEntryWeapon = 2, kEntryUnit = 3 };
enum LevelEntryNumber : u32 {
    kFirstRandomCrate = 62,   // what broken blocks leave, by what their breaker needs
    kSecondRandomCrate = 63,  // likewise
    kChestCrate = 84
};
// A kind of thing that the level has: what crates hold and slots name
struct LevelEntry {
    Ram<u32> number;        // its place in the array; some are a LevelEntryNumber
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
void eng_level_entries_create(Ptr<LevelEntryList> list);
// The level entry of a number.
Ptr<LevelEntry> eng_level_entry(u16 number);
// Gives the crates' entries their icons.
void eng_level_entries_load_crate_icons();
// Shares units' icons with the entries of linked kinds.
void eng_level_entries_share_icons();
// Loads the names, for missions.
void eng_level_entries_load_names(CpuState&);
// Shows the name when the thing is first met; urgent ones at once.
void eng_level_entry_announce(Ptr<LevelEntry> entry, bool is_urgent);
// The last entry of a category with a value. Null: none.
Ptr<LevelEntry> eng_level_entry_find(s32 category, s32 value);
