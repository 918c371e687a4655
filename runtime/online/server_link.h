// What a machine says to the matchmaking server while it is in a room there, and what it hears.
#pragma once
#include "online/players.h"
#include "online/rate.h"
#include "online/room_list.h"
#include "online/udp.h"

constexpr int kReferee = 254;                                                    // a member of every room
constexpr UdpAddress relay_address(int member) { return {u32(member) + 1, 0}; }  // reached through the server
constexpr int relay_member(UdpAddress address) {                                 // -1: a real address
    const bool is_relayed =
        !address.port && ((address.host >= 1 && address.host <= kMostPlayers) || address == relay_address(kReferee));
    return is_relayed ? int(address.host) - 1 : -1;
}

enum class RoomWish : u8 { quick_match = 1, new_room, join, new_listed_room };

struct Membership {
    u32 room = 0;
    int index = 0;  // 0: the host
    std::string code;

    // The newest roster; members are not the game's players, who are numbered as they reached the host.
    struct Member {
        UdpAddress address, local;  // as the server sees it, and as it says itself
    };
    PerPlayer<std::optional<Member>> members;
    bool relays = false;  // the server has answered, and passes on what members send each other
};

// Without socket or clock: times are milliseconds, and what is to be sent goes to the server's address.
class ServerLink {
public:
    ServerLink(UdpAddress server, u64 nonce, UdpAddress local);
    UdpAddress address() const { return server_; }

    struct Payload {
        UdpAddress from;
        std::span<const u8> bytes;
    };
    std::optional<Payload> take(std::span<u8> datagram);  // relayed for this machine; else it was the server's own
    std::vector<std::vector<u8>> due(s64 now, bool announce);
    std::vector<u8> ask_for_room(RoomWish, const GameIds&, std::string_view code) const;
    std::vector<u8> wrap(int member, std::span<const u8> payload);  // empty: too long, or no member
    std::vector<u8> leave() const;                                  // sent three times
    const std::optional<Membership>& member() const { return member_; }
    std::string take_error();

    void announce_start(s64 now);      // the host's; the server then lets nobody in
    void keep_relaying();              // players of the game need it, so its way stays open during play
    void ask_again() { pings_ = {}; }  // whether it is still there

private:
    void take_answer(u8 kind, std::span<const u8> packet);
    void take_assignment(std::span<const u8> packet);
    void take_roster(std::span<const u8> packet);
    std::optional<Payload> unwrap(std::span<u8> packet) const;
    std::vector<u8> short_packet(u8 kind) const;

    UdpAddress server_, local_;
    u64 nonce_, token_ = 0;  // the token is the server's, which wants it back
    u8 error_ = 0;
    std::optional<Membership> member_;
    std::array<u8, 16> key_{};   // of the membership
    std::optional<u16> roster_;  // the newest one's number
    u32 relayed_ = 0;
    bool needs_relay_ = false;
    std::optional<s64> starts_;  // since when the server is told so; nothing: not yet, or it knows
    Rate announcements_, pings_, start_notices_;
};
