#include "online/referee.h"

#include "host/pads.h"
#include "online/launcher_link.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

constexpr u8 kInputs = 3, kDecisions = 4;
constexpr std::size_t kDecisionsHeadSize = 104, kMostDecisions = 12;
constexpr u16 kNone = 0xFFFF;
static_assert(sizeof(PadInput) == 6 && sizeof(RefereeDecision) == 38, "as they are sent");

template <class T>
static T read(std::span<const u8> message, std::size_t at) {
    T value;
    std::memcpy(&value, message.subspan(at, sizeof value).data(), sizeof value);
    return value;
}

static std::optional<u16> known(u16 ping) { return ping == kNone ? std::nullopt : std::optional(ping); }

void RefereeTalk::take(std::span<const u8> message, s64 now) {
    if (message.size() < kDecisionsHeadSize || message[0] != kDecisions || message[2] != players_) return;
    const std::size_t count = message[1];
    if (count > kMostDecisions || message.size() != kDecisionsHeadSize + count * sizeof(RefereeDecision)) return;

    enum Flag : u8 { is_out = 4, is_held = 8, has_vote = 16 };
    const u8 flags = message[3];
    heard_ = now;
    paused_ = flags & is_held;
    votes_ = flags & has_vote;
    held_there_ = message[4];
    if (flags & is_out) out_ = message[5];
    const u32 first = read<u32>(message, 8), newest = read<u32>(message, 12);
    if (s32(newest - newest_) >= 0) newest_ = newest;
    measure_ping(read<u32>(message, 16), read<u16>(message, 6), now);

    for (int i = 0; i < players_; i++) {
        pings_[i] = known(read<u16>(message, 20 + 2 * i));
        const Fingerprint fingerprint{read<u32>(message, 32 + 4 * i), read<u64>(message, 56 + 8 * i)};
        if (i != me_ && fingerprint.frame && fingerprint.hash) fingerprints_[i] = fingerprint;
    }
    for (u32 i = 0; i < count; i++) {
        const u32 frame = first + i;
        if (frame - decided_ >= kDecisionsKept) continue;
        const std::size_t at = kDecisionsHeadSize + i * sizeof(RefereeDecision);
        decisions_[frame % kDecisionsKept] = {frame, read<RefereeDecision>(message, at)};
    }
}

// The least of the last 300 to 600 samples. The server tells how long it has held this machine's message.
void RefereeTalk::measure_ping(u32 sent, u16 held, s64 now) {
    constexpr u32 kUnbelievable = 5000, kWindow = 300;
    if (!sent || held == kNone) return;
    const u32 away = u32(now) - sent, held_ms = held / 10;
    const u32 ping = held_ms < away ? away - held_ms : 0;
    if (ping >= kUnbelievable) return;
    if (samples_++ % kWindow == 0) least_before_ = std::exchange(least_, std::nullopt);
    least_ = std::min(least_.value_or(kNone), u16(ping));
}

std::optional<u16> RefereeTalk::ping() const {
    return known(std::min(least_.value_or(kNone), least_before_.value_or(kNone)));
}

std::optional<std::string> RefereeTalk::why_out() const {
    const RefereeDecision* const next = decision();
    if (!out_ && !(next && has(next->out, me_))) return {};
    switch (out_.value_or(0)) {
        case 2: return "this machine never reached the match server";
        case 3: return "the match server stopped hearing this machine (connection lost)";
        case 4:
        case 5: return "this machine fell too far behind the others (slow PC or connection)";
        case 6: return "this machine took too long to load";
        case 7: return "this machine's game went out of step with the others (desync)";
        default: return "the match server dropped this machine (silent or too far behind)";
    }
}

// --- Frames -------------------------------------------------------------------------------------------------------

void RefereeTalk::begin_load(s64 now) {
    if (!loads_since_) loads_since_ = now, messages_ = {};
    unseen_ = 0;
}

// All four arrows at once say that the others are an order: it stays whole, and two inputs make none together.
static u16 buttons_of_both(u16 earlier, u16 later) {
    constexpr u16 kArrows = kPadUp | kPadRight | kPadDown | kPadLeft;
    const auto is_order = [](u16 buttons) { return (buttons & kArrows) == kArrows; };
    if (is_order(earlier)) return earlier;
    if (is_order(later)) return later;
    const u16 both = earlier | later;
    return is_order(both) ? u16((both & ~kArrows) | (later & kArrows)) : both;
}

void RefereeTalk::begin_frame(PadInput own) {
    constexpr u32 kBetweenHeldBack = 10;
    loads_since_.reset();
    messages_ = {};
    const PadInput& last = own_[own_count_ % kOwnKept];
    if (is_catching_up() && own.buttons == last.buttons && !has_next_battle(last)) return;
    own.buttons = buttons_of_both(std::exchange(held_buttons_, std::nullopt).value_or(0), own.buttons);
    const bool may_hold_back = !paused_ && decided_ - held_back_at_ > kBetweenHeldBack && !has_next_battle(own);
    if (held_there_ >= 2 && may_hold_back) {
        held_buttons_ = own.buttons;  // the server has more than it needs, and this player's inputs come late
        held_back_at_ = decided_;
        held_back_++;
    } else {
        own_[++own_count_ % kOwnKept] = own;
    }
}

const RefereeDecision* RefereeTalk::decision() const {
    return has_decision(decided_) ? &decisions_[decided_ % kDecisionsKept].decision : nullptr;
}

int RefereeTalk::in_hand() const {
    int count = 0;
    while (count < int(kDecisionsKept) && has_decision(decided_ + u32(count))) count++;
    return count;
}

// Every second frame catches up, and far behind nearly every one: on the slowest machine too its player sees something.
void RefereeTalk::play_decision() {
    constexpr int kBehind = 3, kFarBehind = 10, kMostUnseen = 15;
    decided_++;
    const int here = in_hand(), behind = std::max(here, s32(newest_ - decided_));
    const int most_unseen = behind > kFarBehind ? kMostUnseen : 1;
    unseen_ = !paused_ && behind >= kBehind && unseen_ < most_unseen ? unseen_ + 1 : 0;
    if (is_catching_up()) (here >= behind ? caught_up_in_hand_ : caught_up_on_the_way_)++;
}

std::string RefereeTalk::statistics() const {
    char text[320];
    std::snprintf(text, sizeof text,
                  "decided frame %u, %d in hand, the server holds %u of this machine's inputs, ping %u ms, waited %.1f "
                  "ms in all (longest %.1f), held back %u, caught up %u (in hand %u, on the way %u)",
                  decided_, in_hand(), held_there_, ping().value_or(0), waits.sum, waits.most, held_back_,
                  caught_up_in_hand_ + caught_up_on_the_way_, caught_up_in_hand_, caught_up_on_the_way_);
    return text;
}

// --- What the referee is told --------------------------------------------------------------------------------------

std::vector<u8> RefereeTalk::due(Fingerprint own, s64 now) {
    constexpr s64 kEvery = 31, kEveryInLoad = 16;
    if (!messages_.allows(now, loads_since_ ? kEveryInLoad : kEvery)) return {};
    constexpr s64 kQuickLoad = 499;  // not worth telling, while there are frames to catch up anyway
    const bool loads = loads_since_ && (paused_ || s32(newest_ - decided_) < 2 || now - *loads_since_ > kQuickLoad);
    const u32 count = std::min(own_count_, kOwnKept);

    std::vector<u8> message;
    const auto add = [&](const auto& value) {
        const u8* const bytes = reinterpret_cast<const u8*>(&value);
        message.insert(message.end(), bytes, bytes + sizeof value);
    };
    add(kInputs), add(u8(me_)), add(u8(count)), add(u8(loads));
    add(own_count_), add(decided_), add(u32(now)), add(ping().value_or(kNone));
    add(own.frame), add(own.frame ? own.hash : u64(0));
    for (u32 number = own_count_ - count + 1; number != own_count_ + 1; number++) add(own_[number % kOwnKept]);
    return message;
}
