// Scores from the battle as a whole: time, level, loose blocks, chance.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// 0.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_0{0x800C75E8};
// 0.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_0_2{0x800C75F0};
// 100.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_100{0x800C7804};
// 25.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_25{0x800C79D8};
// 50.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_50{0x800C79E0};
// 75.
constexpr GameRoutine<s32(Ptr<ScoringNode>, Ptr<UnitMind>)> game_score_const_75{0x800C79E8};
// How many blocks its sector has.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_sector_count{0x800C7B64};
// How many blocks there are in its sector and around.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_sectors_around_count{0x800C7BA0};
// Seconds of the battle.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_battle_time{0x800C82E0};
// Number of the level.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_level_number{0x800C8EE0};
// How many blocks lie around.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_loose_blocks{0x800C913C};
// How many mega blocks there are.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_kind_a_blocks{0x800C91FC};
// A random number, 0 to 255.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_random{0x800C9540};
// Scenery that counts for tasks, around it.
constexpr GameRoutine<s32(CpuState&, Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_sector_list6_count{
    0x800C97BC};
// Whether it stands in an area that counts its kind.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_zone_lists_unit_type{0x800C988C};
// Whether the area in mind is its team's.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_zone184_is_team{0x800C99B0};
// How many blocks lie in the nearest drop zone.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_drop_zone_load{0x800C9A0C};
// Whether a placed unit of kind 35 is there.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_placed_type35{0x800C9A5C};
// Milliseconds until the bomb explodes.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_first_obj252_time{0x800C9AEC};
// How many level objects have flag 0x2000.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind>)> game_score_level_objects_bit13{0x800C9B74};
