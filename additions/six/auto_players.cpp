#include "additions/six/auto_players.h"

#include "additions/six/six_players.h"
#include "battle/match/player.h"
#include "battle/units/unit.h"
#include "battle/views/view.h"
#include "console/images.h"
#include "game_hooks.h"
#include "host/environment.h"
#include "host/log.h"
#include "host/running_game.h"
#include "sdk/maths.h"
#include "sys/pads.h"

#include <array>
#include <utility>

namespace {

constexpr u16 kDirections[] = {kPadUp,   kPadUp | kPadRight,  kPadRight, kPadRight | kPadDown,
                               kPadDown, kPadDown | kPadLeft, kPadLeft,  kPadLeft | kPadUp};

s64 distance(Place a, Place b) {
    const s64 x = a.x - b.x, z = a.z - b.z;
    return x * x + z * z;
}

}  // namespace

// Anywhere, with all buttons.
static u16 wander(u32 player, u32 tick) {
    u32 mixed = player * 0x3B066307 - tick / 90 * 0x61C8864F + 0x9E3779B1;
    mixed ^= mixed >> 15;
    const bool stands = (mixed & 7) == 7 && player % 2 == 0;
    u16 held = stands ? u16(0) : kDirections[mixed >> 8 & 7];
    if ((tick + 7 * player) % 30 < 3) held |= kPadCross;
    if ((tick + 11 * player) % 50 < 2) held |= kPadCircle;
    if ((tick + 5 * player) % 90 < 2) held |= kPadSquare;
    return held;
}

u16 AutoPlayer::step(u32 player, u32 tick, std::optional<Place> unit, const std::optional<Target>& target) {
    constexpr u32 kStuck = 25, kWayAround = 60;
    constexpr s64 kReach = 500;
    const u32 beat = player + tick;
    if (!unit) return beat % 60 < 2 ? kPadCross : 0;
    if (!target) return wander(player, tick);
    still_ = *unit == last_ ? still_ + 1 : 0;
    last_ = *unit;
    if (still_ > kStuck) {
        still_ = 0;
        wanders_until_ = tick + kWayAround;
    }
    const bool is_near = distance(*unit, target->place) < kReach * kReach;
    const u16 strikes = is_near && (beat & 7) < 3 ? kPadSquare : 0;
    if (tick < wanders_until_) return wander(player, tick) | strikes;
    const u16 changes = is_near && beat % 40 < 2 ? kPadCircle : 0;
    return kDirections[(target->angle + 256) >> 9 & 7] | strikes | changes;
}

// --- The players of the match ----------------------------------------------------------------------------------

namespace {

struct AutoPlayers {
    enum {
        kNone,
        kAdded,
        kAll
    } who = environment("VG_SIX_AUTO").value_or("").starts_with('2')   ? kAll
            : environment("VG_SIX_AUTO").value_or("").starts_with('1') ? kAdded
                                                                       : kNone;
    bool tells = environment("VG_SIX_LOG").has_value();
    u32 tick = 0;
    std::array<AutoPlayer, 6> players{};
    std::array<u16, 6> held{};
};

std::optional<Place> place_of(u32 player) {
    const Ptr<Unit> unit = first_player()[player].unit;
    if (!unit) return {};
    return Place{unit->position.x, unit->position.z};
}

std::optional<AutoPlayer::Target> nearest_to(u32 player, Place from) {
    std::optional<Place> nearest;
    for (u32 other = 0; other < six_humans(); ++other) {
        const auto place = other == player ? std::nullopt : place_of(other);
        if (place && (!nearest || distance(from, *place) < distance(from, *nearest))) nearest = place;
    }
    if (!nearest) return {};
    const s32 heading = sdk_atan2(nearest->x - from.x, nearest->z - from.z);
    return AutoPlayer::Target{*nearest, heading - first_player()[player].camera->angles.y};
}

}  // namespace

// Whoever has no pad gets one that nobody touches.
void six_player_positions() {
    constexpr u32 kFirstAdded = 2;
    static AutoPlayers test;
    if (six_players.online || !six_is_played() || !cpu_image_is_loaded(kGame)) return;
    const u32 tick = u32(running_game.vblanks / 2);
    if (tick < std::exchange(test.tick, tick)) test.players = {};  // a new game: they begin anew, too
    for (u32 player = 0; player < six_humans(); ++player) {
        const bool is_auto =
            test.who == AutoPlayers::kAll || (test.who == AutoPlayers::kAdded && player >= kFirstAdded);
        if (!is_auto && pad_flags[player] & kPadPresent) continue;
        const auto unit = place_of(player);
        u16 held = 0;
        if (is_auto && test.who == AutoPlayers::kAdded) held = wander(player, tick);
        else if (is_auto)
            held = test.players[player].step(player, tick, unit, unit ? nearest_to(player, *unit) : std::nullopt);
        if (test.tells && unit && running_game.vblanks % 30 < 2)
            log_printf("six: player %u at %d,%d held %02X\n", player, unit->x, unit->z, held & 0xFF);
        pad_stand_in(player, held, u16(held & ~test.held[player]));
        test.held[player] = held;
    }
}
