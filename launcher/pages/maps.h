// The Maps page, the map chooser, and the pictures of the maps.
#pragma once

void maps_load_pictures();  // once a frame; starts the game to draw them when they are old
void maps_chooser();        // draws and handles the chooser while it is open
bool maps_chooser_open();
