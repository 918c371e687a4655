// What one asks the ground: how high, how steep, of which kind it is, and whether it hides a point.
#pragma once
#include "eng/views/view.h"

// Protects the corners of the cell there from digging and scorching, or no longer.
constexpr GameRoutine<void(s16 x, s16 z, bool is_fixed)> eng_ground_mark_cells{0x800A5500};
// Which area comes next on the way to the goal; 0xffff: there is no way.
constexpr GameRoutine<u16(u8 area, u8 goal)> eng_area_link_lookup{0x800A6678};
// The normal of the ground there.
constexpr GameRoutine<void(s32 x, s32 z, Ptr<ShortVector> out)> eng_ground_normal{0x800A72A0};
// Whether one slides off the ground there.
constexpr GameRoutine<bool(s32 x, s32 z)> eng_ground_too_steep{0x800A7364};
// How high the ground is there; smaller is higher.
constexpr GameRoutine<s16(Ptr<ShortVector> position)> eng_ground_height{0x800A91BC};
// Whether the position lies on the map.
constexpr GameRoutine<bool(Ptr<ShortVector> position)> eng_pos_in_map{0x800A97C8};
// Moves the position onto the map.
constexpr GameRoutine<void(Ptr<ShortVector> position)> eng_pos_clamp_map{0x800A9954};
// The kind of the ground there, with its area; 0 outside the map.
constexpr GameRoutine<u8(Ptr<ShortVector> position)> eng_terrain_byte_at{0x800AA1D0};

// --- What the ground hides -------------------------------------------------------------------------
// Whether the ground hides a point from the camera.
constexpr GameRoutine<bool(CpuState&, Ptr<Camera> camera, Ptr<ShortVector> point)> eng_ground_line_blocked{0x800AA2C4};
// Whether a point on a grid line lies below the ground; marks it then.
constexpr GameRoutine<bool(CpuState&, Ptr<ShortVector> point, u32 lines)> eng_ground_crossing_below{0x800AA5C8};
