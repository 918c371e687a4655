// GAME.BIN: the classes of tasks, and what some of them look up.
#include "game_disc/game/task_classes.h"

#include "battle/minds/tasks/classes.h"

static void disc_task_class(Ptr<VirtualSlot> vtable, const TaskMethods& task) {
    constexpr u32 kPrepare = 0x800CDD88, kWork = 0x800CDE74;
    disc_vtable(vtable, {0, task.destroy, task.act, task.plan, task.is_done, task.is_valid, task.is_stuck,
                         task.get_free, kPrepare, kWork, task.end, 0});
}

void disc_shared_task_class(Ptr<VirtualSlot> vtable, const TaskMethods& task) {
    const TaskMethods inherited{0};
    disc_task_class(vtable, task);
    const auto own = [&](u32 slot, u32 method, u32 default_method) {
        if (method != default_method) vtable[slot].this_delta = -4;
    };
    own(1, task.destroy, 0);
    own(2, task.act, inherited.act);
    own(3, task.plan, inherited.plan);
    own(4, task.is_done, inherited.is_done);
    own(5, task.is_valid, inherited.is_valid);
    own(6, task.is_stuck, inherited.is_stuck);
    own(7, task.get_free, inherited.get_free);
    own(10, task.end, inherited.end);
}

namespace {

void lay_ways() {
    TaskMethods travel{
        .destroy = 0x800CFA3C, .act = 0x800D0674, .plan = 0x800CFC98, .is_done = 0x800D0734, .is_valid = 0x800D0950};
    disc_shared_task_class(travel_task_vtable, travel);
    travel.destroy = 0x800D2110;
    travel.end = 0x800D23EC;
    disc_shared_task_class(travel_to_point_task_vtable, travel);

    TaskMethods walk{.destroy = 0x800D3C80,
                     .act = 0x800D405C,
                     .plan = 0x800D3FFC,
                     .is_done = 0x800D4574,
                     .is_valid = 0x800D4B28,
                     .is_stuck = 0x800D4A30};
    disc_shared_task_class(walk_task_vtable, walk);
    walk.destroy = 0x800D5154;
    walk.end = 0x800D5450;
    disc_shared_task_class(walk_to_point_task_vtable, walk);
}

void lay_actions() {
    disc_task_class(building_task_vtable, {.destroy = 0x800D2540,
                                           .act = 0x800D2984,
                                           .plan = 0x800D2624,
                                           .is_done = 0x800D2C5C,
                                           .is_valid = 0x800D2F30,
                                           .is_stuck = 0x800D2E2C,
                                           .get_free = 0x800D3094});
    disc_task_class(turn_task_vtable, {.destroy = 0x800D55A4,
                                       .act = 0x800D5634,
                                       .is_done = 0x800D57F4,
                                       .is_valid = 0x800D594C,
                                       .is_stuck = 0x800D59F0,
                                       .get_free = 0x800D5A50});
    disc_task_class(
        special_task_vtable,
        {.destroy = 0x800D5C78, .act = 0x800D61A8, .plan = 0x800D5D50, .is_done = 0x800D6034, .is_valid = 0x800D5E44});
    disc_task_class(fight_task_vtable, {.destroy = 0x800D6314,
                                        .act = 0x800D643C,
                                        .is_done = 0x800D6850,
                                        .is_valid = 0x800D69E4,
                                        .is_stuck = 0x800D6C84,
                                        .get_free = 0x800D6D20});
    disc_task_class(motion_task_vtable,
                    {.destroy = 0x800DECF0, .act = 0x800DED6C, .is_done = 0x800DEE7C, .is_valid = 0x800DEE50});
}

void lay_choices() {
    constexpr u32 kAlways = TaskMethods{0}.is_valid;
    disc_task_class(
        choose_block_task_vtable,
        {.destroy = 0x800D340C, .act = 0x800D347C, .plan = 0x800D345C, .is_done = 0x800D3474, .is_valid = 0x800D3640});
    const struct {
        Ptr<VirtualSlot> vtable;
        u32 destroy, act, is_valid = kAlways;
    } classes[] = {
        {choose_other_task_vtable, 0x800DCEC4, 0x800DCF14, 0x800DD1D0},
        {choose_target_task_vtable, 0x800DD270, 0x800DD2C0, 0x800DD6B0},
        {choose_goal_task_vtable, 0x800DD760, 0x800DDD10, 0x800DDB64},
        {choose_crate_task_vtable, 0x800DE0EC, 0x800DE168, 0x800DE13C},
        {choose_scenery_task_vtable, 0x800DE1DC, 0x800DE340, 0x800DE22C},
        {choose_carrier_task_vtable, 0x800DEAB4, 0x800DEB7C, 0x800DEB04},
        {choose_aimed_task_vtable, 0x800DE8E0, 0x800DE930},
        {pick_member_task_vtable, 0x800D7394, 0x800D73E4},

        {take_over_task_vtable, 0x800D5ABC, 0x800D5B5C, 0x800D5B48},
        {target_unit_task_vtable, 0x800DE4F0, 0x800DE540, 0x800DE590},
        {target_crate_task_vtable, 0x800DE604, 0x800DE654, 0x800DE6A4},
        {target_block_task_vtable, 0x800DE6F8, 0x800DE748, 0x800DE798},
        {target_carrier_task_vtable, 0x800DE7EC, 0x800DE83C, 0x800DE88C},

        {choose_building_task_vtable, 0x800D3224, 0x800D3274},
        {order_team_task_vtable, 0x800D76BC, 0x800D770C},
        {order_riders_task_vtable, 0x800D7468, 0x800D766C},
        {order_other_task_vtable, 0x800DC54C, 0x800DC5B0, 0x800DC59C},
        {share_block_task_vtable, 0x800DC7A4, 0x800DC7F4},
        {share_target_task_vtable, 0x800DC83C, 0x800DC88C},
        {share_crate_task_vtable, 0x800DC8D4, 0x800DC924},
        {share_carrier_task_vtable, 0x800DC96C, 0x800DC9BC},
        {share_itself_task_vtable, 0x800DCA04, 0x800DCA54},
        {share_scenery_task_vtable, 0x800DCA9C, 0x800DCAEC},

        {note_time_task_vtable, 0x800CF8CC, 0x800CF91C},
        {set_decisions_task_vtable, 0x800D6FB8, 0x800D7008},
        {say_task_vtable, 0x800D7168, 0x800D71B8},
        {finish_now_task_vtable, 0x800D7234, 0x800D7284},
        {keep_order_task_vtable, 0x800D78D0, 0x800D7920},
        {clear_order_task_vtable, 0x800D7978, 0x800D79C8},
        {set_needs_task_vtable, 0x800DC3B4, 0x800DC404},
        {mark_order_task_vtable, 0x800DC480, 0x800DC4D0},
        {set_mood_task_vtable, 0x800DEF2C, 0x800DEF7C},
        {switch_state_task_vtable, 0x800E0538, 0x800E0588, 0x800E05F4},
        {show_icon_task_vtable, 0x800E0608, 0x800E0658},
    };
    for (const auto& c : classes)
        disc_task_class(c.vtable, {.destroy = c.destroy, .act = c.act, .is_valid = c.is_valid});
}

// --- What they look up -----------------------------------------------------------------------------

void lay_attack_modes() {
    constexpr u32 kFires = 0x800CBA00, kWeaves = 0x800CB8DC, kThrowsBlock = 0x800CB95C;
    constexpr u32 kJumps = 0x800CB974, kPulls = 0x800CB9D0;
    disc_words(0x800C2198, {kFires, kWeaves, kFires, kJumps, kFires, kFires, kFires, kPulls,  //
                            kFires, kFires, kFires, kFires, kFires, kFires, kFires, kThrowsBlock});
}

// Which work with blocks can still be done; the block may have left the ground, or the hands.
void lay_building() {
    constexpr u32 kCases = 0x800C2960, kFirstId = 45, kLastId = 78, kAlways = 0x800D3080, kBlockIsFree = 0x800D2FC4;
    for (u32 id = kFirstId; id <= kLastId; ++id) {
        const bool needs_block = id == 45 || id == 49 || id == 50;
        disc_words(kCases + 4 * (id - kFirstId), {needs_block ? kBlockIsFree : kAlways});
    }
}

void lay_sounds() {
    constexpr Ptr<Ram<u16>> task_sounds{0x8010C208};
    disc_values(task_sounds, {0, 1, 6, 14, 21, 31, 0, 1, 6, 14, 21, 31, 0, 1, 6, 14, 21, 31});
}

const DiscData data(kGame, {lay_ways, lay_actions, lay_choices, lay_attack_modes, lay_building, lay_sounds});

}  // namespace
