/*
 * Draws maps, loading screens and name labels, then checks single pixels, whole labels and error
 * texts. The scene tests build a level from kHills, mostly with huts put in, and hand it to the
 * drawing functions together with loading pictures made in memory. The label tests share a fixture
 * that first lays three label sprites into video memory and then letters names from them. Several
 * tests also pass their result to show, which has no part in whether they pass.
 */
#include "levels/pictures/scene_objects.h"
#include "tests/levels/builder/small_level.h"
#include "tests/levels/pictures/game_letters.h"
#include "tests/levels/pictures/sample_model.h"
#include "tests/levels/pictures/show.h"

namespace {

// Fourteen columns by twelve rows, the first row in the north. TheMapFromAbove looks for blue
// where the block of ~ lies, so moving it means moving that test's pixel.
constexpr char kHills[] =
    "B....~~~~....B\n"
    ".....~==~.....\n"
    ".....~==~.....\n"
    ".y...mmmm.....\n"
    ".........1111.\n"
    "...111...12x1.\n"
    "...1F1...1111.\n"
    "...1T1........\n"
    "...111....z...\n"
    "..............\n"
    ".....p.r.##...\n"
    "B....p.rt##..B\n";

u16 at(const LevelPicture& picture, s32 x, s32 y) { return picture[y * kPictureWidth + x]; }
// These three compare channels instead of exact colours, which leaves room for shading: blue 23
// with red 3 counts as blue, blue 10 with red 5 does not.
bool is_blue(u16 colour) { return (colour >> 10) > 2 * (colour & 31); }
bool is_red(u16 colour) { return (colour & 31) > 2 * (colour >> 10 & 31); }
bool is_green(u16 colour) { return (colour >> 5 & 31) > (colour & 31) && (colour >> 5 & 31) > (colour >> 10); }

TEST(LevelPictures, TheMapFromAbove) {
    LevelPicture picture;
    std::string error;
    ASSERT_TRUE(builder_map_picture(small_level(kHills), picture, error)) << error;
    show("map", picture);
    EXPECT_TRUE(is_blue(at(picture, 320, 150)));  // the lake in the north
    EXPECT_TRUE(is_green(at(picture, 320, 350)));
    EXPECT_FALSE(builder_map_picture(std::vector<u8>(100), picture, error));
    EXPECT_EQ(error, "the level: not a BIND");
}

// The eye, the point it looks at and the focal length. The two points must not lie on one vertical
// line, which LoadingScreensThatCannotBeMade shows to be refused.
const LoadingCamera kCamera{{1000, 5000, -10500}, {1500, 0, -1500}, 700};

TEST(LevelPictures, TheLoadingScreen) {
    const std::vector<u8> level = with_huts(small_level(kHills));
    LevelPicture picture;
    std::string error;
    // The loading pictures hold only eleven letters. V, I, Z, H and the digits are not among them,
    // so these names also try signs that cannot be cut from there.
    for (const char* name : {"Rava Vivuz", "The Great Flood", "0123456789"}) {
        ASSERT_TRUE(
            builder_loading_picture(level, game_loading_pictures(), builder_name_lines(name), kCamera, picture, error))
            << error;
        show(std::string("loading ") + name, picture);
        EXPECT_TRUE(is_blue(at(picture, 230, 115)));
        EXPECT_TRUE(is_red(at(picture, 530, 60)));  // the top of a hut
    }
}

// A quarter turn leads from the east to the north there.
TEST(LevelPictures, WhatStandsInALevelLooksTheSameWayAsInBattle) {
    // The offset is split over two fields: 500 = 7 * 64 + 52, with the 7 in the top byte of turn
    // and the 52 in the top six bits of place.
    constexpr u32 kEast = 7 << 24, kRestOfEast = 52u << 26;  // 500 units
    const std::vector<u8> hut = sample_model({{50, -50, "", 0x808080, kEast, kRestOfEast}});
    LevelView view = builder_read_level(with_huts(small_level(kHills), hut));
    PndObject& house = view.ground.objects[0];
    // A full circle is 4096, so this is a quarter turn, and the box that stood 500 to the east
    // must now stand 500 to the north.
    house.turn_y = 1024;
    // The box reaches 50 to each side of its middle, hence the tolerance of 50. Without the turn,
    // or with one the other way, the corner would miss by hundreds.
    const BuilderVector corner = scene_read_objects(view).triangles.at(0).corners[0];
    EXPECT_NEAR(corner[0], object_x(house), 50);
    EXPECT_NEAR(corner[2], object_z(house) + 500, 50);
}

TEST(LevelPictures, LoadingScreensThatCannotBeMade) {
    const std::vector<u8> level = small_level(kHills);
    const auto sound = game_loading_pictures();
    auto cut = sound, changed = sound;
    cut[1].pop_back();
    // Twenty bytes of headers come first, then two bytes a pixel. Row 230, column 184 is the
    // second column of the D's box, and the flipped bits are its red.
    changed[2][20 + (230 * kPictureWidth + 184) * 2] ^= 0x1F;  // in the left side of the D
    // Each case spoils one argument of a call that is otherwise good, so the error can only come
    // from that one. "Flood" needs the D, without which the changed picture might go unnoticed.
    const struct {
        std::array<std::vector<u8>, 3> letters_from;
        const char* name;
        LoadingCamera camera;
        const char* error;
    } cases[] = {
        {cut, "Flood", kCamera, "entry 375 is not a 640 x 480 16-bit picture"},
        {changed, "Flood", kCamera, "a letter of entry 380 is not the one expected"},
        {sound, "", kCamera, "the name has no letters"},
        {sound, "Abracadabracadabra", kCamera, "the word ABRACADABRACADABRA is too long for the picture"},
        {sound, "Flood", {{0, 5000, 0}, {0, 0, 0}, 700}, "the camera: looking straight up or down, or no focal length"},
    };
    for (const auto& test : cases) {
        LevelPicture picture;
        std::string error;
        EXPECT_FALSE(builder_loading_picture(level, test.letters_from, builder_name_lines(test.name), test.camera,
                                             picture, error));
        EXPECT_EQ(error, test.error);
    }
}

// Where there is a choice, the shorter line is expected on top: THE over GREAT FLOOD, not THE
// GREAT over FLOOD. Leading blanks vanish, an accented letter loses its accent, and a sign of
// three bytes becomes a single question mark.
TEST(LevelPictures, NamesAreSetInCapitalsOnTwoLines) {
    const struct {
        const char* name;
        NameLines lines;
    } cases[] = {{"Castle", {"CASTLE", ""}},
                 {" My castle", {"MY", "CASTLE"}},
                 {"Rava Vivuz", {"RAVA", "VIVUZ"}},
                 {"The Great Flood", {"THE", "GREAT FLOOD"}},
                 {"Return of the Mighty Gommels", {"RETURN OF THE", "MIGHTY GOMMELS"}},
                 {"Caf\xC3\xA9 \xE6\x97\xA5", {"CAFE", "?"}}};
    for (const auto& test : cases) EXPECT_EQ(builder_name_lines(test.name), test.lines);
}

// The order of the members matters: vram is cleared first, then put_game_labels draws into it
// while letters_from is initialised. The other way round, the clearing would wipe the labels.
struct Labels : testing::Test {
    VramPixels vram{};
    std::array<LabelRef, 3> letters_from = put_game_labels(vram);

    // Returns the label as colours, row by row, looked up in its palette, so two labels compare by
    // what is seen and not by their indices.
    std::vector<u16> letter(const std::string& name) const {
        LabelPicture label;
        std::string error;
        EXPECT_TRUE(builder_letter_label(vram, letters_from, builder_name_lines(name), label, error)) << error;
        std::vector<u16> pixels;
        for (const auto& row : label.rows)
            for (s32 x = 0; x < kLabelWidth; ++x) pixels.push_back(label.palette[row[x / 4] >> x % 4 * 4 & 15]);
        return pixels;
    }
};

TEST_F(Labels, EverySignLooksDifferent) {
    std::set<std::vector<u16>> known;
    const std::string signs = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-.,:!?'&+/()";
    // Equal pictures fall together in the set, so two signs that look alike, say O and 0, would
    // leave it smaller than the list.
    for (const char sign : signs) known.insert(letter({sign}));
    EXPECT_EQ(known.size(), signs.size());
}

TEST_F(Labels, NamesStayInTheBox) {
    std::vector<u16> sheet;
    for (const char* name : {"Rava Vivuz", "The Great Flood", "ABCDEFGHI JKLMNOPQR", "STUVWXYZ 0123456789",
                             "Caf\xC3\xA9 No. 7!", "Castle", "A name much too long for any label"}) {
        const std::vector<u16> label = letter(name);
        // Columns 4 and 139 are the innermost of the frame, and rows 5 to 42 keep clear of its top
        // and bottom. All these pixels should have one colour; a sign that ran into the frame
        // would change some.
        for (const s32 column : {4, 139})
            for (s32 row = 5; row < 43; ++row)
                EXPECT_EQ(label[row * kLabelWidth + column], label[5 * kLabelWidth + 4]) << name;
        // The labels are stacked into one sheet, 7 * 48 = 336 rows high.
        sheet.insert(sheet.end(), label.begin(), label.end());
    }
    show("labels", sheet.data(), kLabelWidth, u32(sheet.size() / kLabelWidth));
}

TEST_F(Labels, OtherSpritesAreRefused) {
    LabelPicture label;
    std::string error;
    auto wrong = letters_from;
    wrong[1].width = 140;
    EXPECT_FALSE(builder_letter_label(vram, wrong, {"A", ""}, label, error));
    EXPECT_EQ(error, "a label sprite is not 144 x 48, 4-bit");
    wrong = letters_from;
    // That is row 256 + 128 = 384, below both labels and palette, where video memory is still
    // zero.
    wrong[0].v = 128;  // nothing lies there
    EXPECT_FALSE(builder_letter_label(vram, wrong, {"A", ""}, label, error));
    EXPECT_EQ(error, "a label has no box");
}

}  // namespace
