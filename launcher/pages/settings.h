// The Settings page.
#pragma once

enum class SettingsTab { graphics, display, game, controls, buttons };
inline SettingsTab settings_tab = SettingsTab::graphics;

// The rows of a tab; that of the buttons is controls_tab().
void settings_graphics_rows();
void settings_display_rows();
void settings_game_rows();
void settings_controls_rows();
