#pragma once
#include "host/types.h"

#include <span>
#include <string>

std::string sha256_hex(std::span<const u8> bytes);  // 64 lower-case digits; empty when the system has no provider
