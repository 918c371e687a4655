#include "host/headless/headless.h"
#include "host/platform.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

static constexpr std::size_t kLongest = 2 * 44100 * 600;
static int peak;

bool platform_audio_open() { return true; }
void platform_audio_close() {}

void platform_audio_submit(const s16* frames, u32 count) {
    for (u32 i = 0; i < 2 * count; ++i) peak = std::max(peak, std::abs(int(frames[i])));
    if (headless_sound.size() + 2 * count <= kLongest)
        headless_sound.insert(headless_sound.end(), frames, frames + 2 * count);
}
int platform_audio_take_peak() { return std::exchange(peak, 0); }
