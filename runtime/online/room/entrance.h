// From what the player asks for to a room: ports, names, and the matchmaking server. Any of it may take seconds.
#pragma once
#include "online/options.h"
#include "online/room/matchmaking.h"
#include "online/room/room.h"

struct Entrance {
    const OnlineOptions& options;
    RoomSelf self;
    Transport& transport;
    std::function<bool()> has_left;  // the player does not wait any longer
    std::string error{};             // why there is no room

    std::unique_ptr<Room> open();  // null: there is none

private:
    std::unique_ptr<Room> host();
    std::unique_ptr<Room> join();
    std::unique_ptr<Room> ask_server();
    std::unique_ptr<Room> enter(const Membership&);
    std::unique_ptr<Room> do_without_server(const Matchmaking::NoRoom&);
    std::unique_ptr<Room> fail(std::string why);
};
