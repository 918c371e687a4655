// The player picks one of several maps by its picture, on a card that covers the page.
#pragma once
#include <vector>

void maps_open_chooser(const std::vector<int>& maps, int& choice);  // `choice` changes when the player has chosen
void maps_close_chooser();
bool maps_chooser_open();
void maps_chooser();  // draws and handles it while it is open
