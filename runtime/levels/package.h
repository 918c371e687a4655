// Custom levels as players share them: a .vgmap file is a ZIP archive of a manifest, the level's own files, and perhaps
// rules, pictures and music. Read alike by the game, the launcher, and whoever gets a package from an online game's
// host.
#pragma once
#include "levels/bytes.h"

#include <optional>
#include <string_view>

enum BattleMode : u32 { kDeathmatch = 1, kBombball = 2, kDomination = 4, kCapture = 8 };

constexpr s32 kGameMaps = 46;  // numbers of the game's own maps end before this
constexpr u32 kMostPackageMegabytes = 32;

struct LevelBattle {
    u32 type;  // a BattleMode
    s32 players = 4;
    s32 rules = -1;  // the game's map whose rules it takes; -1: its own
};
struct CratePair {
    u32 normal, mega;
};
struct CrateZoneRow {
    s32 values[10];
};
struct RuleFile {
    u32 mode;
    std::vector<u8> data;
};
struct LevelTexture {
    u64 hash;             // of the texels that it replaces
    std::vector<u8> png;  // still packed
};

struct CustomLevel {
    std::string path;
    std::string id, version, name, author, description;
    s32 base = -1;       // the game's map that it builds on
    s32 made_from = -1;  // the map it was made from, where its maker says so
    u32 modes = 0;       // of BattleMode; 0: every one
    std::vector<LevelBattle> battles;
    std::vector<CratePair> crates;  // six or none
    std::vector<CrateZoneRow> zones;
    bool has_zones = false;  // an empty list means no zones, no list the base map's
    std::vector<RuleFile> rule_files;
    std::vector<PackageFile> unit_files;
    std::vector<u32> loading_pixels;  // RGBA, red in the low byte
    u32 loading_width = 0, loading_height = 0;
    s32 music = -1;             // one of the game's tracks
    std::vector<u8> music_mp3;  // the level's own; empty: none
    std::vector<u8> level_bind;
    std::vector<LevelTexture> textures;
    u64 package_hash = 0;
};

// False with one message that tells the player what is wrong with the package. Any thread.
bool package_open(std::span<const u8> package, const std::string& path, CustomLevel& level, std::string& error);

std::vector<std::string> package_list_folder(const std::string& folder);  // the paths of its packages, sorted by name

// The texels' hash that a replacement picture is named after: "0123456789abcdef.png".
std::optional<u64> texpack_parse_name(std::string_view name);

// FNV-1a. Machines of an online game compare these values, so neither it nor the start value can change.
constexpr u64 kPackageHashStart = 0x14650FB0739D0383;
u64 package_hash_bytes(std::span<const u8> data, u64 start = kPackageHashStart);
