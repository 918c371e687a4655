// What the game remembers of its three players. The memory card keeps it.
#pragma once
#include "console/calls.h"
#include "sdk/memory.h"

constexpr u32 kPlayers = 3, kLevels = 46;

struct LevelResult {
    Ram<u8> statistics[8];
    Ram<u32> seconds, best_seconds;  // best: 0xFFFFFFFF for never won
};
static_assert(sizeof(LevelResult) == 16);

enum LevelSet : u32 { kWonLevels, kMasteredLevels };

struct PlayerRecord {
    Ram<u32> levels[2];      // a bit for each, by LevelSet
    Ram<u8> level_count[2];  // how many these are; the first level is open from the start
    Ram<u16> unused;
    Ram<u32> unlocked[2];
    Ram<u32> unused2;
    Ram<u16> side;
    Ram<u8> name[12];  // a name that fills it has no 0 behind it
    Ram<u16> visited;  // places of the ROT screen
    Ram<s16> place;    // there; -1: none
    Ram<u16> unused3;
    LevelResult results[kLevels];
};
static_assert(sizeof(PlayerRecord) == 780);

void sys_player_record_init(Ptr<PlayerRecord>);
void sys_player_set_name(Ptr<PlayerRecord>, Bytes name);  // all 12 bytes

Ptr<PlayerRecord> sys_player_current();
Ptr<PlayerRecord> sys_player_record(u32 number);

bool player_has_level(Ptr<PlayerRecord>, u32 level, LevelSet);  // levels from 32 on belong to no set
void sys_player_add_level(Ptr<PlayerRecord>, u32 level, LevelSet);
void sys_level_result_keep_best(Ptr<LevelResult> to, Ptr<LevelResult> from, bool is_won);
