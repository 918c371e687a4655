// Scores from the unit itself: health, weapon, orders, ground.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// Its ammunition.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_184{0x800C780C};
// The damage that it can still take.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_strength_left{0x800C7838};
// Damage that its weapon or its blows do in a second.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_held_object_power{0x800C7874};
// Whether it has the ammunition for a shot.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_can_use_held_object{0x800C7B00};
// How long ago it was hit.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_time_since_12{0x800C7C34};
// The mind's spare score.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_564{0x800C7C6C};
// Whether it is near its goal point.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_near_point_236{0x800C7E4C};
// How long ago task 6 ended.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_time_since_28{0x800C806C};
// How long ago task 7 ended.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_time_since_32{0x800C80B4};
// How long ago task 8 ended.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_time_since_36{0x800C80FC};
// Sum of its recent hits, which fades.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_timed_value{0x800C8144};
// Worth of its weapon.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_held_220{0x800C8178};
// Whether its sixth button is pressed.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_flags586_bit5{0x800C84E8};
// Whether its seventh button is pressed.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_flags586_bit6{0x800C851C};
// How well it is hidden, in hundredths.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_counter206_percent{
    0x800C8B20};
// How far it is frozen, in hundredths.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_fall_excess{0x800C8C58};
// Its order.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_control_word40{0x800C8E64};
// How far its goal point is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_point236_distance{0x800C9330};
// Worth of the type of weapon that it works or has.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_used_object_profile80{0x800C9458};
// Second worth of that type.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_used_object_profile84{0x800C94CC};
// Its mood.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_u16_848{0x800C9624};
// Whether it has a goal point.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_point238_differs{0x800C9650};
// Its temperature, in hundredths from cold to hot.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_vertical_percent{0x800C9684};
// Kind of the ground under it.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_unit_ground_kind{0x800C9704};
