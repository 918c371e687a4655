// Files that hold records of the game, by the names that the game's functions have for their fields.
//
//     FileBytes file;
//     put_record<LevelRecord>(file, [](LevelRecord& level) { level.drop_interval = 60; });
#pragma once
#include "console/ram.h"
#include "levels/builder/fields.h"

// What `fill` leaves alone is zero. More than a record's size makes room for what follows it at once.
template <class Record, class Fill>
void put_record(std::vector<u8>& file, Fill fill, std::size_t size = sizeof(Record)) {
    std::vector<u32> words((size + 3) / 4);
    u8* const bytes = reinterpret_cast<u8*>(words.data());
    fill(*reinterpret_cast<Record*>(bytes));
    file.insert(file.end(), bytes, bytes + size);
}

inline void put_words(std::vector<u8>& file, std::initializer_list<s64> words) {
    for (const s64 word : words) builder_put(file, u32(word));
}
