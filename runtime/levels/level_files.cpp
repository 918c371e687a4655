/*
 * Checks a level before the game gets it. level_check splits the archive into its files and walks
 * through them much as the game would, comparing counts and indices with the room in the game's
 * tables. Reads go through CheckedBytes, mostly by way of a Cursor, and the first broken rule
 * throws a Fail, to which level_check adds that the level is damaged. pnd_layout turns the counts
 * in a PND file into positions, for the check of the ground and for level_scenery_kinds alike.
 */
#include "levels/level_files.h"

#include "levels/game_tables.h"
#include "levels/tim.h"

#include <algorithm>

// Each section begins where the one before it ends, so the fields must be filled in this order.
// Reading the count of anims proves that all before it lies in the file, but not the anims
// themselves: whoever needs that compares `end` with the size, as check_ground does.
PndLayout pnd_layout(std::span<const u8> file) {
    constexpr u32 kCellSize = 28, kFrameSize = 12;
    if (file.size() < 4 || std::memcmp(file.data(), "PSM0", 4) != 0) throw Fail("PND: no PSM0 header");
    PndLayout pnd;
    pnd.bytes = {file, "PND: read past the end"};
    pnd.models = pnd.bytes.read<u16>(4);
    pnd.objects = pnd.bytes.read<u16>(6);
    pnd.columns = pnd.bytes.read<u16>(8);
    pnd.rows = pnd.bytes.read<u16>(10);
    if (!pnd.columns || !pnd.rows) throw Fail("PND: no ground");
    // Heights belong to corners and cells lie between them: 65 x 65 corners make 4225 heights and
    // 4096 cells. Without the check for zero above, the subtraction would go below zero.
    const u64 vertices = u64(pnd.columns) * pnd.rows, cells = u64(pnd.columns - 1) * (pnd.rows - 1);

    pnd.names_at = 12;
    pnd.objects_at = pnd.names_at + 32 * pnd.models;
    pnd.spawns_at = pnd.objects_at + sizeof(PndObject) * pnd.objects;
    pnd.heights_at = pnd.spawns_at + 2 + sizeof(PndObject) * pnd.spawns();
    pnd.cells_at = pnd.heights_at + 2 * vertices;
    pnd.cell_words_at = pnd.cells_at + kCellSize * cells;
    pnd.frames_at = pnd.cell_words_at + 4 * cells;
    // A negative count means no frames, so the anims then follow right behind the count.
    pnd.frames = std::max<s16>(CheckedBytes{file, "PND frames: read past the end"}.read<s16>(pnd.frames_at), 0);
    pnd.anims_at = pnd.frames_at + 2 + kFrameSize * pnd.frames;
    pnd.anims = CheckedBytes{file, "PND anims: read past the end"}.read<u16>(pnd.anims_at);
    pnd.end = pnd.anims_at + 2 + sizeof(PndAnim) * pnd.anims;
    return pnd;
}

// Offsets count from behind the header, so the first block, which follows the table itself, has
// the table's size as its offset. The other offsets are checked by pld_block when they are used.
std::array<u32, kPldBlocks> pld_offsets(std::span<const u8> file) {
    using Offsets = std::array<u32, kPldBlocks>;
    const auto offsets = CheckedBytes{file, "PLD: read past the end"}.read<Offsets>(kPldHeader);
    if (offsets[0] != sizeof(Offsets)) throw Fail("PLD: the first block is not at 68");
    return offsets;
}

// --- What the game would follow ------------------------------------------------------------------------

namespace {

// Tables of the game that a level fills.
constexpr u32 kTextureDirectory = 152, kColourRows = 512, kBases = 8, kCrateKinds = 16, kUnitKinds = 62,
              kLevelTeams = 4;
constexpr u32 kGroundSide = 64, kSectors = 64;

void require(bool holds, const char* otherwise) {
    if (!holds) throw Fail(otherwise);
}

// Reads one thing after the other.
struct Cursor {
    // `at` moves only after the bytes there have proved to exist.
    CheckedBytes bytes;
    u64 at = 0;
    template <class T>
    T take() {
        const T value = bytes.read<T>(at);
        at += sizeof value;
        return value;
    }
    void skip(u64 size) {
        // Called only for its check. Otherwise a skip at the very end of a list could leave the
        // file unnoticed.
        bytes.part(at, size);
        at += size;
    }
};

// The game reads words in place, so they must lie where words lie.
std::vector<BindView> aligned_view(std::span<const u8> archive, const char* label) {
    // Measured from the start of the archive: a file at 8 passes, one at 6 does not. In memory
    // this holds as long as the archive itself begins at a word.
    std::vector<BindView> files = bind_view(archive, label);
    for (const BindView& file : files)
        require((file.data.data() - archive.data()) % 4 == 0, "a file lies between two words");
    return files;
}

// --- Textures

u32 check_texture(std::span<const u8> file) {  // the rows of colours that it takes
    const CheckedBytes bytes{file, "a texture runs past its end"};
    const u32 flags = bytes.read<TimHeader>(0).flags;
    u64 at = sizeof(TimHeader);
    u32 colour_rows = 0;
    if (flags & 8) {
        const auto colours = bytes.read<TimBlock>(at);
        // The size includes this header. A smaller one would put the pixels inside the colours'
        // own header.
        require(colours.size >= sizeof colours, bytes.past_end);
        bytes.part(at, colours.size);
        // A row counts as at least 16 colours of 2 bytes: 2 rows of 4 colours must have 64 bytes
        // behind them, not 16. The product is made in 64 bits so that it cannot wrap round.
        bytes.part(at + sizeof colours, 2 * u64(std::max<u32>(colours.width, 16)) * colours.height);
        // Goes on by whole words: a size of 46 moves by 44.
        at += colours.size / 4 * 4;
        colour_rows = colours.height;
    }
    const auto pixels = bytes.read<TimBlock>(at);
    bytes.part(at + sizeof pixels, 2 * u64(pixels.width) * pixels.height);
    return colour_rows;
}

void check_textures(std::span<const u8> ground, std::span<const u8> archive) {
    const std::vector<BindView> textures = aligned_view(archive, "TIM.BND");
    // At most 151 here, which makes 152 with the ground's own texture.
    require(textures.size() < kTextureDirectory, "TIM.BND holds more textures than the game has room for");
    u32 colour_rows = check_texture(ground);
    for (const BindView& texture : textures) colour_rows += check_texture(texture.data);
    require(colour_rows <= kColourRows, "the textures have more colours than the game has room for");
}

// --- Models

// Commands for three vertices take 40 bytes, polygons 4 or, with a texture, 12. A zero word ends them.
void check_drawing_list(std::span<const u8> list) {
    // The top bit tells polygons from commands for vertices, and the bit below it marks a texture.
    // After the command word itself, 36, 8 or 0 bytes remain to be skipped. Each round moves on by
    // at least a word, so a list without its zero ends in the cursor's Fail.
    Cursor cursor{{list, "a model's drawing list has no end"}};
    while (const u32 command = cursor.take<u32>()) cursor.skip(command >> 31 == 0 ? 36 : command >> 30 & 1 ? 8 : 0);
}

// A model is a header and then its parts, each with its pieces. Behind each piece stand the size
// of its drawing list and the list. `at` runs through all of them, so a wrong size shifts
// everything that follows.
void check_model(std::span<const u8> file) {
    const CheckedBytes bytes{file, "a model runs past its end"};
    const auto header = bytes.read<ModelHeader>(0);
    if (!header.present) return;
    require(header.details != 0, "a model has no parts");
    constexpr u32 kDetailRoom = 40, kPieceRoom = 72;  // the game keeps notes of its own in the headers
    u64 at = sizeof header;
    for (u32 i = 0; i < header.details; ++i) {
        // Asks for more than the record that is read next, because the game writes into this room
        // too.
        bytes.part(at, kDetailRoom);
        const auto detail = bytes.read<ModelDetail>(at);
        // The lowest bit of a size is dropped, here and for the pieces: 41 moves by 40.
        at += detail.size & ~1u;
        for (u32 piece = 0; piece < detail.pieces; ++piece) {
            bytes.part(at, kPieceRoom);
            at += bytes.read<ModelPiece>(at).size & ~1u;
            const u32 size = bytes.read<u32>(at);
            check_drawing_list(bytes.part(at + 4, size & ~3u));
            at += 4 + (size & ~1u);
        }
    }
}

void check_models(std::span<const u8> archive) {
    const std::vector<BindView> models = aligned_view(archive, "MDL.BND");
    require(models.size() <= kMostModels, "MDL.BND holds more models than the game has room for");
    for (const BindView& model : models) check_model(model.data);
}

// --- The ground

void check_ground(std::span<const u8> file) {
    const PndLayout pnd = pnd_layout(file);
    require(pnd.columns == kGroundSide + 1 && pnd.rows == kGroundSide + 1, "PND: the ground is not 65 x 65");
    require(pnd.models <= 0x7FFF && pnd.objects <= 0x7FFF, "PND: counts that the game takes for negative");
    // pnd_layout has read only the count of the anims, so their records could still run out of the
    // file.
    require(pnd.end <= file.size(), "PND anims: read past the end");
    constexpr u32 kDroppedModel = 1;
    // One handle stays free for the dropped model, so objects and spawns together may be 289.
    require(pnd.objects + pnd.spawns() + kDroppedModel <= kMostModelHandles,
            "PND: more objects than the game has room for");
    for (u32 i = 0; i < pnd.objects; ++i) {
        const s32 model = pnd.bytes.read<PndObject>(pnd.objects_at + i * sizeof(PndObject)).model;
        if (model < 0 || model >= pnd.models)
            throw Fail("PND: object " + std::to_string(i) + " names model " + std::to_string(model) + " of " +
                       std::to_string(pnd.models));
    }
    for (u32 i = 0; i < pnd.anims && pnd.frames; ++i) {  // without frames the game leaves the anims alone
        const auto anim = pnd.bytes.read<PndAnim>(pnd.anims_at + 2 + i * sizeof(PndAnim));
        require(anim.cell < kGroundSide * kGroundSide, "PND: a moving texture lies off the ground");
        // With first frame 3 and 2 frames, frames 3 and 4 are used, so the file must have at least
        // 5.
        require(anim.frames && u64(anim.first_frame) + anim.frames <= pnd.frames,
                "PND: a moving texture has frames that are not there");
    }
}

// Behind the zone map come eight areas, each with a count, two more bytes and 4 bytes for each
// link: 3 links take 16 bytes in all. Only their room is checked here.
void check_zones(std::span<const u8> file) {
    Cursor cursor{{file, "PTH: the zone map is short"}};
    cursor.skip(kPthZones);
    for (u32 area = 0; area < 8; ++area) {
        const u16 links = cursor.take<u16>();
        cursor.skip(2 + 4 * links);
    }
}

// --- Places and paths

struct Preset {
    s16 x, y, z;
    u16 kind;
};
struct PlacedUnit {
    u16 kind;
    u8 team;   // among the level's own
    u8 route;  // that it walks along, from 1 on; 0: none
    s16 x, z;
};
struct Tunnel {
    u16 leads_to;  // the number of another
    u8 kind, is_open;
    s16 first_x, first_z, last_x, last_z;  // half-cells
};
// Records are copied from the file as they are. Another size would shift all that follow the
// first.
static_assert(sizeof(Preset) == 8 && sizeof(PlacedUnit) == 8 && sizeof(Tunnel) == 12);

// Returns a new cursor at the head of the block, so a block can be read twice, as check_places
// does with the tunnels: once for their count, then for the records.
Cursor pld_block(std::span<const u8> file, PldBlock block) {
    const u32 at = pld_offsets(file)[block];
    require(at % 4 == 0, "PLD: a block between two words");
    return {{file, "PLD: a block runs past the end"}, u64(kPldHeader) + at};
}

// For records whose contents matter. The other form only proves that the records are there, and
// returns their count.
template <class Record, class Check>
void check_list(Cursor block, const Check& check) {
    for (u32 count = block.take<u32>(); count; --count) check(block.take<Record>());
}
u32 check_list(Cursor block, u32 record_size) {
    const u32 count = block.take<u32>();
    // In 32 bits, 0x20000000 records of 8 bytes would come to 0 and pass.
    block.skip(u64(count) * record_size);
    return count;
}

void check_preset(const Preset& preset) { require(preset.kind < kCrateKinds, "PLD: a crate of no known kind"); }

void check_tunnel(const Tunnel& tunnel, u32 tunnels) {
    const auto on_map = [](s16 place) { return place >= 0 && place < s16(kPthSide); };
    // An empty area may have any coordinates. Where first and last are equal, it is not empty.
    const bool empty = tunnel.last_x < tunnel.first_x || tunnel.last_z < tunnel.first_z;
    require(
        empty || (on_map(tunnel.first_x) && on_map(tunnel.first_z) && on_map(tunnel.last_x) && on_map(tunnel.last_z)),
        "PLD: a tunnel off the map");
    constexpr u8 kNoTunnel = 64;
    // Only an open tunnel of a kind other than 64 must lead to one that exists.
    require(tunnel.leads_to < tunnels || !tunnel.is_open || tunnel.kind == kNoTunnel, "PLD: a tunnel without its end");
}

// Takes the cursor by reference, unlike the checks of whole blocks, so that check_drop_zones goes
// on behind the cells.
void check_cells(Cursor& block, u32 count) {
    for (; count; --count) require(block.take<u16>() < kPthZones, "PLD: a crate drops off the map");
}
void check_drop_zones(Cursor block) {
    const u32 zones = block.take<u32>() & 0xFFFF;
    for (u32 i = 0; i < zones; ++i) {
        const u32 cells = block.take<u32>();
        check_cells(block, cells);
        // Cells take 2 bytes, so an odd number is filled up to a word: 3 cells take 6 bytes and 2
        // more.
        block.skip(cells % 2 * 2);
    }
}

// Each list of points has a few bytes before its count.
u32 check_points(Cursor block, u32 before) {
    const u32 lists = block.take<u32>();
    for (u32 i = 0; i < lists; ++i) {
        block.skip(before);
        const u32 points = block.take<u16>();
        block.skip(2 + 12 * points);
    }
    // Units name routes and walls name paths by number, so their checks need this count.
    return lists;
}

void check_units(Cursor block, u32 routes) {
    const u32 units = block.take<u16>(), teams = block.take<u16>();
    require(teams <= kLevelTeams, "PLD: more teams than the game has room for");
    for (u32 i = 0; i < units; ++i) {
        const auto unit = block.take<PlacedUnit>();
        // Routes count from 1, so with 3 of them 0 to 3 are valid. Kinds and teams count from 0
        // and must stay below their limits.
        require(unit.kind < kUnitKinds && unit.team < kLevelTeams && unit.route <= routes,
                "PLD: a unit of no known kind, team or route");
    }
}

void check_places(std::span<const u8> pld) {
    const auto block = [&](PldBlock number) { return pld_block(pld, number); };
    require(check_list(block(kPldBases), 8) <= kBases, "PLD: more bases than the game has room for");
    for (const PldBlock points : {kPldFocusPoints, kPldCrates, kPldTaskPoints, kPldMoreTaskPoints})
        check_list(block(points), 8);
    check_list(block(kPldDropPoints), 4);
    check_list<Preset>(block(kPldPresets), check_preset);
    const u32 tunnels = block(kPldTunnels).take<u32>();
    check_list<Tunnel>(block(kPldTunnels), [=](const Tunnel& tunnel) { check_tunnel(tunnel, tunnels); });
    check_drop_zones(block(kPldCrateZones));
    Cursor sky = block(kPldSkyDrops);
    const u32 cells = sky.take<u32>() & 0xFFFF;
    check_cells(sky, cells);
    const u32 routes = check_points(block(kPldRoutes), 4);
    require(routes <= kMostRoutes, "PLD: more routes than the game has room for");
    check_units(block(kPldUnits), routes);
}

// `paths` is the number of wall paths in the PLD file. A wall is a word with its counts and path,
// then 16 bytes for each point, then its tiles, each with a list of 4-byte edges. Edges name
// points of their own wall, so both ends are compared with that wall's count.
void check_walls(std::span<const u8> cl2, u32 paths) {
    Cursor cursor{{cl2, "CL2: a wall runs past the end"}};
    for (u32 walls = cursor.take<u32>(); walls; --walls) {
        const u32 points = cursor.take<u16>(), tiles = cursor.take<u8>();
        require(cursor.take<u8>() < paths, "CL2: a wall without its path");
        cursor.skip(16 * points);  // the points, and a normal for each
        for (u32 tile = 0; tile < tiles; ++tile) {
            cursor.skip(4);
            require(cursor.take<u8>() < kSectors, "CL2: a wall off the map");
            cursor.skip(1);
            for (u32 edges = cursor.take<u16>(); edges; --edges) {
                const u32 from = cursor.take<u8>(), to = cursor.take<u8>();
                require(from < points && to < points, "CL2: an edge without its points");
                cursor.skip(2);
            }
        }
    }
}

}  // namespace

void level_check(std::span<const u8> bind) try {
    const std::vector<BindView> files = aligned_view(bind, "the level");
    // Must come before the files are picked by number below.
    require(files.size() == kLevelFiles, "not 7 files");
    for (const LevelFile behind : {kLevelCl2, kLevelPth})  // the game frees what lies before the ground, and then reads
        require(files[behind].data.data() > files[kLevelPnd].data.data(), "the ground lies behind its walls or zones");
    check_textures(files[kLevelGround].data, files[kLevelTextures].data);
    check_models(files[kLevelModels].data);
    check_places(files[kLevelPld].data);
    check_ground(files[kLevelPnd].data);
    // The walls are checked against the paths of another file, so those are walked through first
    // to count them.
    check_walls(files[kLevelCl2].data, check_points(pld_block(files[kLevelPld].data, kPldWallPaths), 0));
    check_zones(files[kLevelPth].data);
} catch (const Fail& fail) {
    throw Fail(std::string("the level is damaged: ") + fail.what());
}

// One more than the highest type among objects and spawns, or 0 without any: types 0, 5 and 2 give
// 6, gaps included. Expects a level that level_check has accepted, as it picks the PND file
// without counting the files.
u32 level_scenery_kinds(std::span<const u8> bind) {
    const PndLayout pnd = pnd_layout(bind_view(bind, "the level")[kLevelPnd].data);
    u32 kinds = 0;
    const auto count = [&](u64 at, u32 objects) {
        for (u32 i = 0; i < objects; ++i)
            kinds = std::max(kinds, pnd.bytes.read<PndObject>(at + i * sizeof(PndObject)).type + 1u);
    };
    count(pnd.objects_at, pnd.objects);
    count(pnd.spawns_at + 2, pnd.spawns());
    return kinds;
}
