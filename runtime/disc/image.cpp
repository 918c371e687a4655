#include "disc/image.h"

bool disc_open_image(const std::string&) { return false; }
bool disc_read_raw_sector(u32, u8*) { return false; }
bool disc_read_sector(u32, u8*) { return false; }
std::optional<DiscFile> disc_find_file(const std::string&) { return std::nullopt; }
std::vector<u8> disc_read_file(const std::string&) { return {}; }
const std::vector<DiscTrack>& disc_tracks() {
    static const std::vector<DiscTrack> none;
    return none;
}
u32 disc_sectors() { return 0; }
u32 disc_track_of_lba(u32) { return 1; }
