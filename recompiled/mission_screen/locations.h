// The eight places of the mission screen and the missions in each.
#pragma once
#include "battle/models/model.h"

struct RotLocationModel;
struct RotMission;
struct RotModelDef;

enum RotLocationState : u32 {
    kLocationStarts,  // a mission, and takes no more commands
    kLocationStepsBack,
    kLocationSteps,      // both turn another mission to the front
    kLocationIsCurrent,  // its model comes
    kLocationIsLeft,
    kLocationRests,
    kLocationLeaves,  // the screen: its markers fly off
    kLocationFlightBegins,
    kLocationFlight,
    kLocationOpens = 10  // again, when the player has come back from a mission's page
};

// A place of the mission screen with up to six missions
struct RotLocation {
    Point position;        // as the scene is turned now; sounds come from here
    Point home;            // position in the unturned scene
    Ram<RotLocationState> state;
    Ram<u16> number;       // 0 to 7
    Ram<u16> same_number;  // read by nobody
    Ram<Ptr<RotModelDef>> model_def;   // what it looks like
    Ram<Ptr<RotLocationModel>> model;  // stands there while the player looks at it; 0 none
    Ram<Ptr<ModelHandle>> ground;      // model under it, the same for all
    Ram<u16> yaw;                      // turns with its markers
    Ram<u16> wanted_yaw;               // brings the current mission to the front
    Ram<Ptr<RotMission>> missions[6];
    Ram<u16> mission_count;  // always 6
    Ram<u16> mission;        // the current one, 0 to 5
};
static_assert(sizeof(RotLocation) == 68);

inline constexpr Ptr<Ram<u32>> rot_arrows{0x800CC510};        // bit 0: there is a next location, bit 1: a previous one
inline constexpr Ptr<RotLocation> rot_locations{0x800CC93C};  // [8]

// Makes a location at rest.
constexpr GameRoutine<Ptr<RotLocation>(Ptr<RotLocation> location)> rot_location_construct{0x800C1FC4};
// Destroys a location; flag 1 frees its record.
constexpr GameRoutine<void(CpuState&, Ptr<RotLocation> location, u32 flags)> rot_location_destruct{0x800C1FE8};
// Whether the player has been there.
constexpr GameRoutine<bool(Ptr<RotLocation> location)> rot_location_visited{0x800C277C};
// The location with this level, the last chosen one first. Null: there is none.
constexpr GameRoutine<Ptr<RotLocation>(u16 level)> rot_location_for_level{0x800C5104};
// Whether one of its missions is this level.
constexpr GameRoutine<bool(Ptr<RotLocation> location, u16 level)> rot_location_has_level{0x800C51D0};
// Drops the markers of its missions and finds an open one.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_location_open{0x800C5228};
// Removes its markers; that of a chosen mission explodes.
constexpr GameRoutine<void(Ptr<RotLocation> location, bool is_chosen)> rot_location_remove_markers{0x800C5450};
// The one before, with a mission to choose. Null: none, or the scene turns.
constexpr GameRoutine<Ptr<RotLocation>(Ptr<RotLocation> location, u32)> rot_location_prev{0x800C54D0};
// The one after, likewise.
constexpr GameRoutine<Ptr<RotLocation>(Ptr<RotLocation> location, u32)> rot_location_next{0x800C55C0};
// Whether it has a mission to choose.
constexpr GameRoutine<bool(Ptr<RotLocation> location)> rot_location_selectable{0x800C56B0};
// Goes to its previous mission.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_mission_prev{0x800C57B0};
// Goes to its next mission.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_mission_next{0x800C583C};
// Lets it turn its current mission to the front.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_location_face_mission{0x800C58D0};
// Finds out which ways the player can go.
constexpr GameRoutine<void()> rot_arrows_update{0x800C5934};
// Square of how far its farthest marker is away; 0xffffffff: it has none.
constexpr GameRoutine<u32(Ptr<RotLocation> location)> rot_location_marker_extent{0x800C5E04};
