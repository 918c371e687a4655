/*
 * Collects the functions that lay each image's data, and runs them when that image is asked for.
 * Static DiscData objects enter theirs before main begins; disc_data_lay then writes the closing
 * return and the signature, and calls the image's functions. Files register in no set order, so
 * two of them must not write the same address.
 */
#include "game_disc/data.h"

#include <utility>
#include <vector>

static std::vector<std::pair<ImageId, void (*)()>>& parts() {
    // Made at first use, because a static object of another file may register before this file's
    // own statics exist.
    static std::vector<std::pair<ImageId, void (*)()>> list;
    return list;
}

DiscData::DiscData(ImageId image, std::initializer_list<void (*)()> lay) {
    for (const auto function : lay) parts().emplace_back(image, function);
}

// Zeros stand for a function without C++, and run on to this return.
static void lay_code_end(ImageId image) {
    constexpr u32 kReturn = 0x03E00008;
    if (image == kEng) disc_words(0x800B03F0, {kReturn, 0});
    if (image == kGame) disc_words(0x8010C1C0, {kReturn, 0});
}

void disc_data_lay(ImageId image) {
    lay_code_end(image);
    for (const auto& [address, word] : code_images[image].signature) disc_words(address, {word});
    for (const auto& [owner, lay] : parts())
        if (owner == image) lay();
}

void disc_words(u32 address, std::initializer_list<u32> words) { disc_values(Ptr<Ram<u32>>{address}, words); }

void disc_text(Text place, std::string_view text) {
    for (const char letter : text) {
        *place = u8(letter);
        place = place + 1;
    }
    *place = 0;
}

void disc_vtable(Ptr<VirtualSlot> table, std::initializer_list<u32> methods) {
    for (const u32 method : methods) {
        table->this_delta = 0;
        table->method = method;
        table = table + 1;
    }
}
