// What the compiler expects of a C and C++ library. There is none for this console.
#include "console/cpu.h"
#include "host/log.h"

#include <bit>
#include <new>

// --- Memory, in blocks of powers of two -----------------------------------------------------------------------------

struct Block {
    Block* next;
};
static constexpr u32 kHead = 8;  // a block's size, before what the program gets
alignas(8) static u8 heap[256 << 10];
static u32 heap_used;
static Block* free_blocks[32];

void* operator new(std::size_t size) {
    const u32 order = u32(std::bit_width(u32(size) + kHead + 7));
    if (Block* block = free_blocks[order]) {
        free_blocks[order] = block->next;
        return block;
    }
    u8* block = heap + heap_used;
    heap_used += 1u << order;
    if (heap_used > sizeof heap) platform_fatal("out of memory");
    *reinterpret_cast<u32*>(block) = order;
    return block + kHead;
}
void operator delete(void* memory) noexcept {
    if (!memory) return;
    Block*& first = free_blocks[*reinterpret_cast<u32*>(static_cast<u8*>(memory) - kHead)];
    Block* block = static_cast<Block*>(memory);
    block->next = first;
    first = block;
}
void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }

namespace std {
void __throw_bad_alloc() { platform_fatal("bad_alloc"); }
void __throw_bad_array_new_length() { platform_fatal("bad_array_new_length"); }
void __throw_bad_function_call() { platform_fatal("bad_function_call"); }
void __throw_length_error(const char* what) { platform_fatal("%s", what); }
void __throw_logic_error(const char* what) { platform_fatal("%s", what); }
void __throw_out_of_range_fmt(const char* what, ...) { platform_fatal("%s", what); }
}  // namespace std

extern "C" {

// --- Blocks of bytes ----------------------------------------------------------------------------------------------
// Volatile, or the compiler would make calls of the same functions of them.

void* memcpy(void* to, const void* from, std::size_t size) {
    volatile u8* out = static_cast<u8*>(to);
    const u8* in = static_cast<const u8*>(from);
    if (((u32(to) | u32(from)) & 3) == 0)
        for (; size >= 4; size -= 4, out += 4, in += 4)
            *reinterpret_cast<volatile u32*>(out) = *reinterpret_cast<const u32*>(in);
    for (; size > 0; --size) *out++ = *in++;
    return to;
}
void* memmove(void* to, const void* from, std::size_t size) {
    if (to <= from) return memcpy(to, from, size);
    while (size-- > 0) static_cast<volatile u8*>(to)[size] = static_cast<const u8*>(from)[size];
    return to;
}
void* memset(void* to, int value, std::size_t size) {
    while (size-- > 0) static_cast<volatile u8*>(to)[size] = u8(value);
    return to;
}
int memcmp(const void* a, const void* b, std::size_t size) {
    const u8 *x = static_cast<const u8*>(a), *y = static_cast<const u8*>(b);
    for (; size > 0; --size, ++x, ++y)
        if (*x != *y) return *x < *y ? -1 : 1;
    return 0;
}
std::size_t strlen(const char* text) {
    std::size_t length = 0;
    while (static_cast<const volatile char*>(text)[length]) ++length;
    return length;
}
void* memchr(const void* memory, int value, std::size_t size) {
    for (const u8* at = static_cast<const u8*>(memory); size > 0; --size, ++at)
        if (*at == u8(value)) return const_cast<u8*>(at);
    return nullptr;
}
int abs(int n) { return n < 0 ? -n : n; }
int atexit(void (*)()) { return 0; }

// --- What the CPU has no instruction for ----------------------------------------------------------------------------

int __popcountsi2(u32 n) {
    int count = 0;
    for (; n; n &= n - 1) ++count;
    return count;
}
int __ctzsi2(u32 n) {
    int count = 0;
    for (; !(n & 1); n >>= 1) ++count;
    return count;
}
int __clzsi2(u32 n) {
    int count = 0;
    for (; !(n >> 31); n <<= 1) ++count;
    return count;
}
u64 __udivdi3(u64 a, u64 b) {
    u64 quotient = 0, rest = 0;
    for (int i = 63; i >= 0; --i) {
        rest = rest << 1 | (a >> i & 1);
        if (rest >= b) rest -= b, quotient |= u64(1) << i;
    }
    return quotient;
}
s64 __divdi3(s64 a, s64 b) {
    const u64 quotient = __udivdi3(a < 0 ? -u64(a) : u64(a), b < 0 ? -u64(b) : u64(b));
    return (a < 0) != (b < 0) ? -s64(quotient) : s64(quotient);
}
}
