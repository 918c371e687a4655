/*
 * Draws rings as strips of shaded, blended quads between two radii, with a colour for each edge.
 * One way builds the corners in the world and projects them all, which also gives cones and domes;
 * the other projects the centre alone and lays an ellipse around it on the screen. Both split the
 * turn with the same helper and hand each quad to draw_part, which drops it when off screen or
 * queues it by depth. The camera must already be in the GTE, as nothing here loads it.
 */
#include "battle/drawing/rings.h"

#include "battle/drawing/polygons.h"
#include "sdk/drawing/gte.h"
#include "sys/match_settings.h"

#include <algorithm>

namespace {

// A ring's parts: from each angle to the next, and a sliver where the step does not divide the turn.
template <class Draw>
void for_each_part(s32 step, Draw draw) {
    // The end is held at the full turn, which the mask makes entry 0, so the last part closes on
    // the first.
    for (s32 angle = 0; angle < kFullTurn; angle += step)
        draw(sine_table[angle & 0xFFF], sine_table[std::min(angle + step, kFullTurn) & 0xFFF]);
}

// The larger the ring, the more parts it has.
s32 angle_step(s32 size) {
    // The step runs from 585, for sizes up to 7, down to 128. Size 20 gives 204: twenty parts and
    // a sliver of 16.
    const u32 parts = std::max(u32(size), 7u);
    return std::max(s32(kFullTurn / parts), 128);
}

struct Part {
    u32 vertices[4];
    u32 first_colour, second_colour, blending;
};
void draw_part(const Part& part, u32 depth) {
    const auto& [a, b, c, d] = part.vertices;
    if (!is_on_screen({a, b, c, d})) return;
    // An untextured quad carries no blending mode, so the mode goes in front of it in the same
    // entry. The mask keeps the colour's top byte out of the command.
    scene_draw(depth, {drawing_mode(part.blending),
                       kDrawQuad | kDrawShaded | kDrawBlended | (part.first_colour & 0xFFFFFF), a,  //
                       part.first_colour, b, part.second_colour, c, part.second_colour, d});
}

struct RingPoint {
    s16 x, y, z;

    void move(u32 plane, s32 radius, const SineCosine& angle) {
        const s32 across = radius * angle.sine >> 12, up = radius * angle.cosine >> 12;
        if (plane == kRingAlongX) x = s16(x + across), y = s16(y + up);
        if (plane == kRingAlongZ) z = s16(z + across), y = s16(y + up);
        if (plane == kRingFlat) x = s16(x + across), z = s16(z + up);
    }
};

}  // namespace

void eng_draw_ring(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32 shape, u32 blending,
                   Ptr<ShortVector> centre, s32 second_height) {
    // The comparison needs the upright shapes to come before kRingFlat in their enum.
    const bool hides_below_ground = !match_settings->is_tutorial && shape < kRingFlat && blending == kBlendSubtract;
    const u32 plane = shape == kRingCone || shape == kRingDome ? u32(kRingFlat) : shape;
    const s32 step = shape == kRingDome ? kFullTurn / 8 : angle_step(std::max(first_radius, second_radius) / 64);
    // A cone slopes at 45 degrees, whatever height was passed: radii 300 and 100 put the second
    // edge 200 further along y, which points down.
    if (shape == kRingCone) second_height = first_radius - second_radius;

    for_each_part(step, [&](const SineCosine& from, const SineCosine& to) {
        RingPoint points[4];
        for (u32 i = 0; i < 4; ++i) {
            points[i] = {centre->x, centre->y, centre->z};
            points[i].move(plane, i < 2 ? first_radius : second_radius, i & 1 ? to : from);
            if (i >= 2) points[i].y = s16(points[i].y + second_height);
        }
        // Leaves out this part alone, and only if all four corners are below ground; one that
        // crosses the ground is drawn whole.
        if (hides_below_ground && std::ranges::all_of(points, [](const RingPoint& p) { return p.y > 0; })) return;

        for (u32 i = 0; i < 3; ++i) gte_load_vertex(i, points[i].x, points[i].y, points[i].z);
        gte_execute(kGteProjectThree);
        Part part{{gte_read_data(kGteScreen0), gte_read_data(kGteScreen1), gte_read_data(kGteScreen2)},
                  first_colour,
                  second_colour,
                  blending};
        u32 depths[4] = {gte_read_data(kGteDepth1), gte_read_data(kGteDepth2), gte_read_data(kGteDepth3)};
        if (shape == kRingDome) {
            // The facing test uses the three screen points still in the GTE, so it must come
            // before the fourth corner is projected. Parts of the dome facing away or seen edge-on
            // are dropped.
            gte_execute(kGteClip);
            if (s32(gte_read_data(kGteMac0)) < 1) return;
        }
        gte_load_vertex(0, points[3].x, points[3].y, points[3].z);
        gte_execute(kGteProject);
        part.vertices[3] = gte_read_data(kGteScreen2);
        depths[3] = gte_read_data(kGteDepth3);

        // Flat shapes, cones and domes sort by their nearest corner, upright rings by their
        // farthest. With corners from 1000 to 1400 that is slot 62 or 87, and the lower slot is
        // drawn later.
        const u32 depth = plane == kRingFlat ? std::ranges::min(depths) : std::ranges::max(depths);
        if (is_depth_drawn(depth)) draw_part(part, depth);
    });
}

void eng_draw_flattened_ring(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32 shape,
                             u32 blending, Ptr<ShortVector> centre) {
    gte_load_vertex(0, *centre);
    gte_execute(kGteProject);
    const s32 distance = s32(gte_read_data(kGteDepth3));
    // Also keeps zero out of the divisions below.
    if (distance <= s32(kNearestDepth)) return;
    const u32 middle = gte_read_data(kGteScreen2);
    // An upright ring is sorted nearer by a quarter of its radius. Should this fall below zero, it
    // wraps to a huge number and is_depth_drawn turns it down.
    const u32 depth = u32(shape == kRingFlat ? distance : distance - first_radius / 4);
    const s32 first = first_radius * drawn_view->distance / distance;
    const s32 second = second_radius * drawn_view->distance / distance;
    if (!is_depth_drawn(depth)) return;

    // A shift of 12 would give a circle; 13 halves the height and 14 quarters it, so a radius of
    // 100 reaches 50 or 25 up and down.
    const u32 flattening = shape == kRingAlongZ ? 14 : 13;
    const auto vertex = [&](s32 radius, const SineCosine& angle) {
        const s32 y = s16(middle >> 16) + (radius * angle.cosine >> flattening);
        return (u32(y) << 16) + u32(s32(s16(middle)) + (radius * angle.sine >> 12));  // x below 0 borrows from y
    };
    for_each_part(angle_step(second / 4), [&](const SineCosine& from, const SineCosine& to) {
        draw_part({{vertex(first, from), vertex(first, to), vertex(second, from), vertex(second, to)},
                   first_colour,
                   second_colour,
                   blending},
                  depth);
    });
}

static const TranslatedFunctions functions(kEng, {
    {0x8008591C, translated<eng_draw_flattened_ring>},
    {0x80085DF8, translated<eng_draw_ring>},
});
