// What leaves measure of the battle as a whole: time, level, loose blocks, areas, chance.
#include "battle/areas/areas.h"
#include "battle/blocks/blocks.h"
#include "battle/blocks/bombs.h"
#include "battle/blocks/drops.h"
#include "battle/match/match.h"
#include "battle/minds/scoring/measures.h"
#include "battle/objects/scenery_setup.h"
#include "battle/objects/searches.h"
#include "battle/objects/sectors.h"
#include "battle/teams/team.h"
#include "battle/units/unit_type.h"
#include "sdk/random.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <ranges>

namespace {

Measured game_score_battle_time(Ptr<UnitMind>) { return match_clock->milliseconds / 1000; }
Measured game_score_level_number(Ptr<UnitMind>) { return match_settings->level; }
Measured game_score_random(Ptr<UnitMind>) { return sdk_rand() & 0xFF; }

// --- Things around ---------------------------------------------------------------------------------

Measured game_score_blocks_in_sector(Ptr<UnitMind> mind) {
    const Ptr<Sector> sector = mind->unit->sector;
    return sector ? eng_sector_count(sector, kCategoryBlock) : 0;
}
Measured game_score_blocks_around(Ptr<UnitMind> mind) {
    u32 blocks = 0;
    for (const Ptr<Sector> sector : eng_sectors_around(mind->unit->sector))
        blocks += eng_sector_count(sector, kCategoryBlock);
    return blocks;
}
Measured game_score_loose_blocks(Ptr<UnitMind>) { return game_blocks_count_loose(); }
Measured game_score_mega_blocks(Ptr<UnitMind>) { return *mega_block_count; }
Measured game_score_blocks_in_drop_zone(CpuState& cpu, Ptr<UnitMind> mind) {
    const StackLocal<Point> centre(cpu);
    const Ptr<DropZone> zone = game_drop_zone_nearest(centre, FIELD(mind->unit.get(), position));
    return zone ? zone->live[0] + zone->live[1] : 0;
}
Measured game_score_scenery_around(CpuState& cpu, Ptr<UnitMind> mind) {
    return eng_count_scenery_around(cpu, mind->unit->sector);
}
Measured game_score_portals(Ptr<UnitMind>) { return eng_scenery_count(kSceneryIsPortal); }
Measured game_score_routed_unit_exists(Ptr<UnitMind>) {
    for (const Ptr<PlacedUnit> unit : in_use(placed_unit_pool, placed_units))
        if (unit->type->number == kUnitRouted) return 1;
    return 0;
}
Measured game_score_time_to_explosion(Ptr<UnitMind>) {  // milliseconds until the bomb explodes
    const Ptr<Bomb> bomb = game_bomb_first();
    return bomb && bomb->flags & kBlockIsLit ? s32(u32(bomb->fuse) * 1000) / kFramesPerSecond : kLongAgo;
}

// --- Areas -----------------------------------------------------------------------------------------

Measured game_score_is_in_area_of_kind(Ptr<UnitMind> mind) {
    const Ptr<Actor> unit = mind->unit;
    for (const Ptr<Area> area : areas_at(FIELD(unit, position)) | std::views::reverse)
        if (game_area_counts_kind(area, u16(unit->type->number))) return 100;
    return 0;
}
Measured game_score_wanted_area_is_own(Ptr<UnitMind> mind) {
    return mind->area && mind->area->owner == s32(mind->unit->owner->number);
}

const TranslatedFunctions functions(kGame, {
    {0x800C7B64, rated<game_score_blocks_in_sector>},
    {0x800C7BA0, rated<game_score_blocks_around>},
    {0x800C82E0, rated<game_score_battle_time>},
    {0x800C8EE0, rated<game_score_level_number>},
    {0x800C913C, rated<game_score_loose_blocks>},
    {0x800C91FC, rated<game_score_mega_blocks>},
    {0x800C9540, rated<game_score_random>},
    {0x800C97BC, rated<game_score_scenery_around>},
    {0x800C988C, rated<game_score_is_in_area_of_kind>},
    {0x800C99B0, rated<game_score_wanted_area_is_own>},
    {0x800C9A0C, rated<game_score_blocks_in_drop_zone>},
    {0x800C9A5C, rated<game_score_routed_unit_exists>},
    {0x800C9AEC, rated<game_score_time_to_explosion>},
    {0x800C9B74, rated<game_score_portals>},
});

}  // namespace
