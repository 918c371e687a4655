#include "online/lockstep.h"

#include "host/log.h"

#include <algorithm>

static constexpr s64 kSilent = 10'000, kStuck = 30'000, kLongestStart = 180'000, kLongestDeparture = 60'000;
static constexpr int kInHandUnit = 2048;

// --- One player's inputs ------------------------------------------------------------------------------

const PadInput* PlayerInputs::find(u32 frame) const {
    const Entry& entry = ring_[frame % ring_.size()];
    return entry.frame == frame ? &entry.input : nullptr;
}

void PlayerInputs::put(u32 frame, PadInput input, s64 now) { ring_[frame % ring_.size()] = {frame, input, now}; }

u32 PlayerInputs::first_missing(u32 from) const {
    u32 frame = from;
    while (frame < from + kAhead && find(frame)) ++frame;
    return frame;
}

u32 Lockstep::first_missing(int player) const {
    const u32 first = inputs_[player].first_missing(frame_);
    return has(departures_.settled(), player) ? std::min(first, departures_.first_idle(player)) : first;
}

// --- Frames -------------------------------------------------------------------------------------------

Lockstep::Lockstep(const SessionPlan& plan, bool has_server, s64 now)
    : me_(plan.me),
      players_(plan.players),
      delay_(plan.delay),
      host_id_(plan.host_id),
      has_server_(has_server),
      relays_(plan.relays),
      began_(now),
      frame_began_(now),
      all_began_(now) {
    for (int player = 0; player < kMostPlayers; ++player)  // the host hears everybody
        relays_[player] = player ? relays_[player] & all_players(players_) & ~(only(0) | only(player)) : 0;
    heard_.fill(now);
}

PerPlayer<PadInput> Lockstep::play_start(PadInput host) {
    PerPlayer<PadInput> pads;
    pads[0] = host;
    for (int player = 0; player < players_; ++player) inputs_[player].put(frame_, pads[player], 0);
    newest_[me_] = frame_++;
    return pads;
}

void Lockstep::begin(s64 now) {
    starting_ = false;
    first_ = frame_;
    began_ = frame_began_ = all_began_ = now;
    heard_.fill(now);
    for (PlayerInputs& inputs : inputs_)
        for (u32 frame = frame_; frame < frame_ + u32(delay_); ++frame) inputs.put(frame, {}, now);
}

void Lockstep::enter_own(PadInput input, bool loading, s64 now) {
    loading_ = loading;
    frame_began_ = now;
    newest_[me_] = frame_ + u32(delay_);
    inputs_[me_].put(newest_own(), input, now);
    if (loading) return;
    sent_.reset();
    for (int player = 0; player < players_; ++player) {
        constexpr u32 kMost = 30;
        const int in_hand = int(std::min(inputs_[player].first_missing(frame_) - frame_, kMost)) * kInHandUnit;
        std::optional<int>& smoothed = in_hand_[player];
        smoothed = smoothed ? *smoothed + (in_hand - *smoothed) / 32 : in_hand;
    }
}

// In a load the machines may be so far apart that the newest inputs of each still are what the others need next.
bool Lockstep::is_behind(int player) const {
    return has(playing(), player) && s32(newest_own() - newest_[player]) > std::max(1, 30 - delay_);
}

std::optional<int> Lockstep::waits_for() const {
    for (int player = 0; player < players_; ++player) {
        const bool is_missing =
            loading_ ? is_behind(player) : !inputs_[player].find(frame_) && !departures_.is_idle(player, frame_);
        if (player != me_ && is_missing) return player;
    }
    return {};
}

PerPlayer<PadInput> Lockstep::play_frame(s64 now) {
    note_frame(now);
    PerPlayer<PadInput> pads;
    for (int player = 0; player < players_; ++player) {
        if (loading_ || departures_.is_idle(player, frame_)) inputs_[player].put(frame_, {}, now);
        pads[player] = *inputs_[player].find(frame_);
    }
    ++frame_;
    return pads;
}

void Lockstep::note_frame(s64 now) {
    constexpr s64 kNoticed = 100;
    if (const std::optional<int> player = std::exchange(waited_for_, {})) {
        links[*player].waits.add(double(now - frame_began_));
        if (now - frame_began_ >= kNoticed) held_up_[*player] = now;
    }
    for (int player = 0; player < players_ && !loading_; ++player) {
        if (player == me_ || !has(playing(), player)) continue;
        links[player].ahead.add(first_missing(player) - frame_);
        links[player].spare.add(double(frame_began_ - inputs_[player].arrived(frame_)));
    }
}

std::optional<double> Lockstep::in_hand(int player) const {
    if (!in_hand_[player]) return {};
    return double(*in_hand_[player]) / kInHandUnit;
}
std::optional<double> Lockstep::in_hand_there(int player) const {
    if (!in_hand_there_[player]) return {};
    return (in_hand_there_[player] - 1) / 8.0;
}

// The way between two machines is as long in both directions. So who has fewer of the other's inputs than the other has
// of its own is ahead, by half the difference.
double Lockstep::lead(int player) const {
    const std::optional<double> here = in_hand(player), there = in_hand_there(player);
    return player != me_ && has(playing(), player) && here && there ? (*there - *here) / 2 : 0;
}

bool Lockstep::is_ahead() const {
    for (int player = 0; player < players_; ++player)
        if (lead(player) > 0.5) return true;
    return false;
}

std::string Lockstep::waiting_text(s64 now) const {
    const auto number = [](auto value) { return std::to_string(value); };
    std::string text = "frame " + number(frame_) + (loading_ ? " (a load)" : "") + " waits for player " +
                       number(waits_for().value_or(me_) + 1) + ", own inputs up to " + number(newest_own()) + ":";
    for (int player = 0; player < players_; ++player)
        if (player != me_)
            text += " player " + number(player + 1) + " up to " + number(first_missing(player)) + " (its own " +
                    number(newest_[player]) + ") heard " + number(now - heard_[player]) + " ms ago" +
                    (has(playing(), player) ? ";" : " (out);");
    return text;
}

int input_delay_for(int ping_ms) {
    const int frames = int(ping_ms * 0.5 / 16.68 + 0.999);
    return std::clamp(frames + 1, 2, 12);
}

// --- Sending ------------------------------------------------------------------------------------------

InputBatch Lockstep::batch_of(int player, u32 end) const {
    InputBatch batch;
    batch.player = player;
    batch.host_id = host_id_;
    batch.first = end - std::min(end, u32(kMostInputs));
    for (u32 frame = batch.first; frame < end; ++frame)
        if (const PadInput* input = inputs_[player].find(frame)) batch.inputs.push_back(*input);
        else return {};  // too long ago
    return batch;
}

InputBatch Lockstep::own_batch(s64 now) const {
    InputBatch batch = batch_of(me_, newest_own() + 1);
    batch.fingerprint_frame = fingerprints.newest().frame;
    batch.fingerprint = fingerprints.newest().hash;
    batch.gone = departures_.gone();
    if (is_host()) batch.settled = departures_.settled(), batch.left = departures_.left();
    else batch.unheard = unheard(now);
    for (int player = 0; player < players_; ++player) {
        if (has(batch.gone, player)) batch.gone_from[player] = first_missing(player);
        if (is_host() && has(batch.settled, player)) batch.gone_from[player] = departures_.first_idle(player);
        if (player != me_ && has(playing(), player) && in_hand_[player])
            batch.in_hand[player] = u8(*in_hand_[player] / (kInHandUnit / 8) + 1);
    }
    return batch;
}

void Lockstep::add_batches(Packets& packets, s64 now) const {
    const auto add = [&](int to, InputBatch batch) {
        if (!batch.inputs.empty()) packets.emplace_back(to, std::move(batch));
    };
    const InputBatch own = own_batch(now);
    for (int player = 0; player < players_; ++player)
        if (player != me_ && has(playing(), player) && !is_relayed(player)) add(player, own);

    // What those who have gone had entered reaches everybody through the host.
    for (int gone = 1; gone < players_; ++gone) {
        if (!has(departures_.gone(), gone)) continue;
        const bool is_settled = has(departures_.settled(), gone);
        if (!is_host() && !is_settled) add(0, batch_of(gone, first_missing(gone)));
        for (int guest = 1; guest < players_; ++guest)
            if (is_host() && is_settled && has(playing(), guest) && departures_.lacks_inputs(guest, gone))
                add(guest, batch_of(gone, departures_.first_idle(gone)));
    }
}

void Lockstep::add_goodbyes(Packets& packets, s64 now) {
    for (int player = 1; player < players_; ++player) {
        if (!has(departures_.gone() & ~departures_.left(), player)) continue;
        const bool again = has(still_sends_, player) && told_[player] && now - *told_[player] > 1000;
        if (told_[player] && !again) continue;
        for (int copies = again ? 1 : 3; copies; --copies)
            packets.emplace_back(player, Goodbye{Goodbye::lost, kOthersLost, host_id_});
        told_[player] = now;
        still_sends_ &= ~only(player);
    }
}

Lockstep::Packets Lockstep::due(s64 now) {
    const s64 again_after = starting_ ? 100 : loading_ ? 15 : 30;
    if (end_ || (sent_ && now - *sent_ <= again_after)) return {};
    sent_ = now;
    Packets packets;
    add_batches(packets, now);
    if (is_host()) add_goodbyes(packets, now);
    return packets;
}

// --- Receiving ----------------------------------------------------------------------------------------

void Lockstep::note_batch(int player, const InputBatch& batch, s64 now) {
    heard_[player] = now;
    met_ |= only(player);
    const u32 newest = batch.first + u32(batch.inputs.size()) - 1;
    if (newest > newest_[player] && newest <= frame_ + PlayerInputs::kAhead) {
        if (const auto last = std::exchange(new_inputs_came_[player], now)) links[player].gaps.add(double(now - *last));
        links[player].new_inputs.add(newest - newest_[player]);
        newest_[player] = newest;
    }
    if (batch.in_hand[me_]) in_hand_there_[player] = batch.in_hand[me_];
    fingerprints.report(player, {batch.fingerprint_frame, batch.fingerprint});
}

void Lockstep::store(int player, const InputBatch& batch, u32 end, s64 now) {
    for (u32 i = 0; i < batch.inputs.size(); ++i) {
        const u32 frame = batch.first + i;
        const bool is_wanted = frame >= frame_ && frame < frame_ + PlayerInputs::kAhead && frame < end;
        if (is_wanted && !inputs_[player].find(frame)) inputs_[player].put(frame, batch.inputs[i], now);
    }
}

PlayerSet Lockstep::take(int sender, const InputBatch& batch, s64 now) {
    const int player = batch.player;
    if (batch.host_id != host_id_) return 0;
    if (has(departures_.gone(), sender)) still_sends_ |= only(sender);
    if (end_ || player == me_ || player >= players_ || !has(playing(), sender)) return 0;
    if (player != sender) {
        take_relayed(sender, batch, now);
        return 0;
    }
    note_batch(player, batch, now);
    store(player, batch, ~0u, now);
    if (is_host()) take_reports(sender, batch, now);
    else if (sender == 0 && !starting_) follow_host(batch, now);
    return is_host() ? relays_[sender] & playing() : 0;
}

void Lockstep::take_relayed(int sender, const InputBatch& batch, s64 now) {
    const int player = batch.player;
    const bool is_settled = has(departures_.settled(), player);
    if (has(departures_.gone(), player)) {  // the host collects what is missing, and then hands it out
        if (is_host() && !is_settled) store(player, batch, ~0u, now);
        if (sender == 0 && is_settled) store(player, batch, departures_.first_idle(player), now);
    } else if (sender == 0) {
        note_batch(player, batch, now);
        store(player, batch, ~0u, now);
        if (is_relayed(player)) return;
        relays_[me_] |= only(player);
        relays_[player] |= only(me_);
        log_printf("netplay: frame %u: player %d is relayed through the host from now on\n", frame_, player + 1);
    }
}

void Lockstep::take_reports(int guest, const InputBatch& batch, s64 now) {
    for (int gone = 1; gone < players_; ++gone)
        if (has(batch.gone & departures_.gone(), gone) && batch.gone_from[gone] <= frame_ + PlayerInputs::kAhead)
            departures_.report(guest, gone, batch.gone_from[gone]);

    const PlayerSet before = unheard_[guest];
    unheard_[guest] |= batch.unheard & other_guests() & ~only(guest) & ~relays_[guest];
    if (unheard_[guest] == before) return;
    if (!first_report_) first_report_ = now;
    log_printf("netplay: player %d says it does not hear %s (was %s), frame %u, %lld ms after the first report\n",
               guest + 1, players_text(unheard_[guest]).c_str(), players_text(before).c_str(), frame_,
               (long long)(now - *first_report_));
}

void Lockstep::follow_host(const InputBatch& batch, s64 now) {
    if (has(batch.gone, me_)) return finish({kOthersLost});
    for (int player = 1; player < players_; ++player) {
        if (has(batch.gone, player) && has(playing(), player)) {
            const bool said_goodbye = has(batch.left, player);
            departures_.go(player, said_goodbye, now);
            fingerprints.forget(player);
            log_printf("netplay: player %d %s: the others play on\n", player + 1,
                       said_goodbye ? "left" : "lost its connection");
        }
        if (!has(batch.settled & departures_.gone() & ~departures_.settled(), player)) continue;
        const u32 first_idle = batch.gone_from[player];
        if (!can_go(player, first_idle)) return finish({kOutOfStep, kOutOfStep, Goodbye::out_of_step});
        departures_.settle(player, first_idle);
    }
}

// Not when this machine has played more of its inputs, or would wait for some that nobody has.
bool Lockstep::can_go(int player, u32 first_idle) const {
    if (first_idle > frame_ + PlayerInputs::kAhead || first_idle + PlayerInputs::kAhead < frame_) return false;
    for (u32 frame = first_idle; frame < frame_; ++frame)
        if (const PadInput* played = inputs_[player].find(frame); !played || *played != PadInput()) return false;
    return true;
}

// --- Who goes -----------------------------------------------------------------------------------------

void Lockstep::take(int sender, const Goodbye& goodbye, bool through_server, bool between_battles, s64 now) {
    const bool is_forged = goodbye.host_id != host_id_ && has(met_, sender);
    if (end_ || is_forged || !has(playing(), sender)) return;
    if (!through_server) part(sender, goodbye, between_battles, now);
    else if (!partings_[sender]) partings_[sender] = {goodbye, between_battles, now};
}

void Lockstep::part(int sender, const Goodbye& goodbye, bool between_battles, s64 now) {
    std::string text = goodbye.text;
    if (text.empty() && goodbye.code == Goodbye::out_of_step) text = kOutOfStep;
    if (is_host()) {
        if (goodbye.code == Goodbye::out_of_step) finish({text, text, goodbye.code});
        else if (text == kDisbanded && between_battles) finish({"you disbanded the party", kDisbanded});
        else drop(sender, goodbye.code != Goodbye::lost, now);
    } else if (sender == 0) {  // the other guests' go to the host, too
        if (text.empty()) text = goodbye.code == Goodbye::lost ? kHostLost : "the host left";
        finish({text});
    }
}

void Lockstep::drop(int guest, bool said_goodbye, s64 now) {
    if (end_ || guest == 0 || !has(playing(), guest)) return;
    if (other_guests() == only(guest)) {
        const std::string number = std::to_string(guest + 1);
        if (said_goodbye) return finish({"player " + number + " left", {}, Goodbye::lost});
        return finish({"connection to player " + number + " lost", kHostLost, Goodbye::lost});
    }
    departures_.go(guest, said_goodbye, now);
    fingerprints.forget(guest);
    unheard_[guest] = relays_[guest] = 0;
    for (int player = 0; player < players_; ++player) unheard_[player] &= ~only(guest), relays_[player] &= ~only(guest);
    log_printf("netplay: player %d %s at frame %u: the others play on\n", guest + 1,
               said_goodbye ? "left" : "lost its connection", frame_);
}

bool Lockstep::all_have_begun() const {
    for (int player = 0; player < players_; ++player)
        if (has(playing(), player) && newest_[player] < first_ + u32(delay_)) return false;
    return true;
}

// Slow machines may still be starting when the others are in their menus.
bool Lockstep::stands_too_long(s64 now) const {
    if (loading_) return false;
    return all_have_begun() ? now - std::max(frame_began_, all_began_) > kStuck : now - began_ > kLongestStart;
}

void Lockstep::judge(s64 now) {
    if (end_) return;
    if (const auto difference = fingerprints.find()) {
        const std::string reason = "desync at frame " + std::to_string(difference->frame) + " (the games of players " +
                                   std::to_string(me_ + 1) + " and " + std::to_string(difference->player + 1) +
                                   " diverged)";
        return finish({reason, reason, Goodbye::out_of_step});
    }
    // A goodbye that came through the server may be an old one, sent again by somebody else: does its player go on?
    for (int player = 0; player < players_; ++player) {
        constexpr s64 kListen = 500;
        if (!partings_[player] || now - partings_[player]->at <= kListen) continue;
        const Parting parting = *std::exchange(partings_[player], {});
        if (now - heard_[player] > kListen / 2) part(player, parting.goodbye, parting.between_battles, now);
    }
    if (end_ || starting_) return;
    if (!all_have_begun()) all_began_ = now;
    if (const auto player = waits_for()) waited_for_ = player;
    if (is_host()) judge_as_host(now);
    else judge_as_guest(now);
}

void Lockstep::judge_as_guest(s64 now) {
    if (now - heard_[0] > kSilent || (waits_for() == 0 && stands_too_long(now))) finish({kHostLost, "", Goodbye::lost});
}

void Lockstep::judge_as_host(s64 now) {
    for (int guest = 1; guest < players_; ++guest)
        if (now - heard_[guest] > kSilent) drop(guest, false, now);
    if (const auto player = waits_for(); player && stands_too_long(now)) drop(*player, false, now);
    if (first_report_) judge_reports(now);
    if (end_ || departures_.gone() == departures_.settled()) return;

    PerPlayer<u32> missing{};
    for (int player = 1; player < players_; ++player) missing[player] = first_missing(player);
    departures_.settle(missing, other_guests());
    const auto since = departures_.unsettled_since();
    if (since && now - std::max(*since, all_began_) > kLongestDeparture)
        finish({kOutOfStep, kOutOfStep, Goodbye::out_of_step});
}

PlayerSet Lockstep::unheard(s64 now) const {
    PlayerSet players = 0;
    for (int guest = 1; guest < players_; ++guest)
        if (has(other_guests(), guest) && !is_relayed(guest) && now - heard_[guest] > kSilent + deaf_late[guest])
            players |= only(guest);
    return starting_ ? 0 : players;
}

void Lockstep::judge_reports(s64 now) {
    const s64 since_first = now - *first_report_;
    const Unheard decision = decide_unheard(unheard_, has_server_, since_first);
    if (decision.wait) return;
    std::string reports;
    for (int guest = 1; guest < players_; ++guest)
        if (unheard_[guest]) reports += " " + std::to_string(guest + 1) + ": " + players_text(unheard_[guest]) + ";";
    if (!reports.empty())
        log_printf("netplay: deciding at frame %u, %lld ms after the first report, on what each does not hear:%s\n",
                   frame_, (long long)since_first, reports.c_str());
    unheard_ = {};
    first_report_.reset();
    for (int a = 1; a < players_; ++a)
        for (int b = a + 1; b < players_; ++b) {
            if (!has(decision.relays[a], b)) continue;
            relays_[a] |= only(b), relays_[b] |= only(a);
            log_printf("netplay: players %d and %d do not hear each other: relayed through the host from frame %u\n",
                       a + 1, b + 1, frame_);
        }
    for (const int guest : decision.dropped) drop(guest, false, now);
}
