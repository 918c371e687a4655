#include "game_disc/files/figure.h"

#include "game_disc/files/motions.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/portrait.h"
#include "game_disc/files/sides.h"

#include <cstdlib>

// --- Its picture: a face on a wooden ball, in a hood of the side's colour -----------------------------------------

namespace {

constexpr int kAround = 128, kDown = 64, kFaceEnds = 48, kCloth = 32;

int hood(int x, int y) { return kSide + std::clamp(3 + cloud(x, y, 8, 64, 1) / 90 - (y % 4 == 0) - 1, 0, kSides - 1); }
int rings(int x, int y) {
    const int ring = (cloud(x, y * 2, 16, 128, 2) + y * 14) % 64;
    return kWood + std::clamp(2 + cloud(x, y, 16, 128, 3) / 90 - (ring < 8), 0, kWoods - 1);
}

int around_body(const FigureLook& look, int x, int y) {
    constexpr int kTop = 9, kCollar = 26, kHalfFace = 26;
    if (const int drawn = look.face(x, y); drawn != kNothing) return drawn;
    const int beside = std::abs(x);
    if (y > kTop && y < kCollar && beside < kHalfFace) return rings(x, y);
    if (y >= kTop && y <= kCollar && beside <= kHalfFace) return kWhite;
    return hood(x, y);
}

int texel(const FigureLook& look, int x, int y) {
    if (y < kFaceEnds) return around_body(look, x - kAround / 2, y);
    const ClothRule cloths[] = {look.limbs, look.hat_cloth, look.pack_cloth, look.trim};
    return cloths[x / kCloth](x % kCloth, y - kFaceEnds);
}

}  // namespace

std::vector<u32> figure_colours(const FigureLook& look, u32 side) {
    std::vector<u32> table(16);
    const auto shades = [&](int first, int count, u32 dark, u32 light) {
        for (int i = 0; i < count; ++i) table[std::size_t(first + i)] = mix(dark, light, i, count - 1);
    };
    table[kNothing] = kClear;
    table[kInk] = 0x2A1A14;
    shades(kWood, kWoods, mix(0x3A2010, look.wood, 1, 2), mix(look.wood, 0xFFFFFF, 1, 3));
    shades(kSide, kSides, mix(0x101020, side, 1, 2), mix(side, 0xFFFFFF, 1, 4));
    shades(kBright, kBrights, mix(0x301828, look.bright, 2, 3), mix(look.bright, 0xFFFFFF, 1, 4));
    table[kWhite] = 0xFFFCF0;
    table[kCheek] = mix(look.wood, 0xF05048, 1, 2);
    return table;
}

bool is_in(int x, int y, int middle_x, int middle_y, int half_width, int half_height) {
    x -= middle_x, y -= middle_y;
    return x * x * half_height * half_height + y * y * half_width * half_width <=
           half_width * half_width * half_height * half_height;
}

int grained(int x, int y) { return kWood + std::clamp(1 + cloud(x * 4, y, 16, 64, 5) / 90, 0, kWoods - 1); }
int painted(int x, int y) { return kBright + cloud(x * 2, y * 2, 8, 32, 6) / 86; }
int white(int x, int y) { return cloud(x, y, 8, 32, 7) > 225 ? kWood + kWoods - 1 : kWhite; }
int unseen(int, int) { return kNothing; }

int round_eyes(int x, int y) {
    const int beside = std::abs(x);
    if (is_in(beside, y, 10, 14, 1, 1)) return kWhite;  // a gleam
    if (is_in(beside, y, 9, 16, 4, 4)) return kInk;
    return is_in(beside, y, 9, 16, 7, 6) ? kWhite : kNothing;
}
int merry_face(int x, int y) {
    const int beside = std::abs(x);
    if (const int eye = round_eyes(x, y)) return eye;
    if (is_in(beside, y, 19, 21, 4, 2)) return kCheek;
    return beside < 6 && y == 23 - beside / 3 ? kInk : kNothing;
}

Picture figure_picture(const FigureLook& look, u32 first_side) {
    Picture picture(kAround, kDown, {});
    picture.palettes.clear();
    for (u32 i = 0; i < std::size(kSideColours); ++i)
        picture.palettes.push_back(figure_colours(look, kSideColours[(first_side + i) % std::size(kSideColours)]));
    return picture.paint([&](int x, int y) { return texel(look, x, y); });
}

// --- The body ------------------------------------------------------------------------------------------------

void round_body(NodeMaker& body) { body.ball({0, -270, 0}, 150, 8, 6, kBodyCloth); }

namespace {

void add_part(NodeMaker& node, FigurePart part) {
    if (part) part(node);
}

// The game knows the nodes by their places.
ModelMaker in_both_hands(const std::string& name, const std::string& texture, FigurePart part) {
    ModelMaker model(name);
    for (const char* nothing : {"ON_BODY", "LEG1", "LEG2", "LEG3", "LEG4"}) model.node(nothing, texture);
    for (const int side : {1, -1}) {
        NodeMaker& hand = model.node(side > 0 ? "IN_RIGHT" : "IN_LEFT", texture, {side * 150, -235, 0});
        hand.frame = kHanging;
        part(hand);
    }
    return model;
}

}  // namespace

ModelMaker figure_model(const std::string& name, const FigureLook& look, int size) {
    ModelMaker model(name);
    NodeMaker& body = model.node("TORSO", name);
    body.frame = kAlong;
    add_part(body, look.body);
    for (const int side : {1, -1}) {
        const std::string which = side > 0 ? "RIGHT_" : "LEFT_";
        model.node(which + "SHIN", name, {side * 65, -135, 0}).turned({{0, 28}, {100, 24}}, 4, kLimbCloth);
        model.node(which + "FOOT_A", name, {side * 65, -45, 0}).tapered({-42, -10, -45}, {42, 45, 85}, 10, kLimbCloth);
    }
    for (const int side : {1, -1}) {
        NodeMaker& arm = model.node(side > 0 ? "RIGHT_HAND_" : "LEFT_HAND_A", name, {side * 150, -235, 0});
        arm.frame = kHanging;
        arm.turned({{-12, 22}, {70, 18}}, 4, kLimbCloth, side * 12).ball({side * 16, 92, 0}, 40, 6, 3, kLimbCloth);
    }
    add_part(model.node("RIGHT_SHOULDER", name, {0, -385, 0}), look.hat);
    add_part(model.node("LEFT_SHOULDER_", name, {0, -190, -140}), look.pack);
    model.enlarge(size);
    return model;
}

std::vector<PackageFile> figure_files(const std::string& name, const FigureLook& look, u32 first_side, int size) {
    const Picture picture = figure_picture(look, first_side);
    const ModelMaker model = figure_model(name, look, size);
    std::vector<PackageFile> files{{name + ".TIM", picture.tim()}, {name + ".LOD", model.file()}};
    if (look.in_hand) files.push_back({name + "H.LOD", in_both_hands(name + "_HELD", name, look.in_hand).file()});
    files.push_back({name + ".PAD", figure_motions(size)});
    files.push_back({name + "I.ICO", portrait_icon(model, picture)});
    return files;
}
