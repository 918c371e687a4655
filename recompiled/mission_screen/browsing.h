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
constexpr GameRoutine<RotCommand()> rot_pad_command{0x800C3204};
// A frame in which the player looks around: panels, locations, markers.
constexpr GameRoutine<void(CpuState&)> rot_browse{0x800C339C};
// A location's frame: its state, place and yaw, and the player's command.
constexpr GameRoutine<void(Ptr<RotLocation> location, RotCommand command, bool scene_turns)> rot_location_update{
    0x800C3820};
// Leaves the screen with the location's current mission.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_mission_choose{0x800C27B0};
