// GAME.BIN: the classes of tasks in carriers.
#include "battle/minds/tasks/classes.h"
#include "game_disc/game/task_classes.h"

namespace {

void lay_carrier_tasks() {
    const TaskMethods drive{.destroy = 0x800D7A10,
                            .act = 0x800D82D8,
                            .plan = 0x800D7C88,
                            .is_done = 0x800D8698,
                            .is_valid = 0x800D8A38,
                            .is_stuck = 0x800D8D8C,
                            .get_free = 0x800D8F1C};
    disc_shared_task_class(drive_task_vtable, drive);
    TaskMethods to_point = drive;
    to_point.destroy = 0x800DAC14;
    to_point.end = 0x800DB0C4;
    disc_shared_task_class(drive_to_point_task_vtable, to_point);
    TaskMethods aim = drive;
    aim.destroy = 0x800DA274;
    aim.act = 0x800DA3F8;
    aim.is_done = 0x800DA820;
    aim.is_valid = 0x800DA734;
    disc_shared_task_class(carrier_aim_task_vtable, aim);

    TaskMethods pursue = drive;
    pursue.destroy = 0x800DB11C;
    pursue.act = 0x800DB44C;
    pursue.is_done = 0x800DB51C;
    pursue.is_valid = 0x800DB3A8;
    pursue.get_free = 0x800DB5F0;
    disc_shared_task_class(pursue_task_vtable, pursue);
    TaskMethods pursue_point = pursue;
    pursue_point.destroy = 0x800DBDE0;
    pursue_point.act = 0x800DC33C;
    pursue_point.end = 0x800DC35C;
    disc_shared_task_class(pursue_point_task_vtable, pursue_point);
    TaskMethods attack = pursue;
    attack.destroy = 0x800DEFD0;
    attack.act = 0x800DFD58;
    attack.plan = 0x800DF9B4;
    attack.is_done = 0x800E02DC;
    attack.is_valid = 0x800E0210;
    disc_shared_task_class(carrier_attack_task_vtable, attack);
}

const DiscData data(kGame, {lay_carrier_tasks});

}  // namespace
