// Which disc image the player has chosen, and whether the game can play it.
#pragma once
#include <string>

enum class DiscState { none, known, other_game, missing };

struct ChosenDisc {
    DiscState state = DiscState::none;
    std::string title, detail;  // for the player
    std::string serial;         // "SLUS-09931"; empty: no known edition
    std::string save_folder;

    bool playable() const { return state == DiscState::known || state == DiscState::other_game; }
};
inline ChosenDisc chosen_disc;

void play_find_disc_image();   // when the settings name none
void play_check_disc_image();  // fills chosen_disc
void play_pick_disc_file();    // asks the player
