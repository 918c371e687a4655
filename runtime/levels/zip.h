// ZIP archives in memory: stored and deflated files, no ZIP64.
#pragma once
#include "levels/bytes.h"

#include <functional>
#include <vector>

u32 package_crc32(std::span<const u8> data, u32 start = 0);  // a previous result goes on as `start`

// Takes one file; the bytes may be moved away. `mode` is the file's Unix mode, 0 when the archive has none. False stops
// the reading, with the taker's own message in the error.
using ZipTaker = std::function<bool(const std::string& name, u32 mode, std::vector<u8>& data)>;

struct ZipLimits {
    u32 files;
    u64 file_size;  // unpacked
};

// Hands over every file in the archive's order, folders left out. False with the reason in `error`: files handed over
// before stay so.
bool package_zip_read(std::span<const u8> archive, const ZipLimits& limits, const ZipTaker& taker, std::string& error);

// All files of a custom-level package, within its limits.
bool package_zip_read_all(std::span<const u8> archive, std::vector<PackageFile>& files, std::string& error);
