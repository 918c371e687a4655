// A guest's side of a waiting room. It reaches the host, fetches the host's memory cards and custom level, looks for a
// way to every other guest, and waits for the start.
#pragma once
#include "online/room/room.h"
#include "online/room/transfers.h"

class GuestRoom : public Room {
public:
    // Without a host's address this is a room at the server, which knows where the host may be.
    GuestRoom(RoomSelf, std::optional<UdpAddress> host);

private:
    enum Phase { connecting, getting_cards, inside };
    struct Peer {  // another guest
        std::optional<UdpAddress> answers_at;
        s64 heard = 0;
        std::optional<u16> ping;
        bool hears_this = false;
        std::optional<s64> searched_since;
    };

    void take(const Incoming&) override;
    void work(RoomWishes&) override;
    std::vector<UdpAddress> others() const override;
    u32 host_id() const override { return room_.members[0].id; }
    bool can_leave() override;
    std::vector<UdpAddress> ways_of_goodbye() const override;

    // The way to the host
    std::vector<UdpAddress> host_ways() const;
    u32 clock() const { return u32(now_) + self_.id; }
    void ask_to_join();
    bool is_answer(const JoinWelcome&) const;
    bool is_answer(const JoinRefusal&) const;
    bool is_answer(const auto&) const { return false; }
    void find_host(const Incoming&);
    void hear_opening(UdpAddress from);
    void give_up_if_silent();
    s64 retry_every() const;

    // From the host
    void hear(const JoinWelcome&);
    void hear(const JoinRefusal&);
    void hear(const CardChunk&);
    void hear(const RoomState&);
    void hear(const LevelChunk&);
    void hear(const SessionStart&);
    void hear(const Goodbye&);
    void hear(const Emote&);
    void hear(const ChatMessage&);
    void hear(const auto&) {}

    void find_at_server(RoomState::Member&) const;

    bool lacks_level() const { return room_.level != level_; }
    void want_level();
    void ask_for_level();
    void check_level(std::vector<u8> package);

    bool is_other_guest(int player) const;
    void look_for_guests();
    void hear_guest(UdpAddress from, const PeerHello&);

    void send_status();
    void tell();
    void plan_way_to(int player);

    Phase phase_ = connecting;
    std::optional<UdpAddress> host_;        // once it is reached
    std::optional<UdpAddress> host_opens_;  // from where it opens its router for this machine
    std::optional<s64> began_, searching_since_, leaving_since_;
    bool has_asked_ = false;  // to be let in
    s64 host_heard_ = 0;
    int welcomes_ = 0;
    std::optional<u16> ping_;
    ConsoleSettings console_;
    Chunks cards_{kCardChunks * kChunkSize};
    Rate joins_, requests_, statuses_, hellos_, rosters_;

    RoomState room_;  // the last roster
    bool has_roster_ = false;
    PerPlayer<Peer> peers_;

    u64 level_ = 0;  // the room's, once it can be played here
    Chunks level_chunks_;
    int level_tries_ = 0;
    std::vector<u8> package_;  // when it came from the host
};
