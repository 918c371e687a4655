#include "launcher/link/control_socket.h"

#include "launcher/system.h"
#include "online/udp.h"

#include <optional>

static struct {
    UdpSocket socket;
    std::string key;
    std::optional<UdpAddress> game;  // once it has told its key
    GameBattleData battles;
    std::vector<ChatLine> chat;
    bool chat_arrived = false;
    std::string bye_reason;
} control;

std::vector<std::string> gamelink_open_control_socket() {
    control = {};
    if (!control.socket.open({kLoopback, 0})) return {};
    control.key = launcher_secret();
    return {"--control", std::to_string(control.socket.port()), "--control-key", control.key};
}

void gamelink_close_control_socket() {
    control.socket.close();
    control.game.reset();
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
    constexpr int kMostLines = 64;  // a look: a program that floods the socket must not stop the window
    if (!control.socket.is_open()) return false;
    u8 buffer[4096];
    UdpAddress from;
    bool room_heard = false;
    for (int lines = 0; lines < kMostLines; ++lines) {
        const std::optional<std::size_t> size = control.socket.receive(buffer, from);
        if (!size) break;
        const std::string_view line(reinterpret_cast<const char*>(buffer), *size);
        if (from.host != kLoopback) continue;
        if (line.starts_with(kRoomWord)) {
            LauncherRoomStatus told = link_read_room_line(line.substr(kRoomWord.size()));
            if (told.key != control.key) continue;
            control.game = from;
            status = std::move(told);
            room_heard = true;
        } else if (from == control.game) {
            gamelink_feed_line(line);
        }
    }
    return room_heard;
}

void gamelink_send(const std::string& command) {
    if (control.game) control.socket.send(*control.game, command);
}

const GameBattleData& gamelink_battle_data() { return control.battles; }
const std::vector<ChatLine>& gamelink_chat_log() { return control.chat; }
bool gamelink_take_chat_flag() { return std::exchange(control.chat_arrived, false); }
const std::string& gamelink_bye_reason() { return control.bye_reason; }
