// Draws vehicles, walkers and gun turrets with those who ride in them. All of this is called by address alone.
#include "battle/drawing/polygons.h"
#include "battle/drawing/scene.h"
#include "battle/drawing/sprites.h"
#include "battle/drawing/units.h"
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/match/match.h"
#include "battle/match/player.h"
#include "battle/models/matrices.h"
#include "battle/models/models.h"
#include "battle/shapes/shapes.h"
#include "sdk/drawing/gte.h"

#include <algorithm>

namespace {

// From a map object to the screen; the camera is in the GTE.
u32 place_map_object(Ptr<MapObject> object, Ptr<Transform> matrix, Ptr<RotationMatrix> object_lights, u32 light_mode) {
    // The shake is added for drawing alone; the object's own position stays as it is.
    const Point &at = object->position, &shake = object->shake;
    place_model(matrix, at.x + shake.x, at.y + shake.y, at.z + shake.z);
    // The result tells what was changed in the GTE. It goes up through the drawers to
    // eng_draw_map_objects, which has it undone before the next object.
    return turn_model(matrix, FIELD(object, matrix), object_lights, light_mode);
}

// --- Walkers -----------------------------------------------------------------------------------------

void eng_draw_driver(CpuState& cpu, Ptr<Actor> driver, u32 light_mode, Ptr<Transform> seat, Ptr<Transform> parent,
                     Ptr<RotationMatrix> parent_lights) {
    cpu_enter(cpu);
    constexpr s32 kBehind = 100;
    const Ptr<ModelNode> node = model_node(model_part(driver->model), 0);
    if (!node) return;
    const StackLocal<Transform> place(cpu);
    // Negating the second and third columns is half a turn around the seat's x axis: the driver's
    // y and z run against those of the seat.
    for (u32 i = 0; i < 3; ++i) {
        const ShortVector& row = seat->rotation.rows[i];
        place->rotation.rows[i].set(row.x, s16(-row.y), s16(-row.z));
    }
    // The distance is added along the walker's z axis, not along that of the seat, so it does not
    // turn with the seat.
    place_model(place, seat->x, seat->y, seat->z + kBehind);
    // The node belongs to the model, so the driver's palette is put in for this one draw. Without
    // putting the old one back, the next call would start from a palette already changed.
    const u16 palette = node->palette;
    node->palette = unit_palette(driver, palette);
    draw_node(cpu, {parent, parent_lights, light_mode}, node, place);
    node->palette = palette;
    eng_draw_unit_overlays(cpu, driver);
}

u32 eng_draw_walker(CpuState& cpu, Ptr<MapObject> object, Ptr<ModelPart> part, Ptr<Placement>, u32, u32 light_mode) {
    cpu_enter(cpu);
    constexpr u32 kBody = 0, kArm = 9;
    const Ptr<Walker> walker = object.as<Walker>();
    const StackLocal<Transform> matrix(cpu);
    const StackLocal<RotationMatrix> object_lights(cpu);
    const u32 changed = place_map_object(object, matrix, object_lights, light_mode);
    const ModelView view{matrix, object_lights, light_mode};
    const Ptr<Transform> parts = FIELD(walker, parts), trail = FIELD(walker, strike_trail);
    // During a strike the arm is drawn three more times, at the places kept in the trail. Index 2
    // is the oldest and goes first; the arm at its present place follows in the loop below.
    if (walker->walk.is_striking)
        for (const u32 oldest_first : {2, 1, 0})
            draw_node(cpu, view, model_node(part, kArm), trail + oldest_first, true);
    for (u32 i = 0; i < part->count; ++i) {
        // For the arm a negative rise time leaves it out, zero draws it plainly and a positive one
        // draws it with the flag set. Other nodes get 0 and are drawn plainly.
        const s16 arm = i == kArm ? walker->walk.rise_time : s16(0);
        if (arm >= 0) draw_node(cpu, view, part->nodes + i, parts + i, arm > 0);
        // The driver follows right after the body, whose transform, the first of the parts, serves
        // as the seat.
        if (i == kBody && object->driver)
            eng_draw_driver(cpu, object->driver, light_mode, parts, matrix, object_lights);
    }
    return changed;
}

u32 eng_draw_giant(CpuState& cpu, Ptr<MapObject> object, Ptr<ModelPart> part, u32 light_mode) {
    cpu_enter(cpu);
    constexpr u32 kAppearsAfter = 400;  // milliseconds
    const Ptr<GiantWalker> walker = object.as<GiantWalker>();
    const StackLocal<Transform> matrix(cpu);
    const StackLocal<RotationMatrix> object_lights(cpu);
    const u32 changed = place_map_object(object, matrix, object_lights, light_mode);
    const ModelView view{matrix, object_lights, light_mode};
    // Milliseconds since boarding began, or 0 while boarding_time is still above zero, which keeps
    // the waiting node away.
    const u32 boarding = walker->boarding_time <= 0 ? match_clock->milliseconds - walker->boarding_start : 0;
    for (u32 i = 0; i < part->count; ++i) {
        // Until the walker is loaded, node 0 shows only after the delay and with the flag set.
        // With a start at 10000 it is missing at 10400 and there at 10401. Once loaded, it is
        // drawn plainly like the others.
        const bool waits = i == 0 && !walker->is_loaded;  // for those who board it
        if (!waits || boarding > kAppearsAfter) draw_node(cpu, view, part->nodes + i, FIELD(walker, parts) + i, waits);
    }
    return changed;
}

// --- Vehicles and turrets ----------------------------------------------------------------------------

void eng_draw_rotor(CpuState& cpu, Ptr<MapObject> object, Ptr<Transform> matrix) {
    cpu_enter(cpu);
    constexpr s16 kBlurredFrom = 500;
    constexpr u32 kTranslucent = 0x02000000, kQuad = 0x2C808080;
    const Ptr<MapObjectType> type = object->type;
    // The speed is compared with its sign, so a rotor with a negative speed keeps the sharp
    // picture.
    const bool lies = type->rotor_lies, is_blurred = s16(object->rotor_speed) >= kBlurredFrom;
    const StackLocal<Transform> disc(cpu);
    disc->rotation.set_identity();
    place_model(disc, 0, type->rotor.y, type->rotor.z);
    // The object's matrix must be in the GTE before eng_matrix_seen_by_gte, which puts the disc
    // into the object's space. The combined transform then takes its place for projecting the
    // corners.
    gte_load_transform(matrix);
    (lies ? sdk_rot_matrix_y : sdk_rot_matrix_z)(s16(object->rotor_angle), FIELD(Ptr<Transform>(disc), rotation));
    eng_matrix_seen_by_gte(disc, disc);
    gte_load_transform(disc);

    // A lying rotor is a square of 1200 in x and z, an upright one a square of 600 in x and y. The
    // corners go upper left, upper right, lower left, lower right, as draw_textured_quad expects.
    const auto load_corner = [=](u32 vertex, s32 x, s32 y) {
        if (lies) gte_load_vertex(vertex, 600 * x, 0, -600 * y);
        else gte_load_vertex(vertex, 300 * x, 300 * y, 0);
    };
    load_corner(0, -1, -1);
    load_corner(1, 1, -1);
    load_corner(2, -1, 1);
    gte_execute(kGteProjectThree);
    // These three must be read before the fourth corner is projected, since each projection pushes
    // the older results one register along.
    std::array vertices{gte_read_data(kGteScreen0), gte_read_data(kGteScreen1), gte_read_data(kGteScreen2), 0u};
    s32 depth = s16(gte_read_data(kGteDepth1)) + s16(gte_read_data(kGteDepth2)) + s16(gte_read_data(kGteDepth3));
    load_corner(0, 1, 1);
    gte_execute(kGteProject);
    vertices[3] = gte_read_data(kGteScreen2);
    depth += s16(gte_read_data(kGteDepth3));
    // The sum of four depths shifted by 6 is their mean shifted by 4, the scale of scene_draw:
    // four corners at 2000 give 8000 >> 6 = 125, as does 2000 >> 4. The blending in the page mode
    // acts only when the command has the translucent bit.
    draw_textured_quad(u32(depth >> 6), is_blurred ? kQuad | kTranslucent : kQuad, vertices,
                       is_blurred ? *blurred_rotor : *rotor, {0, 0x3F, 0x3F00, 0x3F3F}, 0x200 | kBlendAdd << 5);
}

// Where a node is, if not where the model has it: the turret, steered wheels, doors, the landing gear
class MovingNodes {
    CpuState& cpu_;
    const Ptr<MapObject> object_;
    // Members are initialised in the order they are declared, so object_ must stay above type_ and
    // kind_, and cpu_ above moved_.
    const Ptr<MapObjectType> type_ = object_->type;
    const s32 kind_ = object_->kind;
    // One transform serves all nodes. What place() returns is overwritten by the next node that
    // moves and ends with this object, so each node must be drawn before asking for the next.
    const StackLocal<Transform> moved_{cpu_};

    bool is_turret(u32 node) const { return s32(node) == type_->turret_node; }
    // Looks at the first few wheel nodes only: two for a car, one for a bike, three for landing
    // gear.
    bool is_wheel(u32 node, u32 wheels) const {
        const Ram<s16>* const first = type_->wheel_nodes;
        return std::any_of(first, first + wheels, [=](const Ram<s16>& wheel) { return wheel == s32(node); });
    }

    // An angle of 0 means that the node is not turned, and place() then goes on to the landing
    // gear.
    s16 angle_of(u32 node) const {
        const s16 swing = object_->aim.y;
        // Two pairs of nodes swing against each other: with aim.y at 300, nodes 2 and 3 get 300,
        // nodes 4 and 5 get -300.
        if (kind_ == kKindNone) return node == 2 || node == 3 ? swing : node == 4 || node == 5 ? s16(-swing) : s16(0);
        if (kind_ == kKindGunTurret && node == 0) return s16(-swing);
        const bool steers = (kind_ == kKindCar && is_wheel(node, 2)) ||
                            (kind_ == kKindBike && (is_wheel(node, 1) || s32(node) == type_->other_steered_node));
        // A bike is read as a Car here, so steering must lie at the same place in both.
        if (steers) return object_.as<Car>()->steering;
        if (!is_turret(node)) return 0;
        // A heading of 0 would make place() skip the turret and its recoil. 1 is a 4096th of a
        // turn, too little to see.
        return object_->turret_heading ? s16(object_->turret_heading) : s16(1);  // it recoils in any case
    }

    // Only the rotation is changed. The position stays that of the model, so the node turns or
    // shrinks around its own origin.
    Ptr<Transform> moved(Ptr<ModelNode> node, const StackLocal<RotationMatrix>& by) {
        matrix_multiply(by, FIELD(node, matrix.rotation), FIELD(Ptr<Transform>(moved_), rotation));
        place_model(moved_, node->matrix.x, node->matrix.y, node->matrix.z);
        return moved_;
    }

public:
    MovingNodes(CpuState& cpu, Ptr<MapObject> object) : cpu_(cpu), object_(object) {}

    // Null: where the model has it.
    Ptr<Transform> place(Ptr<ModelNode> node, u32 number) {
        const StackLocal<RotationMatrix> matrix(cpu_);
        if (const s16 angle = angle_of(number)) {
            // The mask brings negative angles into the table: -300 becomes 3796, the same
            // direction.
            const auto [sine, cosine] =
                std::pair<s16, s16>(sine_table[angle & 0xFFF].sine, sine_table[angle & 0xFFF].cosine);
            // Doors and the turret node of a gun turret turn around x, the rest around y. 4096
            // stands for one in these matrices.
            if (kind_ == kKindNone || (kind_ == kKindGunTurret && is_turret(number))) {
                matrix->rows[0].set(4096, 0, 0);
                matrix->rows[1].set(0, cosine, s16(-sine));
                matrix->rows[2].set(0, sine, cosine);
            } else {
                matrix->rows[0].set(cosine, 0, sine);
                matrix->rows[1].set(0, 4096, 0);
                matrix->rows[2].set(s16(-sine), 0, cosine);
            }
            const Ptr<Transform> turned = moved(node, matrix);
            if (!is_turret(number)) return turned;
            // Recoil shifts the turret node alone, and comes after moved(), which has just set the
            // position.
            const Point& recoil = object_->recoil;
            place_model(turned, turned->x + recoil.x, turned->y + recoil.y, turned->z + recoil.z);
            return turned;
        }
        // The gear's size is a scale in 4096ths: 2048 draws the wheels at half size, 0 draws them
        // shrunk to a point. From 4096 on, the model's own place will do.
        const s16 size = object_->landing_gear;
        if ((kind_ != kKindPlane && kind_ != kKindHelicopter) || size >= 4096 || !is_wheel(number, 3)) return {};
        matrix->rows[0].set(size, 0, 0);
        matrix->rows[1].set(0, size, 0);
        matrix->rows[2].set(0, 0, size);
        return moved(node, matrix);
    }
};

// Tracks run by their texture: eight pictures, one after another.
void move_tracks(Ptr<Tank> tank, Ptr<ModelPart> part) {
    const Ptr<MapObjectType> type = tank->type;
    // Each 20 units of way move on by one picture, counting down and round: a way of 0 gives
    // picture 7, 20 gives 6, 140 gives 0 and 160 gives 7 again. The uv is worked out anew from the
    // type, so tanks sharing a model do not disturb each other.
    for (u32 i = 0; i < 2; ++i)
        if (const Ptr<ModelNode> track = model_node(part, u32(type->track_nodes[i])))
            track->uv = u16((~(tank->track_ways[i] / 20) & 7) + type->track_uvs[i]);
}

void lean(Ptr<Transform> matrix, s16 x, s16 z) {
    constexpr Ptr<ShortVector> kUp{0x800BA6B4};  // y is the game's own
    if (!x && !z) return;
    kUp->x = x;
    kUp->z = z;
    // Only the column that says where the y axis goes is replaced, so the model is sheared, not
    // turned: points at y = 0 stay, others shift further the larger their y.
    const Vector axis = matrix_turn(FIELD(matrix, rotation), {kUp->x, kUp->y, kUp->z});
    matrix->rotation.rows[0].y = s16(axis.x);
    matrix->rotation.rows[1].y = s16(axis.y);
    matrix->rotation.rows[2].y = s16(axis.z);
}

u32 eng_draw_map_object(CpuState& cpu, Ptr<MapObject> object, Ptr<ModelPart> part, Ptr<Placement>, u32, u32 light_mode,
                        s16 lean_x, s16 lean_z) {
    cpu_enter(cpu);
    const StackLocal<Transform> matrix(cpu);
    const StackLocal<RotationMatrix> object_lights(cpu);
    const u32 changed = place_map_object(object, matrix, object_lights, light_mode);
    const ModelView view{matrix, object_lights, light_mode};
    // Must follow place_map_object, which sets the rotation altered here. The lights in
    // object_lights stay those of the upright object.
    lean(matrix, lean_x, lean_z);
    if (object->kind == kKindTank) move_tracks(object.as<Tank>(), part);

    const bool hides = object->holder_flags & kHolderIsHidden || object->camouflage > kCamouflageDrawnHidden;
    const bool has_doors = object->kind == kKindNone, is_ridden = bool(object->driver.get());
    MovingNodes moving(cpu, object);
    for (u32 i = 0; i < part->count; ++i) {
        // Without a driver, the second node of each door pair is left out.
        if (has_doors && !is_ridden && (i == 3 || i == 5)) continue;
        const Ptr<ModelNode> node = part->nodes + i;
        // The nodes are the model's, shared by objects that use it. If the palette were not put
        // back after drawing, the row offsets would add up from draw to draw.
        const u16 palette = node->palette;
        const Ptr<Transform> place = moving.place(node, i);
        node->palette = u16(palette + kPaletteRow * object->shown_palette_row);
        draw_node(cpu, view, node, place, hides || (object->type_number == kGlazedId && i == 5));
        node->palette = palette;
    }
    // The rotor gets the leaned matrix, so it tilts with the body.
    if (std::ranges::count(kWithRotor, s32(object->type_number))) eng_draw_rotor(cpu, object, matrix);
    return changed;
}

// --- The map objects of a sector ---------------------------------------------------------------------

u32 draw_map_object(CpuState& cpu, Ptr<MapObject> object, u32 changed) {
    const Ptr<ModelPart> part = model_part(object->model);
    const Ptr<Point> position = FIELD(object, position);
    // Nothing is drawn, so the caller's mask goes back as it came, with the lights still marked if
    // an earlier object changed them.
    if (!part || !is_model_in_sight(cpu, part, position)) return changed;
    // The flash is kept in the model part, so it is set for each object drawn, or one object's
    // flash would show on the next with the same model.
    eng_model_part_set_flash(part, object->flash);
    // The caller has restored all but the lights. They are left until here, so objects out of
    // sight do not cost that work.
    gte_restore_view(kLightsChanged);
    if (!object->map_edge) {
        const StackLocal<Point> bottom(cpu);
        bottom->set(object->shape.centre.x, shape_extent(object->shape).bottom, object->shape.centre.z);
        eng_draw_map_object_shadow(cpu, bottom, 500);
    }
    // Both drawers that take this leave the parameter unnamed and unread.
    const Ptr<Placement> place{position.address};
    switch (object->kind) {
        case kKindWalker: return eng_draw_walker(cpu, object, part, place, 0, kModelIsLit);
        case kKindGiantWalker: return eng_draw_giant(cpu, object, part, kModelIsLit);
        default: return eng_draw_map_object(cpu, object, part, place, 0, kModelIsLit, 0, 0);
    }
}

// The list must not be empty: the driver of the first object is read before the loop looks for the
// end.
u32 eng_draw_map_objects(CpuState& cpu, Ptr<MapObject> first, u32 changed) {
    cpu_enter(cpu);
    const bool can_be_hidden = bool(first->driver.get());  // the first one decides for all
    const Ptr<Actor> viewer = (*viewing_player)->unit.as<Actor>();
    for (Ptr<MapObject> object = first; object; object = object->next.as<MapObject>(), cpu_turn(cpu)) {
        if (!(object->object_flags & kObjectIsDrawn)) continue;
        gte_restore_view(changed & ~u32(kLightsChanged));
        // An object hidden from the viewer leaves just a shadow at its position, and the mask
        // stays as it was for the next round.
        if (can_be_hidden && object_is_hidden_from(cpu, object, viewer, true))
            eng_draw_shadow(cpu, FIELD(object, position), 500, true);
        else changed = draw_map_object(cpu, object, changed);
    }
    return changed;
}

}  // namespace

// Callers by address rely on these parameter lists, so unused parameters have to stay too.
static const TranslatedFunctions functions(kEng, {
    {0x8009796C, translated<eng_draw_map_objects>},
    {0x80099E20, translated<eng_draw_rotor>},
    {0x8009AE44, translated<eng_draw_walker>},
    {0x8009B16C, translated<eng_draw_driver>},
    {0x8009B2B4, translated<eng_draw_map_object>},
    {0x8009C24C, translated<eng_draw_giant>},
});
