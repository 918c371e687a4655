// Starting the game, and following it until it ends. In a session the game's window stays hidden until a battle begins,
// and the launcher shows its room.
#pragma once
#include "online/link_lines.h"

#include <string>
#include <vector>

inline bool game_running = false;

// With `hide` the launcher's window is away until the game ends. A failure is told to the player.
void gamelink_start_game(const std::vector<std::string>& options, bool hide);
std::string gamelink_game_exe_name();  // of the program for the chosen disc
void gamelink_shutdown();              // the launcher ends: no hidden game stays behind

inline bool link_session = false;
inline LauncherRoomStatus room_status;  // what the game said last
inline bool room_is_private = false;    // made for those who get its code
inline std::string typed_chat;          // not sent yet

// "--quick", "--listed", "--room", or "--code" and a room's code.
void gamelink_start_online_session(std::vector<std::string> options);
void gamelink_start_solo_room();
void gamelink_leave();
void gamelink_poll();        // ten times a second while a session is on
void gamelink_watch_game();  // and while the game runs
