// How the game's picture lies in a window, by the settings alone, for the game and its launcher.
#pragma once
#include "host/types.h"

struct PictureSize {
    double width, height;
};

constexpr int kOrdinaryLines = 240;  // of the console's picture, 320 pixels wide

// Online every player sees the same part of the world. A flat picture, a menu's or a film's, was drawn for 4:3.
PictureSize settings_picture_fit(double width, double height, int lines, bool online, bool is_flat);
int settings_auto_scale(double width, double height, bool online);  // the smallest that fills it, 1 to 8
