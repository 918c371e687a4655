// The Buttons tab of the settings: which key and which gamepad button does what.
#pragma once

void controls_tab();
void controls_take_pictures();
void play_controls_card(float x, float width);  // the Play page's picture of keyboard and mouse

// While a key is awaited the window offers each one pressed: a row of the key table, -1 for a key that has none.
bool controls_capture_key(int row);  // true: taken
void controls_cancel_capture();
