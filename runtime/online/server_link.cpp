#include "online/server_link.h"

#include "host/log.h"
#include "online/server_packets.h"

#include <utility>

constexpr std::size_t kLargestPayload = 1200;

ServerLink::ServerLink(UdpAddress server, u64 nonce, UdpAddress local)
    : server_(server), local_(local), nonce_(nonce) {}

// --- What the server says -----------------------------------------------------------------------------------------

std::optional<ServerLink::Payload> ServerLink::take(std::span<u8> datagram) {
    const std::optional<u8> kind = server_packet_kind(datagram);
    if (kind == kRoomRelay) return unwrap(datagram);
    if (kind && datagram.size() >= kServerHeadSize + sizeof nonce_ && ServerReader(datagram).take<u64>() == nonce_)
        take_answer(*kind, datagram);
    return {};
}

std::optional<ServerLink::Payload> ServerLink::unwrap(std::span<u8> packet) const {
    constexpr std::size_t kShortestPayload = 5;
    if (!member_ || packet.size() < kRelayHeadSize + kShortestPayload) return {};
    ServerReader reader(packet);
    const u32 room = reader.take<u32>();
    const int from = reader.take<u8>(), to = reader.take<u8>();
    const bool is_for_me = room == member_->room && to == member_->index;
    const bool is_from_another = from == kReferee || (from < kMostPlayers && from != member_->index);
    if (!is_for_me || !is_from_another || !server_tag_is_right(packet, kRelayTagAt, key_)) return {};
    return Payload{relay_address(from), packet.subspan(kRelayHeadSize)};
}

void ServerLink::take_answer(u8 kind, std::span<const u8> packet) {
    constexpr std::size_t kAcknowledgementSize = 22, kAssignmentSize = 64, kErrorSize = 15, kRosterSize = 113,
                          kPongSize = 27;
    const auto is = [&](u8 wanted, std::size_t size) { return kind == wanted && packet.size() == size; };
    ServerReader reader(packet);
    reader.skip(sizeof nonce_);

    if (is(kServerAcknowledgement, kAcknowledgementSize)) {
        token_ = reader.take<u64>();
        announcements_ = pings_ = start_notices_ = {};  // it wants to hear them with the new token
    }
    if (is(kRoomAssignment, kAssignmentSize)) take_assignment(packet);
    if (is(kRoomRoster, kRosterSize)) take_roster(packet);
    if (is(kRoomPong, kPongSize)) {
        const u64 token = reader.take<u64>();
        if (!member_ || reader.take<u32>() != member_->room) return;
        token_ = token;
        member_->relays = true;
    }
    if (is(kRoomError, kErrorSize)) {
        constexpr u8 kStartIsKnown = 11, kNeverStarted = 12;
        const u8 error = reader.take<u8>();
        log_printf("netplay: matchmaking server error %d\n", error);
        if (error == kStartIsKnown) starts_.reset();
        if (error_ != kNeverStarted) error_ = error;
    }
}

void ServerLink::take_assignment(std::span<const u8> packet) {
    ServerReader reader(packet);
    reader.skip(sizeof nonce_);
    const u64 token = reader.take<u64>();
    const u32 room = reader.take<u32>();
    const int index = reader.take<u8>();
    if ((member_ && room != member_->room) || index >= kMostPlayers) return;
    if (!member_) member_.emplace();
    token_ = token;
    member_->room = room;
    member_->index = index;
    member_->code = reader.code();
    key_ = reader.take<RoomKey>();
}

void ServerLink::take_roster(std::span<const u8> packet) {
    constexpr u8 kGameStarted = 2;
    constexpr std::size_t kUnread = 6;
    ServerReader reader(packet);
    reader.skip(sizeof nonce_);
    const u64 token = reader.take<u64>();
    if (!member_ || reader.take<u32>() != member_->room) return;
    const u16 number = reader.take<u16>();
    if (roster_ && s16(number - *roster_) < 0) return;
    roster_ = number;
    token_ = token;
    if (reader.take<u8>() == kGameStarted) starts_.reset();
    reader.skip(kUnread);
    for (std::optional<Membership::Member>& member : member_->members) {
        const bool is_there = reader.take<u8>() & 1;
        const auto machine = [](UdpAddress address) { return udp_is_one_machine(address) ? address : UdpAddress(); };
        const UdpAddress address = machine(reader.address()), local = machine(reader.address());
        member = is_there ? std::optional(Membership::Member{address, local}) : std::nullopt;
    }
}

std::string ServerLink::take_error() {
    switch (std::exchange(error_, 0)) {
        case 1: return "The matchmaking server runs another version: update the game.";
        case 2: return "There is no room with that code (wrong, or it expired).";
        case 3: return "That room is full.";
        case 4: return "The game in that room has already started.";
        case 5: return "That room plays another version of the game or another disc image.";
        case 6: return "The matchmaking server is busy. Try again later.";
        case 7: return "Too many tries from your connection. Wait a minute and try again.";
        case 8: return "The room was closed (the host left).";
        case 9: return "The matchmaking server lost track of you (connection problem). Try again.";
        case 12: return "The room was closed: its match didn't start in time. Make a new room.";
        default: return "";
    }
}

// --- What it is told ----------------------------------------------------------------------------------------------

std::vector<u8> ServerLink::ask_for_room(RoomWish wish, const GameIds& ids, std::string_view code) const {
    ServerWriter request(kRoomRequest);
    request.add(nonce_).add(token_).add(wish).code(wish == RoomWish::join ? code : "");
    return request.add(ids.build).add(ids.disc).add(local_).take();
}

static std::vector<u8> tagged_at_the_end(ServerWriter& packet, const RoomKey& key) {
    std::vector<u8> bytes = packet.add(u64(0)).take();
    const std::size_t tag_at = bytes.size() - sizeof(u64);
    return server_tagged(std::move(bytes), tag_at, key);
}

std::vector<u8> ServerLink::short_packet(u8 kind) const {
    ServerWriter packet(kind);
    packet.add(nonce_).add(token_).add(member_->room).add(u8(member_->index));
    if (kind == kRoomAnnouncement) packet.add(local_);
    return tagged_at_the_end(packet, key_);
}

std::vector<std::vector<u8>> ServerLink::due(s64 now, bool announce) {
    constexpr s64 kBetweenAnnouncements = 1000, kBetweenPings = 500, kKeepOpenEvery = 15000;
    constexpr s64 kBetweenStartNotices = 500, kTellStartFor = 10000;
    std::vector<std::vector<u8>> packets;
    if (!member_) return packets;
    if (announce && announcements_.allows(now, kBetweenAnnouncements))
        packets.push_back(short_packet(kRoomAnnouncement));
    if ((announce || needs_relay_) && pings_.allows(now, member_->relays ? kKeepOpenEvery : kBetweenPings))
        packets.push_back(short_packet(kRoomPing));
    if (starts_ && now - *starts_ < kTellStartFor && start_notices_.allows(now, kBetweenStartNotices))
        packets.push_back(short_packet(kRoomStart));
    return packets;
}

std::vector<u8> ServerLink::wrap(int member, std::span<const u8> payload) {
    if (!member_ || member < 0 || payload.size() > kLargestPayload) return {};
    ServerWriter packet(kRoomRelay);
    packet.add(member_->room).add(u8(member_->index)).add(u8(member)).add(relayed_++).add(u64(0)).add(payload);
    return server_tagged(packet.take(), kRelayTagAt, key_);
}

std::vector<u8> ServerLink::leave() const { return member_ ? short_packet(kRoomLeave) : std::vector<u8>(); }

void ServerLink::announce_start(s64 now) {
    starts_ = now;
    start_notices_ = {};
}

void ServerLink::keep_relaying() { needs_relay_ = true; }
