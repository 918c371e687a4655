#include "online/room/paths.h"

#include "host/log.h"
#include "online/lockstep.h"

#include <algorithm>

constexpr int kUnknownPing = 200;
constexpr int kThroughHost = 33;  // milliseconds: the host passes inputs on once a frame
constexpr int kMostDelay = 15;

static int host_ping(const GuestStatus& guest) { return guest.pings[0].value_or(kUnknownPing); }

bool reach_each_other(std::span<const GuestStatus> guests, int a, int b) {
    return has(guests[a - 1].reaches, b) && has(guests[b - 1].reaches, a);
}

// Of the two pings that they measured the larger one.
static int direct_ping(std::span<const GuestStatus> guests, int a, int b) {
    const std::optional<u16> one = guests[a - 1].pings[b], other = guests[b - 1].pings[a];
    if (!one && !other) return host_ping(guests[a - 1]) + host_ping(guests[b - 1]);
    return std::max(one.value_or(0), other.value_or(0));
}

Paths choose_paths(std::span<const GuestStatus> guests, int host_delay) {
    Paths paths;
    int worst = 0, by_hand = host_delay;
    for (int a = 1; a <= int(guests.size()); a++) {
        const GuestStatus& guest = guests[a - 1];
        worst = std::max(worst, host_ping(guest));
        if (!host_delay && guest.delay > by_hand) {
            by_hand = guest.delay;
            log_printf("netplay: player %d asks for an input delay of %d\n", a + 1, by_hand);
        }
        for (int b = a + 1; b <= int(guests.size()); b++) {
            int ping;
            if (reach_each_other(guests, a, b)) {
                ping = direct_ping(guests, a, b);
                log_printf("netplay: players %d and %d: direct (ping %d ms)\n", a + 1, b + 1, ping);
            } else {
                ping = host_ping(guest) + host_ping(guests[b - 1]) + kThroughHost;
                paths.relays[a] |= only(b);
                paths.relays[b] |= only(a);
                log_printf("netplay: players %d and %d: relayed through the host (ping about %d ms)\n", a + 1, b + 1,
                           ping);
            }
            worst = std::max(worst, ping);
        }
    }

    const int needed = input_delay_for(worst);
    paths.delay = std::min(by_hand ? by_hand : needed, kMostDelay);
    if (paths.delay < needed)
        log_printf("netplay: input delay %d (set by hand) is below the %d this ping needs: expect waits\n", paths.delay,
                   needed);
    return paths;
}
