// SipHash-2-4: who does not have the key cannot know what a message's hash is.
#pragma once
#include "host/types.h"

#include <span>

u64 siphash24(std::span<const u8, 16> key, std::span<const u8> message);
