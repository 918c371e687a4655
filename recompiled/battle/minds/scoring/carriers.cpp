// What leaves measure of the carrier that a unit rides in, or wants.
#include "battle/map_objects/giant_walker.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/seats.h"
#include "battle/minds/scoring/measures.h"
#include "battle/objects/condition.h"

namespace {

// --- That it rides in --------------------------------------------------------------------------------

Measured game_score_load(Ptr<UnitMind> mind) {  // blocks that it brings along
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return carrier ? u32(carrier->cargo_count) : u32(bool(mind->unit->block));
}
Measured game_score_carrier_room(Ptr<UnitMind> mind) {
    constexpr s32 kOnFoot = 99, kTakesNone = 98, kWithoutDriving = 10;
    const Ptr<MapObject> carrier = mind->unit->carrier;
    if (!carrier) return kOnFoot;
    if (!carrier->type->cargo_capacity) return kTakesNone;
    return carrier->type->cargo_capacity - carrier->cargo_count + (carrier->driver == mind->unit ? 0 : kWithoutDriving);
}
Measured game_score_carrier_seat(Ptr<UnitMind> mind) {
    enum { kOnFoot, kDrives, kRides };
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return !carrier ? kOnFoot : carrier->driver == mind->unit ? kDrives : kRides;
}
Measured game_score_carrier_seat_role(Ptr<UnitMind> mind) {
    enum { kOnFoot, kOperates, kRides };
    const Ptr<MapObject> carrier = mind->unit->carrier;
    if (!carrier) return kOnFoot;
    if (carrier->type->turret_node < 0) return kRides;
    return game_carrier_seat_index(carrier, mind->unit) == carrier->type->operator_seat ? kOperates : kRides;
}
Measured game_score_other_riders(Ptr<UnitMind> mind) {
    enum { kNobody, kDriver, kOperator, kAnother };
    const Ptr<MapObject> carrier = mind->unit->carrier;
    if (!carrier) return kNobody;
    for (const Ptr<Actor> rider : carrier->riders) {
        if (!rider || rider == mind->unit) continue;
        return rider == carrier->driver ? kDriver : rider == carrier->operator_unit ? kOperator : kAnother;
    }
    return kNobody;
}
Measured game_score_carrier_kind(Ptr<UnitMind> mind) {
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return carrier ? carrier->type->kind : 0;
}
Measured game_score_carrier_time_left(Ptr<UnitMind> mind) {  // frames until it explodes
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return carrier && carrier->state & kMapObjectIsDying ? carrier->dying_time : kLongAgo;
}
Measured game_score_carrier_health(Ptr<UnitMind> mind) {
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return carrier ? eng_object_health_percent(carrier) : 0;
}
Measured game_score_carrier_is_armed(Ptr<UnitMind> mind) {
    const Ptr<MapObject> carrier = mind->unit->carrier;
    return carrier && carrier->weapon;
}
Measured game_score_giant_carries(Ptr<UnitMind> mind) {
    const Ptr<MapObject> carrier = mind->unit->carrier;
    const bool is_giant = carrier && carrier->kind == kKindGiantWalker;
    return is_giant && game_giant_carried_object(carrier.as<GiantWalker>()) ? 100 : 0;
}

// --- That it wants -----------------------------------------------------------------------------------

Measured game_score_wanted_carrier_distance(Ptr<UnitMind> mind) {
    return mind->wanted_carrier ? distance_to(mind->unit, mind->wanted_carrier) : 0;
}
Measured game_score_wanted_carrier_has_no_driver(Ptr<UnitMind> mind) {
    const Ptr<MapObject> carrier = mind->wanted_carrier;
    return carrier && !carrier->driver && carrier->type->seats;
}
Measured game_score_wanted_carrier_free_seats(Ptr<UnitMind> mind) {
    return mind->wanted_carrier ? game_carrier_seats_free(mind->wanted_carrier) : 0;
}
Measured game_score_wanted_carrier_top_speed(Ptr<UnitMind> mind) {
    return mind->wanted_carrier ? mind->wanted_carrier->type->top_speed * 15 >> 8 : 0;
}
Measured game_score_wanted_carrier_kind(Ptr<UnitMind> mind) {
    return mind->wanted_carrier ? mind->wanted_carrier->type->kind : 0;
}
Measured game_score_wanted_carrier_stands(Ptr<UnitMind> mind) {
    return mind->wanted_carrier && mind->wanted_carrier->speed == 0;
}

const TranslatedFunctions functions(kGame, {
    {0x800C7EC0, rated<game_score_load>},
    {0x800C7F10, rated<game_score_carrier_seat>},
    {0x800C8924, rated<game_score_wanted_carrier_distance>},
    {0x800C8968, rated<game_score_wanted_carrier_has_no_driver>},
    {0x800C89BC, rated<game_score_wanted_carrier_free_seats>},
    {0x800C937C, rated<game_score_wanted_carrier_top_speed>},
    {0x800C93C8, rated<game_score_carrier_seat_role>},
    {0x800C9570, rated<game_score_carrier_room>},
    {0x800C95E0, rated<game_score_carrier_kind>},
    {0x800C97F8, rated<game_score_other_riders>},
    {0x800C9960, rated<game_score_carrier_time_left>},
    {0x800C9BA8, rated<game_score_carrier_health>},
    {0x800C9DA8, rated<game_score_carrier_is_armed>},
    {0x800C9DEC, rated<game_score_giant_carries>},
    {0x800C9E48, rated<game_score_wanted_carrier_kind>},
    {0x800C9E84, rated<game_score_wanted_carrier_stands>},
});

}  // namespace
