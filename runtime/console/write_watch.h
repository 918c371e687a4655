// Reports who writes into a range of RAM: the value, and the functions on the way there.
#pragma once
#include "host/types.h"

#include <string>

void watch_writes(const std::string& range);  // START:LENGTH in hexadecimal, as in VG_WATCH
void watch_report(u32 address, u32 value, u32 size);
