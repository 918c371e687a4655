// Where the players of an online game meet before it begins: hosted, joined by address, or found through the
// matchmaking server. The game goes on meanwhile; the room has a thread of its own.
#pragma once
#include "online/options.h"
#include "online/room_status.h"
#include "online/session_plan.h"

// The main thread's side. It waits for nothing; its end lets the room go, which then says goodbye by itself.
class WaitingRoom {
public:
    WaitingRoom(const OnlineOptions&, GameIds, const std::array<std::vector<u8>, 2>& cards);
    WaitingRoom(WaitingRoom&&) = default;
    WaitingRoom& operator=(WaitingRoom&&) = delete;
    ~WaitingRoom();

    RoomStatus status() const;
    u16 port() const;  // to be opened in the router; 0: not known yet
    std::vector<ChatLine> take_heard();

    void leave();
    void start();  // the host's
    void say(std::string line);
    void emote(int number);
    // The battle that this machine hosts. Bit n of `player_counts`: n can play it.
    void offer(const BattleChoice&, const MatchRules&, u8 player_counts = 0xFF);

    bool is_over() const;                    // with a plan, or with the reason in the status
    std::optional<SessionPlan> take_plan();  // everyone is in

private:
    struct Job;
    std::shared_ptr<Job> job_;
};

std::string room_title(const RoomStatus&, std::string_view router);  // the window's, meanwhile
