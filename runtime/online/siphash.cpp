#include "online/siphash.h"

#include <bit>
#include <cstring>

namespace {

struct State {
    u64 a, b, c, d;

    void turn(int rounds) {
        for (; rounds; rounds--) {
            a += b, b = std::rotl(b, 13) ^ a, a = std::rotl(a, 32);
            c += d, d = std::rotl(d, 16) ^ c;
            a += d, d = std::rotl(d, 21) ^ a;
            c += b, b = std::rotl(b, 17) ^ c, c = std::rotl(c, 32);
        }
    }
    void take(u64 word) {
        d ^= word;
        turn(2);
        a ^= word;
    }
};

}  // namespace

u64 siphash24(std::span<const u8, 16> key, std::span<const u8> message) {
    u64 low, high;
    std::memcpy(&low, &key[0], sizeof low);
    std::memcpy(&high, &key[8], sizeof high);
    State state{low ^ 0x736F6D6570736575, high ^ 0x646F72616E646F6D, low ^ 0x6C7967656E657261,
                high ^ 0x7465646279746573};

    const u64 size_at_the_end = u64(message.size()) << 56;
    for (; message.size() >= sizeof(u64); message = message.subspan(sizeof(u64))) {
        u64 word;
        std::memcpy(&word, message.data(), sizeof word);
        state.take(word);
    }
    u64 last = size_at_the_end;
    for (std::size_t i = 0; i < message.size(); i++) last |= u64(message[i]) << 8 * i;
    state.take(last);
    state.c ^= 0xFF;
    state.turn(4);
    return state.a ^ state.b ^ state.c ^ state.d;
}
