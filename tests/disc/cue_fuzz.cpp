// Any CUE sheet opens or is refused, and whatever tracks it names can be asked for.
#include "disc/image.h"
#include "host/files.h"

#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    static const std::string folder = [] {
        const std::string path =
            std::filesystem::temp_directory_path().string() + "/cue_fuzz_" + std::to_string(getpid()) + "/";
        files_create_directories(path);
        files_write(path + "a", std::vector<u8>(3 * kRawSector));
        return path;
    }();
    files_write(folder + "disc.cue", {data, size});
    if (!disc_open_image(folder + "disc.cue")) return 0;
    for (const DiscTrack& track : disc_tracks()) {
        u8 sector[kRawSector];
        disc_read_sector(track.lba + track.sectors - 1, sector);
        disc_track_of_lba(track.lba);
    }
    disc_read_file("SYSTEM.CNF");
    return 0;
}
