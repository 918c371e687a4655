// Writing the game's files: numbers that must fit, then records as they lie in memory.
#pragma once
#include "levels/bytes.h"

#include <utility>

// Fails rather than cut a number down: as a u8, 256 would become 0, and as a u16, -1 would become
// 65535.
template <class Number>
Number builder_field(s64 value) {
    if (!std::in_range<Number>(value)) throw Fail("the value " + std::to_string(value) + " does not fit its field");
    return Number(value);
}

// Appends at whatever offset the buffer has reached. That place may not be aligned for Record,
// hence memcpy.
template <class Record>
void builder_put(std::vector<u8>& out, const Record& record) {
    static_assert(std::has_unique_object_representations_v<Record>, "bytes between the fields would be left to chance");
    const std::size_t at = out.size();
    out.resize(at + sizeof record);
    std::memcpy(&out[at], &record, sizeof record);
}

template <class Record>
void builder_put_all(std::vector<u8>& out, const std::vector<Record>& records) {
    for (const Record& record : records) builder_put(out, record);
}
