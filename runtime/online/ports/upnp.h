// What a UPnP router is asked, and what it says. Nothing here has a socket.
#pragma once
#include "online/ports/http.h"
#include "online/udp.h"

#include <vector>

constexpr UdpAddress kUpnpEverybody{0xEFFFFFFA, 1900};  // a multicast address: all that speak UPnP

std::vector<std::string> upnp_searches(UdpAddress to);
// Where the router that has answered a search describes itself. It may speak for nobody else.
std::optional<HttpUrl> upnp_read_answer(std::string_view answer, u32 from);
std::string upnp_description_request(const HttpUrl&);

struct UpnpService {  // that opens ports
    HttpUrl control;
    std::string type;
};
std::optional<UpnpService> upnp_find_service(std::string_view description, const HttpUrl& location);
std::string upnp_request(const UpnpService&, const std::string& action, const std::string& arguments);

std::string upnp_open_arguments(u16 port, u32 own_host, int lifetime);  // seconds, 0: for ever
std::string upnp_close_arguments(u16 port);
