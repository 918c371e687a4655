// Tables that a level's data fill. They stand in the heap as long as the level.
#pragma once
#include "host/log.h"
#include "sys/heap.h"
#include "sys/match_settings.h"

#include <string>

// Memory for `count` records. Where there is no room, because a damaged level asks for millions, count becomes 0.
template <class T>
Ptr<T> level_table(u32& count, const char* records) {
    constexpr u32 kSize = sizeof(T);
    const Ptr<T> table{count <= *heap_free / kSize ? sys_heap_alloc(count * kSize, kHeapBottom, {}) : 0};
    if (!table && count != 0) {
        log_printf("level: no room for %u %s\n", count, records);
        count = 0;
    }
    return table;
}

// How many of a level's records are taken where there is room for so many. The log tells what the level loses, once for
// each kind of records.
inline u32 level_fitting(u32 count, u32 room, const char* records) {
    if (count <= room) return count;
    const u32 level = match_settings->level;
    log_once(std::to_string(level) + records, "level %u: left out %u of %u %s\n", level, count - room, count, records);
    return room;
}
