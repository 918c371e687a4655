// Scores from a unit's target: distance, health, whose it is.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// How far its target is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_distance{0x800C7970};
// Whether its target still counts; gives up hidden and inflated ones.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_state{0x800C7CD4};
// Whether its target is a taken map object of kind 8.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_kind3_564{
    0x800C7DBC};
// Health of its target.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_health{0x800C820C};
// What its target is, as that answers.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_kind{0x800C8550};
// Whether its target is an enemy's. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_list2_relation{
    0x800C85B0};
// Whether its target is an ally's. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_list3_relation{
    0x800C86A8};
// Whether its target is its own team's. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_list1_relation{
    0x800C87A0};
// Whether a player controls its target.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_unit_pose1{
    0x800C8898};
// How well its target is hidden from it, in hundredths.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_counter206_percent{
    0x800C8A08};
// How far its target is frozen, in hundredths.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_fall_excess{0x800C8BC8};
// Whether its target is within reach; as game_task_ref_distance.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_route_distance{
    0x800C8E88};
// Filled cells of its target's base.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_base_cells{
    0x800C9060};
// Temperature of its target.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref208_vertical_percent{0x800C9730};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> enemy_relation_cases{0x800C2120};   // [10] by what the target answers - 1
inline constexpr Ptr<Ram<u32>> ally_relation_cases{0x800C2148};    // [10] likewise
inline constexpr Ptr<Ram<u32>> member_relation_cases{0x800C2170};  // [10] likewise
