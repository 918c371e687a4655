// A member of a room hears anything from the server's address, also with the room's own tag.
#include "online/server_link.h"

#include "online/server_packets.h"

#include <fuzzer/FuzzedDataProvider.h>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    constexpr u64 kNonce = 1;
    constexpr RoomKey kKey{1, 2, 3};
    constexpr u32 kRoom = 7;
    FuzzedDataProvider input(data, size);
    ServerLink link({0x0A000001, 7847}, kNonce, {});
    std::vector<u8> assignment =
        ServerWriter(kRoomAssignment).add(kNonce).add(u64(2)).add(kRoom).add(u8(0)).code("").add(kKey).add(kKey).take();
    if (input.ConsumeBool()) link.take(assignment);

    for (s64 now = 0; input.remaining_bytes(); now += 250) {
        constexpr std::size_t kSizes[] = {15, 22, 27, 64, 113};
        const u8 kind = input.ConsumeIntegralInRange<u8>(0, 17);
        ServerWriter writer(kind);
        if (kind == kRoomRelay) writer.add(kRoom);
        else if (input.ConsumeBool()) writer.add(kNonce);
        std::vector<u8> packet = writer.add(input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>())).take();
        if (input.ConsumeBool()) packet.resize(input.PickValueInArray(kSizes));
        if (kind == kRoomRelay && packet.size() >= kRelayHeadSize) packet = server_tagged(packet, kRelayTagAt, kKey);
        if (const auto payload = link.take(packet)) link.wrap(relay_member(payload->from), payload->bytes);
        link.due(now, input.ConsumeBool());
        link.take_error();
    }
    return 0;
}
