// What the environment tells a session to do, for tests. Frames are the session's.
#pragma once
#include "online/players.h"

class SessionSwitches {
public:
    SessionSwitches();

    bool ends_at(u32 frame) const { return frame == end_; }
    void change_memory(int me, u32 frame) const;
    bool takes_picture(s64 waited);  // once
    void slow_down() const;

    PerPlayer<s64> deaf_late{};  // VG_NET_DEAF_LATE=500,3:2000: milliseconds, of player 3 others

private:
    struct Poke {
        u32 address, value, frame;
    };
    u32 end_;                  // VG_NET_END
    u32 desync_;               // VG_NET_DESYNC: player 2's memory changes
    std::vector<u32> dumps_;   // VG_NET_DUMP=600,720: the first 2 MB of memory become ram_600.bin in VG_SHOT_DIR
    std::vector<Poke> pokes_;  // VG_NET_POKE=1F00=7@600;1F04=8@720: address in hexadecimal, value and frame
    s64 slow_;                 // VG_NET_SLOW: milliseconds that each frame takes longer, with the referee
    s64 picture_;              // VG_SHOT_WAIT: after so many milliseconds of waiting for a player
};
