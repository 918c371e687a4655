#include "game_disc/film/film.h"

#include "console/ram.h"
#include "game_disc/film/pictures.h"
#include "game_disc/music.h"
#include "tools/movies/bitstream.h"
#include "tools/movies/mdec_encoder.h"

#include <cstring>
#include <stdexcept>
#include <string>
#include <utility>

namespace {

constexpr int kFramesASecond = 15;

// --- Sound: music box and xylophone play what is seen ----------------------------------------------------------------

constexpr int kFramesAStep = 2;
constexpr unsigned kRate = 37800;

struct Part {
    std::string notes = std::string(kFilmFrames / kFramesAStep, '.');

    void play(int frame, std::string_view tune, int pace) {
        for (const char note : tune) notes[std::size_t(frame / kFramesAStep)] = note, frame += pace;
    }
};

DiscBuilder::Samples sound() {
    constexpr int kRings = kFramesASecond * 2;
    Part lanterns, pegs, harp, bass, drums;
    for (Part* part : {&lanterns, &pegs, &harp, &bass, &drums}) part->notes.append(kRings / kFramesAStep, '.');

    lanterns.play(kLanternsGoOn, "37acfhj", kLanternPace);
    bass.play(kLanternsGoOn, "308", 3 * kLanternPace);
    pegs.play(kPegsLand, "mjkhj", kPegPace);
    bass.play(kPegsLand, "338a3", kPegPace);
    drums.play(kPegsLand, "kkkkk", kPegPace);
    pegs.play(kCorkHits, "qomkj", kFramesAStep);
    pegs.play(kLettersLand, "acefhjk", kLetterPace);
    bass.play(kLettersLand, "a", 1);
    drums.play(kLettersLand, "ttttttt", kLetterPace);
    lanterns.play(kPegsCheer, "mjf", 6);
    harp.play(kPegsCheer, "3afjm", kFramesAStep);
    bass.play(kPegsCheer, "3", 1);
    drums.play(kPegsCheer, "k", 1);

    Recording recording(lanterns.notes.size(), double(kFramesAStep) / kFramesASecond, kRate);
    const auto at = [](double frame) { return frame / kFramesAStep; };
    recording.add(lanterns.notes.c_str(), kMusicBox, 24);
    recording.add(pegs.notes.c_str(), kXylophone, 24);
    recording.add(harp.notes.c_str(), kPlucked, 24);
    recording.add(bass.notes.c_str(), kLow, 0);
    recording.add_drums(drums.notes.c_str(), 0.3);
    recording.echo(0.4, 0.25);

    const Wave cricket = drum(kRate / 40, 4300, 4300, 0, kRate), click = drum(kRate / 50, 1800, 900, 0.3, kRate);
    for (const double chirp : {0.0, 4.0, 8.0, 13.0})
        for (int i = 0; i < 3; ++i) recording.add_sound(at(chirp + 0.6 * i), cricket, 0.06);
    recording.add_sound(at(kLampGoesOut), click, 0.4);
    recording.add_sound(at(kPopgunFires), drum(kRate / 9, 900, 160, 0.12, kRate), 0.8);
    recording.add_sound(at(kCorkHits), drum(kRate / 12, 500, 380, 0.1, kRate), 0.5);

    DiscBuilder::Samples samples(2 * kMovieSoundDelay * kRate / kFramesASecond);
    const DiscBuilder::Samples all = recording.samples();
    samples.insert(samples.end(), all.begin(), all.end());
    // The last tones fade with the picture.
    const std::size_t end = 2 * std::size_t(kFilmFrames) / kFramesASecond * kRate, fade = kRate;
    samples.resize(end);
    for (std::size_t i = 0; i < fade; ++i) samples[end - 1 - i] = s16(samples[end - 1 - i] * int(i) / int(fade));
    return samples;
}

// --- Frames ----------------------------------------------------------------------------------------------------------

// As fine as there is room for.
std::vector<u8> fitting_frame(const MdecEncoder::Pixels& picture, std::size_t room, u32& quantiser) {
    const auto blocks = MdecEncoder::transform(picture);
    quantiser = std::max(quantiser, 3u) - 2;
    for (;; ++quantiser) {
        std::vector<u16> codes = MdecEncoder::quantise(blocks, quantiser, 0.4);
        if (movie_frame_size(codes) <= room) return movie_frame(codes, 2);
    }
}

}  // namespace

void add_film(DiscBuilder& disc) {
    const FilmSet set;
    DiscBuilder::Bytes film;
    std::vector<u8> frame;
    MdecEncoder::Pixels last;
    u32 quantiser = 1;
    for (int i = 0; i < kFilmFrames; ++i) {
        constexpr u16 kSectors[] = {9, 9, 9, 8};  // of ten: sound is between them
        constexpr std::size_t kRoom = 8 * 2016;
        MdecEncoder::Pixels picture = set.frame(i);
        if (picture != last) frame = fitting_frame(picture, kRoom, quantiser);
        last = std::move(picture);
        const std::vector<u8> data = movie_sectors(frame, {u32(i + 1), kFilmWidth, kFilmHeight, kSectors[i % 4]});
        film.insert(film.end(), data.begin(), data.end());
    }
    disc.add_movie_file("PEGWICK.STR", film, sound());
}

void lay_movie_codes() {
    constexpr u32 kPlace = 0x80031148, kEnd = 0x80031F60;
    const std::vector<u8> codes = movie_packed_codes();
    if (codes.size() > kEnd - kPlace) throw std::runtime_error("the executable has no room for so many movie codes");
    std::memcpy(memory.at(kPlace), codes.data(), codes.size());
}
