// Where a weapon's shots leave it: nodes of its own model, or of the map object that carries it.
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/map_objects.h"
#include "battle/models/model.h"
#include "battle/shapes/vectors.h"
#include "battle/units/unit.h"
#include "battle/weapons/firing.h"
#include "sdk/drawing/gte.h"
#include "sdk/text.h"

#include <algorithm>
#include <cstdlib>

namespace {

// What a node's name begins with
struct NodeName {
    Text name;
    s32 length;

    bool fits(Ptr<ModelNode> node) const { return sdk_strncmp(name, FIELD(node, name), length) == 0; }
};
constexpr NodeName kMountMuzzle{{0x800C5514}, 6}, kOtherMountMuzzle{{0x800C551C}, 6}, kExhaust{{0x800C5524}, 6};
constexpr NodeName kFirstWeaponMuzzle{{0x800C552C}, 6}, kSecondWeaponMuzzle{{0x800C5534}, 6};
constexpr NodeName kMuzzle{{0x800C553C}, 4}, kOtherMuzzle{{0x800C5544}, 4};
constexpr Text kHandNode{0x800C554C}, kUnreadNode{0x800C5558};  // compared whole

Ptr<ModelPart> nearest_part(Ptr<WorldObject> object) {
    if (!object || !object->model || !object->model->set) return {};
    return object->model->set->parts[0];
}

// Notes the first nodes that are muzzles, as many as there is room for.
template <class IsMuzzle>
void find_muzzles(Weapon& weapon, Ptr<ModelPart> part, IsMuzzle is_muzzle) {
    u32 found = 0;
    const u32 nodes = part ? part->count : 0;
    for (u32 i = 0; i < nodes && found < std::size(weapon.muzzles); ++i)
        if (is_muzzle(part->nodes + i)) weapon.muzzles[found++] = u16(i);
    weapon.muzzle_count = u16(found);
    weapon.muzzle = 0;
}

}  // namespace

// Finds muzzles and exhausts in the holder's model.
static void game_weapon_find_mounts(Ptr<Weapon> weapon) {
    const Ptr<ModelPart> part = nearest_part(weapon->holder);
    find_muzzles(*weapon, part,
                 [](Ptr<ModelNode> node) { return kMountMuzzle.fits(node) || kOtherMountMuzzle.fits(node); });
    constexpr u32 kExhausts = 2;
    u32 found = 0;
    const u32 nodes = part ? part->count : 0;
    for (u32 i = 0; i < nodes && found < kExhausts; ++i)
        if (kExhaust.fits(part->nodes + i)) exhaust_points[found++] = part->nodes[i].position;
}

void game_weapon_find_muzzles(CpuState& cpu, Ptr<Weapon> weapon) {
    constexpr u16 kWithOtherMuzzles[] = {37, 40, 86, 87};
    cpu_enter(cpu);
    const u16 type = weapon->type->number;
    const Ptr<MapObject> mount = weapon->holder && object_category(cpu, weapon->holder.get()) == kCategoryMapObject
                                     ? weapon->holder.as<MapObject>()
                                     : Ptr<MapObject>{};
    if (type == kPullingWeapon || (type == 0 && mount && mount->type_number == kGiantWalkerId)) {
        game_weapon_find_mounts(weapon);
    } else if (mount) {
        const bool is_first = mount->type && u16(mount->type->weapons[0]) == type;
        const NodeName& name = is_first ? kFirstWeaponMuzzle : kSecondWeaponMuzzle;
        find_muzzles(*weapon, nearest_part(mount), [&](Ptr<ModelNode> node) { return name.fits(node); });
    } else if (weapon->model) {
        const bool has_others = std::ranges::count(kWithOtherMuzzles, type);
        find_muzzles(*weapon, nearest_part(weapon), [&](Ptr<ModelNode> node) {
            return kMuzzle.fits(node) || (has_others && kOtherMuzzle.fits(node));
        });
    }
}

void game_weapon_find_hand_node(Ptr<Weapon> weapon) {
    const Ptr<ModelPart> part = nearest_part(weapon);
    const u32 nodes = part ? part->count : 0;
    for (u32 i = 0; i < nodes; ++i) {
        const Text name = FIELD(part->nodes + i, name);
        if (sdk_strcmp(kHandNode, name) == 0) weapon->hand_node = u16(i);
        else if (sdk_strcmp(kUnreadNode, name) == 0) weapon->unread_node = u16(i);
    }
}

// --- In the world ------------------------------------------------------------------------------------

namespace {

// The origin, where the model does not have it or there is no model.
Vector place_of_node(Ptr<ModelPart> part, u32 node) {
    return part && node < part->count ? vector_of(part->nodes[node].position) : Vector{};
}

// A turning weapon stands on the pivot of its map object.
const Point& base_of(const Weapon& weapon, Ptr<Weapon> self, bool is_mounted) {
    const Ptr<HoldingObject> holder = weapon.holder;
    if (is_mounted) {
        const MapObject& mount = *holder.as<MapObject>();
        for (u32 i = 0; i < 2; ++i)
            if (mount.mounted_weapons[i] == self && mount.type && mount.type->weapon_turns[i]) return mount.pivot;
    }
    return holder->position;
}

Vector turned(const Vector& v, GteAddend addend) {
    gte_load_ir(v.x, v.y, v.z);
    gte_execute(gte_multiply(kGteByRotation, kGteOfIr, addend));
    return gte_ir();
}

}  // namespace

void game_weapon_find_muzzle_point(CpuState& cpu, Ptr<Weapon> weapon) {
    cpu_enter(cpu);
    const Ptr<HoldingObject> holder = weapon->holder;
    if (!holder) return;
    const bool is_mounted = object_category(cpu, holder) == kCategoryMapObject;
    const Ptr<ModelPart> part = nearest_part(is_mounted ? holder.as<WorldObject>() : weapon.as<WorldObject>());
    const Vector grip = is_mounted ? Vector{} : place_of_node(part, holder.as<Actor>()->hand_numbers[1]);
    const Vector muzzle = place_of_node(part, weapon->muzzles[weapon->muzzle % std::size(weapon->muzzles)]);
    const Vector from_grip = short_vector(muzzle.x - grip.x, muzzle.y - grip.y, muzzle.z - grip.z);
    weapon->muzzle_reach = u32(std::max(std::abs(from_grip.x), std::abs(from_grip.z)));

    gte_load_matrix(kGteRotation, FIELD(holder, aim_pitch_matrix));
    const Vector raised = turned(from_grip, kGtePlusNothing);
    gte_load_matrix(kGteRotation, FIELD(holder, aim_yaw_matrix));
    const Vector aimed = turned(raised, kGtePlusNothing);
    gte_load_translation(aimed.x, aimed.y, aimed.z);
    const Vector place = turned(grip, kGtePlusTranslation);
    const Point& base = base_of(*weapon, weapon, is_mounted);
    store(weapon->muzzle_point, {base.x + place.x, base.y + place.y, base.z + place.z});
}

static const TranslatedFunctions functions(kGame, {
    {0x801037F0, translated<game_weapon_find_mounts>},
    {0x8010394C, translated<game_weapon_find_muzzles>},
    {0x80103C84, translated<game_weapon_find_hand_node>},
    {0x80103D80, translated<game_weapon_find_muzzle_point>},
});
