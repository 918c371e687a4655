// The lines that the game tells its launcher, one a datagram: each has its record here, a writer for the game and a
// reader for the launcher. What is damaged in a line keeps its default.
#pragma once
#include "host/types.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

constexpr int kLinkPlayers = 6;

enum class RoomStage {
    none,
    searching,      // or asking the server for a room
    connecting,     // to the host
    getting_cards,  // the host's memory cards
    waiting,        // in the waiting room
    starting,
    leaving,
    gone,  // or failed
    getting_map
};
enum class SlotState { empty, joining, in, ready };

struct BattleChoice {
    bool chosen = false;
    int type = 0, map = 0, limit = 0, toys = 0;
    friend bool operator==(const BattleChoice&, const BattleChoice&) = default;
};

// VGROOM: the waiting room, or what the match is doing.
struct LauncherRoomStatus {
    bool valid = false;  // a line has come
    RoomStage stage = RoomStage::none;
    bool host = false, quick = false, solo = false;
    bool start = false;  // the host may start
    bool playing = false, battle = false;
    bool between = false;  // between two battles
    int players = 0;       // in the session
    int count = 0;         // in the room
    int me = 0;            // this machine's slot; the host's is 0
    int slots = kLinkPlayers;
    int percent = 0;  // of what is being fetched
    BattleChoice pick;
    std::array<SlotState, kLinkPlayers> slot{};
    std::array<int, kLinkPlayers> ping{-1, -1, -1, -1, -1, -1};  // milliseconds, -1: unknown
    std::string code, error;
    std::array<std::string, kLinkPlayers> names;
    std::string key;  // the word of the option --control-key: by it the launcher knows its game
    friend bool operator==(const LauncherRoomStatus&, const LauncherRoomStatus&) = default;
};
std::string link_room_line(const LauncherRoomStatus&);
LauncherRoomStatus link_read_room_line(std::string_view body);

// VGMAPS, VGTEXT and VGPACKS: what battles the game can play.
struct MapBattle {
    int mode, players;  // the game's own number of the mode, and for how many the map has places
    friend bool operator==(const MapBattle&, const MapBattle&) = default;
};
struct PackEntry {  // a custom level that the game shows as one of its maps
    int map;
    std::string name, level;
    friend bool operator==(const PackEntry&, const PackEntry&) = default;
};
constexpr int kLinkMaps = 64, kLimitNames = 5, kToyNames = 25;
struct GameBattleData {
    std::vector<std::vector<MapBattle>> maps;  // by the map's number
    std::vector<std::string> limits, toys;
    std::vector<PackEntry> packs;
    bool packs_told = false;  // there may be none

    bool complete() const { return !maps.empty() && limits.size() == kLimitNames && toys.size() == kToyNames; }
};
std::string link_maps_line(const GameBattleData&);
std::string link_text_line(const GameBattleData&);
std::string link_packs_line(const GameBattleData&);
void link_read_maps(std::string_view body, GameBattleData&);
void link_read_text(std::string_view body, GameBattleData&);
void link_read_packs(std::string_view body, GameBattleData&);

constexpr int kBattleTypes = 4;  // Death Match, Bomb Ball, Domination, Capture
bool battle_fits_entries(int map, int type, int players, std::span<const MapBattle> entries);

// VGCHAT
struct ChatLine {
    int player = 0;
    bool quick = false;  // one of the ready-made lines
    std::string text;    // printable ASCII
};
constexpr std::size_t kChatLength = 80;
std::string link_chat_line(const ChatLine&);
ChatLine link_read_chat(std::string_view body);  // without text when it is damaged

// A line begins with its word and the version of the link.
constexpr std::string_view kRoomWord = "VGROOM 1 ", kMapsWord = "VGMAPS 1 ", kTextWord = "VGTEXT 1 ",
                           kPacksWord = "VGPACKS 1 ", kChatWord = "VGCHAT 1 ", kByeWord = "VGBYE 1 ";
