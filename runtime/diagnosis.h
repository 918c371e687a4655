// What the host's crash handler, watchdog and stack reports learn of the console, and the watch on a range of its RAM.
#pragma once
#include "host/types.h"

#include <string>

void diagnosis_install();  // with the range that VG_WATCH names: START:LENGTH, in hexadecimal
void diagnosis_watch(const std::string& range);
