// runtime/console/game_stack.h for code that runs on the console itself.
#pragma once
#include "console/cpu.h"
#include "console/ram.h"

#include <array>
#include <cstring>
#include <utility>

// A call of a function pointer
template <std::size_t kCount>
u32 cpu_call_with(CpuState&, u32 address, const std::array<u32, kCount>& arguments) {
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
        return reinterpret_cast<u32 (*)(decltype(u32(I))...)>(address)(arguments[I]...);
    }
    (std::make_index_sequence<kCount>{});
}

// It lies on the stack as any other local; the compiler must not know that, because the callee changes it behind a
// number.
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
