// Two guests are in the room when it begins.
#include "online/room/host_room.h"
#include "tests/online/room_fuzz.h"

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    FuzzedDataProvider input(data, size);
    HostRoom room(fuzzed_self(1));
    if (input.ConsumeBool()) {
        room.server.emplace();
        for (int i = 0; i < 4; i++) room.server->members[i] = {{0x0A000001u + u32(i), 7845}, {}};
    }
    std::vector<Incoming> joins;
    for (u32 guest = 1; guest < 3; guest++) {
        JoinRequest request;
        request.guest_id = guest * 2 + 1;
        joins.push_back({{0x0A000001 + guest, 7845}, request});
    }
    RoomWishes wishes;
    room.step(1000, joins, wishes);
    fuzz_room(room, input, 1000);
    return 0;
}
