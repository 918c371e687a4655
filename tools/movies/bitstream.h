// Movies as they lie on the disc, and the codes that the game reads them with. The codes are this table's own: the
// game's decoder knows none but those that its disc gives it.
//
//     std::vector<u16> codes = MdecEncoder::encode(pixels);
//     disc.add_file("FILM.STR", movie_sectors(movie_frame(codes, 2), {.number = 1, .width = 320, .height = 240}));
#pragma once
#include "host/types.h"

#include <vector>

std::vector<u8> movie_packed_codes();  // the table as the executable holds it

// The movie decoder's codes as a frame. From version 3 on the mean of a block has 8 bits, not 10: what it loses is
// taken off `codes` as well.
std::vector<u8> movie_frame(std::vector<u16>& codes, u16 version);
std::size_t movie_frame_size(const std::vector<u16>& codes);  // of version 2

// So many frames after its first sectors have come a picture is seen; sound is heard at once.
constexpr u32 kMovieSoundDelay = 1;

struct MovieSectors {
    u32 number;  // of the frame; the first is 1
    u16 width = 0, height = 0;
    u16 least = 1;  // sectors, if the frame needs fewer
};
std::vector<u8> movie_sectors(std::vector<u8> frame, const MovieSectors&);
