// The network that redraws a block of texels: 18 convolutions over 3 x 3 texels, whose last 48 channels are the 4 x 4
// pixels of each texel, as a difference from its colour. Any thread.
#pragma once
#include "graphics/upscaler/upscaler.h"

#include <array>
#include <stop_token>
#include <vector>

constexpr int kAiLayers = 18, kAiChannels = 64;

struct AiLayer {
    int inputs, outputs;
    // For every 16 output channels: the texel above and to the left, its first input channel, the 16 side by side; and
    // so on.
    const f32* weights;
    const f32 *bias, *slope;  // an output below 0 is multiplied by its slope
};
const std::array<AiLayer, kAiLayers>& ai_network_layers();  // loaded by the first caller

// The channels of a texel lie side by side. Around the block there is a border of one texel that stays 0.
struct AiTensor {
    AiTensor(int width, int height, int channels)
        : width(width), height(height), channels(channels), values(std::size_t(height + 2) * row()) {}

    int width, height, channels;
    std::vector<f32> values;

    std::size_t row() const { return std::size_t(width + 2) * channels; }
    f32* texel(int x, int y) { return values.data() + (y + 1) * row() + (x + 1) * channels; }
    const f32* texel(int x, int y) const { return values.data() + (y + 1) * row() + (x + 1) * channels; }
};

// One row of a layer. `above` is the texel above and to the left of its first one, `row` the way from there to the
// next.
using AiConvRow = void(const AiLayer&, const f32* above, std::size_t row, f32* out, int width);
AiConvRow ai_conv_row_sse2, ai_conv_row_avx2;
bool ai_use_avx2();  // the processor has it, and VG_AI_SIMD is not "sse2"

// `work` has kAiChannels. The result lies in the second one; false: stopped.
bool ai_network_run(const AiTensor& input, AiTensor (&work)[2], int threads, const std::stop_token&,
                    AiConvRow* = ai_use_avx2() ? ai_conv_row_avx2 : ai_conv_row_sse2);

// Redraws a block with its surroundings, and leaves those out. An empty picture: stopped, too small, or all
// transparent.
AiPicture ai_upscale_picture(std::span<const u32> texels, int width, int height, int threads,
                             const std::stop_token& = {});

f32 ai_half_to_float(u16 bits);
