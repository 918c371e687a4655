// The eight places of the mission screen and the missions in each.
#pragma once
#include "battle/models/model.h"

struct RotLocationModel;
struct RotMission;
struct RotModelDef;

constexpr u32 kLocations = 8, kMissionsOfLocation = 6;
constexpr u32 kUpperLocation = 7;  // above the middle of the circle of the others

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
    Point position;  // as the scene is turned now; sounds come from here
    Point home;      // position in the unturned scene
    Ram<RotLocationState> state;
    Ram<u16> number;                   // 0 to 7
    Ram<u16> same_number;              // read by nobody
    Ram<Ptr<RotModelDef>> model_def;   // what it looks like
    Ram<Ptr<RotLocationModel>> model;  // stands there while the player looks at it; 0 none
    Ram<Ptr<ModelHandle>> ground;      // model under it, the same for all
    Ram<u16> yaw;                      // turns with its markers
    Ram<u16> wanted_yaw;               // brings the current mission to the front
    Ram<Ptr<RotMission>> missions[kMissionsOfLocation];
    Ram<u16> mission_count;  // always 6
    Ram<u16> mission;        // the current one, 0 to 5
};
static_assert(sizeof(RotLocation) == 68);

inline constexpr Ptr<Ram<u32>> rot_arrows{0x800CC510};        // bit 0: there is a next location, bit 1: a previous one
inline constexpr Ptr<RotLocation> rot_locations{0x800CC93C};  // [8]

// Makes a location at rest.
Ptr<RotLocation> rot_location_construct(Ptr<RotLocation> location);
// Destroys a location; flag 1 frees its record.
void rot_location_destruct(CpuState&, Ptr<RotLocation> location, u32 flags);
// Whether the player has been there.
bool rot_location_visited(Ptr<RotLocation> location);
// The location with this level, the last chosen one first. Null: there is none.
Ptr<RotLocation> rot_location_for_level(u16 level);
// Drops the markers of its missions and finds an open one.
void rot_location_open(Ptr<RotLocation> location);
// Removes its markers; that of a chosen mission explodes.
void rot_location_remove_markers(Ptr<RotLocation> location, bool is_chosen);
// The one before, with a mission to choose. Null: none, or the scene turns.
Ptr<RotLocation> rot_location_prev(Ptr<RotLocation> location);
// The one after, likewise.
Ptr<RotLocation> rot_location_next(Ptr<RotLocation> location);
// Whether it has a mission to choose.
bool rot_location_selectable(Ptr<RotLocation> location);
// Goes to its previous mission.
void rot_mission_prev(Ptr<RotLocation> location);
// Goes to its next mission.
void rot_mission_next(Ptr<RotLocation> location);
// Lets it turn its current mission to the front.
void rot_location_face_mission(Ptr<RotLocation> location);
// Finds out which ways the player can go.
void rot_arrows_update();
// Square of how far its farthest marker is away; 0xffffffff: it has none.
u32 rot_location_marker_extent(Ptr<RotLocation> location);

// --- For the rest of the screen --------------------------------------------------------------------
Ptr<RotMission> current_mission(Ptr<RotLocation> location);
bool is_open(const RotMission& mission);  // the player may play it
