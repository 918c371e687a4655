// What everyone who talks to the matchmaking server needs: its address, the head of every packet, the rooms' codes.
#pragma once
#include "host/types.h"

#include <optional>
#include <string>
#include <string_view>

constexpr std::string_view kServerMagic = "VGMS";
constexpr u8 kServerVersion = 3;
constexpr u16 kServerPort = 7847;
constexpr int kRoomCodeLength = 5;
constexpr std::string_view kRoomCodeLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // none that look like others

enum ServerPacket : u8 {
    kServerAcknowledgement = 3,
    kServerRoomListRequest = 14,
    kServerRoomList = 15,
    kServerWaitingElsewhere = 16
};

struct ServerName {
    std::string host;
    u16 port;
};
std::optional<ServerName> server_name(const std::string& text);  // "host" or "host:port"; nothing: no server
u64 server_nonce();                                              // odd, so never 0
std::string server_room_code(std::string_view bytes);            // signs that no code has become "?"
