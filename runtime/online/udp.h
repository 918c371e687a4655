// Datagrams over IPv4.
#pragma once
#include "host/types.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

struct UdpAddress {
    u32 host = 0;  // 127.0.0.1 is 0x7F000001
    u16 port = 0;
    friend bool operator==(const UdpAddress&, const UdpAddress&) = default;
};
constexpr u32 kLoopback = 0x7F000001;
constexpr bool udp_is_one_machine(UdpAddress address) {
    const u32 network = address.host >> 24;
    return address.port && network >= 1 && network < 224;  // above are groups and everybody
}

std::optional<UdpAddress> udp_resolve(const std::string& host, u16 port);  // may take seconds

std::string udp_host_text(u32 host);                 // "10.0.0.5"
std::optional<u32> udp_read_host(std::string_view);  // no name, and nothing else
std::string udp_text(UdpAddress);  // "10.0.0.5:7845"; port 0: one that is reached through the matchmaking server

// Nothing here waits but `wait`. A peer that is gone breaks neither sending nor receiving.
class UdpSocket {
public:
    UdpSocket() = default;
    UdpSocket(UdpSocket&& other) noexcept : handle_(std::exchange(other.handle_, kNone)) {}
    UdpSocket& operator=(UdpSocket&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~UdpSocket() { close(); }

    bool open();                  // from wherever the first datagram is sent: no firewall asks the player about it
    bool open(UdpAddress local);  // host 0: every address of this machine; port 0: any free one
    void multicast_from(u32 host) const;  // an address of this machine: into that network
    void close();
    bool is_open() const { return handle_ != kNone; }
    u16 port() const { return local().port; }
    static u32 own_host();  // this machine in its own network, where that leads to the internet; 0: nowhere

    void send(UdpAddress to, std::span<const u8> packet) const;
    void send(UdpAddress to, std::string_view text) const;

    // The size of the next datagram, which is 0 for one that `buffer` cannot hold; nothing: none is waiting.
    std::optional<std::size_t> receive(std::span<u8> buffer, UdpAddress& from) const;
    bool wait(u32 milliseconds) const;  // true: a datagram is there

private:
    UdpAddress local() const;

    static constexpr u64 kNone = ~u64(0);
    u64 handle_ = kNone;
};
