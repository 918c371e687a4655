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

inline constexpr Ptr<IndexPool> rot_marker_pool{0x800CCE80};  // 18 slots; returning_unit_pool is another one
inline constexpr Ptr<RotMarker> rot_markers{0x800CCE98};      // [18]

// Makes a marker without model and mission.
constexpr GameRoutine<Ptr<RotMarker>(Ptr<RotMarker> marker)> rot_marker_construct{0x800C7AC0};
// Parts it from model and mission; flag 1 gives its slot back.
constexpr GameRoutine<void(Ptr<RotMarker> marker, u32 flags)> rot_marker_destruct{0x800C7AD0};
// Lets it drop onto the place of a mission.
constexpr GameRoutine<Ptr<RotMarker>(Ptr<RotMarker> marker, Ptr<RotLocation> location, Ptr<RotMission> mission)>
    rot_marker_setup{0x800C7B5C};
// Takes a record.
constexpr GameRoutine<Ptr<RotMarker>()> rot_marker_new{0x800C7DC4};
// Gives the record back.
constexpr GameRoutine<void(Ptr<RotMarker> marker)> rot_marker_delete{0x800C7E10};
// Does nothing.
constexpr GameRoutine<void(u32)> rot_markers_prepare{0x800C7EE0};
// Makes all records free.
constexpr GameRoutine<void(u16 capacity)> rot_markers_pool_init{0x800C7EE8};
// Draws all markers, turned with their locations.
constexpr GameRoutine<void(CpuState&)> rot_markers_draw{0x800C7FD0};
// Finds a marker's place and draws it.
constexpr GameRoutine<void(CpuState&, Ptr<RotMarker> marker)> rot_marker_draw{0x800C80B0};

// --- Motion ----------------------------------------------------------------------------------------
// A frame of all markers; those that are gone are destroyed.
constexpr GameRoutine<void(CpuState&, u32 command)> rot_markers_update{0x800C7F10};
// A frame: it drops, rests, explodes; then its mission starts. False: it is gone.
constexpr GameRoutine<bool(CpuState&, Ptr<RotMarker> marker, u32 command)> rot_marker_update{0x800C8218};
// Sends it up and away.
constexpr GameRoutine<void(Ptr<RotMarker> marker)> rot_marker_launch{0x800C8998};
// A frame of its way up.
constexpr GameRoutine<void(Ptr<RotMarker> marker)> rot_marker_fly{0x800C8A08};
// It lifts the location model before it drops; only of kind 3.
constexpr GameRoutine<void(Ptr<RotMarker> marker)> rot_marker_rise{0x800C8A90};
