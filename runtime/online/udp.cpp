#include "online/udp.h"

#include "host/text.h"

#ifdef _WIN32
#include "online/windows/sockets.h"
#else
#include "online/headless/sockets.h"
#endif

static sockaddr_in system_address(UdpAddress address) {
    sockaddr_in out{};
    out.sin_family = AF_INET;
    out.sin_addr.s_addr = htonl(address.host);
    out.sin_port = htons(address.port);
    return out;
}

static UdpAddress plain_address(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}

std::optional<UdpAddress> udp_resolve(const std::string& host, u16 port) {
    if (host.empty() || !sockets_start()) return {};
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0 || !found) return {};
    UdpAddress address = plain_address(*reinterpret_cast<const sockaddr_in*>(found->ai_addr));
    freeaddrinfo(found);
    address.port = port;
    return address;
}

std::string udp_host_text(u32 host) {
    std::string text;
    for (int shift = 24; shift >= 0; shift -= 8) text += std::to_string(host >> shift & 255) + (shift ? "." : "");
    return text;
}

std::optional<u32> udp_read_host(std::string_view text) {
    const std::vector<std::string_view> parts = split(text, ".");
    u32 host = 0;
    for (const std::string_view part : parts) host = host << 8 | (u32(text_number(part)) & 255);
    if (parts.size() != 4 || udp_host_text(host) != text) return {};
    return host;
}

std::string udp_text(UdpAddress address) {
    if (!address.port) return "the server's relay";
    return udp_host_text(address.host) + ":" + std::to_string(address.port);
}

bool UdpSocket::open() {
    close();
    if (!sockets_start()) return false;
    const SocketHandle socket = ::socket(AF_INET, SOCK_DGRAM, IPPROTO_UDP);
    if (socket == SocketHandle(-1)) return false;
    handle_ = u64(socket);
    if (!sockets_never_wait(socket)) close();
    return is_open();
}

bool UdpSocket::open(UdpAddress local) {
    if (!open()) return false;
    const sockaddr_in address = system_address(local);
    if (bind(SocketHandle(handle_), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) close();
    return is_open();
}

void UdpSocket::multicast_from(u32 host) const {
    const in_addr address = system_address({host, 0}).sin_addr;
    setsockopt(SocketHandle(handle_), IPPROTO_IP, IP_MULTICAST_IF, reinterpret_cast<const char*>(&address),
               sizeof address);
}

void UdpSocket::close() {
    if (is_open()) sockets_close(SocketHandle(std::exchange(handle_, kNone)));
}

UdpAddress UdpSocket::local() const {
    sockaddr_in address{};
    SocketLength length = sizeof address;
    if (getsockname(SocketHandle(handle_), reinterpret_cast<sockaddr*>(&address), &length) != 0) return {};
    return plain_address(address);
}

u32 UdpSocket::own_host() {
    const sockaddr_in anywhere = system_address({0xC0000201, 53});  // nobody has it, and nothing is sent there
    UdpSocket socket;
    const bool leads_there =
        socket.open({}) &&
        connect(SocketHandle(socket.handle_), reinterpret_cast<const sockaddr*>(&anywhere), sizeof anywhere) == 0;
    return leads_there ? socket.local().host : 0;
}

void UdpSocket::send(UdpAddress to, std::span<const u8> packet) const {
    const sockaddr_in address = system_address(to);
    sendto(SocketHandle(handle_), reinterpret_cast<const char*>(packet.data()), SocketLength(packet.size()), 0,
           reinterpret_cast<const sockaddr*>(&address), sizeof address);
}

void UdpSocket::send(UdpAddress to, std::string_view text) const {
    send(to, std::span(reinterpret_cast<const u8*>(text.data()), text.size()));
}

std::optional<std::size_t> UdpSocket::receive(std::span<u8> buffer, UdpAddress& from) const {
    sockaddr_in address{};
    const s64 size = sockets_receive(SocketHandle(handle_), buffer.data(), buffer.size(), address);
    if (size < 0) return {};
    from = plain_address(address);
    return std::size_t(size);
}

bool UdpSocket::wait(u32 milliseconds) const {
    fd_set sockets;
    FD_ZERO(&sockets);
    FD_SET(SocketHandle(handle_), &sockets);
    timeval time{long(milliseconds / 1000), long(milliseconds % 1000) * 1000};
    return select(int(handle_) + 1, &sockets, nullptr, nullptr, &time) > 0;
}
