// A matchmaking server for tests: rooms with codes, quick match, the list of rooms, and the way between members who do
// not reach each other. It has no socket and no clock.
#pragma once
#include "online/packets.h"
#include "online/server_link.h"
#include "online/server_packets.h"
#include "tests/online/referee.h"

#include <map>
#include <random>

class MatchServer {
public:
    explicit MatchServer(u32 seed = 1) : random_(seed) {}

    std::vector<Outgoing> take(UdpAddress from, std::span<const u8> packet, s64 now) {
        out_.clear();
        now_ = now;
        forget_the_silent();
        const std::optional<u8> kind = server_packet_kind(packet);
        const auto is = [&](u8 wanted, std::size_t size) { return kind == wanted && packet.size() == size; };
        if (is(kRoomRequest, 50)) give_room(from, packet);
        if (is(kRoomAnnouncement, 41) || is(kRoomStart, 35) || is(kRoomLeave, 35) || is(kRoomPing, 35))
            hear_member(from, *kind, packet);
        if (kind == kRoomRelay && packet.size() >= kRelayHeadSize) pass_on(from, packet);
        if (is(kServerRoomListRequest, 38)) list_rooms(from, packet);
        return std::move(out_);
    }

    // What the referees of its rooms say by themselves.
    std::vector<Outgoing> due(s64 now) {
        out_.clear();
        for (auto& [id, room] : rooms_) tell(id, room.referee.due(now));
        return std::move(out_);
    }

private:
    struct Member {
        u64 nonce;
        UdpAddress address, local;
        RoomKey key;
        s64 heard;
    };
    struct Room {
        std::string code;
        RoomWish kind;
        GameIds ids;
        PerPlayer<std::optional<Member>> members{};
        Referee referee{};
        u16 roster = 0xFFFE;  // so that it soon begins anew
        bool started = false, closed = false;

        int players() const {
            return int(std::ranges::count_if(members, [](const auto& member) { return member.has_value(); }));
        }
        bool is_open() const { return !closed && !started && players() < kMostPlayers; }
    };
    enum Error : u8 { no_such_room = 2, full = 3, started = 4, other_game = 5, closed = 8, lost_track = 9 };

    void reply(UdpAddress to, ServerWriter packet) { out_.push_back({to, packet.take()}); }
    void refuse(UdpAddress to, u64 nonce, Error error) { reply(to, ServerWriter(kRoomError).add(nonce).add(error)); }

    // Who repeats it gets packets at the address from which it asks.
    static u64 token(UdpAddress from, u64 nonce) { return (u64(from.host) << 16 | from.port) * 31 ^ nonce; }

    void remove(Room& room, int member) {
        room.members[member].reset();
        room.roster++;
        if (!member) room.closed = true;
    }
    void forget_the_silent() {
        constexpr s64 kInRoom = 10000, kInGame = 180000;
        for (auto& [id, room] : rooms_)
            for (int i = 0; i < kMostPlayers; i++)
                if (room.members[i] && now_ - room.members[i]->heard > (room.started ? kInGame : kInRoom))
                    remove(room, i);
    }

    // --- Into a room ------------------------------------------------------------------------------------------------

    void give_room(UdpAddress from, std::span<const u8> packet) {
        ServerReader request(packet);
        const u64 nonce = request.take<u64>();
        if (request.take<u64>() != token(from, nonce))
            return reply(from, ServerWriter(kServerAcknowledgement).add(nonce).add(token(from, nonce)));
        const RoomWish wish = request.take<RoomWish>();
        const std::string code = request.code();
        const u64 build = request.take<u64>(), disc = request.take<u64>();
        const Member member{nonce, from, request.address(), new_key(), now_};

        for (auto& [id, room] : rooms_)  // it has not heard the answer
            for (int i = 0; i < kMostPlayers; i++)
                if (room.members[i] && room.members[i]->nonce == nonce) return assign(id, i);
        const auto found = std::ranges::find_if(rooms_, [&](const auto& entry) {
            const Room& room = entry.second;
            if (wish == RoomWish::join) return !room.closed && room.code == code;
            return wish == RoomWish::quick_match && room.kind == wish && room.is_open() &&
                   room.ids == GameIds{build, disc};
        });
        if (found != rooms_.end()) return enter(found->first, member, {build, disc});
        if (wish == RoomWish::join) return refuse(from, nonce, no_such_room);
        const u32 id = u32(random_());
        rooms_[id] = {new_code(), wish, {build, disc}};
        enter(id, member, {build, disc});
    }
    void enter(u32 id, const Member& member, GameIds ids) {
        Room& room = rooms_[id];
        if (room.ids != ids) return refuse(member.address, member.nonce, other_game);
        if (room.started) return refuse(member.address, member.nonce, started);
        const auto free = std::ranges::find_if(room.members, [](const auto& member) { return !member; });
        if (free == room.members.end()) return refuse(member.address, member.nonce, full);
        *free = member;
        room.roster++;
        assign(id, int(free - room.members.begin()));
    }
    void assign(u32 id, int index) {
        const Room& room = rooms_[id];
        const Member& member = *room.members[index];
        reply(member.address, ServerWriter(kRoomAssignment)
                                  .add(member.nonce)
                                  .add(token(member.address, member.nonce))
                                  .add(id)
                                  .add(u8(index))
                                  .code(room.code)
                                  .add(member.key)
                                  .add(RoomKey()));
    }
    RoomKey new_key() {
        RoomKey key;
        std::ranges::generate(key, [&] { return u8(random_()); });
        return key;
    }
    std::string new_code() {
        std::string code(kRoomCodeLength, ' ');
        std::ranges::generate(code, [&] { return kRoomCodeLetters[random_() % kRoomCodeLetters.size()]; });
        return code;
    }

    // --- In a room --------------------------------------------------------------------------------------------------

    // Whoever has the key is that member, wherever it speaks from now.
    Member* member_of(u32 id, int index, std::span<const u8> packet, std::size_t tag_at, UdpAddress from) {
        const auto room = rooms_.find(id);
        if (room == rooms_.end() || index >= kMostPlayers || !room->second.members[index]) return nullptr;
        Member& member = *room->second.members[index];
        if (!server_tag_is_right(packet, tag_at, member.key)) return nullptr;
        member.heard = now_;
        member.address = from;
        return &member;
    }

    void hear_member(UdpAddress from, u8 kind, std::span<const u8> packet) {
        ServerReader reader(packet);
        const u64 nonce = reader.take<u64>();
        reader.take<u64>();
        const u32 id = reader.take<u32>();
        const int index = reader.take<u8>();
        Member* const member = member_of(id, index, packet, packet.size() - sizeof(u64), from);
        if (!member || rooms_[id].closed)
            return refuse(from, nonce, rooms_.contains(id) && rooms_[id].closed ? closed : lost_track);
        if (kind == kRoomAnnouncement) member->local = reader.address();
        if (kind == kRoomStart && !index) rooms_[id].started = true;
        if (kind == kRoomLeave) return remove(rooms_[id], index);
        if (kind == kRoomPing) return reply(from, room_packet(kRoomPong, *member, id).add(u8(0)));
        send_roster(*member, id);
    }
    static ServerWriter room_packet(u8 kind, const Member& to, u32 id) {
        return ServerWriter(kind).add(to.nonce).add(token(to.address, to.nonce)).add(id);
    }
    void send_roster(const Member& to, u32 id) {
        const Room& room = rooms_[id];
        ServerWriter roster = room_packet(kRoomRoster, to, id);
        roster.add(room.roster).add(u8(room.started ? 2 : 1)).add(std::array<u8, 6>());
        for (const auto& member : room.members)
            roster.add(u8(member.has_value()))
                .add(member ? member->address : UdpAddress())
                .add(member ? member->local : UdpAddress());
        reply(to.address, roster);
    }

    void pass_on(UdpAddress from, std::span<const u8> packet) {
        ServerReader reader(packet);
        const u32 id = reader.take<u32>();
        const int sender = reader.take<u8>(), receiver = reader.take<u8>();
        if (!member_of(id, sender, packet, kRelayTagAt, from)) return;
        if (receiver == kReferee)
            return tell(id, rooms_[id].referee.take(sender, packet.subspan(kRelayHeadSize), now_));
        if (receiver >= kMostPlayers) return;
        if (const auto& member = rooms_[id].members[receiver])
            out_.push_back({member->address, server_tagged({packet.begin(), packet.end()}, kRelayTagAt, member->key)});
    }

    void tell(u32 id, const Referee::Messages& messages) {
        for (const auto& [index, message] : messages) {
            const auto& member = rooms_[id].members[index];
            if (!member) continue;
            ServerWriter packet(kRoomRelay);
            packet.add(id).add(u8(kReferee)).add(u8(index)).add(u32(0)).add(u64(0)).add(message);
            out_.push_back({member->address, server_tagged(packet.take(), kRelayTagAt, member->key)});
        }
    }

    // --- The list of rooms ------------------------------------------------------------------------------------------

    void list_rooms(UdpAddress from, std::span<const u8> packet) {
        constexpr int kMostListed = 12;
        ServerReader request(packet);
        const u64 nonce = request.take<u64>();
        if (request.take<u64>() != token(from, nonce))
            return reply(from, ServerWriter(kServerAcknowledgement).add(nonce).add(token(from, nonce)));
        const u64 build = request.take<u64>(), disc = request.take<u64>();
        std::vector<const Room*> listed;
        std::array<u8, 3> elsewhere{};  // another build, another disc, both
        for (const auto& [id, room] : rooms_) {
            if (!room.is_open() || room.kind == RoomWish::new_room) continue;
            const int differs = (room.ids.build != build) + 2 * (room.ids.disc != disc);
            if (differs) elsewhere[differs - 1] += u8(room.players());
            else if (room.kind == RoomWish::new_listed_room) listed.push_back(&room);
        }
        ServerWriter page(kServerRoomList);
        page.add(nonce).add(token(from, nonce)).add(u16(listed.size()));
        page.add(u8(std::min<std::size_t>(listed.size(), kMostListed)));
        for (std::size_t i = 0; i < kMostListed; i++)
            page.code(i < listed.size() ? listed[i]->code : "").add(u8(i < listed.size() ? listed[i]->players() : 0));
        reply(from, page);
        reply(from, ServerWriter(kServerWaitingElsewhere).add(nonce).add(elsewhere));
    }

    std::mt19937 random_;
    std::map<u32, Room> rooms_;
    std::vector<Outgoing> out_;
    s64 now_ = 0;
};
