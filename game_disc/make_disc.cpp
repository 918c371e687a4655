// Makes the disc of the project's own game:  make_game_disc FOLDER  writes FOLDER/game.cue
#include "game_disc/data.h"
#include "game_disc/files/files.h"
#include "game_disc/film/film.h"
#include "game_disc/music.h"

#include <cstdio>
#include <exception>

int main(int count, char** words) {
    if (count != 2) return std::fprintf(stderr, "make_game_disc FOLDER\n"), 2;
    try {
        const GameFiles files = game_files();
        for (const ImageId image : {kMain, kSys, kEng}) disc_data_lay(image);
        lay_movie_codes();
        DiscBuilder disc;
        disc_add_game(disc, files);
        add_music(disc);
        add_films(disc);
        std::printf("%s\n", disc.write(words[1], "game").c_str());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make_game_disc: %s\n", error.what());
        return 1;
    }
}
