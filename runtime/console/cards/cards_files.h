// A card's saves as files: NAME.bin in the card's folder, and the version before in its folder "backup".
//
// A save is written as NAME.bin.new, and takes its place when it is whole. So whatever ends the program, the next start
// finds the old version or the new one. A save that cannot be read then, because another program holds it, is not on
// the card, and nothing is written in its place.
#pragma once
#include "console/cards/cards_image.h"
#include "host/files.h"

void card_load_folder(u32 slot);
FileRead card_read_image(const std::string& path, std::vector<u8>& image);  // of a whole card; missing: it is none

// Makes save files of an old whole-card image, in the folders of the games that they belong to.
bool card_split_image(u32 slot, const std::string& save_root, const std::string& image_path);

// What a save is called on the disk, and back.
std::string card_escape_name(const std::string& name);
std::string card_unescape_name(const std::string& text);

// One card on its way to the disk, apart from the one that the game goes on writing to.
struct CardJob {
    u32 slot;
    CardState card;
};
struct CardMessages {
    struct Message {
        std::string text;
        bool once;  // in a run
    };
    std::vector<Message> list;
    bool error = false;  // the player must know
};
void card_write_job(const CardJob& job, CardMessages& messages);  // any thread, one at a time
