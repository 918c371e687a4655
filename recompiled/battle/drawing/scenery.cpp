// Draws the level's scenery: buildings, flag poles, the base builder. All of this is called by address alone.
#include "battle/objects/scenery.h"

#include "battle/drawing/blocks.h"
#include "battle/drawing/polygons.h"
#include "battle/drawing/rings.h"
#include "battle/drawing/scene.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "battle/models/models.h"
#include "battle/objects/condition.h"
#include "battle/teams/team.h"
#include "sdk/drawing/gte.h"

#include <algorithm>

namespace {

// --- Flags -------------------------------------------------------------------------------------------

constexpr u32 kColumns = 8, kRows = 3;

// On the node that the GTE holds: along its x, which is the pole, and away from it.
void eng_draw_flag(u32 colour, s32 height) {
    u32 vertices[kRows][kColumns], colours[kRows][kColumns], depths[kColumns];
    gte_write_data(kGteColour, (colour & 0xFFFFFF) | kDrawQuad | kDrawShaded);
    const s32 bottom = 650 * height >> 12;
    for (u32 row = 0; row < kRows; ++row)
        for (u32 i = 0; i < kColumns; ++i) {
            const u32 wave = 188 * *battle_frames_shown + 256 * i + 240 * row;
            const auto& [sine, cosine] = sine_table[u32(sine_table[wave & 0xFFF].sine / 16) & 0xFFF];
            const s32 away = s32(60 + 50 * i);
            gte_load_vertex(0, bottom + s32(140 * row), away * cosine >> 12, away * sine >> 12);
            gte_execute(kGteProject);
            vertices[row][i] = gte_read_data(kGteScreen2);
            if (row == 0) depths[i] = gte_read_data(kGteDepth3) >> 2;
            gte_load_vertex(0, 0, sine, -cosine);
            gte_execute(kGteLightColouredNormal);
            colours[row][i] = gte_read_data(kGteColour2);
        }
    for (u32 i = 0; i + 1 < kColumns; ++i)
        for (u32 row = 0; row + 1 < kRows; ++row)
            if (depths[i] >= 16 && depths[i] < 0x2000)
                ordering_draw(depths[i] >> 2, {colours[row][i] | kDrawQuad | kDrawShaded, vertices[row][i],  //
                                               colours[row][i + 1], vertices[row][i + 1],                    //
                                               colours[row + 1][i], vertices[row + 1][i],                    //
                                               colours[row + 1][i + 1], vertices[row + 1][i + 1]});
}

// --- The base builder --------------------------------------------------------------------------------

u32 eng_draw_base_builder(CpuState& cpu, Ptr<Scenery> builder, u32 light_mode) {
    cpu_enter(cpu);
    const Ptr<ModelPart> part = model_part(builder->model);
    const StackLocal<Transform> matrix(cpu), turned(cpu);
    const StackLocal<RotationMatrix> object_lights(cpu), turn(cpu);
    place_model(matrix, builder->position.x, builder->position.y, builder->position.z);
    shear_model(matrix, builder->wobble[0], builder->wobble[1]);
    const u32 changed = turn_model(matrix, FIELD(builder, matrix), object_lights, light_mode);
    const ModelView view{matrix, object_lights, light_mode}, turned_view{turned, object_lights, light_mode};

    const Ram<u8>(&turning)[2] = builder->turning_nodes, (&sliding)[2] = builder->sliding_nodes;
    const auto moves = [&](u32 i) { return i == turning[0] || i == turning[1] || i == sliding[0] || i == sliding[1]; };
    for (u32 i = 0; i < part->count; ++i)
        if (!moves(i)) draw_node(cpu, view, part->nodes + i, {});

    // Two are pushed apart by the charge.
    const Vector middle{matrix->x, matrix->y, matrix->z};
    const Vector push = matrix_turn(FIELD(Ptr<Transform>(matrix), rotation), {s16(builder->charge), 0, 0});
    place_model(matrix, middle.x + push.x, middle.y + push.y, middle.z + push.z);
    draw_node(cpu, view, model_node(part, sliding[1]), {});
    place_model(matrix, middle.x - push.x, middle.y - push.y, middle.z - push.z);
    draw_node(cpu, view, model_node(part, sliding[0]), {});

    // Two are turned by the beam, each its way.
    const SineCosine& beam = sine_table[builder->beam & 0xFFF];
    place_model(turned, middle.x, middle.y, middle.z);
    for (const s32 way : {1, -1}) {
        turn->rows[0].set(beam.cosine, s16(-way * beam.sine), 0);
        turn->rows[1].set(s16(way * beam.sine), beam.cosine, 0);
        turn->rows[2].set(0, 0, 4096);
        matrix_multiply(FIELD(Ptr<Transform>(matrix), rotation), turn, FIELD(Ptr<Transform>(turned), rotation));
        draw_node(cpu, turned_view, model_node(part, turning[way > 0 ? 1 : 0]), {});
    }
    return changed;
}

// --- The scenery of a sector -------------------------------------------------------------------------

u32 draw_model(CpuState& cpu, Ptr<Scenery> object, Ptr<ModelPart> part) {
    return eng_model_draw_at_object(cpu, part, {FIELD(object, position).address}, {}, kModelIsLit, object->wobble[0],
                                    object->wobble[1]);
}

// In the colours of its side; a flag pole with a flag, as high as the base's building is strong.
u32 draw_coloured(CpuState& cpu, Ptr<Scenery> object, Ptr<ModelPart> part) {
    const s16 side = object->shown_palette_row;
    eng_model_part_shift_palette(part, side);
    const u32 changed = draw_model(cpu, object, part);
    const Ptr<Scenery> building = object->base ? object->base->building.get() : Ptr<Scenery>{};
    if (object->flags & kSceneryIsFlagPole && building)
        eng_draw_flag(side_colours[u32(side)], eng_object_health(building));
    eng_model_part_shift_palette(part, s16(-side));
    return changed;
}

// A ring of light rises from what keeps a base alive.
u32 draw_key(CpuState& cpu, Ptr<Scenery> key, Ptr<ModelPart> part) {
    const u32 changed = draw_model(cpu, key, part);
    constexpr u32 kCameraChanged = kRotationChanged | kTranslationChanged;
    gte_restore_view(kCameraChanged);
    const s32 time = s32(match_clock->frames & 15) * 32, light = time < 256 ? time : 511 - time;
    const StackLocal<Point> centre(cpu);
    centre->set(key->position.x, s16(key->position.y - 4 * time), key->position.z);
    eng_draw_ring(750, 1200, 0, u32(light) * 0x010100, kRingFlat, kBlendAdd, centre, 0);
    return changed & ~kCameraChanged;
}

u32 draw_scenery(CpuState& cpu, Ptr<Scenery> object, u32 changed) {
    constexpr s32 kNearest = 16;
    constexpr u32 kWearsColours = kSceneryIsFlagPole | kSceneryIsBuilding | kSceneryIsSpare | kSceneryShowsColour;
    const u32 flags = object->flags;
    const Ptr<Point> position = FIELD(object, position);
    gte_restore_view(changed & ~u32(kLightsChanged));
    const Ptr<ModelPart> part = model_part(object->model, flags & kSceneryIsWrecked ? 1 : 0);
    if (!part || !is_model_in_sight(cpu, part, position, kNearest)) return changed;
    gte_restore_view(kLightsChanged);
    eng_model_part_set_flash(part, object->flash);

    if (flags & kSceneryIsFlagPole) return draw_coloured(cpu, object, part);
    if (flags & kSceneryIsBuilder) return eng_draw_base_builder(cpu, object, kModelIsLit);
    if (flags & kSceneryIsKey) return draw_key(cpu, object, part);
    if (flags & kWearsColours) return draw_coloured(cpu, object, part);
    changed = draw_model(cpu, object, part);
    if (flags & kSceneryHasCubes) {
        constexpr u16 kThreeByThreeByThree = 63;
        gte_restore_view(kAllChanged);
        eng_draw_cube_block(position, kThreeByThreeByThree, cubes_texture);
    }
    return changed;
}

u32 eng_draw_scenery(CpuState& cpu, Ptr<Scenery> first, u32 changed) {
    cpu_enter(cpu);
    for (Ptr<Scenery> object = first; object; object = object->next.as<Scenery>(), cpu_turn(cpu))
        if (object->object_flags & kObjectIsDrawn) changed = draw_scenery(cpu, object, changed);
    return changed;
}

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x80098288, translated<eng_draw_flag>},
    {0x80098578, translated<eng_draw_scenery>},
    {0x8009BB20, translated<eng_draw_base_builder>},
});
