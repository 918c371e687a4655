// A unit of the computer with a table of tasks. It moves as its stick says, and nothing stops it.
#pragma once
#include "battle/minds/minds.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/objects/scenery.h"
#include "battle/shapes/shapes.h"
#include "tests/recompiled/unit_fixture.h"

#include <algorithm>

struct TaskFixture : UnitFixture {
    static constexpr u16 kEntries = 720, kTried = 719;  // kTried is free for what a test tries
    const Ptr<Unit> unit = make_computer_unit();
    const Ptr<UnitMind> mind = FIELD(unit, mind);
    const Ptr<Point> point = make<Point>(4);

    TaskFixture() {
        *task_entries = make<TaskEntry>(kEntries);
        *task_entry_count = kEntries;
        profile->walking_speed = 24;
    }

    static void set_entry(u16 entry, u16 id, u16 number, u32 parameter = 0) {
        TaskEntry& e = (*task_entries)[entry];
        e.id = id;
        e.number = number;
        e.parameter = parameter;
    }
    Ptr<Task> start(u16 id, u16 number, u32 parameter = 0) {
        set_entry(kTried, id, number, parameter);
        game_mind_start_task(cpu, mind, kTried, 75);
        return mind->task;
    }
    Ptr<Task> subtask(u32 index = 0) const {  // the first is done next
        Ptr<TreeNode> task = mind->task->child;
        for (u32 i = 0; task && i < index; ++i) task = task->next;
        return task.as<Task>();
    }
    Ptr<Point> at(s16 x, s16 y, s16 z) const {
        point->set(x, y, z);
        return point;
    }

    void frame() {
        static constexpr s32 kSpeed = 24, kFullPush = 127;
        game_mind_update(cpu, mind);
        const auto step = [](s32 stick) { return std::clamp(stick, -kFullPush, kFullPush) * kSpeed / kFullPush; };
        const s32 x = step(unit->input.stick_x), z = step(unit->input.stick_z);
        unit->previous_position = unit->position;
        unit->speed = x || z ? s16(kSpeed) : s16(0);
        unit->position.x += x;
        unit->position.z += z;
        eng_object_update_sector(cpu, unit, false);
    }

    Ptr<Unit> make_computer_unit(u32 team = 0) {
        if (!*task_elements) {
            game_task_pool_reset();
            game_task_pool_init();
        }
        const Ptr<Unit> made = make_unit(team);
        made->controller = kControllerComputer;
        set_cylinder(made, 100, 512);
        game_mind_construct(FIELD(made, mind));
        game_mind_init(FIELD(made, mind), made);
        return made;
    }

    static void set_cylinder(Ptr<WorldObject> object, u16 radius, u16 height) {
        CollisionShape& shape = object->shape;
        shape.kind = kShapeCylinder;
        shape.owner = object;
        shape.round.radius = radius;
        shape.round.radius_squared = radius * radius;
        shape.round.height = height;
        shape.centre = object->position;
    }
    Ptr<WorldObject> stand(Ptr<HoldingObject> object) {
        eng_object_update_sector(cpu, object, false);
        return object;
    }
    Ptr<WorldObject> make_tree(s16 x, s16 z, u16 radius) {
        const Ptr<HoldingObject> tree = make_object(kCategoryScenery, x, 0, z);
        set_cylinder(tree, radius, 2048);
        return stand(tree);
    }
    Ptr<WorldObject> make_house(s16 x, s16 z, u16 width, u16 depth) {
        const Ptr<HoldingObject> house = make_object(kCategoryScenery, x, 0, z);
        house->shape.kind = kShapeBox;
        house->shape.owner = house;
        house->shape.centre = house->position;
        shape_set_edges(FIELD(house, shape), width, 2048, depth);
        return stand(house);
    }
};
