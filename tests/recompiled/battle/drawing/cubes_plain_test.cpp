// Cubes and blocks of them against a plain version of their drawing, word by word.
#include "battle/drawing/blocks.h"
#include "sdk/random.h"
#include "tests/recompiled/drawing_fixture.h"

#include <array>

namespace {

using Words = std::array<u32, 9>;

// Holds the plain version. light() fills colours by face, project() fills screen and depths by
// corner, and add() makes a packet from them, so both have to run before it. They work with the
// matrices that are in the GTE at the time.
struct PlainCubes : DrawingFixture {
    struct Face {
        u32 slot;
        Words words;
    };
    std::vector<Face> expected;
    u32 screen[8], colours[6];
    s32 depths[8];

    static s32 any(s32 least, s32 most) { return least + s32(sdk_rand() % u32(most - least + 1)); }
    static u8 corner(u32 face, u32 i) { return *Ptr<Ram<u8>>{0x800519BC + 4 * face + i}; }
    static u32 span(u32 entry) { return *Ptr<Ram<u16>>{0x800519D4 + 2 * entry}; }

    // Lights the normals along x, y and z, then their opposites, and files each result under its
    // face: 1, 5, 2 and 3, 4, 0. The command travels in the top byte of the colour, so a result is
    // already the first word of a packet.
    void light(u32 code) {
        gte_write_data(kGteColour, code << 24 | 0x808080);
        const u32 faces[2][3] = {{1, 5, 2}, {3, 4, 0}};
        for (u32 i = 0; i < 2; ++i) {
            const s32 one = i ? -4096 : 4096;
            gte_load_vertex(0, one, 0, 0);
            gte_load_vertex(1, 0, one, 0);
            gte_load_vertex(2, 0, 0, one);
            gte_execute(kGteLightThreeColouredNormals);
            for (u32 k = 0; k < 3; ++k) colours[faces[i][k]] = gte_read_data(kGteColour0 + k);
        }
    }
    // Makes the turned point the new translation, so the vertices that follow are relative to it.
    // It needs the rotation of the view and therefore comes before any other rotation is loaded.
    static void move_to(s32 x, s32 y, s32 z) {
        gte_load_vertex(0, x, y, z);
        gte_execute(gte_multiply(kGteByRotation, kGteOfVertex0, kGtePlusTranslation));
        for (u32 i = 0; i < 3; ++i) gte_write_control(kGteTranslation + i, gte_read_data(kGteMac1 + i));
    }
    void project(s32 x, s32 y, s32 z, s32 size) {
        const s32 at[8][3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 1}, {0, 0, 1}, {1, 1, 1}, {0, 1, 1}};
        for (u32 i = 0; i < 8; ++i) {
            gte_load_vertex(0, x + size * at[i][0], y + size * at[i][1], z + size * at[i][2]);
            gte_execute(kGteProject);
            screen[i] = gte_read_data(kGteScreen2);
            depths[i] = s16(gte_read_data(kGteDepth3));
        }
    }
    // True: it is drawn.
    bool add(u32 face, const TextureRef& t, const std::array<u32, 4>& texels) {
        // Two opposite corners of each face, whose depths stand for the whole face.
        const u32 pairs[6][2] = {{0, 3}, {4, 3}, {4, 7}, {0, 7}, {0, 4}, {3, 7}};
        u32 v[4], all = ~0u;
        for (u32 i = 0; i < 4; ++i) v[i] = screen[corner(face, i)];
        const auto x = [&](u32 i) { return s64{s16(v[i])}; };
        const auto y = [&](u32 i) { return s64{s16(v[i] >> 16)}; };
        // Twice the signed area of the first three corners. It is positive when they run clockwise
        // on the screen; faces turned away or seen edge-on are dropped.
        if (x(0) * (y(1) - y(2)) + x(1) * (y(2) - y(0)) + x(2) * (y(0) - y(1)) <= 0) return false;
        // A quarter of the mean of both depths: 1500 and 1500 give 3000 >> 3 = 375, which goes
        // into slot 375 >> 2 = 93.
        const u32 depth = u16((depths[pairs[face][0]] + depths[pairs[face][1]]) >> 3);
        if (depth < 16 || depth >= 0x2000) return false;
        const u32 bound = *Ptr<Ram<u32>>{0x1F8003F4};
        // Bit 14 of each half is replaced by whether the corner lies past the bound. A bit left in
        // all means that the four corners are off the same side. The changed words also go into
        // the packet, where the GPU reads just the lowest 11 bits of a coordinate.
        for (u32& w : v) all &= w = (w & 0xBFFFBFFF) | ((bound - w) & 0x40004000);
        if (all & 0xC000C000) return false;
        const u32 base = (t.u | t.v << 8) & 0xFFFF;
        expected.push_back(
            {depth >> 2,
             {colours[face], v[0], (u32(t.clut) << 16 | base) + texels[0], v[1], (u32(t.page) << 16 | base) + texels[1],
              v[2], (base + texels[2]) & 0xFFFF, v[3], (base + texels[3]) & 0xFFFF}});
        return true;
    }

    void draw_block(const Point& at, u32 size, Ptr<TextureRef> texture) {
        // Two bits for each direction, so a block has 0 to 3 cubes along it, and none at all if
        // one count is 0.
        const u32 nx = size & 3, ny = size >> 2 & 3, nz = size >> 4 & 3;
        light(texture.address == 0x800BDBEC ? 0x2E : 0x2C);
        // The position is the middle of the side with the largest y: half the width and depth are
        // taken off, but the full height.
        move_to(at.x - s32(nx) * 128, at.y - s32(ny) * 256, at.z - s32(nz) * 128);
        // First entry of the texture borders for a count: one cube needs entries 0 and 1, two need
        // 2 to 4, three need 5 to 8. So one picture is spread over the whole side.
        const u32 groups[] = {5, 0, 2, 5}, gx = groups[nx], gy = groups[ny], gz = groups[nz];
        for (u32 x = 0; x < nx; ++x)
            for (u32 y = 0; y < ny; ++y)
                for (u32 z = 0; z < nz; ++z) {
                    project(s32(256 * x), s32(256 * y), s32(256 * z), 256);
                    // Faces between neighbouring cubes are left out. Face 5, the one with the
                    // largest y, is not listed and so not drawn for blocks.
                    const bool outside[] = {z == 0, x == nx - 1, z == nz - 1, x == 0, y == 0};
                    // Left, right, top and bottom border of each face. Faces 2 and 3 run backwards
                    // across, face 4 backwards from top to bottom.
                    const u32 spans[5][4] = {{gx + x, gx + x + 1, gy + y, gy + y + 1},
                                             {gz + z, gz + z + 1, gy + y, gy + y + 1},
                                             {gx + x + 1, gx + x, gy + y, gy + y + 1},
                                             {gz + z + 1, gz + z, gy + y, gy + y + 1},
                                             {gx + x, gx + x + 1, gz + z + 1, gz + z}};
                    for (u32 face = 0, count = 0; face < 5 && count < 3; ++face) {
                        if (!outside[face]) continue;
                        const u32 left = span(spans[face][0]) & 0xFF, right = span(spans[face][1]) & 0xFF;
                        const u32 top = span(spans[face][2]) & 0xFF00, bottom = span(spans[face][3]) & 0xFF00;
                        count += add(face, *texture, {top | left, top | right, bottom | left, bottom | right});
                    }
                }
    }

    void draw_cube(const Placement& place, const ShortVector& up, Ptr<TextureRef> texture) {
        const Point& at = place.position;
        // With an up of 4096 this is 128, half a cube, so the cube stands on its position.
        move_to(at.x - up.x / 32, at.y - up.y / 32, at.z - up.z / 32);
        // The GTE packs two elements of a matrix into each register, and the ninth has one for
        // itself.
        const auto element = [](u32 first, u32 i) { return s32(s16(gte_read_control(first + i / 2) >> (i % 2 * 16))); };
        const auto load = [](u32 first, const s32(&m)[9]) {
            for (u32 i = 0; i < 9; i += 2)
                gte_write_control(first + i / 2, (u32(m[i]) & 0xFFFF) | (i < 8 ? u32(m[i + 1]) << 16 : 0));
        };
        // A row times a vector in 4096ths, kept within 16 bits as the GTE does.
        const auto times = [](const s32(&m)[9], u32 row, s32 x, s32 y, s32 z) {
            const s64 sum = s64{m[3 * row]} * x + s64{m[3 * row + 1]} * y + s64{m[3 * row + 2]} * z;
            return s32(std::clamp<s64>(sum >> 12, -32768, 32767));
        };
        if (place.angles.x || place.angles.y || place.angles.z) {
            const ShortVector(&r)[3] = place.matrix.rows;
            // A turned cube turns the light matrix, from register 8, as well as the rotation from
            // 0. Otherwise its shading would not follow its sides.
            for (const u32 first : {8, 0}) {
                s32 m[9], product[9];
                for (u32 i = 0; i < 9; ++i) m[i] = element(first, i);
                for (u32 row = 0; row < 3; ++row) {
                    product[3 * row] = times(m, row, r[0].x, r[1].x, r[2].x);
                    product[3 * row + 1] = times(m, row, r[0].y, r[1].y, r[2].y);
                    product[3 * row + 2] = times(m, row, r[0].z, r[1].z, r[2].z);
                }
                load(first, product);
            }
        } else if (up.x || up.y != 4096 || up.z) {
            s32 m[9], tilted[9];
            for (u32 i = 0; i < 9; ++i) m[i] = tilted[i] = element(0, i);
            // A tilt replaces just the y axis, so the cube is sheared rather than turned, and the
            // light matrix stays.
            for (u32 row = 0; row < 3; ++row) tilted[3 * row + 1] = times(m, row, up.x, up.y, up.z);
            load(0, tilted);
        }
        // Comes after the matrices are loaded, because the colours depend on the light matrix.
        light(0x2C);
        // This one texture belongs to a cube of twice the size. The shift along up above is the
        // same for both sizes.
        const s32 half = texture.address == 0x800BDBE4 ? 256 : 128;
        project(-half, -half, -half, 2 * half);
        for (u32 face = 0, count = 0; face < 6 && count < 3; ++face)
            count += add(face, *texture, {0, 0x3F, 0x3F00, 0x3F3F});
    }
};

TEST_F(PlainCubes, AreDrawnAlike) {
    const Ptr<Placement> place = make<Placement>();
    const Ptr<Point> up = make<Point>(), angles = make<Point>();
    const u32 memory_start = current_frame().next_packet;
    const auto turn = [&](Ptr<RotationMatrix> matrix) {
        const s16 x = s16(any(0, 4095)), y = s16(any(0, 4095)), z = s16(any(0, 4095));
        angles->set(x, y, z);
        eng_matrix_turn_zyx(angles, matrix);
    };
    for (u32 i = 0; i < 4; ++i) {
        const Ptr<TextureRef> texture = block_textures + i;
        texture->clut = u16(0x7B40 + i);
        texture->page = u16(10 + i);
        texture->u = u16(64 * i);
        texture->v = 192;
    }
    u32 faces = 0;
    for (u32 round = 0; round < 2000; ++round) {
        turn(FIELD(drawn_view, camera.rotation));
        drawn_view->camera.z = any(600, 6000);
        const s32 x = any(-1500, 1500), y = any(-1500, 1500), z = any(-1500, 1500);
        place->position.set(s16(x), s16(y), s16(z));
        // The angles just tell whether the matrix counts; the turn itself is the random matrix
        // below. Rounds 0, 3, 6 are turned, 1, 4, 7 tilted and the others upright.
        place->angles.set(0, 0, s16(round % 3 == 0));
        turn(FIELD(place, matrix));
        up->set(0, 4096, 0);
        if (round % 3 == 1) up->set(s16(any(-2000, 2000)), 3500, -300);
        // As odd rounds draw blocks, these get textures 1 and 3 and single cubes get 0 and 2.
        const Ptr<TextureRef> texture = block_textures + round % 4;
        const u16 size = u16(any(0, 63));
        const bool is_block = round % 2;

        current_frame().next_packet = memory_start;
        gte_restore_view(kAllChanged);
        std::vector<Words> words, plain;
        for (const Packet packet : drawn([&] {
                 if (is_block) eng_draw_cube_block(FIELD(place, position), size, texture);
                 else eng_draw_cube(place, up, texture);
             })) {
            Words& face = words.emplace_back();
            // The upper halves of the last two texture words mean nothing to the GPU, so they are
            // not compared.
            for (u32 i = 0; i < 9; ++i) face[i] = packet[i + 1] & (i == 6 || i == 8 ? 0xFFFF : ~0u);
        }
        // The drawing has changed the matrices in the GTE, and the plain version has to start from
        // the same view.
        gte_restore_view(kAllChanged);
        expected.clear();
        if (is_block) draw_block(place->position, size, texture);
        else draw_cube(*place, *up, texture);
        std::ranges::reverse(expected);
        std::ranges::stable_sort(expected, std::ranges::greater{}, &Face::slot);
        for (const Face& face : expected) plain.push_back(face.words);
        ASSERT_EQ(words, plain) << "round " << round << ", size " << size;
        faces += u32(words.size());
    }
    EXPECT_GT(faces, 2500u);
}

}  // namespace
