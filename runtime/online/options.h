// How a player asks for an online game: the game's command line, and the menus.
#pragma once
#include "host/types.h"

#include <span>
#include <string>
#include <variant>

struct OnlineOptions {
    enum Mode { none, host, join, quick_match, room, room_code } mode = none;
    u16 port = 7845;
    int delay = 0;        // frames of input delay, up to 15; 0: by the pings
    std::string target;   // the host's address, or the room's code
    std::string server;   // the matchmaking server; empty: none
    bool listed = false;  // the room is shown to everybody
    bool exit_after_session = false;

    bool is_by_address() const { return mode == host || mode == join; }
};
enum class MenuRequest { quick_match, create_room, join, create_listed_room };

bool is_in_target(char sign);  // a letter or digit, or another sign of addresses
OnlineOptions online_options(std::span<const std::string> arguments);                  // without the program's name
std::variant<OnlineOptions, std::string> menu_options(MenuRequest, std::string text);  // or why not
