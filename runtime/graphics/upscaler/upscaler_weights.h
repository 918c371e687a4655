// The network's weights as half-precision numbers. Layer after layer: the weights (output channel, input channel, row,
// column), the biases, the slopes, which the last layer has none of.
#pragma once
#include "host/types.h"

constexpr std::size_t kAiWeights = 621424;
extern "C" const u16 ai_stored_weights[kAiWeights];
