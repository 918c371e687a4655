// The guest has the host's cards already, or is still looking for the host.
#include "online/room/guest_room.h"
#include "tests/online/room_fuzz.h"

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    constexpr UdpAddress kHost{0x0A000001, 7845};
    FuzzedDataProvider input(data, size);
    const bool at_server = input.ConsumeBool();
    GuestRoom room(fuzzed_self(3), at_server ? std::nullopt : std::optional(kHost));
    if (at_server) {
        room.server.emplace();
        room.server->index = 1;
        for (int i = 0; i < 4; i++) room.server->members[i] = {{0x0A000001u + u32(i), 7845}, {}};
    }
    std::vector<Incoming> packets(5, {kHost, JoinWelcome()});
    for (int i = 0; i < int(kCardChunks); i++) packets.push_back({kHost, CardChunk{i}});
    RoomWishes wishes;
    room.step(1000, {}, wishes);
    if (input.ConsumeBool()) room.step(1000, packets, wishes);
    fuzz_room(room, input, 1000);
    return 0;
}
