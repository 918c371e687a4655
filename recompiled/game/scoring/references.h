// Scores from what a unit has in mind: another unit, a block, a crate, scenery.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// Worth of the weapon that the other unit has.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref200_held_220{0x800C75F8};
// How far its last attacker is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref224_distance{0x800C7C98};
// How far the wanted block is, unless somebody holds it.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref204_distance{0x800C8018};
// Health of the other unit.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref200_health{0x800C83AC};
// As game_score_ref200_held_220.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref200_held_220_2{0x800C83F8};
// How far the wanted crate is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref220_distance{0x800C843C};
// How far the other unit is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref200_shape_distance{0x800C8480};
// Where the wanted block is: 0 none, 1 lies, 2 falls, 3 held.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref204_block_state{0x800C8F3C};
// Whether it wants a block.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref204{0x800C916C};
// Whether it has another unit in mind.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref200{0x800C9190};
// Whether it has scenery in mind.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref248{0x800C91B4};
// Whether it wants a carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref228{0x800C91D8};
// What the wanted block is: 1 plain, 2 mega, 3 a chest.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref204_block_kind{0x800C9268};
// Whether it has found a crate.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref244{0x800C92C4};
// How far the scenery in mind is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref248_distance{0x800C92E8};
// Whether it wants a crate.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_has_ref220{0x800C9358};
// Who holds the other unit: 0 nobody, 1 it, 2 its team, 3 others.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref200_link780_side{0x800C9BF8};
