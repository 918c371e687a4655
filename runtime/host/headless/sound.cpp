#include "host/files.h"
#include "host/headless/headless.h"
#include "host/platform.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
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

bool headless_write_wav(const std::string& path) {
    const u32 size = u32(headless_sound.size() * 2);
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        u32 riff_size;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        u32 format_size = 16;
        u16 pcm = 1, channels = 2;
        u32 rate = 44100, bytes_a_second = 176400;
        u16 frame_size = 4, bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        u32 data_size;
    } header{.riff_size = size + 36, .data_size = size};
    std::vector<u8> file(sizeof header + size);
    std::memcpy(file.data(), &header, sizeof header);
    if (size) std::memcpy(file.data() + sizeof header, headless_sound.data(), size);
    return files_write(path, file);
}
