// The launcher's end of the link with a running game: datagrams on this machine, a line each. The game tells about the
// room, its battles and the chat; the launcher answers with commands, such as "start" or "battle 0 6 1 0".
#pragma once
#include "online/link_lines.h"

#include <string>
#include <string_view>
#include <vector>

// What the game is started with, so that it finds the socket and is known there. Empty: there can be none.
std::vector<std::string> gamelink_open_control_socket();
void gamelink_close_control_socket();

// Takes what has come. True: with news of the room, of which the last is in `status`. Who knows the word of the game's
// options is the game; other programs are not heard.
bool gamelink_read_lines(LauncherRoomStatus& status);
void gamelink_feed_line(std::string_view line);  // as if the game had said it

void gamelink_send(const std::string& command);  // lost before the game has spoken

const GameBattleData& gamelink_battle_data();
const std::vector<ChatLine>& gamelink_chat_log();  // the newest 50, oldest first
bool gamelink_take_chat_flag();                    // has somebody spoken since the last call?
const std::string& gamelink_bye_reason();          // why the game ended the session
