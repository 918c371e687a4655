// Chooses the motions of a unit's upper and lower body. This is a stand-in: a player's disc has the game's own way.
#include "battle/models/motions.h"
#include "battle/units/animation.h"
#include "battle/units/carrying.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/weapon.h"

namespace {

void play(Ptr<Actor> unit, u32 half, s32 first, s32 last, bool is_forward = true) {
    unit->runs_forward[half] = is_forward;
    unit->first_frame[half] = s16(first);
    unit->last_frame[half] = s16(is_forward ? last : first);
    unit->frame[half] = s16(is_forward ? first : last);
}

void play_motion(Ptr<Actor> unit, u32 half, Ptr<MotionEntry> motion) {
    if (!motion) return;
    unit->motion[half] = motion;
    unit->weapon_motion[half] = {};
    play(unit, half, motion->first_frame, motion->last_frame);
}

// Hands hold a weapon in its own way; legs have the same steps for all.
Ptr<WeaponMotionEntry> steps_of(Ptr<Actor> unit, u32 half) {
    const Ptr<Weapon> weapon = unit->weapon;
    if (half == kUpperBody && weapon && weapon->type->carrying_motion) return weapon->type->carrying_motion;
    return eng_motion_with_weapon(unit->type->motions, 0, 0);
}

void play_steps(Ptr<Actor> unit, u32 half, bool walks, bool is_forward = true) {
    const Ptr<WeaponMotionEntry> steps = steps_of(unit, half);
    if (!steps) return;
    unit->motion[half] = {};
    unit->weapon_motion[half] = steps;
    if (walks) play(unit, half, steps->walk_start, steps->walk_end, is_forward);
    else play(unit, half, steps->first_frame, steps->last_frame);
}

void stand(Ptr<Actor> unit, u32 half) {
    const Ptr<MotionSet> motions = unit->type->motions;
    if (eng_unit_carries_block(unit) || unit->partner)
        play_motion(unit, half, eng_motion_of_category(motions, kRidesWithBlock, kMotionsWithBlock));
    else if (unit->state & kActorLooksAround)
        play_motion(unit, half, eng_motion_of_category(motions, 0, kMotionsWithTelescope));
    else if (half == kUpperBody && unit->weapon) play_steps(unit, half, false);
    else play_motion(unit, half, eng_motion_of_category(motions, 0, kMotionsOfIdling));
}

void choose(Ptr<Actor> unit, u32 half) {
    const Ptr<MotionSet> motions = unit->type->motions;
    const bool is_stiff = unit->object_flags & kObjectIsFrozen;
    const auto with_block = [&](MotionWithBlock number) {
        play_motion(unit, half, eng_motion_of_category(motions, number, kMotionsWithBlock));
    };
    const auto strike = [&](u16 number) {
        play_motion(unit, half, eng_motion_of_category(motions, number, kMotionsOfBlows));
    };
    switch (unit->next_action[half]) {
        case kActionWalks:
        case kActionStepsAside: return is_stiff ? stand(unit, half) : play_steps(unit, half, true);
        case kActionWalksBack:
        case kActionStepsAsideOther: return is_stiff ? stand(unit, half) : play_steps(unit, half, true, false);
        case kActionTakesBlock: return with_block(kTakesBlock);
        case kActionStandsWithBlock: return with_block(kStandsWithBlock);
        case kActionWalksWithBlock: return with_block(kWalksWithBlock);
        case kActionPutsBlockLow: return with_block(kPutsBlockLow);
        case kActionPutsBlockMiddle: return with_block(kPutsBlockMiddle);
        case kActionPutsBlockHigh: return with_block(kPutsBlockHigh);
        case kActionFirstBlow: return strike(0);
        case kActionSecondBlow: return strike(1);
        case kActionLastBlow: return strike(2);
        case kActionFires: return unit->weapon ? play_motion(unit, half, unit->weapon->type->first_motion) : strike(0);
        case kActionJumps: return with_block(kJumpsWithBlock);
        default: return stand(unit, half);
    }
}

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x800590E0, translated<choose>, kYieldsToGameCode},
});
