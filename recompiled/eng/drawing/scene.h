// Draws models and, sector by sector, all objects in sight.
#pragma once
#include "eng/models/model.h"

inline constexpr Ptr<Ram<u32>> flash_colours{0x800BA680};  // [13] 0x00bbggrr of flash 1 and on

// Draws a node; pose null: its own.
constexpr GameRoutine<void(CpuState&, Ptr<ModelPart>, Ptr<ModelNode> node, Ptr<Transform> pose, u32 light_mode,
                           Ptr<Transform> parent, Ptr<RotationMatrix> lights)>
    eng_model_draw{0x800947F4};
// Draws all nodes of a model at an object's place.
constexpr GameRoutine<u32(CpuState&, Ptr<ModelPart> part, Ptr<Placement> placement, Ptr<Transform> pose, u32 light_mode,
                          s16 lean_x, s16 lean_z)>
    eng_model_draw_composed{0x800966C0};
// The same by angles and position.
constexpr GameRoutine<u32(CpuState&, Ptr<ModelPart> part, Ptr<ShortVector> angles, Ptr<ShortVector> position,
                          u32 light_mode)>
    eng_model_draw_rotated{0x80096890};
// Draws all visible objects of these categories.
constexpr GameRoutine<void(CpuState&, u16 categories)> eng_draw_sector_lists{0x80096994};
// Draws those of one category, by the function that class_drawers names.
constexpr GameRoutine<void(CpuState&, u32 category)> eng_draw_sector_list{0x800969E4};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> class_drawers{0x800BA654};  // [9] drawer of each category of objects, 0 none
