// The open rooms that the matchmaking server lists for this build of the game and this disc.
#pragma once
#include "online/match_server.h"

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct RoomEntry {
    std::string code;
    int players;
    friend bool operator==(const RoomEntry&, const RoomEntry&) = default;
};

struct RoomList {
    enum State { unknown, asking, received, silent, no_server } state = unknown;
    int total = 0;  // may be more than the rooms below
    std::vector<RoomEntry> rooms;
    int other_build = 0, other_disc = 0, other_both = 0;  // players who wait where this one cannot play
};

struct GameIds {  // who can play together: the same build of the game, the same disc and levels
    u64 build = 0, disc = 0;
    friend bool operator==(const GameIds&, const GameIds&) = default;
};

// The conversation with the server, without socket, thread or clock. Times are milliseconds.
class RoomListTalk {
public:
    RoomListTalk(GameIds, u64 nonce, u32 now);

    bool request_is_due(u32 now) const;
    std::span<const u8> request(u32 now);  // to be sent now

    // Both change the list, or return false.
    bool take(std::span<const u8> reply, RoomList&);
    bool grow_silent(u32 now, RoomList&);

private:
    std::array<u8, 38> request_;
    u32 started_, sent_ = 0;
    bool send_at_once_ = true, list_seen_ = false, silent_ = false;
};

// Asks on a thread of its own for as long as it lives. That thread calls `changed` after every change.
class RoomListQuery {
public:
    RoomListQuery(const std::string& server, GameIds, std::function<void()> changed);
    explicit RoomListQuery(RoomList fixed);  // asks nobody
    RoomListQuery(RoomListQuery&&) = default;
    RoomListQuery& operator=(RoomListQuery&&) = delete;
    ~RoomListQuery();

    RoomList list() const;

private:
    struct Job;
    std::shared_ptr<Job> job_;
};
