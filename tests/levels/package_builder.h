// Packages for tests: a ZIP archive of files, a small level, a manifest.
#pragma once
#include "levels/package.h"
#include "levels/zip.h"

inline void put16(std::vector<u8>& out, u32 value) { out.insert(out.end(), {u8(value), u8(value >> 8)}); }
inline void put32(std::vector<u8>& out, u32 value) { put16(out, value), put16(out, value >> 16); }
inline void put_text(std::vector<u8>& out, std::string_view text) { out.insert(out.end(), text.begin(), text.end()); }

inline std::vector<u8> bytes_of(std::string_view text) { return {text.begin(), text.end()}; }

// Where the parts of make_zip's archive of one file lie.
constexpr u32 kZipFlags = 8, kZipMethod = 10, kZipCrc = 16, kZipPackedSize = 20, kZipSize = 24,
              kZipLocalAt = 42;  // directory
constexpr u32 kZipEnd = 22;

struct ZipMember {
    std::string name;
    std::vector<u8> data;
    u16 method = 0;
    std::vector<u8> packed = {};  // for a deflated file
    u32 attributes = 0;
};

inline std::vector<u8> make_zip(const std::vector<ZipMember>& files, std::string_view comment = "") {
    std::vector<u8> zip, directory;
    for (const ZipMember& file : files) {
        const std::vector<u8>& stored = file.method ? file.packed : file.data;
        const u32 crc = package_crc32(file.data);
        const auto put_common = [&](std::vector<u8>& out) {
            put16(out, 20), put16(out, 0), put16(out, file.method), put32(out, 0), put32(out, crc);
            put32(out, u32(stored.size())), put32(out, u32(file.data.size()));
            put16(out, u32(file.name.size())), put16(out, 0);
        };
        put32(directory, 0x02014B50), put16(directory, 3 << 8 | 20), put_common(directory);
        put16(directory, 0), put32(directory, 0), put32(directory, file.attributes), put32(directory, u32(zip.size()));
        put_text(directory, file.name);
        put32(zip, 0x04034B50), put_common(zip), put_text(zip, file.name);
        zip.insert(zip.end(), stored.begin(), stored.end());
    }
    const u32 directory_at = u32(zip.size());
    zip.insert(zip.end(), directory.begin(), directory.end());
    put32(zip, 0x06054B50), put32(zip, 0), put16(zip, u32(files.size())), put16(zip, u32(files.size()));
    put32(zip, u32(directory.size())), put32(zip, directory_at), put16(zip, u32(comment.size())),
        put_text(zip, comment);
    return zip;
}

// The smallest level that the game can load: flat ground, nothing on it.
inline std::vector<ZipMember> sample_level() {
    std::vector<u8> ground;  // a TIM of one pixel
    for (const u32 word : {16u, 2u, 14u, 0u, 0x10001u, 0u}) put32(ground, word);
    std::vector<u8> empty_bind = bytes_of("BIND");
    put32(empty_bind, 0);

    std::vector<u8> pld(8);
    for (u32 block = 0; block < 17; ++block) put32(pld, 68 + 4 * block);
    pld.resize(pld.size() + 4 * 17);

    std::vector<u8> pnd = bytes_of("PSM0");
    put32(pnd, 0), put16(pnd, 65), put16(pnd, 65);
    pnd.resize(pnd.size() + 2 + 2 * 65 * 65 + (28 + 4) * 64 * 64 + 2 + 2);

    return {{"level/hill.tim", ground},
            {"level/tim.bnd", empty_bind},
            {"level/mdl.bnd", empty_bind},
            {"level/hill.pld", pld},
            {"level/hill.pnd", pnd},
            {"level/hill.cl2", std::vector<u8>(4)},
            {"level/hill.pth", std::vector<u8>(128 * 128 + 32)}};
}

// A repeated key replaces the earlier one, so `more` can change every part of it.
inline std::vector<u8> sample_manifest(const std::string& more = "") {
    return bytes_of(R"({"format": 2, "id": "hill", "base": 3)" + (more.empty() ? "" : ", " + more) + "}");
}

inline std::vector<ZipMember> sample_package(const std::string& more_manifest = "") {
    std::vector<ZipMember> files = sample_level();
    files.push_back({"manifest.json", sample_manifest(more_manifest)});
    return files;
}
