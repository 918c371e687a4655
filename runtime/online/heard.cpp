#include "online/heard.h"

#include "console/hooks.h"
#include "host/log.h"

#include <deque>

static std::deque<ChatLine> for_launcher;

void heard_show(const ChatLine& line, const std::string& name) {
    constexpr std::size_t kMostWaiting = 32;
    constexpr u32 kLineSeconds = 6, kEmoteSeconds = 3;
    const std::string player = "PLAYER " + std::to_string(line.player + 1);
    const std::string text = (name.empty() || line.quick ? player : name) + ": " + line.text;
    notice_post(text, line.quick ? kEmoteSeconds : kLineSeconds);
    log_printf("netplay: %schat %s\n", line.quick ? "quick " : "", text.c_str());
    for_launcher.push_back(line);
    if (for_launcher.size() > kMostWaiting) for_launcher.pop_front();
}

std::optional<ChatLine> heard_take() {
    if (for_launcher.empty()) return {};
    ChatLine line = std::move(for_launcher.front());
    for_launcher.pop_front();
    return line;
}
