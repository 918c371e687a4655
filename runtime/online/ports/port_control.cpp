/*
 * Builds and reads the datagrams of PCP and NAT-PMP; sending and repeating them is left to the
 * caller. Numbers go out with the highest byte first. The readers distinguish a datagram that does
 * not belong to the request, which gives nothing, from a refusal, which gives a grant with port 0.
 */
#include "online/ports/port_control.h"

#include <algorithm>

namespace {

constexpr u8 kAnswer = 0x80, kUdp = 17;
// The start of an IPv4 address written as an IPv6 one; the four address bytes follow.
constexpr std::array<u8, 12> kIsIpv4 = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};
constexpr std::size_t kPcpSize = 60;

void add(std::vector<u8>& out, u32 value, int bytes) {
    // 7200 in four bytes goes out as 00 00 1C 20.
    for (int i = bytes - 1; i >= 0; --i) out.push_back(u8(value >> 8 * i));
}
void add(std::vector<u8>& out, std::span<const u8> bytes) { out.insert(out.end(), bytes.begin(), bytes.end()); }

// Does not check the length; the readers below do so before they call it.
u32 number(std::span<const u8> bytes, std::size_t at, int size) {
    u32 value = 0;
    for (int i = 0; i < size; ++i) value = value << 8 | bytes[at + std::size_t(i)];
    return value;
}

}  // namespace

// The 60 bytes are a head of 24, the nonce, the protocol with three zeros at 36, the two ports at
// 40 and 42, and the wished outer address at 44. pcp_read() finds the same fields at the same
// places.
std::vector<u8> pcp_request(u16 port, u32 lifetime, u32 own_host, const PortNonce& nonce) {
    std::vector<u8> out = {2, 1, 0, 0};
    add(out, lifetime, 4);
    add(out, kIsIpv4), add(out, own_host, 4);
    add(out, nonce);
    add(out, {{kUdp, 0, 0, 0}});
    add(out, port, 2), add(out, lifetime ? port : 0, 2);
    add(out, kIsIpv4), add(out, 0, 4);
    return out;
}

std::optional<PortGrant> pcp_read(std::span<const u8> answer, u16 port, const PortNonce& nonce) {
    if (answer.size() >= 4 && answer[0] == 0) return PortGrant();  // it speaks NAT-PMP alone
    if (answer.size() < kPcpSize || answer[0] != 2 || answer[1] != (kAnswer | 1)) return {};
    // Nonce, protocol and inner port must be those of the request, or a late answer to another one
    // would count.
    if (!std::ranges::equal(answer.subspan(24, nonce.size()), nonce) || answer[36] != kUdp ||
        number(answer, 40, 2) != port)
        return {};
    if (answer[3] != 0) return PortGrant();
    // An outer address that is not IPv4 does not fit into `host` and is left as not told.
    const bool has_host = std::ranges::equal(answer.subspan(44, kIsIpv4.size()), kIsIpv4);
    return PortGrant{u16(number(answer, 42, 2)), has_host ? number(answer, 56, 4) : 0, number(answer, 4, 4)};
}

std::vector<u8> nat_pmp_request(u16 port, u32 lifetime) {
    std::vector<u8> out = {0, 1, 0, 0};
    add(out, port, 2), add(out, lifetime ? port : 0, 2);
    add(out, lifetime, 4);
    return out;
}

std::optional<PortGrant> nat_pmp_read(std::span<const u8> answer, u16 port) {
    if (answer.size() < 16 || answer[0] != 0 || answer[1] != (kAnswer | 1) || number(answer, 8, 2) != port) return {};
    if (number(answer, 2, 2) != 0) return PortGrant();
    return PortGrant{u16(number(answer, 10, 2)), 0, number(answer, 12, 4)};
}

std::vector<u8> nat_pmp_host_request() { return {0, 0}; }

std::optional<u32> nat_pmp_read_host(std::span<const u8> answer) {
    if (answer.size() < 12 || answer[0] != 0 || answer[1] != kAnswer) return {};
    // A refusal gives 0 rather than nothing, so that the caller stops asking again.
    return number(answer, 2, 2) == 0 ? number(answer, 8, 4) : 0;
}
