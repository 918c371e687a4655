// The film that opens the game: ten seconds, told by pictures.h.
#pragma once
#include "tools/disc/disc_builder.h"

void add_film(DiscBuilder&);

// What the executable reads films with. It takes a moment to pack: tests that show none do without.
void lay_movie_codes();
