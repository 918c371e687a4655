#include "game_disc/film.h"

#include "console/ram.h"
#include "tools/movies/bitstream.h"

#include <cstring>
#include <stdexcept>

void lay_movie_codes() {
    constexpr u32 kPlace = 0x80031148, kEnd = 0x80031F60;
    const std::vector<u8> codes = movie_packed_codes();
    if (codes.size() > kEnd - kPlace) throw std::runtime_error("the executable has no room for so many movie codes");
    std::memcpy(memory.at(kPlace), codes.data(), codes.size());
}
