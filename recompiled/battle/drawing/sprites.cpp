#include "battle/drawing/sprites.h"

#include "battle/drawing/polygons.h"
#include "battle/drawing/scene.h"
#include "battle/effects/effects.h"
#include "battle/ground/queries.h"
#include "battle/models/models.h"
#include "sdk/drawing/gte.h"
#include "sdk/maths.h"
#include "sys/textures.h"

#include <algorithm>

namespace {

constexpr u32 kFront = 0;  // slot of what lies over everything else

struct ScreenPoint {
    s32 x, y;
    u32 depth;

    explicit ScreenPoint(const Vector& position) {
        gte_load_vertex(0, position.x, position.y, position.z);
        gte_execute(kGteProject);
        const u32 vertex = gte_read_data(kGteScreen2);
        x = s16(vertex);
        y = s16(vertex >> 16);
        depth = gte_read_data(kGteDepth3);
    }
};

// As the console divides: by 0 as well.
u32 divided(u32 a, u32 b) { return b ? a / b : ~0u; }
s32 divided(s32 a, s32 b) { return b ? a / b : a < 0 ? 1 : -1; }

// --- Textured quads ----------------------------------------------------------------------------------

enum SpriteCommand : u32 {
    kOpaqueSprite = kDrawQuad | kDrawTextured,
    kTranslucentSprite = kOpaqueSprite | kDrawBlended
};

// Upper left, upper right, lower left, lower right
struct Quad {
    u32 vertices[4];
};
Quad rectangle(s32 left, s32 top, s32 right, s32 bottom) {
    return {packet_pair(left, top), packet_pair(right, top), packet_pair(left, bottom), packet_pair(right, bottom)};
}

void draw_quad(u32 slot, const Quad& quad, u16 texture, u32 blending, u32 command) {
    const auto& [a, b, c, d] = quad.vertices;
    if (!is_on_screen({a, b, c, d})) return;
    const Ptr<NamedTexture> entry = textures + texture;
    const Ptr<TexturePalette> palette = sys_tex_clut(entry);
    const u32 page = (blending << 5 | entry->page | 0x200) & 0xFFFF;
    const s32 left = (entry->place.x & 63) * 4, right = left + 4 * entry->place.w - 1;
    const s32 top = entry->place.y, bottom = top + entry->place.h - 1;
    const auto texel = [](s32 u, s32 v) { return (u32(u) & 0xFF) | (u32(v) & 0xFF) << 8; };
    std::optional<StaysInPlace> in_place;
    if (slot != kFront) in_place.emplace();
    ordering_draw(slot, {command, a, texel(left, top) | u32(palette ? u16(palette->id) : u16(0)) << 16,  //
                         b, texel(right, top) | page << 16, c, texel(left, bottom), d, texel(right, bottom)});
}

void draw_sprite(u32 slot, const Quad& quad, u16 texture, s32 blending, u32 colour) {
    if (blending == kOpaque) draw_quad(slot, quad, texture, 0, colour | kOpaqueSprite);
    else draw_quad(slot, quad, texture, u32(blending), colour | kTranslucentSprite);
}

}  // namespace

void eng_draw_screen_sprite(s16 x, s16 y, u32 half_width, u16 texture, s32 blending, u32 colour) {
    const s32 width = s32(half_width), top = y - s32(half_width >> 1);
    draw_sprite(kFront, rectangle(x - width, top, x + width, top + width), texture, blending, colour);
}

void draw_billboard(const Vector& position, s32 size, u16 texture, s32 blending, u32 colour) {
    const ScreenPoint at(position);
    const u32 depth = at.depth - u32(size / 2), width = size < 0 ? 0 - u32(size) : u32(size);
    if (!is_depth_drawn(depth)) return;
    const s32 half_width = s16(width * u32(drawn_view->distance) / (2 * depth)), top = at.y - half_width / 2;
    draw_sprite(depth >> 4, rectangle(at.x - half_width, top, at.x + half_width, top + half_width), texture, blending,
                colour);
}
void eng_draw_billboard(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour) {
    draw_billboard({position->x, position->y, position->z}, size, texture, blending, colour);
}

void eng_draw_flat_billboard(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour) {
    const ScreenPoint at({position->x, position->y, position->z});
    const u32 depth = at.depth - u32(size);
    if (!is_depth_drawn(depth)) return;
    const s32 half_width = s16(u32(size) * u32(drawn_view->distance) / (2 * depth));
    draw_sprite(depth >> 4, rectangle(at.x - half_width, at.y, at.x + half_width, at.y + half_width / 2), texture,
                blending, colour);
}

// --- Effects -----------------------------------------------------------------------------------------

namespace {

Quad turned_sprite(const EffectPlace& at, u16 rotation, bool about_centre) {
    const SineCosine& turn = sine_table[rotation & 0xFFF];
    const s32 sine = at.size * turn.sine, cosine = at.size * turn.cosine;
    const auto vertex = [&](s32 x, s32 y) { return packet_pair(at.x + x, at.y + y); };
    if (about_centre) {
        const s32 a = (sine + cosine) >> 12, b = (cosine - sine) >> 12;
        return {vertex(-a, -flattened(b)), vertex(b, -flattened(a)), vertex(-b, flattened(a)), vertex(a, flattened(b))};
    }
    // It stands on the middle of its lower side.
    const auto flat = [](s32 length, u32 bits) { return s32(s64(2) * length * 2700 >> bits); };
    const s32 half_x = cosine >> 12, half_y = flat(sine, 25), up_x = sine >> 11, up_y = flat(cosine, 24);
    return {vertex(-half_x - up_x, half_y - up_y), vertex(half_x - up_x, -half_y - up_y),  //
            vertex(-half_x, half_y), vertex(half_x, -half_y)};
}

}  // namespace

std::optional<EffectPlace> effect_place(const Effect& effect) {
    ScreenPoint at({effect.position.x, effect.position.y, effect.position.z});
    const u32 depth = at.depth - u32(effect.size / 2);
    if (!is_depth_drawn(depth)) return {};
    const s32 distance = drawn_view->distance;
    if (effect.shift_x) at.x += divided(effect.shift_x * distance, s32(at.depth));
    if (effect.shift_y) at.y += divided(effect.shift_y * (distance / 2), s32(at.depth));
    return EffectPlace{at.x, at.y, s16(divided(u32(effect.size * distance), 2 * at.depth)), depth};
}

void eng_effect_draw_sprite(Ptr<Effect> effect) {
    const std::optional<EffectPlace> at = effect_place(*effect);
    if (!at) return;
    const s32 width = at->size, height = flattened(at->size);
    const Quad quad = effect->rotation ? turned_sprite(*at, effect->rotation, effect->flags & kEffectTurnsAboutCentre)
                                       : rectangle(at->x - width, at->y - height, at->x + width, at->y + height);
    draw_quad(at->depth >> 4, quad, effect->sprite, effect->blending, effect->colour | u32(effect->command) << 24);
}

// --- Shadows -----------------------------------------------------------------------------------------

namespace {

constexpr s32 kDarkest = 40, kFadesFrom = 200;

void draw_shadow(s32 x, s32 ground, s32 z, s32 size, s32 darkness) {
    if (darkness < 0) return;
    draw_billboard({x, ground, z}, size, kSpotTexture, kBlendSubtract, u32(darkness) * 0x010101);
}
s32 shadow_from(s32 height) { return height < 0 ? -1 : kDarkest - (std::max(height - kFadesFrom, 0) >> 6); }

}  // namespace

void eng_draw_shadow(CpuState&, Ptr<ShortVector> position, s32 size, bool is_faint) {
    constexpr s32 kFaint = 12;
    const s16 ground = eng_ground_height(position);
    draw_shadow(position->x, ground, position->z, size, is_faint ? kFaint : shadow_from(s16(ground - position->y)));
}

void eng_draw_map_object_shadow(CpuState&, Ptr<ShortVector> position, s32 size) {
    constexpr s32 kPalerBelow = 100;
    const s16 ground = eng_ground_height(position);
    const s32 height = s16(ground - position->y);
    const s32 paler = height < kPalerBelow ? (kPalerBelow - height) >> 1 : 0;
    draw_shadow(position->x, ground, position->z, size, shadow_from(height) - paler);
}

// --- Shots -------------------------------------------------------------------------------------------

namespace {

constexpr u32 kWhite = 0xFFFFFF, kYellow = 0x00FFFF, kGreen = 0x00FF00, kRed = 0x0000FF;

struct StreakLook {
    s32 width;
    u32 core, edge;
};
bool is_streak(u16 kind) { return kind == 18 || kind == 22 || kind == 41 || kind == 63; }
StreakLook streak_look(u16 kind) {
    switch (kind) {
        case 18: return {220, kWhite, kGreen};
        case 63: return {350, kWhite, kGreen};
        case 22: return {120, kYellow, kRed};
        default: return {150, kWhite, kYellow};
    }
}

}  // namespace

void eng_draw_streak(Ptr<ShortVector> position, Ptr<ShortVector> direction, u16 kind) {
    const auto load_end = [&](u32 vertex, s32 side) {
        gte_load_vertex(vertex, position->x + side * (direction->x >> 4), position->y + side * (direction->y >> 4),
                        position->z + side * (direction->z >> 4));
    };
    load_end(0, 1);
    load_end(1, -1);
    load_end(2, -1);
    gte_execute(kGteProjectThree);
    const u32 head = gte_read_data(kGteScreen0), tail = gte_read_data(kGteScreen1);
    const u32 head_depth = gte_read_data(kGteDepth1);
    constexpr u32 kNearer = 30;  // than it is
    const u32 depth = std::max(head_depth, gte_read_data(kGteDepth2)) + kNearer;
    if (!is_depth_drawn(depth) || !is_on_screen({head, tail})) return;

    // Across the streak and along it, as long as its width is on the screen; heights are halved.
    const s32 x = s16(head) - s16(tail), y = s16(head >> 16) - s16(tail >> 16);
    const s32 length = std::max(s32(sdk_isqrt(x * x + y * y)), 1), distance = s32(head_depth) * length;
    const StreakLook look = streak_look(kind);
    const s32 width = look.width * drawn_view->distance >> 1;
    const auto scaled = [&](s32 a, s32 b) {
        return packet_pair(divided(a * width, distance), divided(b * width >> 1, distance));
    };
    const u32 across = scaled(y, -x), along = scaled(-x, -y);
    for (const u32 side : {head - across, head + across})
        for (const u32 end : {head - along, tail + along})
            scene_draw(depth, {drawing_mode(kBlendAdd), look.core | kDrawTriangle | kDrawShaded | kDrawBlended, head,
                               look.edge, side, look.edge, end});
}

namespace {

// Draws a line in front of everything; it fades to black.
void eng_draw_line_3d(Ptr<ShortVector> from, Ptr<ShortVector> to, u32 colour) {
    constexpr u32 kBlack = 0;
    gte_load_transform(FIELD(drawn_view, camera));
    gte_load_vertex(0, *from);
    gte_load_vertex(1, *to);
    gte_execute(kGteProjectThree);
    ordering_draw(kFront, {(colour & 0xFFFFFF) | kDrawLine | kDrawShaded, gte_read_data(kGteScreen0), kBlack,
                           gte_read_data(kGteScreen1)});
}

u32 draw_shot(CpuState& cpu, Ptr<Shot> shot, u32 changed) {
    gte_restore_view(changed & ~u32(kLightsChanged));
    const Ptr<ShotType> type = shot->type;
    if (!type) return changed;
    const Ptr<ShortVector> position = FIELD(shot, position);
    if (is_streak(u16(type->number))) {
        eng_draw_streak(position, FIELD(shot, direction), u16(type->number));
        return changed;
    }
    if (shot->flags & kShotGlows) eng_draw_billboard(position, -300, kSpotTexture, kBlendAdd, 0x404040);
    const Ptr<ModelPart> part = model_part(shot->model);
    if (!part) {
        constexpr u32 kDarkRed = 0x000080;
        eng_draw_line_3d(position, FIELD(shot, previous_position), kDarkRed);
        return 0;
    }
    gte_restore_view(kLightsChanged);
    const s16 rows = type->palette_shift;
    eng_model_part_shift_palette(part, rows);
    changed = eng_model_draw_at_object(cpu, part, {position.address}, {}, kModelIsFlat, 0, 0);
    eng_model_part_shift_palette(part, s16(-rows));
    return changed;
}

u32 eng_draw_shots(CpuState& cpu, Ptr<Shot> first, u32 changed) {
    cpu_enter(cpu);
    for (Ptr<Shot> shot = first; shot; shot = shot->next.as<Shot>(), cpu_turn(cpu))
        if (shot->object_flags & kObjectIsDrawn) changed = draw_shot(cpu, shot, changed);
    return changed;
}

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x8008C2B8, translated<eng_effect_draw_sprite>},
    {0x8008C820, translated<eng_draw_shadow>},
    {0x8008C8E4, translated<eng_draw_map_object_shadow>},
    {0x8008C9A8, translated<eng_draw_screen_sprite>},
    {0x8008CBE8, translated<eng_draw_billboard>},
    {0x8008CEBC, translated<eng_draw_flat_billboard>},
    {0x80097CA0, translated<eng_draw_streak>},
    {0x80098088, translated<eng_draw_shots>},
    {0x80099D1C, translated<eng_draw_line_3d>},
});
