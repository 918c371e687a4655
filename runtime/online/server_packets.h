// The matchmaking server's packets, field by field. Numbers begin with their lowest byte, addresses are as sockets have
// them.
#pragma once
#include "online/match_server.h"
#include "online/siphash.h"
#include "online/udp.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

// Those of a room's members; the rest is in match_server.h.
enum RoomPacket : u8 {
    kRoomRequest = 4,
    kRoomAssignment,
    kRoomError,
    kRoomAnnouncement,
    kRoomRoster,
    kRoomStart,
    kRoomLeave,
    kRoomPing,
    kRoomPong,
    kRoomRelay
};

using RoomKey = std::array<u8, 16>;
constexpr std::size_t kServerHeadSize = 6, kRelayHeadSize = 24, kRelayTagAt = 16;

class ServerWriter {
public:
    explicit ServerWriter(u8 kind) : bytes_(kServerMagic.begin(), kServerMagic.end()) { add(kServerVersion).add(kind); }
    template <class T>
    ServerWriter& add(const T& value) requires std::is_trivially_copyable_v<T> {
        const u8* const from = reinterpret_cast<const u8*>(&value);
        return add(std::span(from, sizeof value));
    }
    ServerWriter& add(std::span<const u8> bytes) {
        bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
        return *this;
    }
    ServerWriter& add(UdpAddress address) {
        for (int shift = 24; shift >= 0; shift -= 8) add(u8(address.host >> shift));
        return add(u8(address.port >> 8)).add(u8(address.port));
    }
    ServerWriter& code(std::string_view text) {
        for (std::size_t i = 0; i < kRoomCodeLength; i++) add(u8(i < text.size() ? text[i] : 0));
        return *this;
    }
    std::vector<u8> take() { return std::move(bytes_); }

private:
    std::vector<u8> bytes_;
};

class ServerReader {  // of a packet whose size has been looked at
public:
    explicit ServerReader(std::span<const u8> packet) : rest_(packet.subspan(kServerHeadSize)) {}
    template <class T>
    T take() {
        T value;
        std::memcpy(&value, skip(sizeof value).data(), sizeof value);
        return value;
    }
    UdpAddress address() {
        const std::span<const u8> at = skip(6);
        return {u32(at[0]) << 24 | u32(at[1]) << 16 | u32(at[2]) << 8 | at[3], u16(at[4] << 8 | at[5])};
    }
    std::string code() {
        return server_room_code({reinterpret_cast<const char*>(skip(kRoomCodeLength).data()), kRoomCodeLength});
    }
    std::span<const u8> skip(std::size_t size) {
        const std::span<const u8> bytes = rest_.first(size);
        rest_ = rest_.subspan(size);
        return bytes;
    }

private:
    std::span<const u8> rest_;
};

inline std::optional<u8> server_packet_kind(std::span<const u8> packet) {  // nothing: it is none
    const bool is_one = packet.size() >= kServerHeadSize &&
                        std::equal(kServerMagic.begin(), kServerMagic.end(), packet.begin()) &&
                        packet[kServerMagic.size()] == kServerVersion;
    return is_one ? std::optional(packet[kServerHeadSize - 1]) : std::nullopt;
}

// The tag says that a packet comes from who has the room's key. It covers all bytes, and its own as zeros.
inline std::vector<u8> server_tagged(std::vector<u8> packet, std::size_t tag_at, const RoomKey& key) {
    std::fill_n(&packet[tag_at], sizeof(u64), u8(0));
    const u64 tag = siphash24(key, packet);
    std::memcpy(&packet[tag_at], &tag, sizeof tag);
    return packet;
}
inline bool server_tag_is_right(std::span<const u8> packet, std::size_t tag_at, const RoomKey& key) {
    const std::vector<u8> right = server_tagged({packet.begin(), packet.end()}, tag_at, key);
    return std::ranges::equal(packet, right);
}
