#include "online/server_link.h"

// Not there yet: this machine never hears the server, and gets into no room.
ServerLink::ServerLink(UdpAddress server, u64 nonce, UdpAddress local)
    : server_(server), local_(local), nonce_(nonce) {}
std::optional<ServerLink::Payload> ServerLink::take(std::span<u8>) { return {}; }
std::vector<std::vector<u8>> ServerLink::due(s64, bool) { return {}; }
std::vector<u8> ServerLink::ask_for_room(RoomWish, const GameIds&, std::string_view) const { return {}; }
std::vector<u8> ServerLink::wrap(int, std::span<const u8>) { return {}; }
std::vector<u8> ServerLink::leave() const { return {}; }
std::string ServerLink::take_error() { return {}; }
void ServerLink::announce_start(s64) {}
void ServerLink::keep_relaying() {}
