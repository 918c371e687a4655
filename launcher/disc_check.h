// Which disc image the player has chosen, whether the game can play it, and the saves of that game.
#pragma once
#include "host/types.h"

#include <string>
#include <vector>

struct DiscEdition {
    const char *boot_file, *serial, *region;
    const char* suffix;  // of the name of the program that plays it
};

enum class DiscState { none, known, other_game, missing, track_missing, no_track };

struct ChosenDisc {
    DiscState state = DiscState::none;
    std::string title, detail;             // for the player
    std::string serial;                    // "SLUS-09931"; empty: no known edition
    const DiscEdition* edition = nullptr;  // null: none that is known
    std::string save_folder;

    bool playable() const { return state == DiscState::known || state == DiscState::other_game; }
    bool has_additions() const { return !edition || !*edition->suffix; }  // online play and custom levels are some
};
inline ChosenDisc chosen_disc;
inline constexpr char kWithoutAdditions[] = "Plays as on the console, without this program's additions.";

ChosenDisc sample_disc(u32 edition = 0);  // a good one, for pictures

void play_find_disc_image();                     // when the settings name none
void play_check_disc_image();                    // fills chosen_disc
void play_notice_disc();                         // whose drive came or went
void play_pick_disc_file();                      // asks the player
void play_choose_disc(const std::string& path);  // what the player picked

struct SaveInfo {
    int count = 0;
    s64 newest = 0;  // seconds since 1970
    friend bool operator==(const SaveInfo&, const SaveInfo&) = default;
};
SaveInfo play_count_saves();  // those of chosen_disc

inline std::vector<std::string> controller_names;  // of the gamepads that are connected
inline SaveInfo save_info;
void play_refresh();  // both, every 1.5 seconds: gamepads come and go, the game writes saves
