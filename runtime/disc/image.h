// The player's disc: a CUE sheet with its track files, and the files of its file system.
#pragma once
#include "host/types.h"

#include <optional>
#include <string>
#include <vector>

// A sector as it lies on the disc: sync, address, mode, subheader twice, data, error correction.
constexpr u32 kRawSector = 2352, kSectorData = 2048, kSectorDataAt = 24;
constexpr u32 kSectorAddressAt = 12, kSubheaderAt = 16;
constexpr u32 kLeadIn = 150;  // addresses count from two seconds before sector 0

bool disc_open_image(const std::string& cue_path, std::string* fault = nullptr);  // the fault: for the player
bool disc_read_raw_sector(u32 lba, u8* out);  // as stored in the image; zeros when it cannot be read
bool disc_read_sector(u32 lba, u8* out);      // as the console sees it: levels may stand in its place

struct DiscFile {
    u32 lba, size;
};
std::optional<DiscFile> disc_find_file(const std::string& name);  // in the root folder, letter case aside
std::vector<u8> disc_read_file(const std::string& name);          // empty when it is not there

struct DiscTrack {
    u32 number;
    bool audio;
    u32 lba, sectors;
    friend bool operator==(const DiscTrack&, const DiscTrack&) = default;
};
const std::vector<DiscTrack>& disc_tracks();
u32 disc_sectors();  // of the whole image
u32 disc_track_of_lba(u32 lba);
std::optional<DiscTrack> disc_track(u32 number);

// Minute, second and frame of a sector count, two digits a byte.
struct DiscTime {
    u8 minute, second, frame;
};
u8 disc_bcd(u32 value);
DiscTime disc_time(u32 sectors);
