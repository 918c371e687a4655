#include "launcher/maps/names.h"

#include "launcher/link/control_socket.h"
#include "levels/builder/extra_maps.h"
#include "levels/package.h"

#include <algorithm>
#include <iterator>

namespace {

struct GameMap {
    int number;
    const char* name;
};
constexpr GameMap kBattleMaps[] = {{0, "Vuviva Rade"},        {6, "Quarrelsome Quarry"},
                                   {8, "Sphinx Jinx"},        {11, "Flock Rocking Bleats"},
                                   {17, "Ice Scream"},        {21, "Chocks Wahay!"},
                                   {25, "Temple Tantrum"},    {31, "Space City"},
                                   {34, "Footie Loose"},      {42, "Flog Raw"},
                                   {43, "Slippery Pop Shot"}, {44, "Moon Goes Boom"},
                                   {35, "Virtual Brutality"}, {36, "A Nile-ation"},
                                   {37, "Chinese Burn"},      {45, "That's Rubbish"},
                                   {38, "The Running Lamb"},  {39, "Radjy Goo Goo Choppa"},
                                   {40, "Hot Doggie"},        {41, "Pork Scratchin'"}};
constexpr GameMap kStoryMaps[] = {{1, "That's Rubbish"},
                                  {2, "Bow Wow Kapow"},
                                  {3, "Piggy in the Middle"},
                                  {4, "Rong Bros"},
                                  {5, "Countryvile"},
                                  {7, "A Nile-ation"},
                                  {9, "Camel Strain"},
                                  {10, "Who'ra"},
                                  {12, "Camouflage Sabotage"},
                                  {13, "Nursery Crimes"},
                                  {14, "Ewe Fiend"},
                                  {15, "Sub Zero Hero"},
                                  {16, "Herdie Birdie"},
                                  {18, "Kill 'Em 'n' Scarpa"},
                                  {19, "Chinese Burn"},
                                  {20, "Return to Sender"},
                                  {22, "Mad Mechs"},
                                  {23, "Inflammable Cannibals"},
                                  {24, "Fumble in the Jungle"},
                                  {26, "In for a Pound"},
                                  {27, "On Yer Bike"},
                                  {28, "Gangstar"},
                                  {29, "Lava Palaver"},
                                  {30, "Bossa Nova"},
                                  {32, "Tutorial"}};

template <std::size_t count>
const char* find_name(const GameMap (&maps)[count], int number) {
    const auto map = std::ranges::find(maps, number, &GameMap::number);
    return map == std::end(maps) ? nullptr : map->name;
}

const PackEntry* custom_level(int map) {
    const std::vector<PackEntry>& packs = gamelink_battle_data().packs;
    const auto pack = std::ranges::find(packs, map, &PackEntry::map);
    return pack == packs.end() ? nullptr : &*pack;
}

constexpr int kFirstCustom = kGameMaps + int(std::size(kExtraMaps));

}  // namespace

std::string maps_level_name(int map) {
    if (const PackEntry* pack = custom_level(map)) return pack->name;
    if (map >= kGameMaps && map < kFirstCustom) return kExtraMaps[map - kGameMaps].name;
    if (const char* name = find_name(kBattleMaps, map)) return name;
    if (const char* name = find_name(kStoryMaps, map)) return name;
    return "Map " + std::to_string(map + 1);
}

std::vector<int> maps_game_levels() {
    std::vector<int> maps;
    for (const GameMap& map : kBattleMaps) maps.push_back(map.number);
    for (const GameMap& map : kStoryMaps) maps.push_back(map.number);
    return maps;
}

MapKind maps_kind(int map) {
    // Without the two extra maps, custom levels begin with their numbers.
    if (map >= kFirstCustom || (map >= kGameMaps && custom_level(map))) return MapKind::custom;
    return find_name(kStoryMaps, map) ? MapKind::story : MapKind::battle;
}

std::string maps_custom_picture_name(const std::string& level) { return "custom_" + level; }

std::string maps_picture_name(int map) {
    const PackEntry* pack = custom_level(map);
    return pack ? maps_custom_picture_name(pack->level) : "map_" + std::to_string(map);
}
