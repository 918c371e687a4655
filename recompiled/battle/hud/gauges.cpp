#include "battle/hud/gauges.h"

#include "battle/blocks/team_base.h"
#include "battle/drawing/polygons.h"
#include "battle/map_objects/map_object.h"
#include "battle/match/match.h"
#include "battle/models/model.h"
#include "battle/objects/base_builder.h"
#include "battle/objects/condition.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/team.h"
#include "battle/units/aiming.h"
#include "battle/units/unit_type.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "sys/textures.h"

#include <algorithm>

// --- Gauges ------------------------------------------------------------------------------------------

namespace {

struct ScreenPoint {
    s16 x, y;
};

struct Corner {
    s32 x, y;
};
void draw_flat_quad(u32 slot, u32 colour, const Corner (&corners)[4]) {
    const auto& [a, b, c, d] = corners;
    ordering_draw(slot, {kDrawQuad | colour, packet_pair(a.x, a.y), packet_pair(b.x, b.y), packet_pair(c.x, c.y),
                         packet_pair(d.x, d.y)});
}

// What lies beyond the left or upper edge of the screen is cut off.
void cut(s16& start, s16& size) {
    if (start >= 0) return;
    size = std::max(s16(size + start), s16(0));
    start = 0;
}

void draw_frame(u32 slot, s32 left, s32 top, s32 width, s32 height) {
    constexpr u32 kWhite = 0xFFFFFF;
    const s32 right = left + width, bottom = top + height;
    const Corner outer[] = {{left - 2, top - 1}, {right + 2, top - 1}, {left - 2, bottom + 1}, {right + 2, bottom + 1}};
    draw_flat_quad(slot, kWhite, {outer[0], outer[2], {left, top}, {left, bottom}});
    draw_flat_quad(slot, kWhite, {outer[0], outer[1], {left, top}, {right, top}});
    draw_flat_quad(slot, kWhite, {outer[3], outer[2], {right, bottom}, {left, bottom}});
    draw_flat_quad(slot, kWhite, {outer[3], outer[1], {right, bottom}, {right, top}});
}

void draw_gauge(ScreenPoint point, u32 slot, u32 fraction, u32 height, u32 colour) {
    const auto& [x, y] = point;
    const s32 right = x + s32(height >> 2), top = y - s32(fraction * height >> 12);
    draw_flat_quad(slot, colour, {{x, y}, {right, y}, {x, top}, {right, top}});

    s16 left = s16(x - 4), upper = s16(y - s32(height) - 1);
    s16 width = s16((height >> 2) + 8), whole = s16(height + 2);
    cut(left, width);
    cut(upper, whole);
    ordering_draw(slot + 1, {drawing_mode(kBlendHalf), kDrawBox | kDrawBlended, packet_pair(left, upper),
                             packet_pair(width, whole)});
    draw_frame(slot, left, upper, width, whole);
}

void draw_objective(ScreenPoint point, Ptr<WorldObject> object, u32 height) {
    constexpr u32 kRed = 221;
    draw_gauge(point, 0, u32(eng_object_health(object)), height, kRed);
}
ScreenPoint first_place() { return {s16(screen->width - 96), 64}; }

constexpr u32 kLargeGauge = 42, kSmallGauge = 24;

// Gives how many there are. Each gauge stands `step` beside the last.
u32 draw_map_objects(ScreenPoint place, s32 type, u32 height, s16 step = 0) {
    u32 count = 0;
    for (const Ptr<MapObject> object : in_use<MapObject>(map_object_pool, *map_object_records, *map_object_size)) {
        if (object->type_number != type) continue;
        draw_objective(place, object, height);
        place.x += step;
        ++count;
    }
    return count;
}

}  // namespace

void eng_gauge_draw(Ptr<Ram<s16>> point, u32 slot, u32 fraction, u32 height, u32 colour) {
    draw_gauge({point[0], point[1]}, slot, fraction, height, colour);
}

void eng_gauges_of_builder_draw(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr s16 kStep = 16;
    ScreenPoint place = first_place();
    const Ptr<Scenery> builder = *base_builder;
    if (!builder) {
        draw_map_objects(place, kBuilderWalkerId, kLargeGauge, kStep);
        return;
    }
    draw_objective(place, builder, kLargeGauge);
    place.x += 30;
    draw_map_objects(place, kBuilderTurretId, kSmallGauge, kStep);
}

void eng_gauge_of_bomber_draw(CpuState& cpu) {
    cpu_enter(cpu);
    draw_map_objects(first_place(), kBomberId, kLargeGauge);
}

void eng_gauge_of_pulling_tank_draw(CpuState& cpu) {
    cpu_enter(cpu);
    if (draw_map_objects(first_place(), kPullingTankId, kLargeGauge)) return;
    for (const Ptr<PlacedUnit> unit : in_use(placed_unit_pool, placed_units))
        if (unit->type->number == kUnitGuard) draw_objective(first_place(), unit, kLargeGauge);
}

void eng_gauge_of_giant_draw(CpuState& cpu) {
    cpu_enter(cpu);
    draw_map_objects(first_place(), kGiantWalkerId, kLargeGauge);
}

// --- Marks on targets ------------------------------------------------------------------------------

namespace {

constexpr Ptr<Ram<u16>> marker_cluts{0x800BDD38};   // [2] still and turning marks, then what the view looks at; 0 none
constexpr Ptr<Ram<u16>> marker_pages{0x800BDD3C};   // [2]
constexpr Ptr<Ram<u16>> marker_texels{0x800BDD40};  // [2] v << 8 | u

enum MarkerKind : u32 { kTurningRing = 1, kViewCentre = 2 };

ScreenPoint project(Ptr<WorldObject> object, s32 height) {
    gte_load_vertex(0, object->position.x, height, object->position.z);
    gte_execute(kGteProject);
    const u32 point = gte_read_data(kGteScreen2);
    return {s16(point), s16(point >> 16)};
}

u32 marker_colour(CpuState& cpu, Ptr<Unit> unit, Ptr<WorldObject> target) {
    constexpr u32 kGrey = 0x606060, kYellow = 0x00A0A0, kBlue = 0xA00000;  // others, to take or ride, friends
    const Ptr<Team> team = unit->owner;
    switch (object_category(cpu, target)) {
        case kCategoryBlock: return kYellow;
        case kCategoryUnit: return target.as<Actor>()->owner == team ? kBlue : kGrey;
        case kCategoryMapObject: {
            const Ptr<Actor> driver = target.as<MapObject>()->driver;
            return !driver ? kYellow : driver->owner == team ? kBlue : kGrey;
        }
        case kCategoryScenery: return team && team->base && team->base->building == target ? kBlue : kGrey;
        default: return kGrey;
    }
}

struct Marker {
    u32 vertices[4], colour;
};

Marker lying_marker(ScreenPoint p, u32 colour) {
    return {{packet_pair(p.x - 32, p.y - 16), packet_pair(p.x + 32, p.y - 16), packet_pair(p.x - 32, p.y + 16),
             packet_pair(p.x + 32, p.y + 16)},
            colour};
}

// It turns once a second, grows and shrinks, and flashes.
Marker turning_marker(ScreenPoint p, u32 colour) {
    const u32 frame = match_clock->frames;
    if (frame & 1) colour = (colour >> 1 & 0x7F7F7F) + 0x505050;
    else if (frame & 2) colour = 0xA0A0A0;
    const s32 size = ((sine_table[(frame & 63) * 64].sine >> 2) + 6000) >> 7;
    const SineCosine& turned = sine_table[(frame & 31) * 128];
    const s32 a = turned.sine * size, b = turned.cosine * size;
    return {{packet_pair(p.x + (a >> 12), p.y - (b >> 13)), packet_pair(p.x + (b >> 12), p.y + (a >> 13)),
             packet_pair(p.x - (b >> 12), p.y - (a >> 13)), packet_pair(p.x - (a >> 12), p.y + (b >> 13))},
            colour};
}

void draw_marker(const Marker& marker, u32 texture) {
    constexpr u32 kAdds = 0x220, kLastTexel = 31;
    const u32 clut = marker_cluts[texture], page = marker_pages[texture] | kAdds, texels = marker_texels[texture];
    if (!clut) return;
    const auto& [a, b, c, d] = marker.vertices;
    ordering_draw(0, {kDrawQuad | kDrawTextured | kDrawBlended | marker.colour, a, texels | clut << 16, b,
                      (texels + kLastTexel) | page << 16, c, texels + (kLastTexel << 8), d,
                      texels + (kLastTexel << 8 | kLastTexel)});
}

}  // namespace

void eng_target_textures_find() {
    constexpr Text kNames[] = {{0x80051A18}, {0x80051A20}};
    for (u32 i = 0; i < std::size(kNames); ++i) {
        const Ptr<NamedTexture> texture = sys_tex_find(kNames[i]);
        const Ptr<TexturePalette> palette = texture ? sys_tex_clut(texture) : Ptr<TexturePalette>{};
        marker_cluts[i] = palette ? u16(palette->id) : u16(0);
        if (!texture) continue;
        marker_pages[i] = texture->page;
        marker_texels[i] = u16(u8(texture->place.y) << 8 | (texture->place.x & 0x3F) * 4);
    }
    picked_ground->rest = 0;
}

void eng_target_mark_draw(CpuState& cpu, Ptr<MatchPlayer> player, Ptr<WorldObject> target, u32 kind) {
    cpu_enter(cpu);
    if (!player->unit) return;
    gte_load_transform(FIELD(drawn_view, camera));
    u32 colour = 0x606060;
    ScreenPoint point;
    if (target) {
        colour = marker_colour(cpu, player->unit, target);
        const ShapeExtent extent = shape_extent(target->shape);
        point = project(target, (extent.top + extent.bottom) / 2);
    } else {
        if (picked_ground->rest == kGroundWasPicked || kind != kViewCentre) return;
        point = {s16(drawn_view->width / 2), s16(drawn_view->height / 2)};
    }
    const s32 end = drawn_view->width;  // also downwards
    if (point.x < -32 || point.y < -16 || point.x > end + 32 || point.y > end + 16) return;
    const StaysInPlace in_place;
    draw_marker(kind == kTurningRing ? turning_marker(point, colour) : lying_marker(point, colour),
                kind == kViewCentre);
}

// --- Health of a target --------------------------------------------------------------------------------

namespace {

constexpr u32 kNothing = ~0u;

// What a unit of this kind mends or breaks: a category.
u32 category_of_interest(u32 kind) {
    switch (kind) {
        case 31:
        case 38: return kCategoryMapObject;
        case 3:
        case 41: return kCategoryUnit;
        default: return kNothing;
    }
}

u32 colour_of_team(CpuState& cpu, Ptr<Actor> unit) {
    return side_colours[unit && object_detail(cpu, unit) == kDetailUnit ? u32(unit->owner->side) : kSideNobody];
}

s32 model_radius(Ptr<WorldObject> object) {
    const Ptr<ModelHandle> model = object->model;
    return model && model->set ? s32(model->set->parts[0]->radius) : 0;
}

}  // namespace

void eng_target_health_draw(CpuState& cpu, Ptr<MatchPlayer>, Ptr<Unit> unit, Ptr<WorldObject> target) {
    cpu_enter(cpu);
    constexpr u32 kReach = 3584, kHeight = 32;
    constexpr s16 kHalfAngle = 341;
    if (!unit) return;
    const u32 category = category_of_interest(unit->type->number);
    if (category == kNothing) return;
    if (!target) target = eng_find_object_ahead(cpu, unit, kReach, 0, kHalfAngle, 1 << category, {}, {});
    if (!target || object_category(cpu, target) != category) return;

    gte_load_transform(FIELD(drawn_view, camera));
    const bool is_unit = category == kCategoryUnit;
    const Ptr<Actor> actor = is_unit ? target.as<Actor>() : target.as<MapObject>()->driver.get();
    const Ptr<WorldObject> place = is_unit && actor->carrier ? Ptr<WorldObject>(actor->carrier) : target;
    const u32 colour = colour_of_team(cpu, actor);
    const u32 fraction = u32(eng_object_health(target));
    ScreenPoint point = project(target, shape_extent(place->shape).top);
    const s32 depth = s32(gte_read_data(kGteDepth3)) - model_radius(target);
    if (depth < 16 || depth > 8191) return;
    if (is_unit) {
        point.y -= 16;
    } else {
        point.x += 4;
        point.y -= 24;
    }
    const StaysInPlace in_place;
    draw_gauge(point, u32(depth) >> 4, fraction, kHeight, colour);
}

static const TranslatedFunctions functions(kEng, {
    {0x80092900, translated<eng_gauge_draw>},
    {0x80092CEC, translated<eng_gauges_of_builder_draw>},
    {0x80092E90, translated<eng_gauge_of_bomber_draw>},
    {0x80092F98, translated<eng_gauge_of_pulling_tank_draw>},
    {0x800931A4, translated<eng_gauge_of_giant_draw>},
    {0x8009D120, translated<eng_target_textures_find>},
    {0x8009D204, translated<eng_target_mark_draw>},
    {0x8009E108, translated<eng_target_health_draw>},
});
