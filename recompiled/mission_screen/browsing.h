// The player looks around on the mission screen and chooses a mission.
#pragma once
#include "mission_screen/screen.h"

struct RotLocation;

enum RotCommand : u32 {
    kNoCommand,
    kNextLocation,
    kPreviousLocation,
    kNextMission,
    kPreviousMission,
    kConfirm,
    kGoBack,
    kShowPanel = 8  // with the results of the current mission; or closes it
};

// What the player wants.
RotCommand rot_pad_command();
// A frame in which the player looks around: panels, locations, markers.
void rot_browse(CpuState&);
// A location's frame: its state, place and yaw, and the player's command.
void rot_location_update(Ptr<RotLocation> location, RotCommand command, bool scene_turns);
// Shows the location's movie; then the screen begins again.
void rot_mission_choose(Ptr<RotLocation> location);

// --- For the rest of the screen --------------------------------------------------------------------
void count_rot_frame();
void rot_refuse();  // a sound for what can't be done, but not too often
