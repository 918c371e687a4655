// Scores from a unit's team and its base.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// How far it is from its team's base.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_base_distance{0x800C79F0};
// How far the nearest enemy is.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_nearest_in_target_lists{
    0x800C7A64};
// What its team builds.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_4{0x800C7F5C};
// How many members its team has.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_84{0x800C7F90};
// Whether the base has no free cell for what its team builds.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_base_full{
    0x800C7FC4};
// Whether it is its team's builder; becomes that if there is none.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_claimed{0x800C81B4};
// Health of its team's building; 100 in the tutorial.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_base_health{0x800C8258};
// How long ago a block came into its team's base.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_base_age{0x800C8318};
// The base's spare score.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_target_base_304{0x800C8370};
// How many members have the same order.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_members_word328{0x800C8CE0};
// How long ago its team's base was attacked; 0 for never.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_base_stamp_age{0x800C8D74};
// How many members players control.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_members_pose1{0x800C8DD4};
// Whether its team builds freely.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_word220{0x800C8F08};
// Whether its team's base has a mega block.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_base_cell_mark{0x800C9224};
// Whether the head of its team's second record is in the team's goal.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_head_in_team_zone{0x800C9C78};
// Who holds that head: 0 nobody, 1 it, 2 others.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_team_head_link780_side{0x800C9D2C};
