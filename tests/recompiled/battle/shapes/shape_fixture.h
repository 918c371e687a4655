// Shapes of given places and sizes, each with an owner of its own.
#pragma once
#include "battle/shapes/placement.h"
#include "battle/shapes/shapes.h"
#include "tests/recompiled/battle_fixture.h"

#include <array>

using Numbers = std::array<s32, 3>;

inline void set(ShortVector& to, const Numbers& n) { to.set(s16(n[0]), s16(n[1]), s16(n[2])); }

// A matrix that turns by a heading alone.
inline void turn(Ptr<WorldObject> object, u32 heading) {
    const SineCosine& at = sine_table[heading & 0xFFF];
    object->heading = u16(heading);
    object->matrix.rows[0].set(at.cosine, 0, at.sine);
    object->matrix.rows[1].set(0, 4096, 0);
    object->matrix.rows[2].set(s16(-at.sine), 0, at.cosine);
}

struct Shapes : BattleFixture {
    Shapes() { eng_shape_stack_create(cpu); }

    Ptr<CollisionShape> shape(u32 kind, const Numbers& centre, const Numbers& size, u32 heading = 0) {
        const Ptr<WorldObject> owner = make<WorldObject>();
        const Ptr<CollisionShape> made = eng_shape_construct(FIELD(owner, shape));
        made->kind = kind;
        made->owner = owner;
        if (kind == kShapeBox) {
            shape_set_edges(made, u16(size[0]), u16(size[1]), u16(size[2]));
        } else {
            made->round.radius = u16(size[0]);
            made->round.radius_squared = u32(size[0] * size[0]);
            made->round.height = u16(size[1]);
        }
        set(owner->position, centre);
        turn(owner, heading);
        eng_object_update_shape(owner);
        return made;
    }
    Ptr<Point> point(const Numbers& place) {
        const Ptr<Point> made = make<Point>();
        set(*made, place);
        return made;
    }
};
