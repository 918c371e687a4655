// What the game has drawn of its own display into the picture that is shown now, and where in it the players are. Texts
// and pictures are told apart by the packets that draw them.
#pragma once
#include "host/overlay_canvas.h"

#include <array>
#include <map>
#include <optional>
#include <string>

enum DisplayText { kStrengthText, kAmmunitionText, kCountText, kClockText, kDisplayTexts };

struct PicturePoint {
    f32 x, y;  // 0 to 1, from the picture's upper left corner
    friend bool operator==(const PicturePoint&, const PicturePoint&) = default;
};

struct PlayerSeen {
    std::optional<PicturePoint> head;  // over the unit that he plays
    u32 colour;                        // of his team, 0xRRGGBB
    s32 strength, figures;
    friend bool operator==(const PlayerSeen&, const PlayerSeen&) = default;
};

struct DisplayFrame {
    std::array<std::string, kDisplayTexts> texts;  // empty: it is not there
    PixelPicture count_icon;                       // what is counted
    PixelPicture members;                          // the own team's, one beside the other
    std::map<u32, PlayerSeen> players;             // by their pads
};
const DisplayFrame& shown_display();
std::optional<PicturePoint> shown_head(u32 player);  // it moves as smoothly as the picture

void display_see_players();  // in the view that has been built
u32 team_colour(u32 side);   // 0xRRGGBB, as the game has it
