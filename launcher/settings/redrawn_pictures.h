// The pictures that the game has redrawn with texture filtering "AI" and keeps on disk, in the folder aicache.
#pragma once
#include "host/types.h"

#include <string>

struct RedrawnPictures {
    u64 bytes = 0;
    bool busy = false;  // a worker counts or deletes them
};
inline RedrawnPictures redrawn_pictures;

void redrawn_pictures_measure();
void redrawn_pictures_delete();  // the player is told what came of it
std::string megabytes_text(u64 bytes);
