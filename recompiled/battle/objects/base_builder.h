// The level's object that builds bases: it drops blocks, makes units, and loses its turrets one by one.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/objects/scenery.h"

// the level's object that builds bases, 0 none; on the radar of levels 4, 14, 22 and 30
inline constexpr Ptr<Ram<Ptr<Scenery>>> base_builder{0x800BA5DC};
inline constexpr Ptr<Ram<u32>> lost_turret_count{0x800BA5E0};
inline constexpr Ptr<Point> lost_turrets{0x800BDA98};  // [4] where the base builder's turrets blew up

struct Team;

// Makes this scenery the level's base builder and finds its moving parts.
void eng_base_builder_setup(Ptr<Scenery> builder);
// Mounts the turrets (map objects 79) on the base builder.
void eng_base_builder_mount_turrets(CpuState&, Ptr<Scenery> builder);
// Drops blocks into its base; a full base makes new units.
void eng_base_builder_update(CpuState&, Ptr<Scenery> builder);
// A unit comes out of the builder and joins a team. Null: there is no room for it.
Ptr<Actor> builder_release(CpuState&, Ptr<Scenery> builder, u16 kind, Ptr<Team> team, s16 x, s16 z);
// Notes where a turret was lost; after four the builder can be hurt.
void eng_base_builder_lose_turret(Ptr<Scenery> builder, Ptr<MapObject> turret);
