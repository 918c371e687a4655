/*
 * Finds and reads the numbered entries of GOMMELS.DAT through the index at its start.
 * disc_load_dat_index has to succeed first; until then the index is empty and lookups find
 * nothing. An entry's number leads to its sectors, which are checked against the next entry and
 * the file's end before they are read. On top of this come level numbers that hold for each
 * edition, a search by the name of a BIND entry's first file, and hashes over the levels and over
 * the data that battles use.
 */
#include "disc/data_file.h"

#include "console/images.h"
#include "host/log.h"
#include "levels/package.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <span>

namespace {

constexpr u32 kIndexSectors = 6, kIndexSize = kIndexSectors * kSectorData;
constexpr u32 kAmericanLevels = 213, kLevelCount = 48;

DataFileIndex dat_index;
std::map<std::string, u32, std::less<>> bind_entries;  // as they are found
u64 levels_hash;

// As the disc holds it: a level that is being played does not change what the runtime builds from.
bool read_data(u32 lba, u8* out, u32 size) {
    u8 sector[kRawSector];
    const bool read = disc_read_raw_sector(lba, sector);
    // `size` may be kSectorData at most. The copy is made even after a failed read, so `out`
    // counts only if the result is true.
    std::memcpy(out, sector + kSectorDataAt, size);
    return read;
}

// `size` bytes from `lba` on, or nothing.
std::optional<std::vector<u8>> read_run(u32 lba, u32 size) {
    const u64 sectors = (u64(size) + kSectorData - 1) / kSectorData;
    // Checked before the memory is taken, so a damaged size cannot ask for more than the disc
    // holds.
    if (lba + sectors > disc_sectors()) return std::nullopt;
    std::vector<u8> bytes(size);
    for (u32 at = 0; at < size; at += kSectorData)
        if (!read_data(lba + at / kSectorData, &bytes[at], std::min(kSectorData, size - at))) return std::nullopt;
    return bytes;
}

struct IndexEntry {
    u32 first_sector, size;
};
IndexEntry entry_at(u32 number) {
    IndexEntry entry;
    // Entries follow the four bytes at the start, eight bytes each, and are copied as they lie:
    // the struct's layout is the file's.
    std::memcpy(&entry, &dat_index.bytes[4 + std::size_t(number) * 8], sizeof entry);
    return entry;
}

}  // namespace

const DiscEdition& disc_edition_of(std::string_view serial, std::string_view region) {
    static constexpr DiscEdition kAmerican{kAmericanLevels, {367, 375, 380}, 366}, kEuropean{513, {}, 664},
        kOtherEuropean{473, {}, 0};
    // The serial goes before the region, as this disc has numbers of its own. A region other than
    // Europe, even an unknown one, counts as American.
    if (serial == "SCES-05517") return kOtherEuropean;
    return region == "Europe" ? kEuropean : kAmerican;
}
const DiscEdition& disc_edition() { return disc_edition_of(disc_serial(), disc_region()); }

bool disc_load_dat_index(const char* subject) {
    // Emptied first and filled after the last check, so a failure leaves no index rather than the
    // old one. The found names go too, since their numbers belong to that index.
    dat_index = {};
    bind_entries.clear();
    const auto fail = [&](const char* reason) {
        log_printf("cd: %s: %s\n", subject, reason);
        return false;
    };
    const auto file = disc_find_file("GOMMELS.DAT");
    if (!file) return fail("no GOMMELS.DAT");
    auto bytes = read_run(file->lba, kIndexSize);
    if (!bytes) return fail("GOMMELS.DAT index unreadable");
    if ((*bytes)[0] != 'B' || (*bytes)[1] != 'D') return fail("GOMMELS.DAT index not found");
    constexpr u8 kOwnLength[4] = {kIndexSectors};
    // The same four bytes are entry 0's first_sector: the first entry has to begin right behind
    // the index.
    if (std::memcmp(&(*bytes)[4], kOwnLength, 4) != 0) return fail("GOMMELS.DAT index is not 6 sectors");
    dat_index = {*file, std::move(*bytes)};
    return true;
}
const DataFileIndex& disc_dat_index() { return dat_index; }

std::optional<DataFileMember> disc_find_dat_entry(u32 number) {
    // The entry after this one is read as well, to see where this one ends: 4 + 8 * number + 16
    // bytes. The last entry in the index therefore serves only as an end.
    if (u64(number) * 8 + 20 > dat_index.bytes.size()) return std::nullopt;
    const auto [first, size] = entry_at(number);
    const u32 file_end = u32((u64(dat_index.file.size) + kSectorData - 1) / kSectorData);
    const u32 next = std::min(entry_at(number + 1).first_sector, file_end);  // a damaged one may lie anywhere
    const bool fits = first < next && size <= u64(next - first) * kSectorData &&
                      u64(first) * kSectorData + size <= dat_index.file.size;
    if (!fits) return std::nullopt;
    return DataFileMember{dat_index.file.lba + first, size, next - first};
}

std::optional<std::vector<u8>> disc_read_dat_entry(u32 number) {
    const auto member = disc_find_dat_entry(number);
    if (!member) return std::nullopt;
    return read_run(member->lba, member->size);
}

std::optional<std::vector<u8>> disc_read_level_entry(u32 number) {
    // Unsigned on purpose: 212 - 213 wraps to a huge number and is no level, while 215 gives 2 and
    // becomes the edition's levels + 2.
    const bool is_level = number - kAmericanLevels < kLevelCount;
    return disc_read_dat_entry(is_level ? number - kAmericanLevels + disc_edition().levels : number);
}

std::optional<u32> disc_find_bind_entry(const std::string& first_file) {
    // Holds names that were found; one that was not is searched for again each time.
    if (const auto known = bind_entries.find(first_file); known != bind_entries.end()) return known->second;
    // The closing zero is compared too, so that a name does not match a longer one that begins
    // with it.
    const std::string start = first_file + '\0';
    u8 data[kSectorData];
    for (u32 i = disc_edition().levels; (i + 2) * 8 <= dat_index.bytes.size(); ++i) {
        const auto member = disc_find_dat_entry(i);
        // One sector is enough, as the first name lies near its start. Entries that are damaged or
        // unreadable are passed over.
        if (!member || !read_data(member->lba, data, kSectorData)) continue;
        constexpr u32 kFirstNameAt = 8, kNameSize = 32;
        if (std::memcmp(data, "BIND", 4) != 0 || start.size() > kNameSize) continue;
        if (std::memcmp(data + kFirstNameAt, start.data(), start.size()) == 0) return bind_entries[first_file] = i;
    }
    return std::nullopt;
}

void disc_take_levels_hash() {
    // Stays 0 if the index cannot be loaded.
    levels_hash = 0;
    if (!disc_load_dat_index("the disc's levels")) return;
    levels_hash = package_hash_bytes(dat_index.bytes);
    // Each hash is the seed of the next, so the order of the levels counts. A level that cannot be
    // read is left out.
    for (u32 i = 0; i < kLevelCount; ++i)
        if (const auto level = disc_read_dat_entry(disc_edition().levels + i))
            levels_hash = package_hash_bytes(*level, levels_hash);
    log_printf("cd: the disc's levels: fnv %016llx\n", (unsigned long long)levels_hash);
}
u64 disc_levels_hash() { return levels_hash; }

u64 disc_battle_hash() {
    // Models and numbers that all battles share; scripts; the decisions, units, weapons and map objects.
    constexpr u32 kDeciding[][2] = {{0, 11}, {259, 366}, {452, 757}};
    u64 hash = 0;
    for (const CodeImage& image : code_images) hash = package_hash_bytes(disc_read_file(image.name), hash);
    // The ends are exclusive: {0, 11} takes entries 0 to 10. These are numbers as the index has
    // them, not moved for the edition.
    for (const auto [first, end] : kDeciding)
        for (u32 i = first; i < end; ++i)
            if (const auto member = disc_read_dat_entry(i)) hash = package_hash_bytes(*member, hash);
    return hash;
}
