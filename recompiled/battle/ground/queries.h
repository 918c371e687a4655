// What one asks the ground: how high, how steep, of which kind it is, and whether it hides a point.
#pragma once
#include "battle/views/view.h"

// Protects the corners of the cell there from digging and scorching, or no longer.
void eng_ground_protect_cell(s16 x, s16 z, bool is_fixed);
// Which area comes next on the way to the goal; 0xffff: there is no way.
u16 eng_area_on_the_way(u8 area, u8 goal);
// The normal of the ground there.
void eng_ground_normal(s32 x, s32 z, Ptr<ShortVector> out);
Vector ground_normal_at(s32 x, s32 z);
// Whether one slides off the ground there.
bool eng_ground_too_steep(s32 x, s32 z);
// How high the ground is there; smaller is higher.
s16 eng_ground_height(Ptr<ShortVector> position);
s16 ground_height_at(s32 x, s32 z);
// Whether the position lies on the map.
bool eng_pos_in_map(Ptr<ShortVector> position);
// Moves the position onto the map.
void eng_pos_clamp_map(Ptr<ShortVector> position);
enum GroundKindNumber : u8 {
    kGroundPlain = 0,
    kGroundIce = 3,  // puts flames out
    kGroundEmbers = 4,
    kGroundAcid = 7,
    kGroundAir = 8,  // this and the next two are not on the map: how units move above it
    kGroundUnderHovering = 9,
    kGroundAirWithJets = 10,
    kNoGoGround = 0x10,
    kGroundKindBits = 0x1F
};
// The kind of the ground there, and its area + 1 from bit 5 on; 0 outside the map.
u8 eng_ground_kind_at(Ptr<ShortVector> position);

// --- What the ground hides -------------------------------------------------------------------------
// Whether the ground hides a point from the camera.
bool eng_ground_hides_point(CpuState&, Ptr<Camera> camera, Ptr<ShortVector> point);
