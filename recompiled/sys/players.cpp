#include "sys/players.h"

#include "sys/match_settings.h"

namespace {

constexpr Ptr<PlayerRecord> players{0x8004AA70};
constexpr u32 kNever = 0xFFFFFFFF;

}  // namespace

void sys_player_record_init(Ptr<PlayerRecord> player) {
    for (u32 set : {kWonLevels, kMasteredLevels}) {
        player->levels[set] = 0;
        player->unlocked[set] = 0;
    }
    player->level_count[kWonLevels] = 1;
    player->level_count[kMasteredLevels] = 0;
    player->side = 0;
    for (Ram<u8>& letter : player->name) letter = 0;
    player->visited = 0;
    player->place = -1;
    for (LevelResult& result : player->results) {
        for (Ram<u8>& number : result.statistics) number = 0;
        result.seconds = 0;
        result.best_seconds = kNever;
    }
}

void sys_player_set_name(Ptr<PlayerRecord> player, Bytes name) {
    sdk_memcpy(FIELD(player, name), name, sizeof player->name);
}

Ptr<PlayerRecord> sys_player_current() { return sys_player_record(match_settings->player); }
Ptr<PlayerRecord> sys_player_record(u32 number) { return players + number; }

bool player_has_level(Ptr<PlayerRecord> player, u32 level, LevelSet set) {
    return level < 32 && player->levels[set] >> level & 1;
}

void sys_player_add_level(Ptr<PlayerRecord> player, u32 level, LevelSet set) {
    if (level >= 32 || player_has_level(player, level, set)) return;
    player->levels[set] |= 1u << level;
    player->level_count[set] += 1;
}

void sys_level_result_keep_best(Ptr<LevelResult> to, Ptr<LevelResult> from, bool is_won) {
    for (u32 i = 0; i < std::size(to->statistics); ++i) to->statistics[i] = from->statistics[i];
    if (is_won && from->seconds < to->best_seconds) to->best_seconds = from->seconds;
    to->seconds = from->seconds;
}

static const TranslatedFunctions functions(kSys, {
    {0x800422A8, translated<sys_level_result_keep_best>},
    {0x80042304, translated<sys_player_add_level>},
    {0x80042378, translated<sys_player_record_init>},
    {0x80042418, translated<sys_player_set_name>},
    {0x80042444, translated<sys_player_current>},
    {0x80042474, translated<sys_player_record>},
});
