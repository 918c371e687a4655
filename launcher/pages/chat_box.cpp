#include "launcher/pages/chat_box.h"

#include "launcher/link/control_socket.h"
#include "launcher/link/gamelink.h"
#include "launcher/typed_text.h"
#include "launcher/widgets/controls.h"

#include <algorithm>

enum Widget : UiId { kSend = 837 };

static bool can_chat() {
    const RoomStage stage = room_status.stage;
    return !room_status.solo && (room_status.between || stage == RoomStage::getting_cards ||
                                 stage == RoomStage::waiting || stage == RoomStage::getting_map);
}

void online_chat_typed(char character) { type_character(typed_chat, character, kChatLength); }

void online_send_chat() {
    if (typed_chat.empty() || !can_chat()) return;
    gamelink_send("chat " + typed_chat);
    typed_chat.clear();
}

static std::string speaker(const LauncherRoomStatus& status, int player) {
    if (player == status.me) return "You";
    const std::string& name = status.names[std::size_t(player)];
    return name.empty() ? "Player " + std::to_string(player + 1) : name;
}

static void draw_log(UiRect box, float bottom, const LauncherRoomStatus& status) {
    constexpr float kLineHeight = 18;
    const std::vector<ChatLine>& log = gamelink_chat_log();
    const UiRect first{box.x + 14, box.y + 6, box.width - 28, kLineHeight};
    if (log.empty())
        return ui_draw_text("Chat with the room: type here, Enter sends. The quick chat buttons say it too.", first,
                            kSmallText, kQuietText);
    const std::size_t visible = std::size_t(std::max(0.0f, (bottom - first.y) / kLineHeight));
    float y = first.y;
    for (std::size_t i = log.size() - std::min(visible, log.size()); i < log.size(); i++, y += kLineHeight) {
        const ChatLine& line = log[i];
        const std::string who = speaker(status, line.player) + ":";
        const float width = ui_text_width(who, kLabelText) + 8;
        ui_draw_text(who, {first.x, y, width, kLineHeight}, kLabelText, kPlayerColours[line.player]);
        ui_draw_text(line.text, {first.x + width, y, first.width - width, kLineHeight}, kSmallText,
                     line.quick ? kQuietText : kText);
    }
}

void online_chat_box(UiRect box, const LauncherRoomStatus& status) {
    const float top = box.bottom() - 40;
    const UiRect input{box.x + 8, top, box.width - 112, 32};
    ui_fill_rect(box, kDialog, 12);
    draw_log(box, top - 4, status);
    ui_fill_rect(input, kRaised, 8);
    ui_stroke_rect(input, kGold, 8, 2);  // whatever is typed goes here
    draw_typed_text(typed_chat, {input.x + 12, top, input.width - 24, input.height});
    if (ui_button_tonal(kSend, {box.right() - 96, top, 88, 32}, "Send", Icon::none, !typed_chat.empty() && can_chat()))
        online_send_chat();
}
