#include "launcher/link/control_socket.h"

#include "online/udp.h"

#include <optional>

static struct {
    UdpSocket socket;
    std::optional<UdpAddress> game;  // who spoke first
    bool room_heard = false;
    GameBattleData battles;
    std::vector<ChatLine> chat;
    bool chat_arrived = false;
    std::string bye_reason;
} control;

u16 gamelink_open_control_socket() {
    control = {};
    return control.socket.open({kLoopback, 0}) ? control.socket.port() : 0;
}

void gamelink_close_control_socket() {
    control.socket.close();
    control.game.reset();
    control.room_heard = false;
}

static void take_chat(std::string_view body) {
    constexpr std::size_t kLongestLog = 50;
    control.chat_arrived = true;
    ChatLine line = link_read_chat(body);
    if (line.text.empty()) return;
    control.chat.push_back(std::move(line));
    if (control.chat.size() > kLongestLog) control.chat.erase(control.chat.begin());
}

void gamelink_feed_line(std::string_view line) {
    const auto body = [&](std::string_view word) { return line.substr(word.size()); };
    if (line.starts_with(kMapsWord)) link_read_maps(body(kMapsWord), control.battles);
    else if (line.starts_with(kTextWord)) link_read_text(body(kTextWord), control.battles);
    else if (line.starts_with(kPacksWord)) link_read_packs(body(kPacksWord), control.battles);
    else if (line.starts_with(kByeWord)) control.bye_reason = body(kByeWord);
    else if (line.starts_with(kChatWord)) take_chat(body(kChatWord));
}

bool gamelink_read_lines(LauncherRoomStatus& status) {
    if (!control.socket.is_open()) return false;
    u8 buffer[4096];
    std::string room;
    UdpAddress from;
    while (const std::optional<std::size_t> size = control.socket.receive(buffer, from)) {
        const std::string_view line(reinterpret_cast<const char*>(buffer), *size);
        if (!line.starts_with("VG") || from.host != kLoopback || from != control.game.value_or(from)) continue;
        control.game = from;
        if (line.starts_with(kRoomWord)) room = line.substr(kRoomWord.size());
        else gamelink_feed_line(line);
    }
    if (room.empty()) return false;
    control.room_heard = true;
    status = link_read_room_line(room);
    return true;
}

void gamelink_send(const std::string& command) {
    if (control.room_heard) control.socket.send(*control.game, command);
}

const GameBattleData& gamelink_battle_data() { return control.battles; }
const std::vector<ChatLine>& gamelink_chat_log() { return control.chat; }
bool gamelink_take_chat_flag() { return std::exchange(control.chat_arrived, false); }
const std::string& gamelink_bye_reason() { return control.bye_reason; }
