#include "host/hooks.h"
#include "host/log.h"
#include "host/pacing.h"
#include "host/settings.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr u32 kFullest = 5376, kGoal = 1792, kRefill = 1536, kFewest = 512;  // frames in the queue

double error, integral;  // -1 to 1

struct {
    u32 shortest = ~0u, longest = 0;
    int blocks = 0, dropped = 0, silences = 0;
} statistics;

void note_block(u32 queued, const AudioRegulation& result) {
    statistics.shortest = std::min(statistics.shortest, queued);
    statistics.longest = std::max(statistics.longest, queued);
    statistics.dropped += !result.submit && !pace_is_fast();
    statistics.silences += result.silence > 0;
    if (++statistics.blocks < 172) return;
    if (settings.log_level >= 2)
        log_printf("    audio queue %u..%u frames, %d blocks dropped, %d silences, speed %.4f\n", statistics.shortest,
                   statistics.longest, statistics.dropped, statistics.silences, result.speed);
    statistics = {};
}

}  // namespace

AudioRegulation pace_audio_regulator(u32 queued) {
    if (link_is_background()) return {false, 0, 1};
    AudioRegulation result{pace_audio_should_submit(queued, kFullest), 0, 1};
    if (!pace_is_fast() && queued <= kFewest) {
        result.silence = kRefill - queued;
        error = integral = 0;
    }
    const double off = std::clamp((double(queued) - kGoal) / kGoal, -1.0, 1.0);
    error += (off - error) / 64;
    if (!pace_is_fast()) integral = std::clamp(integral + error / 2048, -1.0, 1.0);
    // At most half a percent, in steps that nobody hears.
    result.speed = (std::round(50 * std::clamp(error + integral, -1.0, 1.0)) / 10000 + 1) * pace_game_rate_ratio();
    note_block(queued, result);
    return result;
}

bool pace_audio_should_submit(u32 queued, u32 limit) {
    if (link_is_background()) return false;
    if (!pace_is_fast()) return queued < limit;
    return pace_fast_loading() && queued < (pace_is_audible() ? limit : limit / 3);
}
