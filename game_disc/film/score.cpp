#include "game_disc/film/score.h"

#include "game_disc/film/film.h"
#include "game_disc/music.h"
#include "tools/movies/bitstream.h"

namespace {

constexpr int kFramesAStep = 2, kRings = kFilmRate * 2;
constexpr unsigned kRate = 37800;

}  // namespace

FilmScore::FilmScore(int frames) : frames_(frames) {
    for (std::string& part : notes_) part.assign(std::size_t((frames + kRings) / kFramesAStep), '.');
}

void FilmScore::play(Part part, int frame, std::string_view tune, int pace) {
    for (const char note : tune) notes_[part][std::size_t(frame / kFramesAStep)] = note, frame += pace;
}

void FilmScore::strike(double frame, int parts, double start, double end, double noisiness, double loudness) {
    noises_.push_back({frame, drum(int(kRate) / parts, start, end, noisiness, kRate), loudness});
}

void FilmScore::crickets(std::initializer_list<double> frames) {
    for (const double frame : frames)
        for (int i = 0; i < 3; ++i) strike(frame + 1.2 * i, 40, 4300, 4300, 0, 0.06);
}

DiscBuilder::Samples FilmScore::samples() const {
    Recording recording(notes_[kBox].size(), double(kFramesAStep) / kFilmRate, kRate);
    recording.add(notes_[kBox].c_str(), kMusicBox, 24);
    recording.add(notes_[kPegs].c_str(), kXylophone, 24);
    recording.add(notes_[kHarp].c_str(), kPlucked, 24);
    recording.add(notes_[kBass].c_str(), kLow, 0);
    recording.add_drums(notes_[kDrums].c_str(), 0.3);
    recording.echo(0.4, 0.25);
    for (const auto& [frame, wave, loudness] : noises_) recording.add_sound(frame / kFramesAStep, wave, loudness);

    DiscBuilder::Samples samples(2 * kMovieSoundDelay * kRate / kFilmRate);
    const DiscBuilder::Samples all = recording.samples();
    samples.insert(samples.end(), all.begin(), all.end());
    const std::size_t end = 2 * std::size_t(frames_) * kRate / kFilmRate, fade = kRate;
    samples.resize(end);
    for (std::size_t i = 0; i < fade; ++i) samples[end - 1 - i] = s16(samples[end - 1 - i] * int(i) / int(fade));
    return samples;
}
