/*
 * Times the way to the other players and back without remembering what was sent. A probe carries
 * its sending time, the other side returns it as `answered`, and take() subtracts that from now to
 * get one sample for median() and is_shown(). What take() returns is the next probe to send: an
 * answer, or one the host passes on.
 */
#include "online/pings.h"

#include <algorithm>

std::vector<PingProbe> Pings::due(PlayerSet playing, s64 now) {
    std::vector<PingProbe> probes;
    if (!rounds_.allows(now, 1000)) return probes;
    for (int player = 0; player < kMostPlayers; ++player) {
        if (player == me_ || !has(playing, player)) continue;
        probes.push_back({.from = me_, .to = player, .sent = wire_time(now)});
        players_[player].asked = std::min(players_[player].asked + 1, kKept);
    }
    return probes;
}

std::optional<PingProbe> Pings::take(int sender, const PingProbe& probe, PlayerSet playing, s64 now) {
    constexpr u32 kTooLate = 5000;
    if (probe.from == me_ || !has(playing, probe.from) || !has(playing, probe.to)) return {};
    if (probe.to != me_) {
        if (me_ == 0 && sender == probe.from) return probe;
        return {};
    }
    if (sender != probe.from && sender != 0) return {};
    // A nonzero `sent` marks a question; without it the probe is an answer.
    if (probe.sent) return PingProbe{.from = me_, .to = probe.from, .answered = probe.sent};
    // Unsigned subtraction survives the wrap of the 32-bit clock, and a time ahead of now becomes
    // huge and fails kTooLate.
    const u32 way = u32(now) - probe.answered;
    Player& player = players_[probe.from];
    if (way <= kTooLate) player.answers[player.answered++ % kKept] = int(way);
    return {};
}

std::optional<int> Pings::median(int player) const {
    const auto& answers = players_[player].answers;
    std::vector<int> sorted(answers.begin(), answers.begin() + std::min(players_[player].answered, kKept));
    if (sorted.empty()) return {};
    std::ranges::sort(sorted);
    // With an even count this is the upper middle: 10, 20, 30, 40 gives 30.
    return sorted[sorted.size() / 2];
}

bool Pings::is_shown(int player) const { return players_[player].answered || players_[player].asked < kKept; }
