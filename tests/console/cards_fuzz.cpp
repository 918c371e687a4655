// Any 128 KiB may stand in a card image: what is read from it is saves, and they survive being placed on a card again.
#include "console/cards/cards_image.h"

#include <algorithm>
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    std::vector<u8> image(data, data + size);
    std::vector<CardSave> saves, again;
    std::set<std::string> broken;
    if (card_extract_saves(image, saves, broken) != (size == kCardSize && data[0] == 'M' && data[1] == 'C'))
        std::abort();

    // The directory alone, at the head of an otherwise empty card: so that small inputs get somewhere.
    card_format_image(image);
    std::copy_n(data, std::min<std::size_t>(size, kCardBlocks * kCardFrameSize - kCardFrameSize),
                &image[kCardFrameSize]);
    saves.clear();
    card_extract_saves(image, saves, broken);
    const u32 placed = card_place_saves(image, saves);
    card_extract_saves(image, again, broken);
    if (again.size() != placed) std::abort();
    if (placed == saves.size())
        for (u32 i = 0; i < placed; ++i)
            if (again[i].name != saves[i].name || again[i].bytes != saves[i].bytes) std::abort();
    return 0;
}
