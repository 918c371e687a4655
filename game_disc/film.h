// The film that opens the game.
#pragma once

// What the executable reads films with. It takes a moment to pack: tests that show none do without.
void lay_movie_codes();
