// The Online page: starting and joining sessions, and while one is on, its waiting room.
#pragma once
#include "launcher/widgets/controls.h"
#include "online/room_list.h"

#include <string>

// Who waits where this player cannot join them, and what would help; empty: nobody.
std::string online_hidden_rooms_text(const RoomList&);
void online_note_box(const std::string& text, UiRect);

void online_waiting_room();  // the page while a session is on
void online_take_pictures();
