#include "online/departures.h"

#include "host/log.h"

#include <algorithm>
#include <bit>

void Departures::go(int player, bool said_goodbye, s64 now) {
    gone_ |= only(player);
    if (said_goodbye) left_ |= only(player);
    gone_since_[player] = now;
}

void Departures::settle(int player, u32 first_idle) {
    settled_ |= only(player);
    first_idle_[player] = first_idle;
    log_printf("netplay: player %d's pads are neutral from frame %u\n", player + 1, first_idle);
}

void Departures::report(int guest, int gone, u32 first_missing) {
    reported_[guest] |= only(gone);
    first_missing_[guest][gone] = std::max(first_missing_[guest][gone], first_missing);
}

void Departures::settle(const PerPlayer<u32>& own_first_missing, PlayerSet guests) {
    for (int player = 1; player < kMostPlayers; ++player) {
        if (!has(gone_ & ~settled_, player)) continue;
        const u32 first_idle = own_first_missing[player];
        bool all_agree = true;
        for (int guest = 1; guest < kMostPlayers; ++guest)
            if (has(guests, guest))
                all_agree &= has(reported_[guest], player) && first_missing_[guest][player] <= first_idle;
        if (all_agree) settle(player, first_idle);
    }
}

std::optional<s64> Departures::unsettled_since() const {
    std::optional<s64> since;
    for (int player = 1; player < kMostPlayers; ++player)
        if (has(gone_ & ~settled_, player)) since = std::min(since.value_or(gone_since_[player]), gone_since_[player]);
    return since;
}

// Whom each guest does not hear, or is not heard by.
static PerPlayer<PlayerSet> deaf_pairs(const PerPlayer<PlayerSet>& reports) {
    PerPlayer<PlayerSet> pairs{};
    for (int a = 1; a < kMostPlayers; ++a)
        for (int b = 1; b < kMostPlayers; ++b)
            if (a != b && has(reports[a], b)) pairs[a] |= only(b), pairs[b] |= only(a);
    return pairs;
}

Unheard decide_unheard(const PerPlayer<PlayerSet>& reports, bool has_server, s64 since_first) {
    constexpr s64 kFirstReports = 500;
    const auto count = [](PlayerSet unheard) { return std::popcount(unheard); };
    Unheard decision;
    PerPlayer<PlayerSet> pairs = deaf_pairs(reports);
    if (has_server) {
        decision.relays = pairs;
        return decision;
    }
    const int most = count(*std::ranges::max_element(pairs, {}, count));
    decision.tie = most && since_first < kLongestTie && std::ranges::count(pairs, most, count) > 1;
    decision.wait = decision.tie || since_first <= kFirstReports;
    if (decision.wait) return decision;
    for (;;) {
        int worst = 0;  // of several the last
        for (int guest = 1; guest < kMostPlayers; ++guest)
            if (count(pairs[guest]) >= count(pairs[worst])) worst = guest;
        if (!pairs[worst]) return decision;
        log_printf("netplay: player %d is not heard by %d of the others\n", worst + 1, count(pairs[worst]));
        decision.dropped.push_back(worst);
        pairs[worst] = 0;
        for (PlayerSet& unheard : pairs) unheard &= ~only(worst);
    }
}

std::string players_text(PlayerSet players) {
    std::string text;
    for (int player = 0; player < kMostPlayers; ++player)
        if (has(players, player)) text += (text.empty() ? "" : " ") + std::to_string(player + 1);
    return text.empty() ? "nobody" : text;
}
