// How routers without UPnP are asked for a port: by one datagram, in the words of PCP or of its forerunner NAT-PMP.
#pragma once
#include "online/udp.h"

#include <array>
#include <vector>

constexpr u16 kPortControlPort = 5351;
using PortNonce = std::array<u8, 12>;  // by which a router knows who asks again

// With a `lifetime` of 0 seconds the router closes the port.
std::vector<u8> pcp_request(u16 port, u32 lifetime, u32 own_host, const PortNonce&);
std::vector<u8> nat_pmp_request(u16 port, u32 lifetime);
std::vector<u8> nat_pmp_host_request();

struct PortGrant {
    u16 port = 0;  // the router's; 0: it has refused
    u32 host = 0;  // its address on the other side; 0: not told
    u32 lifetime = 0;
};
// Nothing: this is no answer to that request.
std::optional<PortGrant> pcp_read(std::span<const u8>, u16 port, const PortNonce&);
std::optional<PortGrant> nat_pmp_read(std::span<const u8>, u16 port);
std::optional<u32> nat_pmp_read_host(std::span<const u8>);
