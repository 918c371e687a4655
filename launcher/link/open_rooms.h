// The rooms that the matchmaking server lists, asked for while the player can see them.
#pragma once
#include "online/room_list.h"

void online_poll_room_list();  // starts or stops the asking, as the page and the game want it
void online_stop_room_list();
void online_set_room_list(RoomList);  // for pictures: nobody is asked
RoomList online_copy_room_list();
