#include "host/environment.h"

#include "host/files.h"

#include <cstdlib>

std::optional<std::string> environment(const char* name) {
#ifdef _WIN32
    const wchar_t* value = _wgetenv(std::filesystem::path(name).c_str());
    if (!value) return std::nullopt;
    return utf8_from_path(value);
#else
    const char* value = std::getenv(name);
    if (!value) return std::nullopt;
    return value;
#endif
}

s64 environment_number(const char* name, s64 unset) {
    const auto value = environment(name);
    return value ? std::strtoll(value->c_str(), nullptr, 10) : unset;
}
