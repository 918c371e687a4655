#include "online/room/matchmaking.h"

static RoomWish wish_for(const OnlineOptions& options) {
    if (options.mode == OnlineOptions::quick_match) return RoomWish::quick_match;
    if (options.mode == OnlineOptions::room_code) return RoomWish::join;
    return options.listed ? RoomWish::new_listed_room : RoomWish::new_room;
}

Matchmaking::Matchmaking(const OnlineOptions& options, GameIds ids, s64 now)
    : wish_(wish_for(options)), ids_(ids), code_(options.target.substr(0, kRoomCodeLength)), began_(now) {}

std::vector<u8> Matchmaking::request(const ServerLink& server, s64 now) {
    constexpr s64 kBetweenRequests = 500;
    std::vector<u8> request = server.ask_for_room(wish_, ids_, code_);
    if (request != last_) requests_ = {};  // the server has given a token, and waits for it
    if (!requests_.allows(now, kBetweenRequests)) return {};
    return last_ = std::move(request);
}

std::optional<Matchmaking::NoRoom> Matchmaking::why_none(ServerLink& server, s64 now) const {
    constexpr s64 kSilentServer = 8000;
    if (std::string error = server.take_error(); !error.empty())
        return NoRoom{"the matchmaking server refused", std::move(error)};
    if (now - began_ > kSilentServer)
        return NoRoom{"the matchmaking server did not answer",
                      "The matchmaking server does not answer. Try again later, or host / join by address."};
    return {};
}
