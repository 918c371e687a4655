// Makes, moves on and destroys shots of all classes.
#pragma once
#include "battle/weapons/shot.h"
#include "console/image_tables.h"

inline constexpr auto shot_vtable = method_table<kGame, 0x800C5A50, 20>;
inline constexpr auto grabbing_strike_vtable = method_table<kGame, 0x800C5B90, 22>;
inline constexpr auto strong_strike_vtable = method_table<kGame, 0x800C5C40, 22>;
inline constexpr auto strike_vtable = method_table<kGame, 0x800C5CF0, 22>;
inline constexpr auto patch_vtable = method_table<kGame, 0x800C5DA0, 21>;
inline constexpr auto blast_vtable = method_table<kGame, 0x800C5E48, 21>;

// Empties the pool of shots at level load.
void game_shots_init();
// Takes memory for the level's 70 shots.
void game_shots_create();
// Takes a record for a shot of any class. Null: all 70 are in use.
Ptr<Shot> game_shot_alloc(u32);
// Makes a shot of a kind. Null: no kind, or no room.
Ptr<Shot> game_shot_create(CpuState&, Ptr<ShotType> type, Ptr<WorldObject> owner);
// A frame of all shots; those that end are destroyed.
void game_shots_update(CpuState&);
// A step of the match start that does nothing.
void game_shots_no_step();
// Makes a shot without a kind.
Ptr<Shot> game_shot_construct(Ptr<Shot> record, bool is_registered);
// Gives a shot its kind and owner. Always true: it can fly.
bool game_shot_init(Ptr<Shot> shot, Ptr<ShotType> type, Ptr<WorldObject> owner);
// Makes a strike, a unit's blow.
Ptr<Shot> game_strike_construct(Ptr<Shot> record, bool is_registered);
// Makes a strong strike.
Ptr<Shot> game_strong_strike_construct(Ptr<Shot> record, bool is_registered);
// Makes a strike that grabs.
Ptr<Shot> game_grabbing_strike_construct(Ptr<Shot> record, bool is_registered);
// Makes a blast.
Ptr<Shot> game_blast_construct(Ptr<Shot> record, bool is_registered);
// Makes a burning patch.
Ptr<Shot> game_patch_construct(Ptr<Shot> record, bool is_registered);
