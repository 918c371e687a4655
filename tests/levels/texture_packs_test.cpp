/*
 * Checks which replacement picture is found for a texture's key when both a folder of packs and
 * the current level offer one, and that textures are written out on request. The whole course is a
 * single test because the lookup keeps its state between calls: a scan fills it from the folder, a
 * level's pictures are laid over that, and an empty list takes them away again. Each picture is
 * one pixel of its own colour, which tells where it came from.
 */
#include "levels/texture_packs.h"

#include "graphics/texture_packs.h"
#include "host/files.h"
#include "levels/png.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

std::vector<u8> png(u32 colour) { return package_png_encode({1, 1, {colour}}); }
u32 colour_of(u64 key) {  // 0: no picture
    const TexturePicture* picture = texpack_find(key);
    return picture ? picture->pixels.at(0) : 0;
}

TEST(TexturePacks, TheLevelsPicturesComeBeforeThePacks) {
    // The process number in the path keeps test runs that go on at the same time apart.
    const std::string root =
        std::filesystem::temp_directory_path().string() + "/textures" + std::to_string(getpid()) + "/";
    const std::string pack = root + "textures/", dumps = root + "dumps/new";
    files_create_directories(pack);
    files_write(pack + "00000000000000AB.png", png(1));
    files_write(pack + "00000000000000ab.PNG", png(2));  // the later of two names for one key
    files_write(pack + "00000000000000cd.png", png(3));
    // A file with a proper key but no content must leave that key without a picture.
    files_write(pack + "00000000000000ef.png", {});
    files_write(pack + "cover.png", png(4));
    setenv("VG_TEXTURES", "", 1);
    setenv("VG_TEXTURE_DUMP", dumps.c_str(), 1);
    // The count belongs to the whole process, so only its growth is compared.
    const u32 before = texpack_generation();
    EXPECT_FALSE(texpack_any());
    texpack_scan(root);
    EXPECT_TRUE(texpack_any());
    EXPECT_EQ(texpack_generation(), before + 1);
    EXPECT_EQ(colour_of(0xAB), 2u);
    EXPECT_EQ(colour_of(0xCD), 3u);
    EXPECT_EQ(colour_of(0xEF), 0u);
    EXPECT_EQ(colour_of(0x12), 0u);

    // The key 0xAB comes twice and the later one wins. 0xCD is not in the list and still comes
    // from the pack.
    texpack_install_level({{0xAB, png(5)}, {0x12, png(6)}, {0xAB, png(7)}});
    EXPECT_EQ(colour_of(0xAB), 7u);
    EXPECT_EQ(colour_of(0x12), 6u);
    EXPECT_EQ(colour_of(0xCD), 3u);
    texpack_install_level({});
    EXPECT_EQ(colour_of(0xAB), 2u);
    EXPECT_EQ(colour_of(0x12), 0u);
    // One step each for the scan, the level's pictures and their removal. Removing nothing, as
    // below, must not count.
    EXPECT_EQ(texpack_generation(), before + 3);
    texpack_install_level({});
    EXPECT_EQ(texpack_generation(), before + 3) << "nothing changed";

    const std::vector<u32> texels = {8, 9};
    const std::string dumped = dumps + "/0000000000000012.png";
    texpack_dump(0x12, texels.data(), 2, 1);
    std::vector<u8> file;
    RgbaPicture picture;
    EXPECT_EQ(files_read(dumped, file), FileRead::ok);
    EXPECT_TRUE(package_png_decode(file, picture));
    EXPECT_EQ(picture.pixels, texels);
    // With the file gone, only the memory of having written this key can stop the second dump.
    files_remove(dumped);
    texpack_dump(0x12, texels.data(), 2, 1);
    EXPECT_FALSE(files_exists(dumped)) << "each texture is written once";
    std::filesystem::remove_all(root);
}

}  // namespace
