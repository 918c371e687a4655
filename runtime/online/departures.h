// Who has gone from an online game, and from which frame on its pads are idle.
//
// That must be the same frame on every machine, whatever each had received from the player. So each guest tells the
// host what it lacks and hands over what it has; when the host holds all that anybody holds, it settles the frame.
#pragma once
#include "online/players.h"

#include <optional>
#include <string>

class Departures {
public:
    PlayerSet gone() const { return gone_; }
    PlayerSet left() const { return left_; }  // those of them who said goodbye
    PlayerSet settled() const { return settled_; }
    u32 first_idle(int player) const { return first_idle_[player]; }  // of a settled one
    bool is_idle(int player, u32 frame) const { return has(settled_, player) && frame >= first_idle_[player]; }

    void go(int player, bool said_goodbye, s64 now);
    void settle(int player, u32 first_idle);

    // The host's
    void report(int guest, int gone, u32 first_missing);
    bool lacks_inputs(int guest, int gone) const { return first_missing_[guest][gone] < first_idle_[gone]; }
    void settle(const PerPlayer<u32>& own_first_missing, PlayerSet guests);
    std::optional<s64> unsettled_since() const;  // the longest

private:
    PlayerSet gone_ = 0, left_ = 0, settled_ = 0;
    PerPlayer<u32> first_idle_{};
    PerPlayer<s64> gone_since_{};
    PerPlayer<PlayerSet> reported_{};  // by each guest
    PerPlayer<PerPlayer<u32>> first_missing_{};
};

// Guests who do not hear each other talk through the host when the players met on the matchmaking server. Else those go
// who are heard least, so that the others can play on.
struct Unheard {
    PerPlayer<PlayerSet> relays{};  // to be added
    std::vector<int> dropped;
    bool wait = false;  // more reports may come, and make clear whose fault it is
    bool tie = false;   // which it is not yet
};
constexpr s64 kLongestTie = 1000;  // milliseconds
Unheard decide_unheard(const PerPlayer<PlayerSet>& reports, bool has_server, s64 since_first);

std::string players_text(PlayerSet);  // "1 3", "nobody"
