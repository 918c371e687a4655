// The disc says yes or no to the numbers of weapons and shots in tables of code addresses: where the game goes on.
#pragma once
#include "console/ram.h"
#include "host/log.h"

struct YesNoCases {
    Ptr<Ram<u32>> table;
    u32 first, count;  // numbers that it has; to others it says no
    u32 yes, no;

    bool operator()(u32 number) const {
        if (number - first >= count) return false;
        const u32 answer = table[number - first];
        if (answer != yes && answer != no)
            log_once("weapon cases", "weapons: no case %08X for %u at %08X\n", answer, number, table.address);
        return answer == yes;
    }
};
