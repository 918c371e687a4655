#include "online/match_server.h"

#include "host/text.h"

#include <random>

std::optional<ServerName> server_name(const std::string& text) {
    const std::size_t colon = text.rfind(':');
    const std::string host = text.substr(0, colon);
    const s32 port = colon == text.npos ? kServerPort : text_number(text.substr(colon + 1));
    if (host.empty() || port < 1 || port > 65535) return {};
    return ServerName{host, u16(port)};
}

u64 server_nonce() {
    std::random_device random;
    const u64 high = random();
    return (high << 32 | u32(random())) | 1;
}

std::string server_room_code(std::string_view bytes) {
    std::string code(bytes);
    for (char& letter : code)
        if (kRoomCodeLetters.find(letter) == kRoomCodeLetters.npos) letter = '?';
    return code;
}
