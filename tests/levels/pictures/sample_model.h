// A hut in the game's model format: a textured box, and a plain one on top, turned by an eighth.
#pragma once
#include "levels/builder/fields.h"
#include "levels/builder/level_data.h"

struct ModelBox {
    // Half the width, in fact: corners lie at plus and minus width, so 500 makes a box 1000
    // across. A negative height rises from the ground.
    s16 width, height;        // height counts downwards
    std::string texture;      // empty: plain
    u32 colour = 0x808080;    // red in the low byte
    u32 turn = 0, place = 0;  // packed as in the file
};

// Writes a box as a list of commands: three that load corners into numbered slots, one for each
// side drawn from those slots, and a zero word to end the list.
inline std::vector<u8> model_commands(const ModelBox& box) {
    std::vector<u8> out;
    const auto corner = [&](u32 i) {  // bit 0 east, bit 1 north, bit 2 up
        return std::array<s16, 3>{s16(i & 1 ? box.width : -box.width), s16(i & 4 ? box.height : 0),
                                  s16(i & 2 ? box.width : -box.width)};
    };
    // Corners are loaded in threes, with six bits for each slot number. Eight corners take three
    // loads, so a ninth is sent too; corner(8) equals corner(0), and no side uses it.
    for (u32 first = 0; first < 9; first += 3) {
        const auto a = corner(first), b = corner(first + 1), c = corner(first + 2);
        builder_put(out, first | (first + 1) << 6 | (first + 2) << 12);
        // The first corner's z is held back and follows after sixteen zero bytes, while those of
        // the other two come right behind the x and y pairs.
        builder_put_all<s16>(out, {a[0], a[1], b[0], b[1], c[0], c[1], b[2], c[2]});
        out.resize(out.size() + 16);
        builder_put_all<s16>(out, {a[2], 0});
    }
    // The underside is left out. Corners go in a Z, not around the side, and the texture's corners
    // below follow the same order.
    constexpr u32 kSides[5][4] = {{4, 5, 0, 1}, {6, 7, 2, 3}, {4, 6, 0, 2}, {5, 7, 1, 3}, {4, 5, 6, 7}};
    for (const auto& side : kSides) {
        const bool textured = !box.texture.empty();
        // Bit 31 tells a side from a corner load, bit 30 says that texture coordinates follow.
        builder_put(out, 1u << 31 | u32(textured) << 30 | side[0] | side[1] << 6 | side[2] << 12 | side[3] << 18);
        if (textured) builder_put_all<u8>(out, {0, 0, 15, 0, 0, 15, 15, 15});
    }
    builder_put(out, 0u);
    return out;
}

inline std::vector<u8> sample_model(const std::vector<ModelBox>& boxes) {
    std::vector<u8> out(32);
    builder_put_all<u16>(out, {1, 1});
    builder_put(out, 8u);
    builder_put_all<u16>(out, {0, u16(boxes.size())});
    for (const ModelBox& box : boxes) {
        builder_put_all<u32>(out, {40, box.turn, box.place, box.colour});
        out.resize(out.size() + 16);
        // The name field is exactly eight bytes: "wall" is filled up with four zeros, and a longer
        // name would be cut.
        std::array<char, 8> texture{};
        box.texture.copy(texture.data(), texture.size());
        builder_put(out, texture);
        const std::vector<u8> commands = model_commands(box);
        builder_put(out, u32(commands.size()));
        builder_put_all(out, commands);
    }
    return out;
}

inline std::vector<u8> sample_hut() {
    // A turn is counted in 256ths here, so 32 is an eighth. The height is a 13-bit two's
    // complement number: -700 becomes 8192 - 700 = 7492, which sets the second box on top of the
    // first.
    constexpr u32 kEighthTurn = 32 << 8, kUp = u32(-700 & 0x1FFF) << 13;
    return sample_model({{500, -700, "wall"}, {250, -500, "", 0x2020F0, kEighthTurn, kUp}});
}

inline std::vector<u8> sample_texture() {  // 16 x 16 bricks with a window that one looks through
    std::vector<u8> out;
    // Each block's length counts its own 12 bytes of header, here with 16 colours of two bytes
    // behind it.
    builder_put_all<u32>(out, {16, 8, 12 + 32});
    builder_put_all<u16>(out, {0, 0, 16, 1});
    // Entry 0 stays a zero word, which the PlayStation leaves undrawn, and this makes the window.
    // The bricks use entry 9 and their joints entry 1.
    for (u32 i = 0; i < 16; ++i) builder_put(out, u16(i ? 31 << 10 | (20 + i) << 5 | 31 : 0));
    builder_put(out, u32(12 + 8 * 16));
    // The width counts 16-bit words, so 4 stands for 16 pixels or 8 bytes a row.
    builder_put_all<u16>(out, {0, 0, 4, 16});
    for (u32 y = 0; y < 16; ++y)
        for (u32 x = 0; x < 8; ++x) {
            const bool window = y > 4 && y < 10 && x > 2 && x < 5;
            // A byte holds two pixels. Every fourth row is a joint, and the upright joints move by
            // two bytes with each course: bytes 0 and 4, then 2 and 6.
            out.push_back(window ? 0 : y % 4 == 0 || (x + y / 4 * 2) % 4 == 0 ? 0x11 : 0x99);
        }
    return out;
}

// The level, with a hut at every base.
inline std::vector<u8> with_huts(const std::vector<u8>& level, const std::vector<u8>& hut = sample_hut()) {
    std::vector<PackageFile> files = bind_read(level, "the level");
    // Both lists are unpacked, changed and packed again from the inside out. The reference into
    // files stays good because no entry is added or removed.
    std::vector<u8>& models = files[builder_find_entry(files, "MDL.BND")].data;
    std::vector<PackageFile> lods = bind_read(models, "the models");
    lods[builder_find_entry(lods, "BSE_HOUSE.LOD")].data = hut;
    models = bind_write(lods);
    // The hut's texture becomes the only one in the level; its name matches the "wall" that
    // sample_hut asks for.
    files[builder_find_entry(files, "TIM.BND")].data =
        bind_write(std::vector<PackageFile>{{"WALL.TIM", sample_texture()}});
    return bind_write(files);
}
