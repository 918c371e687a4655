// The disc says yes or no to the numbers of weapons and shots in tables of code addresses: where the game goes on.
#pragma once
#include "console/image_tables.h"
#include "host/log.h"

template <u32 address, u32 first, u32 count>  // numbers that it has; to others it says no
struct YesNoCases {
    u32 yes, no;

    bool operator()(u32 number) const {
        if (number - first >= count) return false;
        const u32 answer = case_table<kGame, address, count>[number - first];
        if (answer != yes && answer != no)
            log_once("weapon cases", "weapons: no case %08X for %u at %08X\n", answer, number, address);
        return answer == yes;
    }
};
