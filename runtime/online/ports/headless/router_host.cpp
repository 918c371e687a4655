/*
 * Finds the default route in Linux's routing table, the line with destination 0 and a router, and
 * returns that router's address.
 */
#include "online/ports/router_port.h"

#include <cstdio>
#include <fstream>

u32 router_host() {
    std::ifstream routes("/proc/net/route");
    for (std::string line; std::getline(routes, line);) {
        u32 network = 0, router = 0;  // as they lie in memory
        if (std::sscanf(line.c_str(), "%*s %x %x", &network, &router) == 2 && !network && router)
            return __builtin_bswap32(router);
    }
    return 0;
}
