#include "levels/level_files.h"

#include "tests/levels/package_builder.h"

#include <gtest/gtest.h>

namespace {

struct Patch {
    u32 at;
    u32 value;
};

// The sample level with words changed in one of its files.
std::string level_fault(LevelFile file, const std::vector<Patch>& patches, std::vector<u8> more = {}) {
    std::vector<PackageFile> files;
    for (const ZipMember& member : sample_level()) files.push_back({member.name, member.data});
    std::vector<u8>& data = files[file].data;
    data.insert(data.end(), more.begin(), more.end());
    for (const auto& [at, value] : patches)
        std::memcpy(&data.at(at), &value, std::min<std::size_t>(4, data.size() - at));
    try {
        level_check(package_make_bind(files));
        return "";
    } catch (const Fail& fail) {
        return std::string(fail.what()).substr(std::strlen("the level is damaged: "));
    }
}

std::vector<u8> words(std::initializer_list<u32> values) {
    std::vector<u8> out;
    for (const u32 value : values) put32(out, value);
    return out;
}

constexpr u32 kPldStart = 8 + 68, kPldEnd = kPldStart + 4 * 17;

// A block moved behind the others.
std::string pld_fault(u32 block, std::initializer_list<u32> values) {
    return level_fault(kLevelPld, {{8 + 4 * block, kPldEnd - 8}}, words(values));
}

TEST(LevelFiles, TheSampleIsSound) { EXPECT_EQ(level_fault(kLevelPth, {}), ""); }

TEST(LevelFiles, TexturesStayInTheirFile) {
    EXPECT_EQ(level_fault(kLevelGround, {{16, 0x00030001}}), "a texture runs past its end");
    EXPECT_EQ(level_fault(kLevelGround, {{4, 8}, {8, 11}}), "a texture runs past its end") << "colours of -1 bytes";
    EXPECT_EQ(level_fault(kLevelTextures, {{0, 0}}), "TIM.BND: not a BIND") << "the game would load it for ever";
    EXPECT_EQ(level_fault(kLevelTextures, {{4, 1}}), "BIND: read past the end");
}

TEST(LevelFiles, ModelsStayInTheirFile) {
    // One model of one part with one face, whose list holds an untextured and a textured polygon.
    const auto fault = [](std::initializer_list<Patch> patches) {
        std::vector<u8> model(32);
        const auto append = [&](const std::vector<u8>& more, u32 zeros) {
            model.insert(model.end(), more.begin(), more.end());
            model.resize(model.size() + zeros);
        };
        append(words({0x10001}), 0);
        append(words({40, 0x10000}), 32);
        append(words({72}), 68);
        append(words({20, 0x80000000, 0xC0000000, 0, 0, 0}), 0);
        for (const auto& [at, value] : patches) std::memcpy(&model[at], &value, 4);
        const std::vector<u8> archive = package_make_bind({{"a.lod", model}});
        std::vector<u8> rest(archive.begin() + 8, archive.end());
        return level_fault(kLevelModels, {{4, 1}}, rest);
    };
    constexpr u32 kPart = 36, kFace = kPart + 40, kList = kFace + 72;
    EXPECT_EQ(fault({}), "");
    EXPECT_EQ(fault({{32, 0x10000}}), "a model has no parts");
    EXPECT_EQ(fault({{32, 0x10002}}), "a model runs past its end");
    EXPECT_EQ(fault({{kPart, 0xFFFFFFF0}}), "a model runs past its end");
    EXPECT_EQ(fault({{kList, 0x1000}}), "a model runs past its end");
    EXPECT_EQ(fault({{kList, 16}}), "a model's drawing list has no end");
    EXPECT_EQ(fault({{kList + 4, 1}}), "a model's drawing list has no end") << "three vertices take 40 bytes";
}

TEST(LevelFiles, TheGroundNamesWhatItHas) {
    EXPECT_EQ(level_fault(kLevelPnd, {{0, 0}}), "PND: no PSM0 header");
    EXPECT_EQ(level_fault(kLevelPnd, {{8, 64 | 65 << 16}}), "PND: the ground is not 65 x 65");
    EXPECT_EQ(level_fault(kLevelPnd, {{4, 0xFFFF}}), "PND: read past the end");
    EXPECT_EQ(level_fault(kLevelPnd, {{4, 1 << 16}}, std::vector<u8>(20)), "PND: object 0 names model 0 of 0");
    EXPECT_EQ(level_fault(kLevelPnd, {{4, 1 << 16 | 1}}, std::vector<u8>(52)), "");
    EXPECT_EQ(level_fault(kLevelPnd, {{4, 290 << 16 | 1}}, std::vector<u8>(32 + 290 * 20)),
              "PND: more objects than the game has room for");

    const u32 frames = 14 + 2 * 65 * 65 + 32 * 64 * 64;  // one frame, one moving cell
    const auto anim = [&](u32 cell, u32 count, u32 first) {
        const u32 at = frames + 2 + 12 + 2;
        return level_fault(kLevelPnd, {{frames, 1}, {at - 2, 1 | cell << 16}, {at + 8, count}, {at + 12, first}},
                           std::vector<u8>(28));
    };
    EXPECT_EQ(anim(4095, 1, 0), "");
    EXPECT_EQ(anim(4096, 1, 0), "PND: a moving texture lies off the ground");
    EXPECT_EQ(anim(0, 2, 0), "PND: a moving texture has frames that are not there");
    EXPECT_EQ(anim(0, 1, 0xFFFFFFFF), "PND: a moving texture has frames that are not there");
    EXPECT_EQ(level_fault(kLevelPnd, {{frames + 2, 1}}), "PND anims: read past the end");
}

TEST(LevelFiles, PlacesStayInTheirBlocksAndOnTheMap) {
    const char* const kPastEnd = "PLD: a block runs past the end";
    EXPECT_EQ(level_fault(kLevelPld, {{8, 64}}), "PLD: the first block is not at 68");
    EXPECT_EQ(level_fault(kLevelPld, {{12, 0xFFFFFFFC}}), kPastEnd);
    EXPECT_EQ(level_fault(kLevelPld, {{12, 70}}), "PLD: a block between two words");
    for (const u32 block : {1, 2, 3, 4, 7, 10, 12, 13, 14, 15, 16}) EXPECT_NE(pld_fault(block, {0xFFFF}), "") << block;
    EXPECT_EQ(pld_fault(1, {1, 0}), kPastEnd);
    EXPECT_EQ(pld_fault(1, {1, 0, 0}), "");
    EXPECT_EQ(level_fault(kLevelPld, {{kPldStart, 9}}, std::vector<u8>(80)),
              "PLD: more bases than the game has room for");
    EXPECT_EQ(pld_fault(2, {1, 0, 16 << 16}), "PLD: a crate of no known kind");
    EXPECT_EQ(pld_fault(3, {1, 3, 0x3FFF3FFF, 0x3FFF}), "");
    EXPECT_EQ(pld_fault(3, {1, 1, 0x4000}), "PLD: a crate drops off the map");
    EXPECT_EQ(pld_fault(6, {1 | 4 << 16, 61, 0}), "");
    EXPECT_EQ(pld_fault(6, {1, 61 | 1 << 24, 0}), "PLD: a unit of no known kind, team or route")
        << "the level has no such route";
    EXPECT_EQ(pld_fault(6, {5 << 16}), "PLD: more teams than the game has room for");
    EXPECT_EQ(pld_fault(6, {1, 62, 0}), "PLD: a unit of no known kind, team or route");
    EXPECT_EQ(pld_fault(10, {1, 0, 0, 127 | 127 << 16}), "");
    EXPECT_EQ(pld_fault(10, {1, 0, 0, 128}), "PLD: a tunnel off the map");
    EXPECT_EQ(pld_fault(10, {1, 1 << 24 | 1, 0, 0}), "PLD: a tunnel without its end");
    EXPECT_EQ(pld_fault(10, {1, 0xFFFF, 0, 0}), "") << "it is shut";
    EXPECT_EQ(pld_fault(16, {1, 0, 1, 0, 0, 0}), "");
    EXPECT_EQ(pld_fault(16, {1, 0, 2, 0, 0, 0}), kPastEnd);
}

// The game frees what lies before the ground, and reads walls and zones afterwards.
TEST(LevelFiles, WallsAndZonesLieBehindTheGround) {
    std::vector<PackageFile> files;
    for (const ZipMember& member : sample_level()) files.push_back({member.name, member.data});
    std::vector<u8> bind = package_make_bind(files);
    constexpr u32 kOffsetAt = 8 + 32, kEntry = 40;
    std::swap_ranges(&bind[kOffsetAt + kLevelPnd * kEntry], &bind[kOffsetAt + kLevelPnd * kEntry + 8],
                     &bind[kOffsetAt + kLevelCl2 * kEntry]);
    EXPECT_THROW(level_check(bind), Fail);
}

TEST(LevelFiles, WallsAndZones) {
    EXPECT_EQ(level_fault(kLevelCl2, {{0, 1}}), "CL2: a wall runs past the end");
    EXPECT_EQ(level_fault(kLevelCl2, {{0, 1}}, words({0})), "CL2: a wall without its path");
    EXPECT_EQ(level_fault(kLevelPth, {{128 * 128, 8}}), "PTH: the zone map is short");
}

}  // namespace
