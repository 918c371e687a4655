// Reports who writes into a range of RAM: the value, and the functions on the way there.
#pragma once
#include <string>

void watch_writes(const std::string& range);  // START:LENGTH in hexadecimal, as in VG_WATCH
