// The game's own tables that lead into its code, and the places in that code which C++ knows.
//
// Each is entered into a list by being named. When its image is first seen whole, the disc is compared with them, and
// the log tells what does not hold.
//
//     inline constexpr auto crate_vtable = method_table<kEng, 0x80051000, 12>;
//     constexpr auto condition_cases = case_table<kEng, 0x80050F44, 21>;
//     switch (condition_cases[kind]) { case 0x80070010_case: ... }
#pragma once
#include "console/calls.h"

// With the addresses of all functions that the image's tables can lead to, in rising order.
void image_tables_check(ImageId, const std::vector<u32>& functions);

struct ImageTable {
    enum Kind : u32 {
        kMethods,    // VirtualSlots
        kFunctions,  // words; 0: none
        kCases       // words: where a switch goes on
    };
    ImageId image;
    Kind kind;
    u32 address, count;
};

namespace detail {

bool enter_table(const ImageTable&);
bool enter_case(u32 address);

template <ImageId image, ImageTable::Kind kind, u32 address, u32 count>
struct Table {
    static inline const bool is_entered = enter_table({image, kind, address, count});
    static constexpr u32 place() { return void(&is_entered), address; }
};
template <u32 address>
struct Case {
    static inline const bool is_entered = enter_case(address);
};

template <char... digits>
consteval u32 from_hex() {
    u32 number = 0;
    for (const char digit : {digits...})
        if (digit != 'x') number = number * 16 + u32(digit <= '9' ? digit - '0' : digit - 'A' + 10);
    return number;
}

}  // namespace detail

template <ImageId image, u32 address, u32 count>
inline constexpr Ptr<VirtualSlot> method_table{detail::Table<image, ImageTable::kMethods, address, count>::place()};

template <ImageId image, u32 address, u32 count>
inline constexpr Ptr<Ram<u32>> function_table{detail::Table<image, ImageTable::kFunctions, address, count>::place()};

template <ImageId image, u32 address, u32 count>
inline constexpr Ptr<Ram<u32>> case_table{detail::Table<image, ImageTable::kCases, address, count>::place()};

template <char... digits>
constexpr u32 operator""_case() {
    constexpr u32 address = detail::from_hex<digits...>();
    return void(&detail::Case<address>::is_entered), address;
}
