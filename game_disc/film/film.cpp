#include "game_disc/film/film.h"

#include "console/ram.h"
#include "tools/movies/bitstream.h"

#include <cstring>
#include <stdexcept>
#include <utility>

// As fine as there is room for.
static std::vector<u8> fitting_frame(const MdecEncoder::Pixels& picture, std::size_t room, u32& quantiser) {
    const auto blocks = MdecEncoder::transform(picture);
    quantiser = std::max(quantiser, 3u) - 2;
    for (;; ++quantiser) {
        std::vector<u16> codes = MdecEncoder::quantise(blocks, quantiser, 0.4);
        if (movie_frame_size(codes) <= room) return movie_frame(codes, 2);
    }
}

void add_films(DiscBuilder& disc) {
    for (const FilmOfDisc& entry : kFilms) {
        const Film film = entry.make(entry.frames);
        DiscBuilder::Bytes sectors;
        std::vector<u8> frame;
        MdecEncoder::Pixels last;
        u32 quantiser = 1;
        for (int i = 0; i < entry.frames; ++i) {
            constexpr u16 kSectors[] = {9, 9, 9, 8};  // of ten: sound is between them
            constexpr std::size_t kRoom = 8 * 2016;
            MdecEncoder::Pixels picture = film.picture(i);
            if (picture != last) frame = fitting_frame(picture, kRoom, quantiser);
            last = std::move(picture);
            const std::vector<u8> data = movie_sectors(frame, {u32(i + 1), kFilmWidth, kFilmHeight, kSectors[i % 4]});
            sectors.insert(sectors.end(), data.begin(), data.end());
        }
        disc.add_movie_file(entry.file, sectors, film.sound);
    }
}

void lay_movie_codes() {
    constexpr u32 kPlace = 0x80031148, kEnd = 0x80031F60;
    const std::vector<u8> codes = movie_packed_codes();
    if (codes.size() > kEnd - kPlace) throw std::runtime_error("the executable has no room for so many movie codes");
    std::memcpy(memory.at(kPlace), codes.data(), codes.size());
}
