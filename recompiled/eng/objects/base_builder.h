// The level's object that builds bases: it drops blocks, makes units, and loses its turrets one by one.
#pragma once
#include "eng/objects/scenery.h"
#include "game/map_objects/map_object.h"

// the level's object that builds bases, 0 none; on the radar of levels 4, 14, 22 and 30
inline constexpr Ptr<Ram<Ptr<Scenery>>> base_builder{0x800BA5DC};
inline constexpr Ptr<Ram<u32>> lost_turret_count{0x800BA5E0};
inline constexpr Ptr<Point> lost_turrets{0x800BDA98};  // [4] where the base builder's turrets blew up

// Makes this scenery the level's base builder and finds its moving parts.
constexpr GameRoutine<void(Ptr<Scenery> builder)> eng_base_builder_setup{0x8008FBB0};
// Mounts the turrets (map objects 79) on the base builder.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> builder)> eng_level_object_create{0x8008FCCC};
// Drops blocks into its base; a full base makes new units.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> builder)> eng_base_builder_update{0x8008FE78};
// Notes where a turret was lost; after four the builder can be hurt.
constexpr GameRoutine<void(Ptr<Scenery> builder, Ptr<MapObject> turret)> eng_builder_point_add{0x800903D8};
// Sparks and lightning where turrets were lost.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> builder)> eng_builder_points_update{0x80090434};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text turret_part_name{0x80051910};  // where the builder's turrets stand, 13 characters compared
