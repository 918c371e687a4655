// Gives the players their views, units and pads, and turns a pad into what a unit is told.
#pragma once
#include "eng/match/player.h"
#include "eng/units/unit.h"

// Sets the kinds of all players' labels and makes the TeamInfos free again.
constexpr GameRoutine<void(CpuState&)> eng_hud_labels_prepare{0x8009D098};
// Gives the players of a unit that is being destroyed another one.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_player_unit_lost{0x8009DB9C};
// Once a frame: gives players who ask for it the next unit of their team.
constexpr GameRoutine<void(CpuState&)> eng_player_unit_switch{0x8009DEC0};
// Gives every player a view and a camera, then places what the level has.
constexpr GameRoutine<void(CpuState&)> eng_players_setup{0x800A2758};

// --- Pads ------------------------------------------------------------------------------------------
// Turns a player's pad into what the unit is told; without `input` only vibration runs.
constexpr GameRoutine<void(CpuState&, Ptr<TeamInfo> player, Ptr<UnitInput> input)> eng_frame_players{0x8009D834};
// Sets the motors of the player's pad and takes the unit's requests.
constexpr GameRoutine<void(Ptr<TeamInfo> player)> eng_player_rumble_update{0x8009DAE4};
