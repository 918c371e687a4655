// runtime/console/game_stack.h for code that runs on the console itself.
#pragma once
#include "console/cpu.h"
#include "console/ram.h"

#include <array>
#include <cstring>
#include <tuple>

// A call of a function pointer
template <std::size_t kCount>
u32 cpu_call_with(CpuState&, u32 address, const std::array<u32, kCount>& arguments) {
    const auto call = [=](auto... words) { return reinterpret_cast<u32 (*)(decltype(words)...)>(address)(words...); };
    return std::apply(call, arguments);
}

// A local whose address other game code is given. It lies on the stack as any other; the compiler must not know that,
// because the callee changes it behind a number.
template <class T>
class StackLocal {
    static constexpr u32 kSize = (sizeof(T) + 7) & ~7u;
    alignas(8) mutable u8 bytes_[kSize];
    u32 place() const {
        u32 at = u32(bytes_);
        asm volatile("" : "+r"(at)::"memory");
        return at;
    }

public:
    explicit StackLocal(CpuState&) {
        std::memset(bytes_, 0, kSize);
        cpu_barrier();
    }
    StackLocal(const StackLocal&) = delete;
    operator Ptr<T>() const { return {place()}; }
    template <class Base>
    operator Ptr<Base>() const requires std::is_base_of_v<Base, T> {
        return Ptr<T>{place()};
    }
    T* operator->() const { return reinterpret_cast<T*>(place()); }
    T& operator*() const { return *reinterpret_cast<T*>(place()); }
};
