#include "host/clock.h"
#include "host/hooks.h"
#include "host/log.h"
#include "host/pacing.h"
#include "online/online.h"
#include "online/session.h"

#include <cstdarg>
#include <cstdio>

VG_PRINTF(1, 2) static std::string text(const char* format, ...) {
    char line[160];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    return line;
}

static std::string players_line(const PlayerList& list) {
    std::string line;
    for (int i = 0; i < list.count; ++i) {
        const PlayerList::Entry& player = list.players[i];
        line += text(" %d=%s%s%s/", i + 1, player.name.c_str(), player.is_me ? "(me)" : "", player.gone ? "(out)" : "");
        line += player.ping < 0 ? "-" : text("%dms", player.ping);
    }
    return line;
}

u8 Session::route(int player) const {
    if (lockstep_.is_relayed(player)) return 1;
    return relay_member(plan_.peers[player].address) >= 0 ? 2 : 0;
}

NetPings Session::pings() const {
    NetPings pings{
        .players = plan_.players, .self = plan_.me, .ping_ms = {}, .route = {}, .second_colour = {}, .shown = {}};
    for (int i = 0; i < kMostPlayers; ++i) {
        pings.ping_ms[i] = -1;
        if (i == plan_.me || !has(lockstep_.playing(), i)) continue;
        pings.ping_ms[i] = pings_.median(i).value_or(-1);
        pings.shown[i] = pings_.is_shown(i);
        pings.route[i] = route(i);
        pings.second_colour[i] = lockstep_.held_up(i, clock_ms());
    }
    if (!referee_) return pings;
    pings.self = -1;  // all are the server's
    for (int i = 0; i < plan_.players; ++i) {
        const std::optional<u16> ping = i == plan_.me ? referee_->ping() : referee_->pings()[i];
        pings.ping_ms[i] = ping ? *ping : -1;
        pings.route[i] = 2;
        pings.second_colour[i] = lockstep_.held_up(i, clock_ms());
        pings.shown[i] = !has(gone(), i);
    }
    return pings;
}

std::string Session::waits_text(int player, const LinkStatistics& link, double frames) const {
    const std::optional<double> in_hand = lockstep_.in_hand(player), there = lockstep_.in_hand_there(player);
    return text(" player %d wait %.1f ms/frame, ahead %.1f, in hand %.1f", player + 1, link.waits.sum / frames,
                link.ahead.mean(), in_hand.value_or(0)) +
           (there ? text(" (theirs %.1f);", *there) : ";");
}

std::string Session::arrivals_text(int player, const LinkStatistics& link) const {
    constexpr const char* kWays[] = {"direct", "through the host", "through the server's relay"};
    std::string line = text(" player %d %s", player + 1, kWays[route(player)]);
    if (link.gaps.count > 1)
        line += text(", frames every %.1f ms (+-%.1f, longest %.0f), %.2f a packet", link.gaps.mean(),
                     link.gaps.deviation(), link.gaps.most, link.new_inputs.mean());
    else line += ", no new frames";
    if (link.spare.count) line += text(", spare %.1f ms (least %.0f)", link.spare.mean(), link.spare.least);
    const double lead = lockstep_.lead(player);
    if (std::abs(lead) < 0.5) return line + ", level;";
    return line + text(", %.1f frames %s;", std::abs(lead), lead > 0 ? "behind" : "ahead");
}

static std::string ping_text(int player, const NetPings& pings) {
    constexpr const char* kRoutes[] = {"", " through the host", " through the server"};
    const int ping = pings.ping_ms[player];
    return text(" player %d ", player + 1) + (ping < 0 ? "--" : text("%d ms", ping)) + kRoutes[pings.route[player]] +
           ";";
}

void Session::log_statistics() {
    log_printf("    players:%s\n", players_line(net_get_players()).c_str());
    const s64 now = clock_ms();
    const double frames = frame() - reported_.frame, time = double(now - reported_.time);
    reported_ = {frame(), now};
    const double paced = double(pace_take_wait_time()) / 1000;
    const double held_back = double(std::exchange(held_back_, 0)) / 1000;
    const PerPlayer<LinkStatistics> links = std::exchange(lockstep_.links, {});
    if (stage_ != in_step || frames <= 0) return;

    std::string waits, arrivals, ping_texts;
    double waited = 0, longest = 0;
    for (int i = 0; i < plan_.players; ++i) {
        if (i == plan_.me || !has(lockstep_.playing(), i)) continue;
        waited += links[i].waits.sum;
        longest = std::max(longest, links[i].waits.most);
        waits += waits_text(i, links[i], frames);
        arrivals += arrivals_text(i, links[i]);
        ping_texts += ping_text(i, pings());
    }
    log_printf("    net:%s longest wait %.0f ms, held back %.1f ms\n", waits.c_str(), longest, held_back);
    log_printf("    link:%s this machine busy %.1f ms a frame\n", arrivals.c_str(), (time - paced - waited) / frames);
    log_printf("    ping:%s\n", ping_texts.c_str());
}
