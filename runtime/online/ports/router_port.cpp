/*
 * Opens, renews and closes one UDP port in the router, by UPnP first and by PCP or NAT-PMP if that
 * gives nothing. `way_` remembers what worked: open() called again renews the same way where it
 * can, and close() uses it to take the port back. The inner steps return an empty text for
 * failure, which lets open() go on to the next way. `is_unwanted_` is set from another thread and
 * cuts the search and further attempts short.
 */
#include "online/ports/router_port.h"

#include "host/clock.h"
#include "host/environment.h"
#include "host/text.h"

#include <algorithm>
#include <random>

static constexpr u32 kLifetime = 7200;  // seconds

// --- Whom to ask --------------------------------------------------------------------------------------------------

// VG_GATEWAY=127.0.0.1:5351
static UdpAddress read_gateway(const std::string& text) {
    // Without a colon the usual port is taken. A bad host or port gives the empty address, so no
    // gateway is asked.
    const std::size_t colon = std::min(text.find(':'), text.size());
    const s32 port = colon < text.size() ? text_number(text.substr(colon + 1)) : kPortControlPort;
    const std::optional<u32> host = udp_read_host(text.substr(0, colon));
    return host && port >= 1 && port <= 0xFFFF ? UdpAddress{*host, u16(port)} : UdpAddress();
}

std::string RouterPort::open() {
    const std::optional<std::string> gateway = environment("VG_GATEWAY");
    // Either variable names whom to ask, so the multicast search and the routing table are then
    // left alone.
    asks_everybody_ = !gateway && !environment("VG_UPNP_LOCATION");
    if (gateway) gateway_ = read_gateway(*gateway);
    else gateway_ = {asks_everybody_ ? router_host() : 0, kPortControlPort};
    own_host_ = UdpSocket::own_host();

    // Cleared first, so a renewal that fails leaves is_open() false.
    const Way before = std::exchange(way_, none);
    renew_after_ = 0;
    is_refused_ = false;
    std::string text;
    // True for `none` and `upnp`. A port opened by PCP or NAT-PMP is renewed there without
    // spending seconds on a UPnP search.
    if (before <= upnp) text = open_by_upnp();
    if (text.empty() && !is_unwanted_) text = open_by_port_control(before);
    if (!text.empty()) return text;
    if (is_unwanted_) way_ = before;  // still open, and to be closed
    return is_refused_ ? "UPnP refused the port forward"
                       : "no UPnP or NAT-PMP on the router, forward the UDP port yourself for internet play";
}

void RouterPort::close() {
    // Forgotten before asking, so a second close() sends nothing. The router's answer makes no
    // difference here.
    const Way way = std::exchange(way_, none);
    if (way == upnp) ask_service("DeletePortMapping", upnp_close_arguments(port_));
    if (way == pcp) ask_pcp(0);
    if (way == nat_pmp) ask_nat_pmp(0);
}

static bool is_private(u32 host) {
    const auto is_in = [&](u32 network, int bits) { return (host ^ network) >> (32 - bits) == 0; };
    return is_in(0x0A000000, 8) || is_in(0xAC100000, 12) || is_in(0xC0A80000, 16) || is_in(0x64400000, 10);
}

std::string RouterPort::text(u32 host, u16 port, const char* way) const {
    // The port is open, but the router has not told its public address.
    if (!host) return std::string("port forwarded") + way;
    std::string text = "public address " + udp_text({host, port}) + way;
    if (port != port_) text += ", another port than this one";
    if (is_private(host))
        text += ", but that router is behind another NAT (the provider's?): players outside may need the relay";
    return text;
}

// --- UPnP ---------------------------------------------------------------------------------------------------------

std::optional<HttpUrl> RouterPort::find_description() const {
    constexpr s64 kPatience = 3000;
    constexpr u32 kSlice = 100;
    if (const auto location = environment("VG_UPNP_LOCATION")) return http_read_url(*location);
    std::vector<UdpAddress> asked;
    if (asks_everybody_) asked.push_back(kUpnpEverybody);
    // The router is also asked directly, in case the multicast does not reach it.
    if (gateway_.host) asked.push_back({gateway_.host, kUpnpEverybody.port});
    UdpSocket socket;
    if (asked.empty() || !socket.open()) return {};
    if (own_host_) socket.multicast_from(own_host_);
    for (const UdpAddress to : asked)
        for (const std::string& search : upnp_searches(to)) socket.send(to, search);

    // Waits in slices of 100 ms, so that `is_unwanted_` is noticed soon. Answers from other
    // devices are passed over until the three seconds are up.
    for (const s64 deadline = clock_ms() + kPatience; clock_ms() < deadline && !is_unwanted_;) {
        char buffer[2048];
        UdpAddress from;
        if (!socket.wait(kSlice)) continue;
        const auto size = socket.receive({reinterpret_cast<u8*>(buffer), sizeof buffer}, from);
        // A failed receive counts as an empty text, in which upnp_read_answer() finds nothing.
        if (const auto location = upnp_read_answer({buffer, size.value_or(0)}, from.host)) return location;
    }
    return {};
}

HttpAnswer RouterPort::ask_service(const std::string& action, const std::string& arguments) const {
    return http_ask(service_.control, upnp_request(service_, action, arguments));
}

std::string RouterPort::open_by_upnp() {
    const std::optional<HttpUrl> location = find_description();
    if (!location) return "";
    const HttpAnswer description = http_ask(*location, upnp_description_request(*location));
    const auto service = description.status == 200 ? upnp_find_service(description.body, *location) : std::nullopt;
    if (!service) return "";
    service_ = *service;
    for (const u32 lifetime : {kLifetime, 0u}) {  // some routers open ports for ever alone
        // Checked before each attempt, so that no port is opened for a job that has already been
        // stopped.
        if (is_unwanted_) return "";
        if (ask_service("AddPortMapping", upnp_open_arguments(port_, own_host_, int(lifetime))).status != 200) continue;
        way_ = upnp;
        // Renewed at half time: 7200 seconds give 3600. For a port without an end, 0 stays 0,
        // which means never.
        renew_after_ = lifetime / 2;
        // The port is open by now; if this question fails, only the address is missing from the
        // text.
        const HttpAnswer answer = ask_service("GetExternalIPAddress", "");
        const std::string_view host = answer.status == 200 ? xml_text(answer.body, "NewExternalIPAddress") : "";
        return text(udp_read_host(host).value_or(0), port_, "");
    }
    // Reached when a service was found but accepted neither lifetime. open() then reports a
    // refusal instead of a missing UPnP.
    is_refused_ = true;
    return "";
}

// --- PCP and NAT-PMP ----------------------------------------------------------------------------------------------

// What `read` makes of the router's answer; nothing: there was none.
template <class Read>
static auto ask(UdpAddress gateway, const std::vector<u8>& request, Read read)
    -> decltype(read(std::span<const u8>())) {
    UdpSocket socket;
    if (!socket.open()) return {};
    // Datagrams get lost, so the request goes out up to three times with growing patience, 1750 ms
    // in all.
    for (const s64 patience : {250, 500, 1000}) {
        socket.send(gateway, request);
        const s64 deadline = clock_ms() + patience;
        // The time left is worked out anew each round, so foreign datagrams cannot stretch the
        // wait.
        for (s64 left; (left = deadline - clock_ms()) > 0 && socket.wait(u32(left));) {
            u8 buffer[1100];
            UdpAddress from;
            const auto size = socket.receive(buffer, from);
            if (!size || from != gateway) continue;
            // A datagram that `read` does not recognise is skipped and the waiting goes on; a
            // refusal is an answer and ends it.
            if (auto answer = read({buffer, *size})) return answer;
        }
    }
    return {};
}

// Silence and refusal both come out as port 0. A lifetime of 0 closes the port, here and in
// ask_nat_pmp().
PortGrant RouterPort::ask_pcp(u32 lifetime) const {
    const auto read = [this](std::span<const u8> answer) { return pcp_read(answer, port_, nonce_); };
    return ask(gateway_, pcp_request(port_, lifetime, own_host_, nonce_), read).value_or(PortGrant());
}

PortGrant RouterPort::ask_nat_pmp(u32 lifetime) const {
    const auto read = [this](std::span<const u8> answer) { return nat_pmp_read(answer, port_); };
    return ask(gateway_, nat_pmp_request(port_, lifetime), read).value_or(PortGrant());
}

std::string RouterPort::open_by_port_control(Way before) {
    // The PCP request carries this machine's own address, so both addresses must be known.
    if (!gateway_.host || !own_host_) return "";
    PortGrant grant;
    if (before != nat_pmp) {
        std::random_device random;
        // A renewal keeps the nonce, by which the router recognises the mapping as ours; a new
        // mapping gets a new one.
        if (before != pcp) std::ranges::generate(nonce_, [&] { return u8(random()); });
        grant = ask_pcp(kLifetime);
    }
    // No port from PCP, be it skipped, silent or refused, leads on to NAT-PMP.
    const Way way = grant.port ? pcp : nat_pmp;
    if (way == nat_pmp) grant = ask_nat_pmp(kLifetime);
    if (!grant.port) return "";
    // A NAT-PMP grant does not contain the public address, so it takes a question of its own;
    // without an answer it stays 0.
    if (way == nat_pmp) grant.host = ask(gateway_, nat_pmp_host_request(), nat_pmp_read_host).value_or(0);
    way_ = way;
    // Half of what was granted, but between a minute and a day: 7200 gives 3600, while 100 would
    // give 50 and becomes 60.
    renew_after_ = std::clamp<s64>(grant.lifetime / 2, 60, 86400);
    return text(grant.host, grant.port, way == pcp ? " (PCP)" : " (NAT-PMP)");
}
