// The Settings page.
#pragma once

enum class SettingsTab { graphics, display, game, controls, buttons };
inline SettingsTab settings_tab = SettingsTab::graphics;
