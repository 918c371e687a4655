/*
 * Finds a file on the disc by its path. A search first makes sure that the folder list belongs to
 * the disc in the drive, then walks the path through that list, lists the files of the last folder
 * and compares names. Volume, path table and folder pass through the same one-sector buffer, so
 * what is needed of a sector must be taken out before the next read. The folder list and the files
 * of one folder are kept between searches, and a change in the count of lid openings makes both be
 * read anew.
 */
#include "sdk/cd/cd_files.h"

#include "sdk/cd/cd_library.h"
#include "sdk/cd/cd_sectors.h"
#include "sdk/memory.h"
#include "sdk/print.h"
#include "sdk/text.h"

namespace {

constexpr u32 kSectorSize = 2048;
constexpr Ptr<Ram<u8>> sector{0x80011E20};

// Numbers on the disc lie at any address.
u32 word_at(Ptr<Ram<u8>> record, u32 offset) {
    // The bytes are joined lowest first, because a word load needs an address divisible by four.
    // The cast keeps the shift by 24 out of an int's sign bit.
    const Ptr<Ram<u8>> byte = record + offset;
    return byte[0] | byte[1] << 8 | byte[2] << 16 | u32(byte[3]) << 24;
}

// All folders of the disc, in the order of its path table.
struct CdPathEntry {
    Ram<u32> number, parent, sector;  // numbers count from 1, the root; parent 0 ends the list
    Ram<u8> name[32];
};
static_assert(sizeof(CdPathEntry) == 44);
constexpr Ptr<CdPathEntry> folders{0x80010820};
// kNowhere lies above any number in a list of 128, so no search enters by it, and as it is not 0
// it does not end the list either.
constexpr u32 kMostFolders = 128, kRoot = 1, kNowhere = 256;

// The files of one folder. An empty name ends the list.
constexpr Ptr<CdFileRecord> files{0x80010220};
constexpr u32 kMostFiles = 64;

struct Known {
    Ram<u32> folder;  // whose files are listed; 0: none
    // The count of openings at which the folder list was read. A different count now means that
    // the disc may have been changed.
    Ram<u32> lid_openings;
};
constexpr Ptr<Known> known{0x80031138};

Text name_of(Ptr<CdPathEntry> folder) { return FIELD(folder, name); }
Text name_of(Ptr<CdFileRecord> file) { return FIELD(file, name); }

template <class... Args>
void report(CpuState& cpu, s32 level, u32 format, Args... args) {
    if (cd->debug_level >= level) sdk_printf(cpu, Text{format}, args...);
}

// --- Reading -------------------------------------------------------------------------------------

bool sdk_cd_read_sectors(CpuState& cpu, s32 count, s32 first, u32 to) {
    cpu_enter(cpu);
    const StackLocal<CdPosition> position(cpu);
    sdk_cd_int_to_pos(first, position);
    sdk_cd_control_ack(cpu, kCdSetLocation, {Ptr<CdPosition>(position).address}, {});
    // A start that fails needs no check here: it leaves the count of sectors below 0, and
    // sdk_cd_read_sync then starts the read again until its time is up.
    sdk_cd_read(cpu, count, to, kCdDoubleSpeed);
    return sdk_cd_read_sync(cpu, false, {}) == 0;
}

// A folder whose name has no room keeps its number, and cannot be entered.
void list_folder(Ptr<CdPathEntry> folder, u32 number, Ptr<Ram<u8>> record) {
    const u32 length = record[0];
    // The closing zero needs a byte too: 31 letters fit into the 32, 32 do not.
    const bool fits = length < sizeof(CdPathEntry::name);
    folder->number = number;
    folder->parent = fits ? record[6] : kNowhere;
    folder->sector = word_at(record, 2);
    if (fits) sdk_memcpy(name_of(folder), record + 8, s32(length));
    folder->name[fits ? length : 0] = 0;
}

u32 list_folders(CpuState& cpu) {
    u32 count = 0;
    // Stops at the end of the sector, at a name length of 0 or at a full list.
    for (u32 at = 0; at < kSectorSize && sector[at] && count < kMostFolders; ++count) {
        const Ptr<CdPathEntry> folder = folders + count;
        list_folder(folder, count + 1, sector + at);
        report(cpu, 2, 0x8001901C, u32(folder->sector), u32(folder->number), u32(folder->parent), name_of(folder));
        // Eight bytes come before the name, and an odd name is padded to an even length: 5 letters
        // give 8 + 5 + 1 = 14.
        at += 8 + sector[at] + sector[at] % 2;
    }
    // A full list has no end mark, which is why sdk_cd_find_dir also counts to kMostFolders.
    if (count < kMostFolders) folders[count].parent = 0;
    return count;
}

bool sdk_cd_read_volume(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr s32 kVolumeSector = 16;
    constexpr Text kStandard{0x80018FA0};
    if (!sdk_cd_read_sectors(cpu, 1, kVolumeSector, sector.address)) return report(cpu, 1, 0x80018F74), false;
    if (sdk_strncmp(sector + 1, kStandard, 5) != 0) return report(cpu, 1, 0x80018FA8), false;

    // Taken out now, as the next read overwrites the buffer that holds it.
    const u32 path_table = word_at(sector, 140);
    if (!sdk_cd_read_sectors(cpu, 1, s32(path_table), sector.address))
        return report(cpu, 1, 0x80018FD8, path_table), false;
    report(cpu, 2, 0x80018FFC);
    // The folders are listed while the arguments are worked out, so this happens at any debug
    // level.
    report(cpu, 2, 0x80019030, list_folders(cpu));
    // The file list may come from another disc. 0 matches no folder, so the next search loads its
    // folder afresh.
    known->folder = 0;
    return true;
}

// The first two records are the folder itself and the one it lies in.
Text name_in(Ptr<Ram<u8>> record, u32 index) {
    constexpr Text kSelf{0x80019090}, kParent{0x80019094};
    return index == 0 ? kSelf : index == 1 ? kParent : record + 33;
}

void list_file(Ptr<CdFileRecord> file, Ptr<Ram<u8>> record, Text name, u32 length) {
    // The position is the first field of a file's record, so the record's address serves as the
    // position's.
    sdk_cd_int_to_pos(s32(word_at(record, 2)), {file.address});
    file->size = word_at(record, 10);
    sdk_memcpy(name_of(file), name, s32(length));
    file->name[length] = 0;
}

// What has no room for its name is left out.
u32 list_files(CpuState& cpu) {
    // index counts records and count the files kept. They part when a name is left out, and it is
    // index that tells the two special records from the rest.
    u32 count = 0, index = 0;
    for (u32 at = 0; at < kSectorSize && sector[at] && count < kMostFiles; at += sector[at], ++index) {
        const Ptr<Ram<u8>> record = sector + at;
        const Text name = name_in(record, index);
        const u32 length = index < 2 ? sdk_strlen(name) : record[32].get();
        // Fifteen letters are the most that fit with the closing zero. The loop's step still runs
        // after a continue, so the next record is reached.
        if (length >= sizeof(CdFileRecord::name)) continue;
        const Ptr<CdFileRecord> file = files + count++;
        list_file(file, record, name, length);
        const CdPosition& position = file->position;
        report(cpu, 2, 0x80019098, u32(position.minute), u32(position.second), u32(position.frame), u32(file->size),
               name_of(file));
    }
    if (count < kMostFiles) files[count].name[0] = 0;
    return count;
}

s32 sdk_cd_load_dir(CpuState& cpu, u32 folder) {
    cpu_enter(cpu);
    if (folder == known->folder) return 1;
    // Folders count from 1 and the list from 0. A failed read touches neither the file list nor
    // its folder number, so the two still agree.
    if (!sdk_cd_read_sectors(cpu, 1, s32(folders[folder - 1].sector), sector.address)) {
        report(cpu, 1, 0x80019054);
        return kCdFailed;
    }
    report(cpu, 2, 0x80019074);
    known->folder = folder;
    // As with the folders, the listing itself is done in the argument, whatever the debug level.
    report(cpu, 2, 0x800190B4, list_files(cpu));
    return 1;
}

// --- Searching -----------------------------------------------------------------------------------

s32 sdk_cd_find_dir(u32 parent, Text name) {
    // The result is the index plus one, which is the number that list_folders gave the entry.
    for (u32 i = 0; i < kMostFolders && folders[i].parent; ++i)
        if (folders[i].parent == parent && sdk_strcmp(name_of(folders + i), name) == 0) return s32(i + 1);
    return -1;
}

// Twelve characters decide: the version behind a longer name is not looked at.
bool sdk_cd_name_match(Text a, Text b) { return sdk_strncmp(a, b, 12) == 0; }

s32 find_part(CpuState& cpu, u32 parent, Text path, u32 length) {
    struct Name {
        Ram<u8> letter[sizeof(CdPathEntry::name)];
    };
    // A name this long was never listed, so the answer is the same as for a folder that is not
    // there.
    if (length >= sizeof(Name)) return -1;
    const StackLocal<Name> part(cpu);
    const Text name{Ptr<Name>(part).address};
    sdk_memcpy(name, path, s32(length));
    return sdk_cd_find_dir(parent, name);
}

// Enters the folders of a path, whose first backslash stands for the root, and leaves the file's name of it. 0: there
// is no such folder.
u32 enter_folders(CpuState& cpu, Text& path) {
    constexpr u32 kMostLevels = 7;
    const Text whole = path;
    // For "\A\B.BIN;1" the first backslash ends a part of no letters. The root is listed with an
    // empty name and as its own parent, so it is found as folder 1. The second backslash looks for
    // A in folder 1, and path is left at "B.BIN;1". The root takes one of the seven levels, so six
    // folders remain.
    u32 folder = kRoot, levels = 0;
    for (u32 length = 0; path[length];) {
        if (path[length] != '\\') {
            ++length;
            continue;
        }
        const s32 found = find_part(cpu, folder, path, length);
        if (found < 0) return report(cpu, 1, 0x80018F04, whole), 0;
        if (++levels > kMostLevels) return report(cpu, 1, 0x80018EE8, whole, levels), 0;
        folder = u32(found);
        path = path + length + 1;
        length = 0;
    }
    // A path that is empty or a lone backslash names no file.
    if (folder == kRoot && !*path) return report(cpu, 1, 0x80018F04, whole), 0;
    return folder;
}

Ptr<CdFileRecord> find_file(Text name) {
    for (u32 i = 0; i < kMostFiles && files[i].name[0]; ++i)
        if (sdk_cd_name_match(name_of(files + i), name)) return files + i;
    return {};
}

}  // namespace

Ptr<CdFileRecord> sdk_cd_search_file(CpuState& cpu, Ptr<CdFileRecord> found, Text path) {
    cpu_enter(cpu);
    // Nothing is listed yet when the first entry's parent is 0. The count is taken before the
    // reading: should it change meanwhile, the next search reads the volume again.
    if (const u32 openings = cd->lid_openings; !folders->parent || known->lid_openings != openings) {
        if (!sdk_cd_read_volume(cpu)) return {};
        known->lid_openings = openings;
    }
    if (*path != '\\') return {};

    const u32 folder = enter_folders(cpu, path);
    if (!folder) return {};
    if (sdk_cd_load_dir(cpu, folder) != 1) return report(cpu, 1, 0x80018F1C), Ptr<CdFileRecord>{};

    report(cpu, 2, 0x80018F38, path);
    const Ptr<CdFileRecord> file = find_file(path);
    if (!file) return report(cpu, 1, 0x80018F64, path), file;
    report(cpu, 2, 0x80018F58, path);
    // The caller's copy outlasts the next listing, which writes over the record returned. When a
    // search fails, found is left untouched.
    sdk_memcpy({found.address}, {file.address}, sizeof(CdFileRecord));
    return file;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001AD78, translated<sdk_cd_search_file>},
    {0x8001B050, translated<sdk_cd_name_match>},
    {0x8001B070, translated<sdk_cd_read_volume>},
    {0x8001B334, translated<sdk_cd_find_dir>},
    {0x8001B3D8, translated<sdk_cd_load_dir>},
    {0x8001B674, translated<sdk_cd_read_sectors>},
});
