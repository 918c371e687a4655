#include "game_disc/files/scenery.h"

#include "game_disc/files/model.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/record.h"
#include "game_disc/files/sides.h"

#include "battle/level/entries.h"
#include "battle/objects/scenery.h"
#include "battle/objects/scenery_setup.h"

namespace {

// --- Materials: 32 x 32 texels each ----------------------------------------------------------------------

constexpr Texels kAll{0, 0, 31, 31};

std::vector<u32> colours(u32 dark, u32 light) {
    std::vector<u32> list;
    for (int i = 0; i < 16; ++i) list.push_back(mix(dark, light, i, 15));
    return list;
}
int shade(int value) { return std::clamp(value, 0, 15); }

template <class Rule>
PackageFile material(const std::string& name, u32 dark, u32 light, const Rule& rule) {
    Picture picture(32, 32, colours(dark, light));
    return {name + ".TIM", picture.paint([&](int x, int y) { return shade(rule(x, y)); }).tim()};
}

int leaves(int x, int y) { return 2 + cloud(x, y, 4, 32, 1) / 24 + grain(x, y, 2) / 90; }
int fibres(int x, int y) { return 3 + cloud(x * 4, y, 16, 64, 3) / 30 + cloud(x * 8, y * 2, 8, 64, 4) / 80; }
int clay(int x, int y) { return 6 + cloud(x, y, 8, 32, 5) / 60 + (y % 8 == 0 ? -2 : 0); }
int stone(int x, int y) { return 3 + cloud(x, y, 8, 32, 6) / 32 + grain(x, y, 7) / 80; }
int cloth(int x, int y) { return 8 + ((x ^ y) & 1) + cloud(x, y, 16, 32, 8) / 60; }
int shingles(int x, int y) {
    const int row = y / 8, column = (x + (row % 2) * 4) % 8;
    return y % 8 == 7 || column == 0 ? 2 : 7 + y % 8 / 2 + grain((x + (row % 2) * 4) / 8, row, 9) / 70;
}
int lamp(int x, int y) {  // paper between thin bars
    const bool is_bar = x % 16 < 2 || y < 2 || y > 29;
    return is_bar ? 2 : 15 - (std::abs(x % 16 - 9) + std::abs(y - 16) / 2) / 3;
}

// For what shows whose it is: a row of colours for each side, and one for nobody. So many quarters come from the side.
template <class Rule>
PackageFile coloured(const std::string& name, u32 dark, u32 light, int quarters, const Rule& rule) {
    Picture picture(32, 32, {});
    picture.palettes.clear();
    for (const u32 side : kSideColours)
        picture.palettes.push_back(
            colours(mix(dark, mix(0x181018, side, 1, 3), quarters, 4), mix(light, side, quarters, 4)));
    picture.palettes.push_back(colours(dark, light));
    return {name + ".TIM", picture.paint([&](int x, int y) { return shade(rule(x, y)); }).tim()};
}

}  // namespace

std::vector<PackageFile> scenery_textures() {
    return {coloured("BEACON", 0x4A4038, 0xFFF4D0, 3, lamp),     coloured("HOMEROOF", 0x4A3830, 0xD8C8B0, 3, shingles),
            coloured("HOMEWALL", 0x4A2E1A, 0xE0B880, 0, fibres), material("LEAVES", 0x1E4A1C, 0x9CCB4E, leaves),
            material("BARK", 0x4A2E1A, 0xC09060, fibres),        material("CLAY", 0x7A3A1E, 0xF0A878, clay),
            material("STONE", 0x4A4C50, 0xD8D4C8, stone),        material("CLOTH", 0x6A1E1E, 0xF08060, cloth),
            material("ROOF", 0x5A2418, 0xE08050, shingles),      material("LAMP", 0x5A2E10, 0xFFF4B0, lamp),
            material("CHINA", 0x8098B8, 0xFFFFFF, clay)};
}

// --- Models ------------------------------------------------------------------------------------------------

namespace {

// The second part is what is left of it.
using Build = void (*)(ModelMaker& model);

void tree(ModelMaker& model) {
    model.node("TRUNK_tube", "BARK").turned({{-520, 45}, {-120, 55}, {0, 90}}, 6, kAll);
    model.node("CROWN", "LEAVES").ball({0, -760, 0}, 340, 8, 5, kAll).ball({190, -560, 90}, 170, 6, 3, kAll);
}
void bush(ModelMaker& model) {
    model.node("BUSH", "LEAVES").ball({-60, -110, 0}, 190, 7, 4, kAll).ball({110, -70, 60}, 140, 6, 3, kAll);
}
void lantern(ModelMaker& model) {
    model.node("POST_tube", "BARK").turned({{-560, 26}, {-60, 30}, {0, 80}}, 6, kAll);
    NodeMaker& light = model.node("LIGHT", "LAMP").turned({{-740, 110}, {-600, 110}, {-560, 50}}, 6, kAll);
    light.colour = 0xD0D0D0;
    model.node("HAT", "ROOF").turned({{-860, 10}, {-745, 170}, {-735, 60}}, 6, kAll);
}
void pot(ModelMaker& model) {
    model.node("POT_tube", "CLAY").turned({{-230, 120}, {-250, 150}, {-200, 155}, {-190, 130}, {0, 95}}, 8, kAll);
    model.node("PLANT", "LEAVES").ball({0, -330, 0}, 150, 6, 4, kAll);
}
void hedge(ModelMaker& model) {
    NodeMaker& leaves = model.node("HEDGE_box", "LEAVES");
    for (const int middle : {-768, -256, 256, 768})
        leaves.tapered({middle - 256, -330, -130}, {middle + 256, 0, 130}, 12, kAll);
}
void rock(ModelMaker& model) {
    model.node("ROCK", "STONE").turned({{-230, 40}, {-200, 150}, {-90, 235}, {0, 250}}, 7, kAll);
}
void house(ModelMaker& model) {
    model.node("WALLS_box", "HOMEWALL").box({-420, -420, -330}, {420, 0, 330}, kAll);
    NodeMaker& roof = model.node("ROOF", "HOMEROOF");
    const int ridge = -800, eaves = -380, x = 500, z = 430;
    roof.face({{{x, ridge, 0}, {-x, ridge, 0}, {x, eaves, z}, {-x, eaves, z}}}, kAll);
    roof.face({{{-x, ridge, 0}, {x, ridge, 0}, {-x, eaves, -z}, {x, eaves, -z}}}, kAll);
    for (const int side : {1, -1})
        roof.face(
            {{{side * x, ridge, 0}, {side * x, ridge, 0}, {side * x, eaves, -side * z}, {side * x, eaves, side * z}}},
            kAll);
    model.node("DOOR", "HOMEROOF").face({{{110, -300, 335}, {-110, -300, 335}, {110, 0, 335}, {-110, 0, 335}}}, kAll);
    model.node("CHIMNEY", "HOMEWALL").box({180, -860, -220}, {290, -500, -110}, kAll);
}
void flag_pole(ModelMaker& model) {
    model.node("POLE_tube", "HOMEWALL").turned({{-1100, 16}, {0, 26}}, 5, kAll);
    model.node("KNOB", "BEACON").ball({0, -1120, 0}, 36, 5, 3, kAll);
}
void cup(ModelMaker& model) {  // of the people whose table it is
    model.node("CUP_tube", "CHINA").turned({{-1500, 850}, {-1600, 950}, {-900, 900}, {-300, 600}, {0, 560}}, 10, kAll);
    model.node("TEA", "BARK").turned({{-1400, 1}, {-1390, 860}}, 10, kAll);
    model.node("SAUCER", "CHINA").turned({{-110, 1500}, {-20, 900}}, 10, kAll);
}
void book(ModelMaker& model) {
    model.node("COVER_box", "CLOTH").box({-1400, -420, -950}, {1400, 0, 950}, kAll);
    model.node("PAGES", "CHINA").box({-1380, -360, -965}, {1415, -60, 965}, kAll);
}

// Its paper takes the colour of who holds it.
void beacon(ModelMaker& model) {
    model.node("FOOT_tube", "HOMEWALL").turned({{-60, 150}, {0, 190}}, 8, kAll);
    model.node("POST", "HOMEWALL").turned({{-900, 34}, {-60, 46}}, 6, kAll);
    NodeMaker& paper =
        model.node("PAPER", "BEACON").turned({{-1500, 90}, {-1420, 210}, {-1080, 230}, {-930, 110}}, 8, kAll);
    paper.colour = 0xD0D0D0;
    model.node("HAT", "HOMEROOF").turned({{-1680, 16}, {-1490, 300}, {-1475, 90}}, 8, kAll);
}

void mushroom(ModelMaker& model) {
    model.node("STALK_tube", "CHINA").turned({{-230, 50}, {0, 70}}, 6, kAll);
    model.node("CAP", "CLOTH").turned({{-390, 20}, {-350, 130}, {-230, 200}, {-215, 60}}, 8, kAll);
    model.node("SMALL", "CLOTH").turned({{-190, 10}, {-150, 80}, {-110, 90}, {0, 30}}, 6, kAll, 190, 70);
}
void flowers(ModelMaker& model) {
    constexpr struct {
        int x, z, height;
        const char* petals;
    } kFlowers[] = {
        {-130, 60, 260, "CLOTH"}, {20, -110, 330, "LAMP"}, {140, 90, 230, "CHINA"}, {-30, 120, 190, "LAMP"}};
    for (const auto& [x, z, height, petals] : kFlowers) {
        model.node("STEM", "LEAVES").turned({{-height, 10}, {-60, 14}, {0, 50}}, 4, kAll, x, z);
        model.node("PETALS", petals)
            .turned({{-height - 20, 20}, {-height - 45, 85}, {-height + 15, 12}}, 7, kAll, x, z);
    }
}

struct Entry {
    const char* name;
    Build build;
};
constexpr Entry kModels[kSceneryModels] = {
    {"TREE", tree},     {"BUSH", bush},         {"LANTERN", lantern},    {"POT", pot}, {"HEDGE", hedge},
    {"ROCK", rock},     {"HOME", house},        {"FLAGPOLE", flag_pole}, {"CUP", cup}, {"BOOK", book},
    {"BEACON", beacon}, {"MUSHROOM", mushroom}, {"FLOWERS", flowers}};

}  // namespace

const char* scenery_name(SceneryModel model) { return kModels[model].name; }

std::vector<PackageFile> scenery_models() {
    std::vector<PackageFile> files;
    for (const auto& [name, build] : kModels) {
        ModelMaker model(name);
        build(model);
        files.push_back({std::string(name) + ".LOD", model.file()});
    }
    return files;
}

std::vector<u8> kinds_of_scenery() {
    struct Kind {
        u32 strength, flags;
        std::vector<u16> contents = {};  // level entries, one crate of each
    };
    const Kind kinds[kSceneryKindsOfOurs] = {{60, kSceneryKindCrumbles},
                                             {90, kSceneryKindCrumbles},
                                             {30000, kSceneryKindIsProtected},
                                             {1000, kSceneryKindCrumbles},
                                             {20, kSceneryKindCrumbles, {kEntryPepperPot, kFirstRandomCrate}},
                                             {0, 0, {kEntryMatchbox}},
                                             {0, 0, {kEntryThimble}}};
    std::vector<u8> file, crates;
    u32 count = 0;
    put_words(file, {0, kSceneryKindsOfOurs, 0});
    for (const Kind& of : kinds) {
        put_record<SceneryTypeRow>(file, [&](SceneryTypeRow& kind) {
            kind.strength = of.strength;
            kind.flags = of.flags;
            kind.insulation = kind.crate_chance = 4096;
            kind.crate_kinds = u32(of.contents.size());
            kind.first_crate = count;
        });
        for (const u16 entry : of.contents) put_words(crates, {entry, 1});
        count += u32(of.contents.size());
    }
    put_words(crates, {0, 0});
    file.insert(file.end(), crates.begin(), crates.end());
    return file;
}
