#include "online/link_lines.h"

#include "host/text.h"

#include <algorithm>
#include <charconv>

// --- Pieces of lines -----------------------------------------------------------------------------------

static std::string hex(std::string_view text) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string out;
    for (const char letter : text) out += {kDigits[u8(letter) >> 4], kDigits[letter & 15]};
    return out;
}

static std::string printable_from_hex(std::string_view digits, std::size_t longest) {
    std::string text;
    for (; digits.size() >= 2 && text.size() < longest; digits.remove_prefix(2)) {
        u8 letter = 0;
        std::from_chars(digits.data(), digits.data() + 2, letter, 16);
        if (letter >= 32 && letter <= 126) text += char(letter);
    }
    return text;
}

template <class Items, class Text>
static std::string joined(const Items& items, char separator, Text text) {
    std::string out;
    for (const auto& item : items) (out += text(item)) += separator;
    if (!out.empty()) out.pop_back();
    return out;
}

static std::string replaced(std::string text, std::string_view signs, char by) {
    for (char& letter : text)
        if (signs.find(letter) != signs.npos) letter = by;
    return text;
}

static std::pair<std::string_view, std::string_view> cut(std::string_view text, char at) {  // npos: all of it
    const std::size_t end = text.find(at);
    return {text.substr(0, end), end == text.npos ? std::string_view() : text.substr(end + 1)};
}

template <class T, std::size_t N>
static void read_numbers(std::string_view text, std::array<T, N>& out) {
    const std::vector<std::string_view> numbers = split(text, ",");
    for (std::size_t i = 0; i < std::min(N, numbers.size()); i++) out[i] = T(text_number(numbers[i]));
}

// --- VGROOM --------------------------------------------------------------------------------------------

std::string link_room_line(const LauncherRoomStatus& status) {
    const auto number = [](auto value) { return std::to_string(int(value)); };
    std::string line(kRoomWord);
    const auto field = [&](const char* name, const std::string& value) { line.append(name).append(value); };
    field("stage=", number(status.stage));
    field(" host=", number(status.host));
    field(" quick=", number(status.quick));
    field(" code=", status.code.empty() ? "-" : status.code);
    field(" count=", number(status.count));
    field(" me=", number(status.me));
    field(" slots=", number(status.slots));
    field(" percent=", number(status.percent));
    field(" start=", number(status.start));
    field(" playing=", number(status.playing));
    if (!status.solo) {
        const BattleChoice& pick = status.pick;
        field(" battle=", number(status.battle));
        field(" between=", number(status.between));
        field(" players=", number(status.players));
        field(" pick=", joined(std::array{int(pick.chosen), pick.type, pick.map, pick.limit, pick.toys}, ',', number));
    }
    field(" slot=", joined(status.slot, ',', number));
    field(" ping=", joined(status.ping, ',', number));
    if (status.solo) field(" solo=", "1");
    else field(" names=", joined(status.names, ',', hex));
    field(" key=", status.key);
    field(" error=", replaced(status.error, "\r\n", ' '));  // the last one, for it may hold blanks
    return line;
}

static void read_room_field(std::string_view key, std::string_view value, LauncherRoomStatus& status) {
    constexpr std::size_t kNameLength = 15;
    const int number = text_number(value);
    const auto flag = [&](std::string_view name, bool& out) {
        if (key == name) out = number != 0;
    };
    const auto count = [&](std::string_view name, int& out) {
        if (key == name) out = number;
    };
    if (key == "stage") status.stage = RoomStage(number);
    flag("host", status.host);
    flag("quick", status.quick);
    flag("start", status.start);
    flag("playing", status.playing);
    flag("solo", status.solo);
    flag("battle", status.battle);
    flag("between", status.between);
    count("players", status.players);
    count("count", status.count);
    count("me", status.me);
    count("slots", status.slots);
    count("percent", status.percent);
    if (key == "code" && value != "-") status.code = value;
    if (key == "key") status.key = value;
    if (key == "slot") read_numbers(value, status.slot);
    if (key == "ping") read_numbers(value, status.ping);
    if (key == "pick") {
        std::array<int, 5> pick{};
        read_numbers(value, pick);
        status.pick = {pick[0] != 0, pick[1], pick[2], pick[3], pick[4]};
    }
    if (key == "names") {
        const std::vector<std::string_view> names = split(value, ",");
        for (std::size_t i = 0; i < std::min(names.size(), status.names.size()); i++)
            status.names[i] = printable_from_hex(names[i], kNameLength);
    }
}

LauncherRoomStatus link_read_room_line(std::string_view body) {
    constexpr std::string_view kError = " error=";
    LauncherRoomStatus status;
    status.valid = true;
    if (const std::size_t error = body.find(kError); error != body.npos) {
        status.error = body.substr(error + kError.size());
        body = body.substr(0, error);
    }
    for (const std::string_view field : split(body, " ")) {
        if (field.find('=') == field.npos) continue;
        const auto [key, value] = cut(field, '=');
        read_room_field(key, value, status);
    }
    return status;
}

// --- VGMAPS, VGTEXT, VGPACKS ---------------------------------------------------------------------------

std::string link_maps_line(const GameBattleData& data) {
    std::string line(kMapsWord);
    for (std::size_t map = 0; map < data.maps.size(); map++) {
        if (data.maps[map].empty()) continue;
        line += std::to_string(map) + ":" +
                joined(data.maps[map], ',',
                       [](MapBattle battle) {
                           return std::to_string(battle.mode) + "/" + std::to_string(battle.players);
                       }) +
                ";";
    }
    return line;
}

void link_read_maps(std::string_view body, GameBattleData& data) {
    data.maps.clear();
    for (const std::string_view part : split(body, ";")) {
        const auto [id, battles] = cut(part, ':');
        const s32 map = text_number(id);
        if (part.find(':') == part.npos || map < 0 || map >= kLinkMaps) continue;
        if (data.maps.size() <= std::size_t(map)) data.maps.resize(std::size_t(map) + 1);
        for (const std::string_view battle : split(battles, ","))
            if (const auto [mode, players] = cut(battle, '/'); battle.find('/') != battle.npos)
                data.maps[std::size_t(map)].push_back({text_number(mode), text_number(players)});
    }
}

std::string link_text_line(const GameBattleData& data) {
    const auto token = [](const std::string& text) { return replaced(text, " \n", '_'); };
    return std::string(kTextWord) + "limits=" + joined(data.limits, '|', token) +
           " toys=" + joined(data.toys, '|', token);
}

void link_read_text(std::string_view body, GameBattleData& data) {
    for (const std::string_view field : split(body, " ")) {
        if (field.find('=') == field.npos) continue;
        const auto [key, value] = cut(field, '=');
        if (key != "limits" && key != "toys") continue;
        std::vector<std::string>& names = key == "limits" ? data.limits : data.toys;
        names.clear();
        for (const std::string_view name : split(value, "|")) names.push_back(replaced(std::string(name), "_", ' '));
    }
}

std::string link_packs_line(const GameBattleData& data) {
    std::string line(kPacksWord);
    for (const PackEntry& pack : data.packs)
        line += std::to_string(pack.map) + "=" + replaced(pack.name, " |/\n", '_') + "/" + pack.level + "|";
    return line;
}

void link_read_packs(std::string_view body, GameBattleData& data) {
    data.packs.clear();
    data.packs_told = true;
    for (const std::string_view item : split(body, "|")) {
        if (item.find('=') == item.npos) continue;
        const auto [map, text] = cut(item, '=');
        const std::size_t slash = text.rfind('/');
        data.packs.push_back({text_number(map), replaced(std::string(text.substr(0, slash)), "_", ' '),
                              std::string(slash == text.npos ? "" : text.substr(slash + 1))});
    }
}

bool battle_fits_entries(int map, int type, int players, std::span<const MapBattle> entries) {
    constexpr int kModes[kBattleTypes] = {1, 4, 3, 2};
    if (type < 0 || type >= kBattleTypes) return false;
    const bool exact = map == 34 || (map >= 42 && map <= 44);  // their places are for a certain number of teams
    const int teams = std::min(players, 4);
    return std::any_of(entries.begin(), entries.end(), [&](MapBattle entry) {
        if (entry.mode != kModes[type]) return false;
        if (map == 0 && type == 0 && players <= kLinkPlayers) return true;
        return exact ? entry.players == teams : entry.players >= teams;
    });
}

// --- VGCHAT --------------------------------------------------------------------------------------------

std::string link_chat_line(const ChatLine& line) {
    return std::string(kChatWord) + std::to_string(line.player) + " " + (line.quick ? "1 " : "0 ") + hex(line.text);
}

ChatLine link_read_chat(std::string_view body) {
    const std::vector<std::string_view> fields = split(body, " ");
    if (fields.size() < 3) return {};
    const s32 player = text_number(fields[0]);
    if (fields[0].empty() || player < 0 || player >= kLinkPlayers) return {};
    return {player, text_number(fields[1]) != 0, printable_from_hex(fields[2], kChatLength)};
}
