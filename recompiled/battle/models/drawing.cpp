#include "battle/models/drawing.h"

#include "battle/drawing/polygons.h"
#include "battle/drawing/scene.h"
#include "battle/models/matrices.h"
#include "battle/shapes/vectors.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "sys/heap.h"

namespace {

// A command names vertices by their places, of which there are 63; 0 is none.
constexpr u32 place_in(u32 command, u32 i) { return command >> (6 * i) & 63; }

struct Vertex {
    u32 screen, depth, colour;
};

struct Surface {
    u32 texel, clut;  // of the texture, for primitives; texel is added to those of the polygons
    u32 page;
    u32 colour;
    bool is_lit;  // a colour for each vertex

    u32 texel_word(const ModelPolygon& polygon, u32 i) const {
        const u32 attribute = i == 0 ? clut : i == 1 ? page : 0;
        return (polygon.uv[i] | attribute << 16) + texel;
    }
};

void project(const ModelVertices& from, Vertex* vertices, bool is_lit) {
    const auto load = [](const Ram<s16>* xy, s32 first_z, const Ram<s16>* z) {
        for (u32 i = 0; i < 3; ++i) gte_load_vertex(i, xy[2 * i], xy[2 * i + 1], i ? z[i - 1] : first_z);
    };
    const u32 slots = from.slots;
    if (is_lit) {
        load(from.normal_xy, from.first_normal_z, from.normal_z);
        gte_execute(kGteLightThreeColouredNormals);
        for (u32 i = 0; i < 3; ++i) vertices[place_in(slots, i)].colour = gte_read_data(kGteColour0 + i);
    }
    load(from.xy, from.first_z, from.z);
    gte_execute(kGteProjectThree);
    for (u32 i = 0; i < 3; ++i) {
        vertices[place_in(slots, i)].screen = gte_read_data(kGteScreen0 + i);
        vertices[place_in(slots, i)].depth = gte_read_data(kGteDepth1 + i);
    }
}

bool write_polygon(const ModelPolygon& polygon, const Vertex* const (&corners)[4], u32 count, const Surface& surface,
                   OrderingSlot& slot) {
    const bool is_textured = polygon.corners & kModelCommandHasTexture, has_mode = surface.is_lit && !is_textured;
    const u32 code =
        (count == 4 ? kDrawQuad : kDrawTriangle) | is_textured * kDrawTextured | surface.is_lit * kDrawShaded;
    const u32 words = count * (1 + is_textured + surface.is_lit) + (surface.is_lit ? has_mode : 1);
    const Packet packet = frame_take(1 + words);
    if (!packet) return false;
    packet_set_length(packet, words);
    Packet next = packet + 1;
    const auto write = [&](u32 word) {
        *next = word;
        next = next + 1;
    };
    if (has_mode) write(drawing_mode(kBlendHalf, surface.page));
    if (!surface.is_lit) write(surface.colour | code);
    for (u32 i = 0; i < count; ++i) {
        if (surface.is_lit) write(corners[i]->colour | (i == 0 ? code : 0));
        write(corners[i]->screen);
        if (is_textured) write(surface.texel_word(polygon, i));
    }
    current_frame().packets += 1;
    ordering_add(slot, packet);
    return true;
}

bool draw_polygon(const ModelPolygon& polygon, const Vertex* vertices, const Surface& surface) {
    const u32 command = polygon.corners;
    const Vertex* const corners[] = {&vertices[place_in(command, 0)], &vertices[place_in(command, 1)],
                                     &vertices[place_in(command, 2)], &vertices[place_in(command, 3)]};
    const auto& [a, b, c, d] = corners;
    const bool has_four = place_in(command, 3) != 0;
    for (u32 i = 0; i < 3; ++i) gte_write_data(kGteScreen0 + i, corners[i]->screen);
    gte_execute(kGteClip);
    if (s32(gte_read_data(kGteMac0)) < 0) return false;  // seen from behind
    for (u32 i = 0; i < 3; ++i) gte_write_data(kGteDepth1 + i, corners[i]->depth);
    if (has_four) gte_write_data(kGteDepth0, d->depth);
    gte_execute(has_four ? kGteAverageFour : kGteAverageThree);
    if (!is_on_screen({a->screen, b->screen, c->screen, has_four ? d->screen : a->screen})) return false;
    const u32 slot = gte_read_data(kGteOrderingZ) >> 2;
    if (slot >= std::size(ordering_table->slots)) return false;
    return write_polygon(polygon, corners, has_four ? 4 : 3, surface, ordering_table->slots[slot]);
}

u32 draw_commands(CpuState& cpu, Ptr<Ram<u32>> command, const Surface& surface) {
    cpu_enter(cpu);
    gte_write_data(kGteColour, surface.colour);
    Vertex vertices[64]{};
    u32 drawn = 0;
    for (; *command; cpu_turn(cpu)) {
        if (!(*command & kModelCommandIsPolygon)) {
            project(*command.as<ModelVertices>(), vertices, surface.is_lit);
            command = command + sizeof(ModelVertices) / 4;
        } else {
            drawn += draw_polygon(*command.as<ModelPolygon>(), vertices, surface);
            command = command + (*command & kModelCommandHasTexture ? sizeof(ModelPolygon) / 4 : 1);
        }
    }
    return drawn;
}

}  // namespace

u32 eng_model_draw_flat(CpuState& cpu, Ptr<Ram<u32>> commands, u32 texture, u16 page, u32 colour) {
    return draw_commands(cpu, commands, {texture & 0xFFFF, texture >> 16, page | 0x200u, colour, false});
}

u32 eng_model_draw_lit(CpuState& cpu, Ptr<Ram<u32>> commands, u32 texture, u16 page, u32 colour) {
    return draw_commands(cpu, commands, {texture & 0xFFFF, texture >> 16, page | 0x200u, colour, true});
}

void eng_model_part_draw(CpuState& cpu, Ptr<ModelPart> part, Ptr<Placement> placement, u32 light_mode) {
    cpu_enter(cpu);
    if (part->count == 0) return;
    const StackLocal<Transform> matrix(cpu);
    const StackLocal<RotationMatrix> object_lights(cpu);
    sys_copy32({Ptr<Transform>(matrix).address}, {FIELD(placement, matrix).address}, sizeof(RotationMatrix) / 4);
    matrix->x = placement->position.x;
    matrix->y = placement->position.y;
    matrix->z = placement->position.z;
    if (light_mode & 3) eng_matrix_seen_by_gte_with_lights(matrix, matrix, object_lights);
    else eng_matrix_seen_by_gte(matrix, matrix);

    // The model turns about its middle, and its first node lies at the object's place.
    gte_load_matrix(kGteRotation, {Ptr<Transform>(matrix).address});
    const Vector centre = gte_rotate(vector_of(part->centre));
    const Point& first = part->nodes->position;
    matrix->x += s16(first.x - centre.x);
    matrix->y += s16(first.y - centre.y);
    matrix->z += s16(first.z - centre.z);
    for (u32 i = 0; i < part->count; ++i)
        eng_node_draw(cpu, part, part->nodes + i, {}, light_mode, matrix, object_lights);
}

// The decoder of the game's own drawers, which kept their vertices below the stack pointer. Nothing calls it any more:
// the end of a list, where it returned out of its caller, is left to them.
static void eng_model_draw_command(CpuState& cpu) {
    constexpr u32 kFirstResult = 8, kPlace = 12;  // t0 to t3
    for (u32 i = 0; i < 4; ++i) {
        const u32 place = place_in(cpu.v0(), i);
        cpu.r[kFirstResult + i] = i == 3 && place == 0 ? 0 : cpu.sp() - kPlace * place;
    }
}

static const TranslatedFunctions functions(kEng, {
    {0x8009F3CC, translated<eng_model_part_draw>},
    {0x800AFBF8, translated<eng_model_draw_flat>},
    {0x800AFF4C, eng_model_draw_command},
    {0x800AFFB4, translated<eng_model_draw_lit>},
    {0x800B0390, eng_model_draw_command},
});
