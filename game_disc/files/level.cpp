// The level: a garden on a table.
#include "game_disc/files/files.h"
#include "game_disc/files/ground.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/record.h"
#include "game_disc/files/scenery.h"
#include "game_disc/files/script.h"

#include "battle/areas/areas.h"
#include "battle/level/entries.h"
#include "battle/level/settings.h"
#include "battle/objects/crate_drops.h"
#include "battle/objects/scenery_setup.h"
#include "battle/teams/start.h"

#include <cstdlib>

namespace {

// --- The plan ----------------------------------------------------------------------------------------
// A quarter of the garden, seen from above: the north-west, with the middle of the garden at its lower right. The other
// quarters are the same, turned. Each letter stands for a corner of the ground's cells, 512 units apart.
//     .  grass    :  gravel    ,  soil    ~  pond    =  the table's boards
//     T  tree     b  bush      l  lantern     o  pot     h  hedge, four cells long     r  rock     H  house
//     F  flag pole     C  cup      B  book     S  beacon     m  mushroom     f  flowers
constexpr std::string_view kPlan = R"(
================================
================================
================================
======================B=========
================================
================================
================================
===========C====================
================================
===============..h...h...h...h==
============...................:
===========..b.....T...,,f....::
==========T...........f,f,f..o::
=========..............,,,....::
=========.....F..............l::
=========...H:::::.......b...:::
=======..b.:::::::...........::l
=======h..:::::::::.....T...::::
=======...:::::::::::.....::::::
=======...:::::::::::::::::::::.
=======....:::::::::::::::::::..
=======h.l..:::::......:::::....
=======......:::..m....l:::.....
=======.......::......b.::......
=======..T....:::.......::...~~.
=======h.......::......r:..~~~~.
=======...f,...:::......:.~~~~~.
=======...,f,..l::.....::.~~~~~.
=======....,,....::...:::..~~~..
=======h..........:::::::l......
=======...Tm..r...::::::::....l:
========.....o....:::::::::..:::
========l:::::::::::::S:::::::::
)";
constexpr s32 kHalf = kGroundCells / 2;
static_assert(kPlan.size() == (kHalf + 1) * (kHalf + 1) + 1);

struct Corner {
    s32 x, z;  // in cells from the middle
};

// Where the quarter has what stands there.
constexpr Corner in_quarter(Corner at) {
    while (!(at.x < 0 && at.z >= 0) && (at.x || at.z)) at = {at.z, -at.x};
    return at;
}

char letter_at(Corner corner) {
    const Corner at = in_quarter(corner);
    return at.x == 0 ? ':' : kPlan[u32(1 + (kHalf - at.z) * (kHalf + 1) + at.x + kHalf)];
}

Material material_at(Corner corner) {
    switch (letter_at(corner)) {
        case ':':
        case 'S':
            return kGravel;
        case ',':
        case 'f':
            return kSoil;
        case '~':
            return kPond;
        case '=':
        case 'B':
        case 'C':
            return kBoards;
        default:
            return kGrass;
    }
}

struct Thing {
    char letter;
    SceneryModel model;
    SceneryKindNumber kind;
};
constexpr Thing kThings[] = {{'T', kTree, kPlant},     {'b', kBush, kPlant},    {'l', kLantern, kWood},
                             {'o', kPot, kPottery},    {'h', kHedge, kPlant},   {'r', kRock, kStone},
                             {'H', kHouse, kBuilding}, {'F', kFlagPole, kWood}, {'S', kBeacon, kStone},
                             {'m', kMushroom, kPlant}, {'f', kFlowers, kPlant}, {'C', kCup, kStone},
                             {'B', kBook, kStone}};
struct Parked {
    Corner place;
    SceneryKindNumber vehicle;
    s16 heading;  // 4096 a turn
};
constexpr Parked kParked[] = {{{-10, 11}, kMatchboxStands, 1536}, {{10, -11}, kMatchboxStands, 3584},
                              {{11, 10}, kMatchboxStands, 2560},  {{-11, -10}, kMatchboxStands, 512},
                              {{-4, 1}, kThimbleStands, 1024},    {{4, -1}, kThimbleStands, 3072}};

// --- Its shape ---------------------------------------------------------------------------------------

struct Hill {  // in the quarter, and so in all of them
    Corner top;
    s32 radius, height;  // in cells, and in steps of 64 units
    s32 plateau = 0;     // that is flat on top, in cells
};
constexpr Hill kHills[] = {
    {{-8, 19}, 5, 8, 1}, {{-20, 5}, 5, 7, 1}, {{-3, 6}, 5, -5, 2},  // the pond
};

s32 height_of(const Hill& hill, Corner at) {
    const s32 x = 16 * (at.x - hill.top.x), z = 16 * (at.z - hill.top.z);
    const s32 way = std::max(root(x * x + z * z) - 16 * hill.plateau, 0), slope = 16 * (hill.radius - hill.plateau);
    if (way >= slope) return 0;
    const s32 left = slope - way;  // rises softly, and flattens again
    return hill.height * left * left / slope * (3 * slope - 2 * left) / (slope * slope);
}

s16 height_at(Corner corner) {
    constexpr s32 kWall = 64;  // around the table, so that nobody looks into nothing
    s32 height = std::max(std::abs(corner.x), std::abs(corner.z)) > kHalf - 2 ? kWall : 0;
    for (int turn = 0; turn < 4; ++turn) {  // a hill may reach into the next quarter
        for (const Hill& hill : kHills) height += height_of(hill, corner);
        corner = {corner.z, -corner.x};
    }
    return s16(height);
}

// --- The level's files ---------------------------------------------------------------------------------

constexpr u16 kLevel = 0;

template <class Thing, s32 kSide, class Rule>
void fill(Grid<Thing, kSide>& grid, const Rule& rule) {
    for (s32 row = 0; row < kSide; ++row)
        for (s32 column = 0; column < kSide; ++column) grid.at(row, column) = rule(row, column);
}

// A quarter turn of the plan turns the things too.
void place_scenery(LevelGround& ground) {
    for (u16 model = 0; model < kSceneryModels; ++model) {
        ModelName name{};
        std::string_view(scenery_name(SceneryModel(model))).copy(name.data(), name.size());
        ground.models.push_back(name);
    }
    for (s32 z = 0; z <= kHalf; ++z)
        for (s32 x = -kHalf; x < 0; ++x)
            for (const Thing& thing : kThings) {
                if (thing.letter != letter_at({x, z})) continue;
                const bool runs_north =
                    thing.model == kHedge && (letter_at({x, z + 4}) == 'h' || letter_at({x, z - 4}) == 'h');
                Corner at{x, z};
                for (s16 turn = runs_north; turn < 4 + runs_north; ++turn, at = {at.z, -at.x})
                    ground.objects.push_back({s16(thing.model), 0, s16(8 * (at.x + kHalf)), height_at(at),
                                              s16(8 * (kHalf - at.z)), thing.kind, 0, s16(1024 * turn & 4095), 0, 0});
            }
}

void park_vehicles(LevelGround& ground) {
    for (const Parked& parked : kParked)
        ground.further_objects.push_back({0, 0, s16(8 * (parked.place.x + kHalf)), 0, s16(8 * (kHalf - parked.place.z)),
                                          parked.vehicle, 0, parked.heading, 0, 0});
}

LevelGround make_ground() {
    LevelGround ground;
    place_scenery(ground);
    park_vehicles(ground);
    fill(ground.heights, [](s32 row, s32 column) { return height_at({column - kHalf, row - kHalf}); });
    fill(ground.cells, [](s32 row, s32 column) {
        const s32 x = column - kHalf, z = row - kHalf;
        const std::array corners = {material_at({x, z + 1}), material_at({x + 1, z + 1}), material_at({x + 1, z}),
                                    material_at({x, z})};
        PndCell cell{};
        cell.look = ground_cell_look(corners, u32(grain(column, row)));
        return cell;
    });
    return ground;
}

ZoneMap make_zones() {
    ZoneMap zones;
    fill(zones, [](s32 row, s32 column) {
        const Corner corner{column / 2 - kHalf, row / 2 - kHalf};
        return u8(material_at(corner) == kBoards ? kNoGo : kOpenGround);
    });
    return zones;
}

constexpr Corner kBeacons[] = {{-10, 0}, {0, 10}, {10, 0}, {0, -10}};
constexpr Corner kBlocksFall[] = {{0, 0}, {-7, 8}, {8, 7}, {7, -8}, {-8, -7}};
// Every now and then something falls from the sky.
constexpr Corner kCratesFall[] = {{0, 4}, {4, 0}, {0, -4}, {-4, 0}, {-10, 3}, {3, 10}, {10, -3}, {-3, -10}};
constexpr u16 kFallingCrates[] = {62, 62, 63, 64, 65, 68, 83, kEntryPepperPot, kEntryAcornSling};

constexpr u32 kTeams = 4;
constexpr PldBase kBases[kTeams] = {{-13 * kCellSize, 13 * kCellSize},
                                    {12 * kCellSize, -14 * kCellSize},
                                    {13 * kCellSize, 12 * kCellSize},
                                    {-14 * kCellSize, -13 * kCellSize}};

LevelPlaces make_places() {
    LevelPlaces places{};
    places.blocks.fill(FileBytes(4));
    const auto block = [&](PldBlock number) -> FileBytes& { return places.blocks[number] = {}; };
    FileBytes& bases = block(kPldBases);
    put_words(bases, {std::size(kBases)});
    for (const PldBase& base : kBases) builder_put(bases, base);
    put_words(block(kPldFocusPoints), {1, 0, 0});
    FileBytes& zones = block(kPldCrateZones);  // a place in each quarter, and the middle
    put_words(zones, {std::size(kBlocksFall)});
    for (const Corner& place : kBlocksFall) put_words(zones, {1, 128 * (64 + 2 * place.z) + 64 + 2 * place.x});
    FileBytes& crates = block(kPldDropPoints);
    put_words(crates, {std::size(kCratesFall)});
    for (const Corner& place : kCratesFall)
        builder_put(crates, std::array{s16(kCellSize * place.x), s16(kCellSize * place.z)});
    return places;
}

FileBytes make_level() {
    return bind_write(std::vector<PackageFile>{
        {"GROUND.TIM", ground_tiles()},
        {"TEXTURES.BIN", bind_write(scenery_textures())},
        {"MODELS.BIN", bind_write(scenery_models())},
        {"PLACES.PLD", builder_write_pld(make_places())},
        {"MAP.PND", builder_write_pnd(make_ground())},
        {"WALLS.CL2", FileBytes(4)},
        {"KINDS.PTH", builder_write_pth(make_zones())},
    });
}

// --- Settings, toys, teams -------------------------------------------------------------------------------

FileBytes make_settings() {
    FileBytes file;
    put_words(file, {kAllLevels});
    for (u32 level = 0; level < kAllLevels; ++level)
        put_record<LevelRecord>(file, [](LevelRecord& record) {
            record.gravity = 90;  // from 100 on vehicles never come to rest
            record.highest_temperature = 60;
            record.drop_interval = 60;
            record.crate_zones = 1;
            record.slot_entries[0] = record.slot_entries[1] = -1;
        });
    put_words(file, {1, std::size(kFallingCrates)});
    put_record<CrateZoneRow>(file, [](CrateZoneRow& zone) {
        zone.start = 10;  // seconds
        zone.point_count = std::size(kCratesFall);
        zone.kind_count = std::size(kFallingCrates);
    });
    for (const u16 entry : kFallingCrates) put_words(file, {entry});
    put_words(file, {0});
    return file;
}

// What is in blocks of one, two and four cells, in towers, houses and walls, and in the same of mega blocks. Nothing
// may be empty: whoever breaks it has built it.
FileBytes make_toys() {
    constexpr std::pair<EntryNumber, EntryNumber> kContents[] = {
        {kEntryPepperPot, kEntryAcornSling}, {kEntryAcornSling, kEntryAcornSling}, {kEntryFighter, kEntryFighter},
        {kEntryMatchbox, kEntryThimble},     {kEntryFighter, kEntryFighter},       {kEntryThimble, kEntryThimble}};
    FileBytes file;
    put_words(file, {0});
    for (const auto& [toy, mega] : kContents) {
        builder_put(file, u16(toy));
        builder_put(file, s16(mega));
    }
    return file;
}

FileBytes make_teams() {
    constexpr u32 kUnitsOfTeam = 3;
    FileBytes file;
    put_words(file, {kAllLevels, kTeams});
    for (u32 level = 0; level < kAllLevels; ++level) put_words(file, {kTeams, 0});
    for (u32 team = 0; team < kTeams; ++team) put_words(file, {kUnitsOfTeam, 0});
    for (u32 i = 0; i < kUnitsOfTeam; ++i)
        put_record<StartUnit>(file, [](StartUnit& unit) {
            unit.kind = kFighter;
            unit.weapon = unit.map_object = -1;
        });
    return file;
}

// --- Who has won -------------------------------------------------------------------------------------------

constexpr ScriptCell cell_of(Corner place) { return {u32(64 + 2 * place.x), u32(64 + 2 * place.z)}; }

// Who was last alone at a beacon holds it, and gives it its colour. With points it pays as long as that lasts.
void add_beacons(Script& script, u16 points) {
    constexpr u32 kReach = 3;
    constexpr s32 kPause = 5000;  // milliseconds
    for (const Corner& place : kBeacons) {
        const auto [column, row] = cell_of(place);
        const u32 held = script.area({.kind = kAreaIsHeld,
                                      .from = {column - kReach, row - kReach},
                                      .to = {column + kReach - 1, row + kReach - 1}});
        const u32 timer = script.area({.kind = kAreaTimer});
        const u32 starts_timer = script.condition(timer, kStartsTimer, 0);
        script.trigger({.kind = kTriggerShowsOwner,
                        .conditions = {script.condition(held, kIsHeldAnew, 1), starts_timer},
                        .scenery = {{column, row}}});
        if (!points) continue;
        script.trigger({.kind = kTriggerOpensZones,
                        .conditions = {script.condition(timer, kCountIsAbove, kPause), starts_timer},
                        .points = points});
    }
}

// A team wins when nobody is left of the others. The game adds that its players lose when nobody of them is left.
FileBytes last_one_wins() {
    Script script;
    std::vector<u32> is_beaten;
    for (u16 team = 0; team < kTeams; ++team)
        is_beaten.push_back(script.condition(script.area({.teams = {team}}), kCountIs, 0));
    for (u16 team = 0; team < kTeams; ++team) {
        std::vector<u32> others = is_beaten;
        others.erase(others.begin() + team);
        script.rule(kRuleSurvivorsWin, others, {team});
    }
    add_beacons(script, 0);
    return script.file();
}

// Who has held the beacons longest when time is up.
FileBytes keepers_win() {
    constexpr u32 kFiveMinutes = 300000;
    Script script;
    add_beacons(script, 1);
    script.rule(kRuleMostPointsWin, {}, {});
    return script.file(kFiveMinutes);
}

// --- What crates, slots and icons name ---------------------------------------------------------------------------

struct EntryOfToy {
    EntryNumber entry;
    LevelEntryCategory category;
    u16 value;
};
constexpr EntryOfToy kToys[] = {
    {kEntryFighter, kEntryUnit, kFighter},        {kEntryPopgun, kEntryWeapon, kPopgun},
    {kEntryPepperPot, kEntryWeapon, kPepperPot},  {kEntryAcornSling, kEntryWeapon, kAcornSling},
    {kEntryMatchbox, kEntryMapObject, kMatchbox}, {kEntryThimble, kEntryMapObject, kThimble}};

// Those that the game knows by their numbers, from 62 on.
constexpr u16 kFirstCrate = 62;
constexpr CrateToken kCrates[] = {
    kHeartToken,    kCorkToken,     kBoltToken,     kStarToken,      // strength, ammunition, speed, strong
    kHeartToken,    kCorkToken,     kShieldToken,   kBoltToken,      // all strength, all ammunition, shield, jets
    kBalloonToken,  kQuestionToken, kQuestionToken, kQuestionToken,  // hovering, for the base
    kQuestionToken, kStarToken,     kBalloonToken,  kFlakeToken,     // sees the hidden, carried off, frozen
    kBalloonToken,  kBoltToken,     kFlakeToken,    kCorkToken,      // inflated, hasty, skates, heavy
};

enum CrateAmount : u16 { kPoints, kSeconds, kAmounts };

FileBytes make_entries() {
    constexpr int kFirstSprite = 9;
    FileBytes file;
    put_words(file, {kAllEntries});
    for (u16 entry = 0; entry < kAllEntries; ++entry)
        put_record<LevelEntrySource>(file, [&](LevelEntrySource& source) {
            for (const EntryOfToy& toy : kToys)
                if (toy.entry == entry) source.category = toy.category, source.value = toy.value;
            if (entry < kFirstCrate) return;
            const u32 crate = entry - kFirstCrate;
            source.value = crate < 2 ? kPoints : kSeconds;
            source.sprite =
                s16(kFirstCrateToken - kFirstSprite + (crate < std::size(kCrates) ? kCrates[crate] : kQuestionToken));
        });
    return file;
}

}  // namespace

void add_level(GameFiles& files) {
    files[213 + kLevel] = make_level();
    files[455] = make_teams();
    files[259 + kLastOneWins] = last_one_wins();
    files[259 + kKeepersWin] = keepers_win();
    put_member(files, kBattleData, 0, {"TOYS.BIN", make_entries()});
    FileBytes amounts;
    put_words(amounts, {kAmounts, 50, 20, 0, 0});
    put_member(files, kBattleData, 1, {"AMOUNTS.BIN", amounts});
    put_member(files, kBattleNumbers, 0, {"LEVELS.BIN", make_settings()});
    put_member(files, kBattleData, 5, {"SCENERY.BIN", kinds_of_scenery()});
    for (u32 level = 0; level < kAllLevels; ++level)
        put_member(files, kBattleData, 10 + level, {"TOYS_BT_" + std::to_string(level) + ".BIN", make_toys()});
}
