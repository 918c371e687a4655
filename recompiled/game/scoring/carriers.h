// Scores from the carrier that a unit rides in or wants.
#pragma once
#include "game/units/mind.h"

struct ScoringNode;

// --- Called by address alone -----------------------------------------------------------------------
// How many blocks its carrier tows, or it carries.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_386{0x800C7EC0};
// 0 on foot, 1 as driver, 2 as another rider.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_seat{0x800C7F10};
// How far the wanted carrier is.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_distance{0x800C8924};
// Whether the wanted carrier has no driver.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_seat436_free{0x800C8968};
// Free seats of the wanted carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_free_seats{0x800C89BC};
// Top speed of the wanted carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_profile312{0x800C937C};
// 0 on foot, 1 on the operator's seat, 2 on another.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_seat_role{0x800C93C8};
// Room for blocks in its carrier; 99 on foot, 98 for carriers without.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_room{0x800C9570};
// Kind of its carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_profile296{0x800C95E0};
// Who else rides: 0 nobody, 1 a driver, 2 an operator, 3 others.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_other_rider{0x800C97F8};
// Frames until its carrier explodes.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_u16_532{0x800C9960};
// Health of its carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_health{0x800C9BA8};
// Whether its carrier has a weapon.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_holds{0x800C9DA8};
// 100 when game_object_word_1820 of its carrier is set.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_carrier_word1820{0x800C9DEC};
// Kind of the wanted carrier.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_profile296{0x800C9E48};
// Whether the wanted carrier stands still.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<UnitMind> mind)> game_score_ref228_field68_zero{0x800C9E84};
