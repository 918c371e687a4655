// BIND, the archive in which the game keeps a level and each set of its models and pictures: "BIND", a count, a table
// of names, offsets and sizes, then the files.
#pragma once
#include "levels/bytes.h"

#include <string_view>

struct BindView {  // the same, in place
    std::string_view name;
    std::span<const u8> data;
};

// Fail: no BIND, or one that names data past its end. The label tells which archive it is. What bind_read gives has all
// 32 bytes of the names, so that an archive is written back as it was.
std::vector<BindView> bind_view(std::span<const u8> archive, const std::string& label);
std::vector<PackageFile> bind_read(std::span<const u8> archive, const std::string& label);
std::vector<u8> bind_write(std::span<const PackageFile> entries);

// Names the files as the game does: without folders, in capitals, at most 31 characters.
std::vector<u8> package_make_bind(std::vector<PackageFile> files);

std::string_view bind_name(std::string_view field);  // up to its first zero byte
