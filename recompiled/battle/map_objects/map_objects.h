// What all map objects do: how they are kept, hit, heard, and blown up.
#pragma once
#include "battle/map_objects/map_object.h"
#include "console/image_tables.h"

// stored while a map object is made or destroyed
inline constexpr auto map_object_vtable = method_table<kGame, 0x800C4140, 20>;
// [2] of map object 80, relative to it
inline constexpr Ptr<Point> exhaust_points{0x80117EFC};
// [2] the same in the world; game_map_object_update_points sets them
inline constexpr Ptr<Point> exhaust_places{0x80117F0C};

// Empties the pool of map objects.
void game_map_objects_init();
// Takes memory for 18 map objects of the largest class.
void game_map_objects_create();
// Makes the map object of an id. Null: no such kind, or no room.
Ptr<MapObject> game_map_object_create(CpuState&, u16 id, Ptr<Point> position);
// A frame of all map objects; removes those that are gone.
void game_map_objects_update(CpuState&);
// Gives a map object's record back.
void game_map_object_free(Ptr<MapObject> object);
// The map object nearest to a place. Null: there is none.
Ptr<MapObject> game_map_object_nearest(Ptr<ShortVector> position, Ptr<MapObject> except);
// The nearest free map object of some kinds, a bit for each. Null: none.
Ptr<MapObject> game_map_object_nearest_of_kinds(Ptr<ShortVector> position, u32 kinds, Ptr<MapObject> except,
                                                bool also_ridden);
// Whether a map object of this id is on the map.
bool game_map_object_exists(s32 id);

// --- What all have in common -----------------------------------------------------------------------
// Makes what all map objects have in common, with weapons and engine sound.
Ptr<MapObject> game_map_object_construct(CpuState&, Ptr<MapObject> record, u16 id, Ptr<Point> position);
// Takes a weapon of this type for it, beside those that units hold. Null: none is free, or the match has no such type.
Ptr<Weapon> map_object_take_weapon(CpuState&, Ptr<MapObject> object, u32 type);
// Gives back what that constructor took; flag 1 frees the record.
void game_map_object_destruct(CpuState&, Ptr<MapObject> object, u32 flags);
// Takes a map object out of the world.
void game_map_object_leave_world(CpuState&, Ptr<MapObject> object);

// --- A frame ---------------------------------------------------------------------------------------
// What all classes do in a frame. False: it has just exploded.
bool game_map_object_update(CpuState&, Ptr<MapObject> object);
// Blows up: throws out the riders and hits all around it.
void game_map_object_explode(CpuState&, Ptr<MapObject> object);

// --- Points ----------------------------------------------------------------------------------------
// Takes seats, centre and feet along with the map object.
void game_map_object_update_points(Ptr<MapObject> object);

// --- Hits ------------------------------------------------------------------------------------------
// Smokes the more, the weaker it is.
void game_map_object_smoke(CpuState&, Ptr<MapObject> object);
// The damage that it does to what it touches in this frame; 0: it is peaceful.
u32 map_object_strike_damage(const MapObject& striker);
// What a unit, bomb, map object or shot does to it.
void game_map_object_hit(CpuState&, Ptr<MapObject> object, Ptr<WorldObject> striker);

// --- Sounds ----------------------------------------------------------------------------------------
// Tunes the engine sound; the turning sound dies away.
void game_map_object_tune_sounds(CpuState&, Ptr<MapObject> object);
// Gives the engine sound the pitch and volume of a speed; 4096 is the top speed.
void map_object_tune_engine(Ptr<MapObject> object, s32 speed_ratio);
// A seat turns: starts the sound or keeps it up.
void game_map_object_turning_sound(Ptr<MapObject> object);
