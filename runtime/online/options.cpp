#include "online/options.h"

#include "host/settings.h"
#include "host/text.h"
#include "online/match_server.h"

#include <algorithm>
#include <cctype>

bool is_in_target(char sign) {
    return std::isalnum(u8(sign)) || std::string_view("-.:[]").find(sign) != std::string_view::npos;
}

OnlineOptions online_options(std::span<const std::string> arguments) {
    OnlineOptions options;
    options.server = settings.match_server;
    const auto next = [&] {
        const std::string value = arguments.front();
        arguments = arguments.subspan(1);
        return value;
    };
    const auto open_room = [&](OnlineOptions::Mode mode) {
        options.mode = mode;
        if (arguments.empty() || arguments.front().find_first_of("0123456789") != 0) return;
        const int port = text_number(next());
        options.port = port >= 1 && port <= 65535 ? u16(port) : OnlineOptions().port;
    };
    while (!arguments.empty()) {
        const std::string option = next();
        if (option == "--host") open_room(OnlineOptions::host);
        if (option == "--quick") open_room(OnlineOptions::quick_match);
        if (option == "--room" || option == "--listed") open_room(OnlineOptions::room);
        options.listed |= option == "--listed";
        options.exit_after_session |= option == "--exit-after-session";
        if (arguments.empty()) break;
        if (option == "--join") options.mode = OnlineOptions::join, options.target = next();
        if (option == "--code") options.mode = OnlineOptions::room_code, options.target = upper_case(next());
        if (option == "--server") options.server = next();
        if (option == "--delay") options.delay = std::clamp(text_number(next()), 0, 15);
    }
    return options;
}

static std::variant<OnlineOptions, std::string> join_options(OnlineOptions options, const std::string& text) {
    const bool has_server = !options.server.empty();
    if (text.empty()) return has_server ? "Enter the room code or the host's address." : "Enter the host's address.";
    const std::string code = upper_case(text);
    if (has_server && code.size() == kRoomCodeLength && server_room_code(code) == code) {
        options.mode = OnlineOptions::room_code;
        options.target = code;
        return options;
    }
    if (!std::ranges::all_of(text, is_in_target)) return "The address contains invalid characters.";
    if (text.find_first_of("[]") != text.npos || text.find(':') != text.rfind(':'))
        return "Only IPv4 addresses and names work.";
    settings.online_address = text;
    options.mode = OnlineOptions::join;
    options.target = text.find(':') == text.npos ? text + ":" + std::to_string(settings.online_port) : text;
    return options;
}

std::variant<OnlineOptions, std::string> menu_options(MenuRequest request, std::string text) {
    OnlineOptions options = online_options({});
    options.port = u16(settings.online_port);
    const bool has_server = !options.server.empty();
    const auto needs_server = [](const char* what) {
        return std::string(what) + " needs a matchmaking server: set match_server in vorngommels.ini.";
    };
    switch (request) {
        case MenuRequest::quick_match:
            if (!has_server) return needs_server("Quick Match");
            options.mode = OnlineOptions::quick_match;
            return options;
        case MenuRequest::create_room:
            options.mode = has_server ? OnlineOptions::room : OnlineOptions::host;
            return options;
        case MenuRequest::create_listed_room:
            if (!has_server) return needs_server("A listed room");
            options.mode = OnlineOptions::room;
            options.listed = true;
            return options;
        default: return join_options(options, std::string(trimmed(text)));
    }
}
