/*
 * Takes a donor level apart, and copies models from another level into a level's files.
 * builder_read_donor reads the ground, checks the model numbers of its objects and then derives
 * the house and flag pole of each base, the fruit trees, and the cells sorted by shape and by
 * kind. Stored heights, where more is higher, are turned here into the scale of the design, where
 * less is higher. builder_import_models works on the packed files instead: it unpacks the level's
 * models and textures, adds what kImportedModels asks for and packs them again.
 */
#include "levels/builder/donor.h"

#include "host/text.h"

#include <algorithm>
#include <optional>
#include <set>

namespace {

enum class ModelKind { house, flag_pole, other };

ModelKind model_kind(const ModelName& name) {
    if (bind_name({name.data(), name.size()}).starts_with("BSE")) return ModelKind::house;
    return builder_model_key(name) == "base_flag" ? ModelKind::flag_pole : ModelKind::other;
}

// The functions below use an object's model number as an index without a test of their own, so
// this has to run before them.
void check_models(const LevelGround& ground) {
    for (std::size_t i = 0; i < ground.objects.size(); ++i)
        if (const s16 model = ground.objects[i].model; model < 0 || std::size_t(model) >= ground.models.size())
            throw Fail("PND: object " + std::to_string(i) + " names model " + std::to_string(model) + " of " +
                       std::to_string(ground.models.size()));
}

// The offsets are kept relative to the base. Of two objects equally near, the first in the donor's
// list stays.
CompoundPart nearest(const LevelGround& ground, ModelKind kind, Place base) {
    std::optional<CompoundPart> best;
    // Takes s64 because the square of a difference of 50,000 is already 2,500,000,000, more than
    // an s32 holds.
    const auto distance = [](s64 dx, s64 dz) { return dx * dx + dz * dz; };
    for (const PndObject& object : ground.objects) {
        if (model_kind(ground.models[object.model]) != kind) continue;
        const s32 dx = object_x(object) - base.x, dz = object_z(object) - base.z;
        if (!best || distance(dx, dz) < distance(best->dx, best->dz))
            best = {object.model, dx, dz, object.type, object.turn_y};
    }
    if (!best) throw Fail(kind == ModelKind::house ? "the donor has no house" : "the donor has no flag pole");
    return *best;
}

std::vector<ModelChoice> fruit_trees(const LevelGround& ground) {
    // The sets drop repeats and sort by model, then type, so the order of the objects does not
    // matter. `others` holds the fruit trees too and serves only when no name contains "lemon" or
    // "apple". The result is empty if the donor has nothing but houses and flag poles.
    std::set<ModelChoice> others, fruit;
    for (const PndObject& object : ground.objects) {
        const ModelName& name = ground.models[object.model];
        if (model_kind(name) != ModelKind::other) continue;
        const std::string_view text(name.data(), name.size());
        const ModelChoice choice{object.model, object.type};
        others.insert(choice);
        if (text.find("lemon") != text.npos || text.find("apple") != text.npos) fruit.insert(choice);
    }
    const std::set<ModelChoice>& found = fruit.empty() ? others : fruit;
    return {found.begin(), found.end()};
}

// A cell covers 2 x 2 zones: the cell at row 3, column 5 has zone rows 6 and 7, columns 10 and 11.
// Two wet zones of the four make it water.
bool is_water(const ZoneMap& zones, s32 row, s32 column) {
    int wet = 0;
    for (const s32 z : {2 * row, 2 * row + 1})
        for (const s32 x : {2 * column, 2 * column + 1}) wet += (zones.at(z, x) & 0x1F) == kWater;
    return wet > 1;
}

void sort_cells(DonorLevel& donor, const LevelGround& ground, const ZoneMap& zones) {
    // Gives each shape its index in donor.shapes. That list keeps the order in which shapes first
    // appear, by which CellChooser settles ties.
    std::map<CellShape, std::size_t> places;
    for (s32 row = 0; row < kGroundCells; ++row)
        for (s32 column = 0; column < kGroundCells; ++column) {
            const auto stored = [&](s32 i, s32 j) { return s32(ground.heights.at(row + i, column + j)); };
            const std::array<s32, 4> corners{stored(0, 0), stored(0, 1), stored(1, 0), stored(1, 1)};
            const s32 highest = *std::max_element(corners.begin(), corners.end());
            CellShape shape{{}, is_water(zones, row, column)};
            s32 height_sum = 0;
            // Stored heights of 3, 3, 1 and 1 give depths of 0, 0, 2 and 2 steps, and a sum of -8
            // steps. The minus sign brings the sum to the scale of the design's heights, with
            // which CellChooser compares it.
            for (u32 i = 0; i < 4; ++i) {
                shape.corners[i] = kHeightStep * (highest - corners[i]);
                height_sum -= kHeightStep * corners[i];
            }
            const PndCell& cell = ground.cells.at(row, column);
            const auto [known, is_new] = places.try_emplace(shape, donor.shapes.size());
            if (is_new) donor.shapes.push_back({shape, {}});
            donor.shapes[known->second].cells.push_back({height_sum, cell});
            // Dry flat cells are listed by kind as well; flat water is found by its shape alone.
            if (shape.corners == std::array<s32, 4>{} && !shape.water)
                donor.flat_cells[cell.look.kind()].push_back(cell);
        }
}

void read_base(DonorLevel& donor, const LevelGround& ground, Place base) {
    // Each quarter has room for one base: a second one in the same quarter replaces the first.
    donor.compounds[quarter_of(base.x, base.z)] = {nearest(ground, ModelKind::house, base),
                                                   nearest(ground, ModelKind::flag_pole, base)};
    // Positions count from the middle of the map and cells from its south-west corner, hence the
    // added edge. The pad is the cell found here with its neighbours to the south, the west and
    // the south-west; if one of them lies off the map, the donor is refused.
    const s32 row = (base.z + kGroundEdge) / kCellSize, column = (base.x + kGroundEdge) / kCellSize;
    for (const s32 i : {row - 1, row})
        for (const s32 j : {column - 1, column}) {
            if (!ground.cells.has(i, j)) throw Fail("PND cells: read past the end");
            donor.pad_cells[{i, j}] = ground.cells.at(i, j);
        }
}

}  // namespace

DonorLevel builder_read_donor(const std::vector<PackageFile>& files) {
    const auto file = [&](const char* suffix) -> const std::vector<u8>& {
        return files[builder_find_entry(files, suffix)].data;
    };
    const LevelGround ground = builder_read_pnd(file(".PND"));
    check_models(ground);
    const LevelPlaces places = builder_read_pld(file(".PLD"));

    DonorLevel donor;
    donor.models = ground.models;
    donor.pld_header = places.header;
    for (const PldBase& base : builder_read_pld_bases(places.blocks[kPldBases]))
        read_base(donor, ground, {base.x + kHalfCellSize, base.z + kHalfCellSize});
    donor.fruit_trees = fruit_trees(ground);
    donor.units = CheckedBytes{places.blocks[kPldUnits], "PLD units: read past the end"}.read<u16>(2);
    sort_cells(donor, ground, builder_read_pth(file(".PTH")));
    donor.frames = ground.frames;
    // Anims that name a cell beyond the ground are passed over.
    for (const PndAnim& anim : ground.anims)  // the first of a look counts
        if (anim.cell < ground.cells.all.size()) donor.anims.try_emplace(ground.cells.all[anim.cell].look, anim);
    return donor;
}

// --- Imported models ----------------------------------------------------------------------------------

namespace {

constexpr u32 kImportEntry = 251;

// `group` matches the legend's `models` and becomes the key in ModelGroups. That map holds only
// views, which is enough because string literals last as long as the program.
struct ImportedModel {
    std::string_view group;
    const char* name;
    u16 type;
};
constexpr ImportedModel kImportedModels[] = {
    {"rock", "FRN_B_ROCK1", 16},       {"rock", "FRN_B_ROCK2", 17},       {"rock", "FRN_B_ROCK3", 18},
    {"pine", "FRN_TreeLong_Small", 2}, {"pine", "FRN_TreeLong_Large", 6},
};

std::string_view stem(std::string_view name) { return name.substr(0, name.find('.')); }

const PackageFile* find_named(const std::vector<PackageFile>& files, std::string_view name) {
    const auto found =
        std::find_if(files.begin(), files.end(), [&](const PackageFile& file) { return bind_name(file.name) == name; });
    return found == files.end() ? nullptr : &*found;
}

// Goes by the name alone: a file that the level already has stays as it is, even if the contents
// differ.
void add_once(std::vector<PackageFile>& files, const PackageFile& file) {
    if (!find_named(files, bind_name(file.name))) files.push_back(file);
}

const ModelName& named_model(const std::vector<ModelName>& models, const std::string& label, const char* name) {
    const auto is_named = [&](const ModelName& model) { return builder_model_key(model) == lower_case(name); };
    const auto found = std::find_if(models.begin(), models.end(), is_named);
    if (found == models.end()) throw Fail(label + " has no model " + name);
    return *found;
}

// Names are compared by their keys. The index is taken before a missing name is appended, so it is
// then the old size, which is just where the new name lands.
s32 model_index(std::vector<ModelName>& models, const ModelName& name) {
    const auto is_same = [&](const ModelName& model) { return builder_model_key(model) == builder_model_key(name); };
    const auto found = std::find_if(models.begin(), models.end(), is_same);
    const s32 index = s32(found - models.begin());
    if (found == models.end()) models.push_back(name);
    return index;
}

}  // namespace

// Collects runs of letters, digits and underscores that do not begin with a digit and have at
// least three characters: the bytes "7ab!frn_b9" give only "FRN_B9". Other data that happens to
// look like such a run is collected too.
std::vector<std::string> builder_lod_words(std::span<const u8> bytes) {
    const auto begins = [](u8 sign) {
        return (sign >= 'A' && sign <= 'Z') || (sign >= 'a' && sign <= 'z') || sign == '_';
    };
    const auto goes_on = [&](u8 sign) { return begins(sign) || (sign >= '0' && sign <= '9'); };
    std::vector<std::string> words;
    for (auto at = bytes.begin(); (at = std::find_if(at, bytes.end(), begins)) != bytes.end();) {
        const auto end = std::find_if_not(at, bytes.end(), goes_on);
        if (end - at >= 3) words.push_back(upper_case({at, end}));
        at = end;
    }
    return words;
}

ModelGroups builder_import_models(std::vector<PackageFile>& files, const BuilderEntryReader& read_entry,
                                  std::vector<ModelName>& models) {
    // These refer into `files`, so that list must not grow while they are in use. Both packages
    // are written back only after the loop has found all the models, so a Fail in the loop leaves
    // them as they were, though `models` may have grown by then.
    std::vector<u8>& model_file = files[builder_find_entry(files, "MDL.BND")].data;
    std::vector<u8>& texture_file = files[builder_find_entry(files, "TIM.BND")].data;
    std::vector<PackageFile> level_models = bind_read(model_file, "MDL.BND");
    std::vector<PackageFile> level_textures = bind_read(texture_file, "TIM.BND");

    std::vector<u8> entry;
    // Calling an empty std::function would throw an exception of its own, hence the first test.
    if (!read_entry || !read_entry(kImportEntry, entry))
        throw Fail("DAT entry " + std::to_string(kImportEntry) + " (imported models) is not there");
    const std::string label = "entry " + std::to_string(kImportEntry);
    const std::vector<PackageFile> source = bind_read(entry, label);
    const auto file = [&](const char* suffix) -> const std::vector<u8>& {
        return source[builder_find_entry(source, suffix)].data;
    };
    const std::vector<ModelName> source_names = builder_read_pnd_models(file(".PND"));
    const std::vector<PackageFile> source_models = bind_read(file("MDL.BND"), label + " MDL.BND");
    const std::vector<PackageFile> source_textures = bind_read(file("TIM.BND"), label + " TIM.BND");

    ModelGroups groups;
    for (const ImportedModel& wanted : kImportedModels) {
        const s32 index = model_index(models, named_model(source_names, label, wanted.name));
        const std::string lod_name = std::string(wanted.name) + ".LOD";
        const PackageFile* lod = find_named(source_models, lod_name);
        if (!lod) throw Fail(label + " has no " + lod_name);
        add_once(level_models, *lod);

        const std::vector<std::string> words = builder_lod_words(lod->data);
        // A texture comes along when a word of the model begins with its name. The whole word need
        // not match, since a letter or digit that follows the name in the bytes becomes part of
        // the word: ROCK is also found in ROCKA.
        for (const PackageFile& texture : source_textures) {
            const std::string_view name = stem(bind_name(texture.name));
            if (std::any_of(words.begin(), words.end(),
                            [&](const std::string& word) { return word.starts_with(name); }))
                add_once(level_textures, texture);
        }
        groups[wanted.group].push_back({index, wanted.type});
    }
    model_file = bind_write(level_models);
    texture_file = bind_write(level_textures);
    return groups;
}
