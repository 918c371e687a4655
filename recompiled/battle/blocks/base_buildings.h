// How a base comes to its building and its flag pole: it takes the nearest that are nobody's.
#pragma once
#include "battle/blocks/team_base.h"
#include "battle/objects/scenery.h"
#include "battle/shapes/vectors.h"

// test(object): whether it is wanted. Null: there is none.
template <class Test>
Ptr<Scenery> nearest_free_scenery(s32 x, s32 z, const Test& test) {
    Ptr<Scenery> nearest;
    u32 least = ~0u;
    for (const Ptr<Scenery> object : level_scenery()) {
        if (object->base || !test(*object)) continue;
        const s32 across = s16(object->position.x - x), along = s16(object->position.z - z);
        const u32 distance = square(across) + square(along);
        if (distance < least) least = distance, nearest = object;
    }
    return nearest;
}

inline void give_to_base(Ptr<Scenery> object, Ptr<TeamBase> base, s16 colour) {
    object->base = base;
    object->palette_row = object->shown_palette_row = colour;
}
