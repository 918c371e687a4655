#include "online/ports/router_port.h"

#include <winsock2.h>

#include <iphlpapi.h>

u32 router_host() {
    constexpr u32 kFarAway = 0xCB007101;  // nobody has this address, and nothing is sent there
    MIB_IPFORWARDROW route{};
    return GetBestRoute(htonl(kFarAway), 0, &route) == NO_ERROR ? ntohl(route.dwForwardNextHop) : 0;
}
