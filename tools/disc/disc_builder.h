// Makes CUE/BIN disc images: the sample disc, and small discs for tests. The same calls give the same bytes.
//
//     DiscBuilder disc;
//     disc.add_file("SYSTEM.CNF", text);
//     disc.add_file("GOMMELS.DAT", disc_data_file({{213, level}}));
//     disc.add_xa_file("VORNGOMM.XA", {tune, other_tune});
//     disc.add_audio_track(samples);
//     disc.write("build/sample/", "sample");
//
// What cannot be built or written is a std::runtime_error that says why.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// How 16-bit sound becomes XA sectors. Stereo samples are left, right in turn.
struct XaFormat {
    unsigned rate = 37800;  // or 18900
    bool stereo = true;
};

class DiscBuilder {
public:
    using Bytes = std::vector<std::uint8_t>;
    using Samples = std::vector<std::int16_t>;

    // "SYSTEM.CNF" or "FOLDER/NAME.BIN"; folders are made as they are named. Files lie on the disc in this order.
    void add_file(const std::string& path, Bytes contents);

    // A file of interleaved sound for the drive at double speed: the first tune is channel 0 of XA file 1, and so on.
    // A tune that ends before the longest one goes on as silence.
    void add_xa_file(const std::string& path, const std::vector<Samples>& channels, XaFormat format = {});

    // A movie for the drive at double speed: its sectors, 2048 bytes each, and sound in every eighth. What of the sound
    // is longer than the movie is cut off.
    void add_movie_file(const std::string& path, const Bytes& sectors, const Samples& sound);

    // A CD-DA track behind the data track: 44100 Hz, left, right. The pregap is silence that the image holds too.
    void add_audio_track(Samples samples, unsigned pregap_sectors = 150);

    enum Layout {
        kOneFile,
        kFilePerTrack,
        kFilePerTrackCooked,  // 2048 bytes a data sector: XA sound is lost
    };
    // Returns the path of the CUE sheet; the BIN files lie beside it.
    std::string write(const std::string& folder, const std::string& name, Layout layout = kOneFile) const;

private:
    struct File {
        std::string path;
        Bytes contents;  // 2048 bytes a sector; with sound among them 2308: the subheader and the data
        bool sound = false;
    };
    struct AudioTrack {
        Samples samples;
        unsigned pregap;
    };
    std::vector<File> files_;
    std::vector<AudioTrack> audio_;

    Bytes data_track(const std::string& name) const;
};

// The game's main data file: an index, then its members by their index number. Numbers that are left out take no room.
DiscBuilder::Bytes disc_data_file(const std::map<unsigned, DiscBuilder::Bytes>& members);
