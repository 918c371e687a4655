#include "graphics/in_between/interp_motion.h"

void interp_motion_vectors(const InterpFrame& previous, InterpFrame& newest) {
    const Offset shift = newest.corner() - previous.corner();
    const auto anchor = [](const DrawState& state) { return Offset{state.anchor_x, state.anchor_y}; };
    for (InterpPrimitive& record : newest.records) {
        if (!record.partner) continue;
        for (s32 i = 0; i < record.drawn.count; ++i)
            record.motion[i] = record.partner->corner(i) + shift - record.corner(i);
        record.anchor_motion = anchor(record.partner->drawn.state) + shift - anchor(record.drawn.state);
    }
}

// A corner moves with the neighbours' corners at the same place, or as the record's other corners do; a record that
// shares none moves with what lies around it.
static void inherit_motion(InterpList records, s32 place) {
    constexpr s32 kFarthestNeighbour = 16, kFarthestAround = 8;
    InterpPrimitive& record = *records[place];
    MeanOffset shared[4], around;
    for (s32 distance = 1; distance <= kFarthestNeighbour; ++distance)
        for (const s32 i : {place - distance, place + distance}) {
            if (i < 0 || i >= s32(records.size()) || !records[i]->partner) continue;
            const InterpPrimitive& neighbour = *records[i];
            if (record.drawn.count > 1 && neighbour.drawn.count > 1)
                for (s32 mine = 0; mine < record.drawn.count; ++mine)
                    for (s32 its = 0; its < neighbour.drawn.count; ++its) {
                        const PrimitiveVertex &a = record.drawn.vertex[mine], &b = neighbour.drawn.vertex[its];
                        if (a.x == b.x && a.y == b.y) shared[mine].add(neighbour.motion[its]);
                    }
            const f32 apart = (neighbour.centre - record.centre).squared();
            if (distance <= kFarthestAround && apart < 32 * 32)
                around.add(neighbour.partner->centre - neighbour.centre, 1 / (apart + 4));
        }

    MeanOffset corners;
    for (const MeanOffset& corner : shared)
        if (corner.weight > 0) corners.add(corner.mean());
    const MeanOffset& others = corners.weight > 0 ? corners : around;
    if (others.weight == 0) return;
    for (s32 i = 0; i < record.drawn.count; ++i) record.motion[i] = (shared[i].weight > 0 ? shared[i] : others).mean();
    record.phase = MatchPhase::inherit;
}

void interp_inherit_motion(InterpList records) {
    for (s32 i = 0; i < s32(records.size()); ++i)
        if (!records[i]->partner) inherit_motion(records, i);
}
