// How a machine gets into a room of the matchmaking server: by Quick Match, with a new room, or with the code of one.
#pragma once
#include "online/options.h"
#include "online/rate.h"
#include "online/server_link.h"

class Matchmaking {
public:
    Matchmaking(const OnlineOptions&, GameIds, s64 now);

    std::vector<u8> request(const ServerLink&, s64 now);  // for the server, to be sent now; empty: not yet

    struct NoRoom {
        std::string reason, error;  // for who can host without the server, and for who needs it
    };
    std::optional<NoRoom> why_none(ServerLink&, s64 now) const;  // nothing: it may still come

private:
    RoomWish wish_;
    GameIds ids_;
    std::string code_;
    s64 began_;
    std::vector<u8> last_;
    Rate requests_;
};
