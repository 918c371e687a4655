// What stands for the missions at a location: it drops, rests, and flies off when its mission is chosen.
#pragma once
#include "battle/models/model.h"

struct IndexPool;
struct RotLocation;
struct RotMission;

enum RotMarkerState : s32 {
    kMarkerRises,
    kMarkerDrops,
    kMarkerSettles,
    kMarkerRests,
    kMarkerExplodes,
    kMarkerFlies,
    kMarkerIsGone,
    kMarkerIsChosen  // its mission starts when the effects have ended
};

// What stands for a mission in the scene. Its position, angles and matrix are a Placement
struct RotMarker {
    Ram<u32> slot;        // in rot_marker_pool
    Point position;       // in the world, from its last drawing; sounds come from here
    ShortVector angles;   // of the matrix, 4096 a turn
    Ram<s16> matrix_yaw;  // of the location when matrix was built; else it is rebuilt
    RotationMatrix matrix;
    Point velocity;                // 64ths of a world unit a frame; only y moves it
    Point offset;                  // from the location, unturned
    ShortVector up;                // its upright edge: leans and squashes it; at rest 0, 4096, 0
    ShortVector up_speed;          // while that springs back
    Ram<Ptr<RotMission>> mission;  // 0 none
    Ram<RotMarkerState> state;
    Ram<Ptr<RotLocation>> location;
    Ram<Ptr<ModelHandle>> model;   // of a won mission; 0: it is a cube
    Ram<Ptr<TextureRef>> texture;  // of the cube
};
static_assert(sizeof(RotMarker) == 88);

constexpr u32 kMostMarkers = 18;
inline constexpr Ptr<IndexPool> rot_marker_pool{0x800CCE80};  // returning_unit_pool is another one
inline constexpr Ptr<RotMarker> rot_markers{0x800CCE98};      // [kMostMarkers]

// Makes a marker without model and mission.
Ptr<RotMarker> rot_marker_construct(Ptr<RotMarker> marker);
// Parts it from model and mission; flag 1 gives its slot back.
void rot_marker_destruct(Ptr<RotMarker> marker, u32 flags);
// Lets it drop onto the place of a mission.
Ptr<RotMarker> rot_marker_setup(Ptr<RotMarker> marker, Ptr<RotLocation> location, Ptr<RotMission> mission);
// Takes a record. Null: none is free.
Ptr<RotMarker> rot_marker_new();
// Makes all records free.
void rot_markers_pool_init(u16 capacity);
// Draws all markers, turned with their locations.
void rot_markers_draw(CpuState&);

// --- Motion ----------------------------------------------------------------------------------------
// A frame of all markers; those that are gone are destroyed.
void rot_markers_update(CpuState&);
// A frame: it drops, rests, explodes; then its mission starts. False: it is gone.
bool rot_marker_update(CpuState&, Ptr<RotMarker> marker);
