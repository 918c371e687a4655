// The project's own disc for the game's functions: all data that they read, in the places and formats of the game, and
// none of the game's own. A file here lays the tables of one subject into memory, where they lie on the disc; tests
// take them from there, and so does the maker of the disc. It includes headers of the game's functions, but calls none.
//
//     const DiscData data(kEng, {lay_crate_tables});
#pragma once
#include "console/calls.h"
#include "console/images.h"

#include <initializer_list>
#include <string_view>

class DiscData {
public:
    DiscData(ImageId image, std::initializer_list<void (*)()> lay);
};

void disc_data_lay(ImageId image);  // all of an image's data, and the words that it is known by

void disc_words(u32 address, std::initializer_list<u32> words);
void disc_text(Text place, std::string_view text);
// The addresses of a class's methods by slot, from slot 0 on; 0 where it has none.
void disc_vtable(Ptr<VirtualSlot> table, std::initializer_list<u32> methods);

// Numbers of any size: disc_values(toy_slots, {0, 1, 2, 5, 6, 10});
template <class T>
void disc_values(Ptr<Ram<T>> place, std::initializer_list<std::type_identity_t<T>> values) {
    for (const T value : values) {
        *place = value;
        place = place + 1;
    }
}
