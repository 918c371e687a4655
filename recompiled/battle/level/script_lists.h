// The lists behind a record of the level's script, back to back. Levels can come from anywhere: each list is read to
// its end, and the game keeps what exists and what it has room for.
#pragma once
#include "battle/level/tables.h"

class ScriptLists {
    u32 next_;

public:
    template <class Record>
    explicit ScriptLists(Ptr<Record> record) : next_((record + 1).address) {}

    // `keep` fills a place of the array; false: there is no such thing. `kept` becomes the number of places filled.
    template <class Entry, class Place, std::size_t room, class Number>
    void read(s32 length, Place (&)[room], Ram<Number>& kept, auto keep) {
        kept = 0;
        u32 without_room = 0;
        for (; length > 0; --length, next_ += sizeof(Entry)) {
            if (u32(kept) == room) ++without_room;
            else if (keep(u32(kept), *Ptr<Entry>{next_})) kept += 1;
        }
        level_fitting(u32(kept) + without_room, room, "entries of a list in the script");
    }
};
