// Nodes that join the scores of their children.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// The least score of its children, at most 100.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_min{0x800C9EC0};
// The greatest score of its children, at least 0.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_max{0x800C9F88};
// The average of its children.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_average{0x800CA054};
// The first child less the second, at least 0.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_first_minus_second{
    0x800CA114};
// The second child less the first, at least 0.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_second_minus_first{
    0x800CA1D4};
// The least score of its child for all members of the team.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_team_min{0x800CA294};
// The greatest score of its child for all members.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_team_max{0x800CA378};
// The average of its child for all members, its own score added.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> node, Ptr<UnitMind> mind)> game_score_inner_team_average{
    0x800CA46C};
