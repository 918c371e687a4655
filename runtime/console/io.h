// Hardware registers through pointers that the game keeps in its data:  *cd->status = 1;  u16 mask = **irq_mask;
#pragma once
#include "console/bus.h"

template <class T>
struct IoPtr {
    u32 address = 0;

    class Register {
        u32 address_;

    public:
        explicit Register(u32 address) : address_(address) {}
        Register(const Register&) = default;
        operator T() const {
            if constexpr (sizeof(T) == 1) return T(bus_read8(address_));
            else if constexpr (sizeof(T) == 2) return T(bus_read16(address_));
            else return T(bus_read32(address_));
        }
        T operator=(T value) const {
            if constexpr (sizeof(T) == 1) bus_write8(address_, u8(value));
            else if constexpr (sizeof(T) == 2) bus_write16(address_, u16(value));
            else bus_write32(address_, u32(value));
            return value;
        }
        T operator=(const Register& other) const { return *this = T(other); }
        T operator|=(T bits) const { return *this = T(*this | bits); }
        T operator&=(T bits) const { return *this = T(*this & bits); }
    };
    Register operator*() const { return Register(address); }
    Register operator[](u32 i) const { return Register(address + i * u32(sizeof(T))); }
};
