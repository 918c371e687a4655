// The notes of this version and those before it, as the program carries them.
#pragma once
#include "launcher/widgets/controls.h"

inline std::vector<NoteLine> release_notes;
void notes_load();
void notes_from_the_start();  // scrolls the page up
