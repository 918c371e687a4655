#include "host/settings.h"

Settings::Settings() = default;
void settings_load(const std::string&) {}
bool settings_save(const std::string&) { return false; }
