// The matchmaking server as the referee of a game: it hears the pads of all players and decides each frame's inputs, so
// nobody waits for anybody. Who falls behind catches up, or is put out.
//
// Without socket or clock: times are milliseconds, and what is to be sent goes to `kReferee`.
#pragma once
#include "online/fingerprints.h"
#include "online/rate.h"
#include "online/statistics.h"

#include <span>
#include <vector>

struct RefereeDecision {  // of one frame, as it is sent
    PlayerSet out = 0, late = 0;
    PerPlayer<PadInput> inputs{};

    bool counts(int player) const { return !has(out | late, player); }  // else its pad is idle
};

class RefereeTalk {
public:
    static constexpr double kFrameRate = 59.94125756758377;

    RefereeTalk(int me, int players, s64 now) : me_(me), players_(players), heard_(now) {}

    void take(std::span<const u8> message, s64 now);
    std::vector<u8> due(Fingerprint own, s64 now);  // empty: nothing
    static std::vector<u8> leave(int me) { return {5, u8(me)}; }

    // A frame begins. Loads are played with idle pads and without a decision.
    void begin_load(s64 now);
    void begin_frame(PadInput own);           // while it catches up only changed buttons count
    const RefereeDecision* decision() const;  // null: it has not come yet
    void play_decision();                     // the next one is awaited

    u32 decided() const { return decided_; }             // frames that have been played
    u32 newest() const { return newest_; }               // that the server has decided
    bool is_catching_up() const { return unseen_ > 0; }  // the frame that begins: it is neither shown nor paced
    bool is_paused() const { return paused_; }
    bool votes() const { return votes_; }        // on whose fingerprint is wrong
    std::optional<std::string> why_out() const;  // this machine
    s64 last_heard() const { return heard_; }
    std::optional<u16> ping() const;
    const PerPlayer<std::optional<u16>>& pings() const { return pings_; }  // as the server measures them
    const PerPlayer<Fingerprint>& fingerprints() const { return fingerprints_; }
    std::string statistics() const;
    Samples waits;  // for decisions, since the last report

private:
    static constexpr u32 kOwnKept = 8, kDecisionsKept = 64;
    struct Kept {
        std::optional<u32> frame;
        RefereeDecision decision;
    };

    void measure_ping(u32 sent, u16 held, s64 now);
    int in_hand() const;
    bool has_decision(u32 frame) const { return decisions_[frame % kDecisionsKept].frame == frame; }

    const int me_, players_;
    s64 heard_;
    bool paused_ = false, votes_ = false;
    int unseen_ = 0;         // which frame in a row catches up
    std::optional<u8> out_;  // why

    u32 decided_ = 0, newest_ = 0;
    std::array<Kept, kDecisionsKept> decisions_{};

    u32 own_count_ = 0;
    std::array<PadInput, kOwnKept> own_{};
    u8 held_there_ = 0;                // of this machine's inputs
    std::optional<u16> held_buttons_;  // until the next input
    u32 held_back_at_ = 0;
    u32 held_back_ = 0, caught_up_in_hand_ = 0, caught_up_on_the_way_ = 0;  // how often

    std::optional<s64> loads_since_;
    Rate messages_;

    u32 samples_ = 0;
    std::optional<u16> least_, least_before_;  // pings
    PerPlayer<std::optional<u16>> pings_{};
    PerPlayer<Fingerprint> fingerprints_{};
};
