#include "battle/minds/memory.h"

#include "battle/match/match.h"
#include "battle/objects/crates.h"
#include "battle/objects/references.h"
#include "battle/weapons/shot.h"
#include "battle/weapons/weapon.h"

#include <algorithm>

// --- References ------------------------------------------------------------------------------------

namespace {

template <class Object>
void refer(Ptr<UnitMind> mind, Ram<Ptr<Object>>& reference, Ptr<Object> object) {
    if (const Ptr<Object> old = reference) eng_object_refer_less(mind, old);
    if (object) eng_object_refer_to(mind, object);
    reference = object;
}

}  // namespace

void game_mind_set_other_unit(Ptr<UnitMind> mind, Ptr<Actor> unit) { refer(mind, mind->other_unit, unit); }
void game_mind_set_wanted_block(Ptr<UnitMind> mind, Ptr<Block> block) { refer(mind, mind->wanted_block, block); }
void game_mind_set_target(Ptr<UnitMind> mind, Ptr<WorldObject> object) { refer(mind, mind->target, object); }
void game_mind_set_wanted_crate(Ptr<UnitMind> mind, Ptr<Crate> crate) { refer(mind, mind->wanted_crate, crate); }
void game_mind_set_attacker(Ptr<UnitMind> mind, Ptr<WorldObject> object) { refer(mind, mind->attacker, object); }
void game_mind_set_wanted_carrier(Ptr<UnitMind> mind, Ptr<MapObject> carrier) {
    refer(mind, mind->wanted_carrier, carrier);
}
void game_mind_set_goal(Ptr<UnitMind> mind, Ptr<WorldObject> object) { refer(mind, mind->goal, object); }
void game_mind_set_found_crate(Ptr<UnitMind> mind, Ptr<Crate> crate) { refer(mind, mind->found_crate, crate); }
void game_mind_set_scenery(Ptr<UnitMind> mind, Ptr<WorldObject> object) { refer(mind, mind->chosen_scenery, object); }

// --- Points ----------------------------------------------------------------------------------------

void game_mind_set_goal_point(Ptr<UnitMind> mind, Ptr<Point> point) { mind->goal_point = *point; }

Ptr<Point> game_way_point_last(Ptr<UnitMind> mind) {
    const s32 last = mind->last_way_point;
    return last < 0 ? no_point : FIELD(mind, way_points) + u32(last);
}

Ptr<Point> game_way_point_pop(Ptr<Point> out, Ptr<UnitMind> mind) {
    *out = *game_way_point_last(mind);
    if (mind->last_way_point >= 0) mind->last_way_point -= 1;
    return out;
}

bool game_way_point_push(Ptr<UnitMind> mind, Ptr<Point> point) {
    if (mind->last_way_point + 1 >= s32(std::size(mind->way_points))) return false;
    mind->last_way_point += 1;
    mind->way_points[mind->last_way_point] = *point;
    return true;
}

void game_way_points_clear(Ptr<UnitMind> mind) { mind->last_way_point = -1; }

bool game_way_points_contain(Ptr<UnitMind> mind, Ptr<Point> point) {
    const Point* const points = mind->way_points;
    return std::any_of(points, points + mind->last_way_point + 1, [&](const Point& other) {
        return other.x == point->x && other.y == point->y && other.z == point->z && other.rest == point->rest;
    });
}

// --- Recent hits -----------------------------------------------------------------------------------

constexpr u32 kSecond = 1000;

s32 game_mind_recent_hits(Ptr<UnitMind> mind) {
    const u32 seconds = (match_clock->milliseconds - mind->hits_since) / kSecond;
    mind->recent_hits = mind->recent_hits >> std::min(seconds, 8u);
    return mind->recent_hits;
}

void game_mind_add_hit(Ptr<UnitMind> mind, s32 amount) {
    const bool is_new = match_clock->milliseconds - mind->hits_since >= kSecond;
    mind->recent_hits = is_new ? amount : s32(u32(mind->recent_hits) + u32(amount));
}

// --- Its weapon ------------------------------------------------------------------------------------

u16 game_mind_shot_radius(Ptr<UnitMind> mind) {
    const Ptr<Weapon> weapon = mind->unit->weapon;
    return weapon ? u16(weapon->type->shot->radius) : u16(0);
}
u32 game_mind_muzzle_reach(Ptr<UnitMind> mind) {
    const Ptr<Weapon> weapon = mind->unit->weapon;
    return weapon ? u32(weapon->muzzle_reach) : 0;
}

static const TranslatedFunctions functions(kGame, {
    {0x800CAEA8, translated<game_mind_set_other_unit>},
    {0x800CAEFC, translated<game_mind_set_wanted_block>},
    {0x800CB20C, translated<game_mind_shot_radius>},
    {0x800CB254, translated<game_way_point_last>},
    {0x800CB280, translated<game_way_point_pop>},
    {0x800CB2F0, translated<game_way_point_push>},
    {0x800CB334, translated<game_way_points_clear>},
    {0x800CB340, translated<game_way_points_contain>},
    {0x800CB3E4, translated<game_mind_set_target>},
    {0x800CB438, translated<game_mind_recent_hits>},
    {0x800CB494, translated<game_mind_add_hit>},
    {0x800CB4D4, translated<game_mind_set_scenery>},
    {0x800CB528, translated<game_mind_set_wanted_carrier>},
    {0x800CB57C, translated<game_mind_set_wanted_crate>},
    {0x800CB5D0, translated<game_mind_set_attacker>},
    {0x800CB624, translated<game_mind_set_goal>},
    {0x800CB678, translated<game_mind_set_goal_point>},
    {0x800CB690, translated<game_mind_set_found_crate>},
    {0x800CB6E4, translated<game_mind_muzzle_reach>},
});
