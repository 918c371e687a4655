// Outside data in memory, for everyone who reads packages and level files.
#pragma once
#include "host/types.h"

#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

// What is wrong with the data, in words for the player. It never leaves the room: each entry point catches it. Names in
// the message come from the data, so it is kept to one line.
struct Fail : std::runtime_error {
    explicit Fail(std::string message) : std::runtime_error(one_line(std::move(message))) {}

private:
    static std::string one_line(std::string text) {
        for (char& sign : text)
            if (u8(sign) < 0x20) sign = ' ';
        return text;
    }
};

// Nothing past the end is ever read: that fails with `past_end`, such as "PND: read past the end".
struct CheckedBytes {
    std::span<const u8> data;
    const char* past_end;

    std::span<const u8> part(u64 at, u64 size) const {
        if (at > data.size() || size > data.size() - at) throw Fail(past_end);
        return data.subspan(at, size);
    }
    template <class T>
    T read(u64 at) const {  // a number or a record, little-endian like everything here
        static_assert(std::is_trivially_copyable_v<T>);
        T value;
        std::memcpy(&value, part(at, sizeof value).data(), sizeof value);
        return value;
    }
};

struct PackageFile {  // a file of an archive
    std::string name;
    std::vector<u8> data;
};
