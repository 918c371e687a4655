// Switches for tests and diagnosis: environment variables whose names begin with VG_. SWITCHES.md says what each does.
#pragma once
#include "host/types.h"

#include <optional>
#include <string>

std::optional<std::string> environment(const char* name);  // UTF-8

// The decimal number that the variable begins with: 0 when it holds none, `unset` when it is not there.
s64 environment_number(const char* name, s64 unset = 0);
