// The sentence that tells players whose controllers are missing.
#pragma once
#include "console/calls.h"

inline constexpr Text pad_status{0x8004A7F0};

void pad_status_clear();
bool sys_pad_status_text();  // writes it. True: somebody is still there to answer it
