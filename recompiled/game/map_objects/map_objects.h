// What all map objects do: how they are kept, hit, heard, and blown up.
#pragma once
#include "game/map_objects/map_object.h"

inline constexpr Ptr<VirtualSlot> map_object_vtable{0x800C4140};  // [20] stored while a map object is made or destroyed
// [2] of map object 80, relative to it: take the first two nodes
inline constexpr Ptr<Point> exhaust_points{0x80117EFC};
// [2] the same in the world; game_mapobj_points_update sets them
inline constexpr Ptr<Point> exhaust_places{0x80117F0C};

// Ids of the two that have a weapon of their own beside those of their type
constexpr s32 kPullingTankId = 80, kGiantWalkerId = 81;

// Empties the pool of map objects.
void game_mapobj_pool_reset();
// Takes memory for 18 map objects of the largest class.
void game_mapobj_init();
// Makes the map object of an id. Null: no such kind, or no room.
Ptr<MapObject> game_mapobj_create(CpuState&, u16 id, Ptr<Point> position);
// A frame of all map objects; removes those that are gone.
void game_mapobj_update_all(CpuState&);
// Gives a map object's record back.
void game_mapobj_free(Ptr<MapObject> object);
// Takes a record for a map object, all zeros. Null: all 18 are in use.
Ptr<MapObject> game_mapobj_alloc();
// The map object nearest to a place. Null: there is none.
Ptr<MapObject> game_mapobj_nearest(Ptr<ShortVector> position, Ptr<MapObject> except);
// The nearest free map object of some kinds, a bit for each. Null: none.
Ptr<MapObject> game_mapobj_nearest_of_kinds(Ptr<ShortVector> position, u32 kinds, Ptr<MapObject> except,
                                            bool also_ridden);
// Whether a map object of this id is on the map.
bool game_mapobj_id_exists(s32 id);

// --- What all have in common -----------------------------------------------------------------------
// Makes what all map objects have in common, with weapons and engine sound.
Ptr<MapObject> game_mapobj_base_construct(CpuState&, Ptr<MapObject> record, u16 id, Ptr<Point> position);
// Takes a weapon of this type for it, beside those that units hold. Null: none is free, or the match has no such type.
Ptr<Weapon> map_object_take_weapon(CpuState&, Ptr<MapObject> object, u32 type);
// Gives back what that constructor took; flag 1 frees the record.
void game_mapobj_base_destruct(CpuState&, Ptr<MapObject> object, u32 flags);
// Takes a map object out of the world.
void game_mapobj_leave_world(CpuState&, Ptr<MapObject> object);
// Does nothing.
bool game_empty_step(Ptr<MapObject>);

// --- A frame ---------------------------------------------------------------------------------------
// What all classes do in a frame. False: it has just exploded.
bool game_carrier_step(CpuState&, Ptr<MapObject> object);
// Blows up: throws out the riders and hits all around it.
void game_mapobj_explode(CpuState&, Ptr<MapObject> object);

// --- Points ----------------------------------------------------------------------------------------
// Brings three words to length 1.0, which is 4096.
void game_vector_normalize(Ptr<WorldObject>, Ptr<Ram<s32>> vector);
// Takes seats, centre and feet along with the map object.
void game_mapobj_points_update(Ptr<MapObject> object);

// --- Hits ------------------------------------------------------------------------------------------
// Smokes the more, the weaker it is.
void game_mapobj_damage_smoke(CpuState&, Ptr<MapObject> object);
// What a unit, bomb, map object or shot does to it.
void game_mapobj_hit(CpuState&, Ptr<MapObject> object, Ptr<WorldObject> striker);

// --- Sounds ----------------------------------------------------------------------------------------
// Tunes the engine sound; the turning sound dies away.
void game_mapobj_sound_fade(CpuState&, Ptr<MapObject> object);
// Gives the engine sound the pitch and volume of a speed; 4096 is the top speed.
void map_object_tune_engine(Ptr<MapObject> object, s32 speed_ratio);
// A seat turns: starts the sound or keeps it up.
void game_mapobj_sound_play(Ptr<MapObject> object);
