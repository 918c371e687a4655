// What all map objects do: how they are kept, hit, heard, and blown up.
#pragma once
#include "game/map_objects/map_object.h"

inline constexpr Ptr<VirtualSlot> map_object_vtable{0x800C4140};  // [20] stored while a map object is made or destroyed
// [2] of map object 80, relative to it: take the first two nodes
inline constexpr Ptr<Point> exhaust_points{0x80117EFC};
// [2] the same in the world; game_mapobj_corners_rotate sets them
inline constexpr Ptr<Point> exhaust_places{0x80117F0C};

// Empties the pool of map objects.
constexpr GameRoutine<void()> game_mapobj_pool_reset{0x800EFE68};
// Takes memory for 18 map objects of the largest class.
constexpr GameRoutine<void()> game_mapobj_init{0x800EFE90};
// Makes the map object of an id. Null: no such kind, or no room.
constexpr GameRoutine<Ptr<MapObject>(CpuState&, u16 id, Ptr<Point> position)> game_mapobj_create{0x800EFF60};
// A frame of all map objects; removes those that are gone.
constexpr GameRoutine<void(CpuState&)> game_mapobj_update_all{0x800F0158};
// Gives a map object's record back.
constexpr GameRoutine<void(Ptr<MapObject> object)> game_mapobj_free{0x800F02AC};
// Takes a record for a map object. Null: all 18 are in use.
constexpr GameRoutine<Ptr<MapObject>()> game_mapobj_alloc{0x800F02D4};
// The map object nearest to a place. Null: there is none.
constexpr GameRoutine<Ptr<MapObject>(Ptr<ShortVector> position, Ptr<MapObject> except)> game_mapobj_nearest{0x800F033C};
// The nearest free map object of some kinds, a bit for each. Null: none.
constexpr GameRoutine<Ptr<MapObject>(Ptr<ShortVector> position, u32 kinds, Ptr<MapObject> except, bool also_ridden)>
    game_mapobj_nearest_of_kinds{0x800F0414};
// Whether a map object of this id is on the map.
constexpr GameRoutine<bool(s32 id)> game_mapobj_id_exists{0x800F0558};

// --- What all have in common -----------------------------------------------------------------------
// Makes what all map objects have in common, with weapons and engine sound.
constexpr GameRoutine<Ptr<MapObject>(CpuState&, Ptr<MapObject> record, u16 id, Ptr<Point> position)>
    game_mapobj_base_construct{0x800F06A0};
// Gives back what that constructor took; flag 1 frees the record.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object, u32 flags)> game_mapobj_base_destruct{0x800F0AEC};
// Takes a map object out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object)> game_mapobj_leave_world{0x800F0D14};
// Does nothing.
constexpr GameRoutine<bool(Ptr<MapObject>)> game_empty_step{0x800F2C50};

// --- A frame ---------------------------------------------------------------------------------------
// What all classes do in a frame. False: it has just exploded.
constexpr GameRoutine<bool(CpuState&, Ptr<MapObject> object)> game_carrier_step{0x800F0D34};
// Blows up: throws out the riders and hits all around it.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object)> game_mapobj_explode{0x800F0FAC};

// --- Points ----------------------------------------------------------------------------------------
// Brings three words to length 1.0, which is 4096.
constexpr GameRoutine<void(Ptr<WorldObject>, Ptr<Ram<s32>> vector)> game_vector_normalize{0x800F13C0};
// Takes seats, centre and feet along with the map object.
constexpr GameRoutine<void(Ptr<MapObject> object)> game_mapobj_points_update{0x800F1734};

// --- Hits ------------------------------------------------------------------------------------------
// Smokes the more, the weaker it is.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object)> game_mapobj_damage_smoke{0x800F2C58};
// What a unit, bomb, map object or shot does to it.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object, Ptr<WorldObject> striker)> game_mapobj_hit{0x800F2DF4};

// --- Sounds ----------------------------------------------------------------------------------------
// Tunes the engine sound; the turning sound dies away.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object)> game_mapobj_sound_fade{0x800F33EC};
// A seat turns: starts the sound or keeps it up.
constexpr GameRoutine<void(Ptr<MapObject> object)> game_mapobj_sound_play{0x800F3550};

// --- Called by address alone -----------------------------------------------------------------------
// Pitch and volume of the engine by its speed.
constexpr GameRoutine<void(Ptr<MapObject> object)> game_mapobj_engine_sound{0x800F3474};
// 3: its category.
constexpr GameRoutine<u32(Ptr<MapObject>)> game_mapobj_return_3_a{0x800F36B8};
// 3: what kind of object it is.
constexpr GameRoutine<u32(Ptr<MapObject>)> game_mapobj_return_3_b{0x800F36C0};
// Share of its temperature that it keeps in a frame.
constexpr GameRoutine<u16(Ptr<MapObject> object)> game_mapobj_type_field394{0x800F36C8};
// Does nothing.
constexpr GameRoutine<bool(Ptr<MapObject>)> game_mapobj_empty_a{0x800F3728};
// Does nothing.
constexpr GameRoutine<bool(Ptr<MapObject>)> game_mapobj_empty_b{0x800F3730};
// Does nothing.
constexpr GameRoutine<bool(Ptr<MapObject>)> game_mapobj_empty_c{0x800F3738};
// Does nothing.
constexpr GameRoutine<bool(Ptr<MapObject>)> game_mapobj_empty_d{0x800F38BC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> walker_feet{0x80117384};  // [4] corners 0, 1, 3 and 2 in their model parts, for kind 4
inline constexpr Ptr<Ram<u32>> map_object_cases{0x800C4110};  // [12] by map object kind - 1
