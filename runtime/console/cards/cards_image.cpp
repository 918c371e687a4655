/*
 * Turns a list of saves into a raw card image and back. Block 0 holds the directory, whose frame n
 * describes block n, which is why the loops over blocks start at 1. card_place_saves formats the
 * image and lays the saves down in consecutive blocks; card_extract_saves looks for first blocks
 * and follows their links, so it can also read a save whose blocks lie scattered. Nothing is kept
 * between calls.
 */
#include "console/cards/cards_image.h"

#include <algorithm>
#include <cstring>

static CardDirectoryFrame read_directory(std::span<const u8> image, u32 block) {
    CardDirectoryFrame entry;
    std::memcpy(&entry, &image[block * kCardFrameSize], sizeof entry);
    return entry;
}

static void write_frame(std::vector<u8>& image, u32 frame, const CardDirectoryFrame& entry) {
    u8* at = &image[frame * kCardFrameSize];
    std::memcpy(at, &entry, sizeof entry);
    card_frame_checksum(at);
}

// The last byte becomes the XOR of those before it. In a header frame, zero but for 'M' and 'C',
// that is 0x4D ^ 0x43 = 0x0E.
void card_frame_checksum(u8* frame) {
    u8 sum = 0;
    for (u32 i = 0; i < kCardFrameSize - 1; ++i) sum ^= frame[i];
    frame[kCardFrameSize - 1] = sum;
}

void card_format_image(std::vector<u8>& image) {
    constexpr u32 kFirstReplacement = 16, kReplacements = 20;  // of worn-out frames: there are none
    constexpr u32 kHeaderCopy = 63;
    image.assign(kCardSize, 0);
    for (const u32 frame : {0u, kHeaderCopy}) {
        image[frame * kCardFrameSize] = 'M';
        image[frame * kCardFrameSize + 1] = 'C';
        card_frame_checksum(&image[frame * kCardFrameSize]);
    }
    for (u32 block = 1; block < kCardBlocks; ++block) write_frame(image, block, {});
    for (u32 i = 0; i < kReplacements; ++i)
        write_frame(image, kFirstReplacement + i, {.state = 0xFF, .unused = {0xFF, 0xFF, 0xFF}});
}

// False when a link leaves the card or leads back to a block in `taken`, which also ends a chain
// that loops. `bytes` then holds the part read so far.
static bool read_chain(std::span<const u8> image, u32 block, std::vector<u8>& bytes) {
    for (u32 taken = 0; block < kCardBlocks && !(taken >> block & 1);) {
        taken |= 1u << block;
        const auto data = image.subspan(block * kCardBlockSize, kCardBlockSize);
        bytes.insert(bytes.end(), data.begin(), data.end());
        const u16 next = read_directory(image, block).next;
        if (next == CardDirectoryFrame::kNoNext) return true;
        // Links are one less than the block they mean: 3 leads to block 4. The sum is wider than
        // u16, so no link can lead to block 0.
        block = next + 1u;
    }
    return false;
}

bool card_extract_saves(std::span<const u8> image, std::vector<CardSave>& saves, std::set<std::string>& broken) {
    if (image.size() != kCardSize || image[0] != 'M' || image[1] != 'C') return false;
    for (u32 block = 1; block < kCardBlocks; ++block) {
        const CardDirectoryFrame entry = read_directory(image, block);
        // A name that fills the whole field has no NUL, hence the bound.
        CardSave save{{entry.name, strnlen(entry.name, sizeof entry.name)}, {}};
        if (entry.state != CardDirectoryFrame::first || save.name.empty()) continue;
        if (read_chain(image, block, save.bytes)) saves.push_back(std::move(save));
        else broken.insert(save.name);
    }
    return true;
}

u32 card_place_saves(std::vector<u8>& image, std::span<const CardSave> saves) {
    card_format_image(image);
    u32 block = 1, placed = 0;
    for (const CardSave& save : saves) {
        const u32 end = block + u32(save.bytes.size() / kCardBlockSize);
        // A save that is too long is passed over, but those behind it are still tried: from block
        // 14 of 16, three blocks would end at 17 and are skipped, two end at 16 and fit.
        if (end > kCardBlocks) continue;
        std::copy(save.bytes.begin(), save.bytes.end(), &image[block * kCardBlockSize]);
        for (u32 first = block; block < end; ++block) {
            CardDirectoryFrame entry{.state = CardDirectoryFrame::last};
            if (block + 1 < end) entry.state = CardDirectoryFrame::middle, entry.next = u16(block);
            // Comes after the choice between middle and last, so that a save of one block is
            // marked first and gets no link.
            if (block == first) {
                entry.state = CardDirectoryFrame::first;
                entry.size = u32(save.bytes.size());
                save.name.copy(entry.name, sizeof entry.name);
            }
            write_frame(image, block, entry);
        }
        ++placed;
    }
    return placed;
}
