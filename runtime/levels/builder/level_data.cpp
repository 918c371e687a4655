/*
 * Turns a level's files between bytes and records, in both directions. A reader takes its offsets
 * from the layout helpers, copies ranges of the file into vectors of records, and throws Fail
 * where sizes do not fit. The writers append the same parts in file order, so a part moved in a
 * writer has to move in its reader too. Two small helpers measure a cell from its four corners,
 * and two more find and compare packed files by name.
 */
#include "levels/builder/level_data.h"

#include "host/text.h"
#include "levels/builder/fields.h"

#include <algorithm>

namespace {

// The range is taken from the checked bytes before the vector is made, so a damaged count is
// measured against the file first.
template <class Record>
std::vector<Record> read_records(const CheckedBytes& bytes, u64 at, u64 count) {
    const std::span<const u8> part = bytes.part(at, count * sizeof(Record));
    std::vector<Record> records(count);
    // The bytes are copied as they lie, so a Record must have the file's field order, sizes and
    // byte order, without padding.
    std::copy(part.begin(), part.end(), reinterpret_cast<u8*>(records.data()));
    return records;
}

PndLayout whole_pnd(std::span<const u8> file) {
    const PndLayout pnd = pnd_layout(file);
    // Bytes left over after the last record are refused as well as missing ones.
    if (pnd.end != file.size()) throw Fail("PND does not end after the anim records");
    return pnd;
}

}  // namespace

std::array<s32, 4> cell_corners(const Heights& heights, s32 row, s32 column) {
    return {heights.at(row, column), heights.at(row, column + 1), heights.at(row + 1, column),
            heights.at(row + 1, column + 1)};
}

s32 cell_slope(const Heights& heights, s32 row, s32 column) {
    const std::array<s32, 4> corners = cell_corners(heights, row, column);
    // Heights run downwards, so the smallest number is the highest corner. Corners of -128, 0, -64
    // and 0 give 0 - (-128) = 128; the result is never negative, and 0 means a level cell.
    const auto [highest, lowest] = std::minmax_element(corners.begin(), corners.end());
    return *lowest - *highest;
}

std::size_t builder_find_entry(const std::vector<PackageFile>& files, std::string_view suffix) {
    for (std::size_t i = 0; i < files.size(); ++i)
        if (bind_name(files[i].name).ends_with(suffix)) return i;
    throw Fail("no " + std::string(suffix));
}

std::string builder_model_key(const ModelName& name) {
    return lower_case(std::string(bind_name({name.data(), name.size()})));
}

std::vector<ModelName> builder_read_pnd_models(std::span<const u8> file) {
    const PndLayout pnd = whole_pnd(file);
    // Only the names are copied, but the whole layout has been checked by then.
    return read_records<ModelName>(pnd.bytes, pnd.names_at, pnd.models);
}

LevelGround builder_read_pnd(std::span<const u8> file) {
    const PndLayout pnd = whole_pnd(file);
    // The file counts corners, not cells: 65 each way for 64 cells.
    if (pnd.columns != kGroundVertices || pnd.rows != kGroundVertices) throw Fail("the level: not 64 x 64 cells");
    LevelGround ground;
    ground.models = read_records<ModelName>(pnd.bytes, pnd.names_at, pnd.models);
    ground.objects = read_records<PndObject>(pnd.bytes, pnd.objects_at, pnd.objects);
    // The counts come from the grids, which are made at full size: 65 * 65 = 4225 heights and 64 *
    // 64 = 4096 cells.
    ground.heights.all = read_records<s16>(pnd.bytes, pnd.heights_at, ground.heights.all.size());
    ground.cells.all = read_records<PndCell>(pnd.bytes, pnd.cells_at, ground.cells.all.size());
    // Taken as raw bytes up to the anims, with their own count still in front, so that the writer
    // can put them back as they are.
    ground.frames = read_records<u8>(pnd.bytes, pnd.frames_at, pnd.anims_at - pnd.frames_at);
    // The two bytes skipped are the count of the anims.
    ground.anims = read_records<PndAnim>(pnd.bytes, pnd.anims_at + 2, pnd.anims);
    return ground;
}

std::vector<u8> builder_write_pnd(const LevelGround& ground) {
    std::vector<u8> out{'P', 'S', 'M', '0'};
    builder_put(out, builder_field<u16>(ground.models.size()));
    builder_put(out, builder_field<u16>(ground.objects.size()));
    builder_put(out, u16(kGroundVertices));
    builder_put(out, u16(kGroundVertices));
    builder_put_all(out, ground.models);
    builder_put_all(out, ground.objects);
    builder_put(out, builder_field<u16>(ground.further_objects.size()));
    builder_put_all(out, ground.further_objects);
    builder_put_all(out, ground.heights.all);
    builder_put_all(out, ground.cells.all);
    // The added bytes are zero, 4 * 4096 = 16384 of them.
    out.resize(out.size() + 4 * ground.cells.all.size());  // a word for each cell, which nobody reads
    // Without anims a zero count stands in for the frames, and whatever the frames hold is
    // dropped.
    if (ground.anims.empty()) builder_put(out, u16(0));
    else builder_put_all(out, ground.frames);
    builder_put(out, builder_field<u16>(ground.anims.size()));
    builder_put_all(out, ground.anims);
    return out;
}

// Blocks out of order or past the end are short or empty.
LevelPlaces builder_read_pld(std::span<const u8> file) {
    const std::array<u32, kPldBlocks> offsets = pld_offsets(file);
    // Offsets count from the end of the header. The sum is made in 64 bits so that a large offset
    // cannot wrap, and one past the end gives an empty span.
    const auto from = [&](u32 offset) { return file.subspan(std::min<u64>(u64(kPldHeader) + offset, file.size())); };
    LevelPlaces places;
    std::copy_n(file.begin(), kPldHeader, places.header.begin());
    for (u32 i = 0; i < kPldBlocks; ++i) {
        std::span<const u8> block = from(offsets[i]);
        if (i + 1 < kPldBlocks) {
            // A block ends where the next one starts. With 100 bytes left from its own start and
            // 60 from the next, it keeps 40; if the next starts earlier, it keeps none. The last
            // block runs to the end of the file.
            const u64 rest = from(offsets[i + 1]).size();
            block = block.first(block.size() - std::min<u64>(rest, block.size()));
        }
        places.blocks[i].assign(block.begin(), block.end());
    }
    return places;
}

std::vector<PldBase> builder_read_pld_bases(std::span<const u8> block) {
    const CheckedBytes bytes{block, "PLD bases: read past the end"};
    // The first word is the count, and the records follow it at once.
    return read_records<PldBase>(bytes, 4, bytes.read<u32>(0));
}

std::vector<u8> builder_write_pld(const LevelPlaces& places) {
    std::vector<u8> out(places.header.begin(), places.header.end());
    // The first block starts right after the table of offsets, which itself starts where the
    // header ends. Blocks of 8 and 12 bytes put the second one 8 and the third one 20 further on.
    u64 offset = 4 * kPldBlocks;
    for (const std::vector<u8>& block : places.blocks) {
        // An empty block is refused too: each one needs at least a word.
        if (block.size() < 4 || block.size() % 4) throw Fail("PLD: a block is not a whole number of words");
        builder_put(out, builder_field<u32>(offset));
        offset += block.size();
    }
    for (const std::vector<u8>& block : places.blocks) builder_put_all(out, block);
    return out;
}

ZoneMap builder_read_pth(std::span<const u8> file) {
    if (file.size() < kPthZones) throw Fail("PTH: the zone map is short");
    // Whatever follows the zones in the file is left behind.
    return {{file.begin(), file.begin() + kPthZones}};
}

std::vector<u8> builder_write_pth(const ZoneMap& zones) {
    std::vector<u8> out = zones.all;
    out.resize(kPthZones + 8 * 4);  // eight areas without links
    return out;
}
