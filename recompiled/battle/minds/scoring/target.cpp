// What leaves measure of a unit's target: how far it is, how it fares, whose it is.
#include "battle/blocks/bases.h"
#include "battle/map_objects/map_object.h"
#include "battle/minds/memory.h"
#include "battle/minds/scoring/measures.h"
#include "battle/minds/tasks/fighting.h"
#include "battle/objects/condition.h"
#include "battle/teams/searches.h"

namespace {

Measured game_score_target_distance(Ptr<UnitMind> mind) {
    if (!mind->target) return {};
    return distance_ahead(mind->unit, mind->target);
}
Measured game_score_target_in_reach(CpuState& cpu, Ptr<UnitMind> mind) {
    return mind->target ? game_mind_target_in_reach(cpu, mind, 0) : 0;
}

// --- What it is --------------------------------------------------------------------------------------

Measured game_score_target_detail(CpuState& cpu, Ptr<UnitMind> mind) {
    return mind->target ? object_detail(cpu, mind->target) : 0;
}
Measured game_score_target_is_automatic_turret(CpuState& cpu, Ptr<UnitMind> mind) {  // a turret that fights by itself
    const Ptr<GunTurret> target = mind->target.as<GunTurret>();
    return target && object_detail(cpu, target) == kDetailMapObject && target->kind == kKindGunTurret &&
           target->is_automatic;
}
Measured game_score_target_is_players(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<Actor> target = mind->target.as<Actor>();
    return target && object_detail(cpu, target) == kDetailUnit && target->controller == kControllerPlayer;
}
Measured game_score_target_base_cells(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<WorldObject> target = mind->target;
    if (!target) return 0;
    const u32 detail = object_detail(cpu, target);
    Ptr<TeamBase> base{};
    if (detail == kDetailUnit) base = target.as<Actor>()->owner->base;
    if (detail == kDetailBase) base = target.as<TeamBase>();
    return base ? game_base_block_count(base) : 0;
}

// --- Whose it is: a unit of these teams, a carrier that one drives, or their building -------------------

template <auto has_unit, auto has_carrier, auto has_building>
Measured belongs(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<WorldObject> target = mind->target;
    const Ptr<Team> team = mind->unit->owner;
    if (!target) return 0;
    switch (object_detail(cpu, target)) {
        case kDetailUnit:
        case kDetailLargeUnit:
        case kDetailPlacedUnit: return has_unit(team, target.as<Actor>());
        case kDetailMapObject: return has_carrier(team, target.as<MapObject>());
        case kDetailBuilding: return has_building(team, target.as<Scenery>());
    }
    return 0;
}
constexpr auto game_score_target_is_own =
    belongs<eng_team_is_own_unit, eng_team_is_own_carrier, eng_team_is_own_building>;
constexpr auto game_score_target_is_enemys =
    belongs<eng_team_is_enemys_unit, eng_team_is_enemys_carrier, eng_team_is_enemys_building>;
constexpr auto game_score_target_is_allys =
    belongs<eng_team_is_allys_unit, eng_team_is_allys_carrier, eng_team_is_allys_building>;

// --- How it fares ------------------------------------------------------------------------------------

Measured game_score_target_health(Ptr<UnitMind> mind) {
    return mind->target ? eng_object_health_percent(mind->target) : 0;
}
Measured game_score_target_frost(Ptr<UnitMind> mind) { return mind->target ? frozen_percent_64ths(mind->target) : 0; }
Measured game_score_target_temperature(Ptr<UnitMind> mind) { return mind->target ? warmth_percent(mind->target) : 0; }
Measured game_score_target_camouflage(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<HoldingObject> target = mind->target.as<HoldingObject>();
    if (object_detail(cpu, mind->unit) == kDetailLargeUnit || !target) return 0;
    const u32 category = object_category(cpu, target);
    if (category != kCategoryUnit && category != kCategoryMapObject) return 0;
    return object_is_hidden_from(cpu, target, mind->unit, false) ? camouflage_percent(target) : 0;
}

// Whether it still counts. One that is hidden, or a unit that floats, is given up.
Measured game_score_target_counts(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<WorldObject> target = mind->target;
    if (!target) return 0;
    const u32 category = object_category(cpu, target);
    if (category != kCategoryUnit && category != kCategoryMapObject) return 1;
    const bool floats = category == kCategoryUnit && target.as<Actor>()->inflation;
    if (!floats && !object_is_hidden_from(cpu, target.as<HoldingObject>(), mind->unit, false)) return 1;
    game_mind_set_target(mind, {});
    return 0;
}

const TranslatedFunctions functions(kGame, {
    {0x800C7970, rated<game_score_target_distance>},
    {0x800C7CD4, rated<game_score_target_counts>},
    {0x800C7DBC, rated<game_score_target_is_automatic_turret>},
    {0x800C820C, rated<game_score_target_health>},
    {0x800C8550, rated<game_score_target_detail>},
    {0x800C85B0, rated<game_score_target_is_enemys>, kYieldsToGameCode},
    {0x800C86A8, rated<game_score_target_is_allys>, kYieldsToGameCode},
    {0x800C87A0, rated<game_score_target_is_own>, kYieldsToGameCode},
    {0x800C8898, rated<game_score_target_is_players>},
    {0x800C8A08, rated<game_score_target_camouflage>},
    {0x800C8BC8, rated<game_score_target_frost>},
    {0x800C8E88, rated<game_score_target_in_reach>},
    {0x800C9060, rated<game_score_target_base_cells>},
    {0x800C9730, rated<game_score_target_temperature>},
});

}  // namespace
