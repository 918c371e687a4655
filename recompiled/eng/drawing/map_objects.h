// Draws what stands on the map: map objects with wheels, turrets and riders, scenery with its flags, the base builder.
#pragma once
#include "eng/models/model.h"
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

inline constexpr Ptr<Transform> builder_matrix{0x800BA6E4};         // work area while the base builder is drawn
inline constexpr Ptr<Transform> builder_lights{0x800BA704};         // likewise
inline constexpr Ptr<Transform> builder_turn{0x800BA724};           // likewise
inline constexpr Ptr<Transform> turned_builder_matrix{0x800BA744};  // likewise

// Draws a map object of kind 4 with its driver.
constexpr GameRoutine<u32(CpuState&, Ptr<MapObject> object, Ptr<ModelPart> part, Ptr<Placement> placement, u32,
                          u32 light_mode)>
    eng_draw_mapobj_posed{0x8009AE44};
// Draws the driver's body in its seat.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> driver, u32 light_mode, Ptr<Transform> seat, Ptr<Transform> parent,
                           Ptr<RotationMatrix> lights)>
    eng_draw_mapobj_rider{0x8009B16C};
// Draws a map object of kind 11.
constexpr GameRoutine<u32(CpuState&, Ptr<MapObject> object, Ptr<ModelPart> part, u32 light_mode)>
    eng_draw_mapobj_posed_b{0x8009C24C};

// --- Scenery ---------------------------------------------------------------------------------------
// Draws a waving flag on its pole; 4096: at the top.
constexpr GameRoutine<void(u32 colour, s32 height)> eng_draw_flag{0x80098288};
// Draws the base builder with its moving parts.
constexpr GameRoutine<u32(CpuState&, Ptr<Scenery> builder, u32 light_mode)> eng_draw_articulated_model{0x8009BB20};

// --- Part by part ----------------------------------------------------------------------------------
// Draws a rotor, blurred when it is fast.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object, Ptr<Transform> matrix)> eng_draw_mapobj_disc{0x80099E20};
// Draws a map object with its wheels, tracks, turret and rotor.
constexpr GameRoutine<u32(CpuState&, Ptr<MapObject> object, Ptr<ModelPart> part, Ptr<Placement> placement, u32,
                          u32 light_mode, s16 lean_x, s16 lean_z)>
    eng_draw_mapobj_nodes{0x8009B2B4};

// --- Called by address alone -----------------------------------------------------------------------
// Draws the map objects of a sector.
constexpr GameRoutine<u32(CpuState&, Ptr<MapObject> first, u32 changed)> eng_draw_mapobj_list{0x8009796C};
// Draws the scenery of a sector.
constexpr GameRoutine<u32(CpuState&, Ptr<Scenery> first, u32 changed)> eng_draw_level_objects{0x80098578};
