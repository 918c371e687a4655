// The innermost loops of the network, written once for vector registers of any width.
#pragma once
#include "graphics/upscaler/upscaler_network.h"

#include <cstring>

namespace {

// 16 output channels of some texels that lie side by side. They stay in registers over all inputs.
template <class Registers, int Texels>
void conv_texels(const AiLayer& layer, int channel, const f32* in, std::size_t row, f32* out) {
    using Vector = typename Registers::Vector;
    constexpr int kLanes = sizeof(Vector) / sizeof(f32), kVectors = 16 / kLanes;
    const auto load = [](const f32* from) {
        Vector vector;
        std::memcpy(&vector, from, sizeof vector);
        return vector;
    };
    const int inputs = layer.inputs;
    const f32* weights = layer.weights + channel * inputs * 9;
    Vector sum[Texels][kVectors];
    for (auto& texel : sum)
        for (int i = 0; i < kVectors; ++i) texel[i] = load(layer.bias + channel + i * kLanes);

    for (int y = 0; y < 3; ++y, in += row)
        for (int input = 0; input < 3 * inputs; ++input, weights += 16)
#pragma GCC unroll 8
            for (int t = 0; t < Texels; ++t)
#pragma GCC unroll 8
                for (int i = 0; i < kVectors; ++i)
                    sum[t][i] = Registers::multiply_add(in[t * inputs + input], load(weights + i * kLanes), sum[t][i]);

    for (int t = 0; t < Texels; ++t)
        for (int i = 0; i < kVectors; ++i) {
            const int at = channel + i * kLanes;
            const Vector value = sum[t][i] > 0 ? sum[t][i] : sum[t][i] * load(layer.slope + at);
            std::memcpy(out + t * kAiChannels + at, &value, sizeof value);
        }
}

// Takes as many texels at a time as the row still has, of the numbers given.
template <class Registers, int... Texels>
void conv_row(const AiLayer& layer, const f32* above, std::size_t row, f32* out, int width) {
    for (int channel = 0; channel < layer.outputs; channel += 16) {
        int x = 0;
        const auto run = [&]<int Count>() {
            for (; x + Count <= width; x += Count)
                conv_texels<Registers, Count>(layer, channel, above + x * layer.inputs, row, out + x * kAiChannels);
        };
        (run.template operator()<Texels>(), ...);
    }
}

}  // namespace
