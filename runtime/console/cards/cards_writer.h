// The thread that writes cards to the disk, so that no save ever holds up a frame.
#pragma once
#include "console/cards/cards_files.h"

#include <optional>

void card_writer_enqueue(CardJob job);
bool card_writer_lacks(u32 slot);  // the disk has not, or not yet, all of what it was last given

// Lets it write all that waits, and ends it. Past the limit it goes on alone, and the next call waits for it again.
// True: the disk has everything.
bool card_writer_finish(std::optional<u32> limit_ms = {});

void card_show_messages();  // what it has to say, to the log and the player
