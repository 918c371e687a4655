#include "host/hooks.h"
#include "host/log.h"
#include "host/pacing.h"
#include "host/platform.h"
#include "host/running_game.h"
#include "host/settings.h"

#include <algorithm>

namespace {

// Input polls since the game last loaded, as long as it has shown no new picture; at its limit the load is over. Online
// the short count decides, because a machine must not run ahead of the others for long.
struct PollsSinceLoad {
    int limit, polls = limit;

    void step(bool loading, bool new_picture) {
        if (loading) polls = 0;
        else if (new_picture) polls = limit;
        else polls = std::min(polls + 1, limit);
    }
    bool running() const { return polls < limit; }
};
PollsSinceLoad online{24}, offline{1800};

u64 last_flips;
bool active, audible;
s64 last_picture;

}  // namespace

void pace_fast_loading_step() {
    const bool new_picture = running_game.flips != last_flips;
    last_flips = running_game.flips;
    online.step(running_game.loading, new_picture);
    offline.step(running_game.loading, new_picture);

    const bool was_active = active;
    active = settings.fast_loading && (net_is_online() ? online : offline).running() && !audible;
    audible = false;
    if (active != was_active && settings.log_level >= 2)
        log_printf("fast loading %s at vblank %llu (%lld ms)\n", active ? "on" : "off",
                   (unsigned long long)running_game.vblanks,
                   (long long)(platform_qpc_now() / (platform_qpc_frequency() / 1000)));
}

bool pace_fast_loading() { return active; }
bool pace_in_loading() { return online.running(); }

void pace_fast_loading_stop() {
    online.polls = online.limit;
    offline.polls = offline.limit;
    last_flips = running_game.flips;
}

bool pace_skip_present() {
    const s64 now = platform_qpc_now();
    if (active && now - last_picture < platform_qpc_frequency() / 30) return true;
    last_picture = now;
    return false;
}

void pace_note_audio(const s16* samples, u32 frames) {
    audible |= std::any_of(samples, samples + 2 * frames, [](s16 sample) { return sample < -32 || sample > 32; });
}
bool pace_is_audible() { return audible; }
