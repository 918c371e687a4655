// The matchmaking server's referee, for tests: it decides each frame's inputs, waits for who loads, and puts out who is
// silent or out of step.
#pragma once
#include "online/referee.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <map>

class Referee {
public:
    // What members are told now, by their number in the room.
    using Messages = std::vector<std::pair<int, std::vector<u8>>>;

    Messages take(int member, std::span<const u8> message, s64 now) {
        if (message.size() == 2 && message[0] == 1) {
            *this = Referee();
            players_.resize(std::min<std::size_t>(message[1], kMostPlayers));
            for (Player& player : players_) player.heard = now;
            return {{member, {2, 0, 0, 0, 0, 0}}};
        }
        if (message.size() < 2 || message[1] >= players_.size()) return {};
        Player& player = players_[message[1]];
        if (message[0] == 5) player.out = 1;
        if (message[0] == 3 && message.size() >= 30) hear(player, member, message, now);
        return {};
    }

    Messages due(s64 now) {
        if (players_.empty()) return {};
        if (!began_) began_ = now;
        put_out_the_silent(now);
        Messages messages;
        const bool is_held =
            std::ranges::any_of(players_, [&](const Player& player) { return !player.out && is_waited_for(player); });
        for (; double(now - *began_) * RefereeTalk::kFrameRate / 1000 >= clock_; clock_++)
            if (!is_held) decide(now);
        if (!told_.allows(now, 16)) return {};
        for (const Player& player : players_)
            if (player.member) messages.emplace_back(*player.member, decisions_for(player, is_held, now));
        return messages;
    }

private:
    struct Player {
        std::optional<int> member;
        std::deque<PadInput> inputs;  // not used yet
        PadInput last{};              // used, and again while none has come
        u32 newest = 0;               // input's number
        bool loads = false;
        u8 out = 0;  // why
        s64 heard = 0;
        u32 clock = 0, decided = 0;
        u16 ping = 0xFFFF;
        Fingerprint fingerprint;
    };

    template <class T>
    static T read(std::span<const u8> message, std::size_t at) {
        T value;
        std::memcpy(&value, &message[at], sizeof value);
        return value;
    }

    void hear(Player& player, int member, std::span<const u8> message, s64 now) {
        player.member = member;
        player.heard = now;
        player.loads = message[3];
        player.decided = read<u32>(message, 8);
        player.clock = read<u32>(message, 12);
        player.ping = read<u16>(message, 16);
        const u32 newest = read<u32>(message, 4), count = message[2];
        for (u32 i = 0; i < count && message.size() >= 30 + 6 * (i + 1); i++) {
            const u32 number = newest - count + 1 + i;
            if (number <= player.newest) continue;
            player.inputs.push_back(read<PadInput>(message, 30 + 6 * i));
            player.newest = number;
        }
        const Fingerprint fingerprint{read<u32>(message, 18), read<u64>(message, 22)};
        if (fingerprint.frame <= player.fingerprint.frame) return;
        player.fingerprint = fingerprint;
        vote(fingerprint.frame);
    }

    // Who is alone with its memory is out, when all others agree.
    void vote(u32 frame) {
        std::map<u64, std::vector<Player*>> hashes;
        for (Player& player : players_) {
            if (player.out) continue;
            if (player.fingerprint.frame != frame) return;
            hashes[player.fingerprint.hash].push_back(&player);
        }
        if (hashes.size() != 2) return;
        for (const auto& [hash, players] : hashes)
            if (players.size() == 1 && hashes.begin()->second.size() + hashes.rbegin()->second.size() > 2)
                players[0]->out = 7;
    }

    bool is_waited_for(const Player& player) const {  // the busiest machine can be a second behind
        constexpr std::size_t kBehind = 60;
        return !player.member || player.loads || decisions_.size() > player.decided + kBehind;
    }

    void put_out_the_silent(s64 now) {
        constexpr s64 kSilent = 10'000, kNotThereYet = 60'000;
        for (Player& player : players_)
            if (!player.out && now - player.heard > (player.member ? kSilent : kNotThereYet))
                player.out = player.member ? 3 : 2;
    }

    void decide(s64 now) {
        constexpr s64 kLate = 250;
        RefereeDecision decision;
        for (int i = 0; i < int(players_.size()); i++) {
            Player& player = players_[i];
            if (player.out) {
                decision.out |= only(i);
                continue;
            }
            if (!player.inputs.empty()) player.last = player.inputs.front(), player.inputs.pop_front();
            else if (now - player.heard > kLate) decision.late |= only(i);
            decision.inputs[i] = player.last;
        }
        decisions_.push_back(decision);
    }

    std::vector<u8> decisions_for(const Player& player, bool is_held, s64 now) const {
        constexpr u32 kMost = 12;
        const u32 all = u32(decisions_.size()), first = std::min(player.decided, all);
        const u32 count = std::min(all - first, kMost);
        std::vector<u8> message(104 + sizeof(RefereeDecision) * count);
        const auto put = [&](std::size_t at, auto value) { std::memcpy(&message[at], &value, sizeof value); };
        put(0, u8(4)), put(1, u8(count)), put(2, u8(players_.size()));
        put(3, u8((player.out ? 4 : 0) | (is_held ? 8 : 0) | 16));
        put(4, u8(player.inputs.size())), put(5, player.out), put(6, u16(10 * std::min<s64>(now - player.heard, 6000)));
        put(8, first), put(12, all ? all - 1 : 0), put(16, player.clock);
        for (std::size_t i = 0; i < players_.size(); i++) {
            put(20 + 2 * i, players_[i].ping);
            put(32 + 4 * i, players_[i].fingerprint.frame);
            put(56 + 8 * i, players_[i].fingerprint.hash);
        }
        for (u32 i = 0; i < count; i++) put(104 + sizeof(RefereeDecision) * i, decisions_[first + i]);
        return message;
    }

    std::vector<Player> players_;
    std::vector<RefereeDecision> decisions_;
    std::optional<s64> began_;
    u32 clock_ = 0;  // frames since then, held ones too
    Rate told_;
};
