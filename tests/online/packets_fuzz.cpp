// Whatever comes from a stranger is refused, or is a packet that means the same when it is sent on.
#include "online/packets.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    const std::optional<PeerPacket> packet = peer_read({data, size});
    if (!packet) return 0;
    const std::vector<u8> sent = peer_write(*packet);
    const std::optional<PeerPacket> again = peer_read(sent);
    if (!again || peer_write(*again) != sent) std::abort();
    return 0;
}
