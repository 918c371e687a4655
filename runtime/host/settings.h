// Every user setting, and vorngommels.ini that keeps them. The game and its launcher share the file and this code.
#pragma once
#include "host/keys.h"

#include <optional>
#include <string>
#include <string_view>

struct Settings {
    Settings() { settings_default_bindings(bindings); }

    std::string disc;
    enum Renderer { software, hardware } renderer = hardware;
    int resolution_scale = 0;  // 0: the smallest that fills the screen
    int window_width = 1600, window_height = 900;
    enum Display { window, borderless, fullscreen } display = window;
    int fullscreen_width = 0, fullscreen_height = 0;  // 0: the desktop's
    bool vsync = true, show_fps = false, show_ping = true;
    int frame_rate = 0;  // 0 the game's own, -1 the monitor's
    bool frame_rate_low_latency = false;
    enum AntiAliasing { aa_off, fxaa, msaa2x, msaa4x, msaa8x, ssaa2x, ssaa4x, ssaa8x } anti_aliasing = aa_off;
    bool widescreen_hack = true, widescreen_2d = true;
    enum HudStyle { hud_original, hud_modern } hud_style = hud_original;
    int hud_scale = 100;
    bool hud_asked = false;
    bool pgxp = true;
    enum Aspect { aspect_4_3, aspect_16_9, aspect_stretch, aspect_wide, aspect_pixels } aspect = aspect_16_9;
    bool smooth_output = false;
    enum TextureFiltering { nearest, bilinear, xbr, ai } texture_filtering = nearest;
    enum Font { font_game, font_pixel } font = font_game;
    bool hd_text = true;
    bool fmv_filter = true;
    int xbr_cache_mb = 64, ai_disk_cache_mb = -1;
    bool ai_disk_cache_clear = false;
    bool true_color = true;
    double cpu_cycles_per_instruction = 1.0;
    int volume = 100, music_volume = 100, effects_volume = 100;  // percent
    bool smooth_sound = true;
    bool multitap = false, vibration = true, analog_stick = true;
    bool skip_intro = true;
    enum Language { ask = -1, english, italian, spanish } language = english;
    bool fast_loading = true;
    bool check_updates = true;
    std::string update_skip;
    bool discord_presence = true;
    int log_level = 1;
    enum ButtonIcons { icons_auto, icons_playstation, icons_xbox, icons_keyboard } button_icons = icons_auto;
    std::string online_address;
    int online_port = 7845;
    std::string nickname;
    enum OnlineRadar { radar_off, radar_bases, radar_all } online_radar = radar_bases;
    bool online_stats = false, online_referee = true;
    std::string match_server;  // empty: none
    Bindings bindings;
};
inline Settings settings;

// What of them the emulated console goes by. In an online game these are the host's on every machine.
struct ConsoleSettings {
    double cycles_per_instruction = 1;
    bool widescreen = true, multitap = true, analog_stick = true;
    friend bool operator==(const ConsoleSettings&, const ConsoleSettings&) = default;
};
inline std::optional<ConsoleSettings> imposed_settings;  // while a host's game is played
inline ConsoleSettings own_console_settings() {
    return {settings.cpu_cycles_per_instruction, settings.widescreen_hack, settings.multitap, settings.analog_stick};
}
inline ConsoleSettings console_settings() { return imposed_settings ? *imposed_settings : own_console_settings(); }

// A missing file gives the defaults. One that exists but cannot be read does too, and is then never written over.
void settings_load(const std::string& path);
bool settings_save(const std::string& path);
// Takes what others have changed in the file meanwhile: the player, the other program. True: it lacks a change of ours.
bool settings_load_changes();
// Writes ours, and keeps theirs.
bool settings_save_changes();
bool settings_take_changes(const Settings& before, const Settings& after);  // false: there are none
inline std::string settings_file;  // the one that was loaded; quitting saves there

std::string settings_text(std::string_view key);             // a setting as the file says it
std::string settings_clean_nickname(std::string_view text);  // up to 15 signs of ASCII, single blanks between words
