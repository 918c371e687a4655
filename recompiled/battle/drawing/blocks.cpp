/*
 * Draws the blocks and crates of a sector and the build grid of a base through the GTE, whose
 * rotation, translation and light registers are shared by everything here. A cube moves the GTE's
 * origin to its place, projects its corners, and puts the faces that can be seen into the ordering
 * table by depth. Drawing spoils registers, so the functions for blocks and crates hand on a mask
 * of what changed, and gte_restore_view puts those parts back before the next object. The block
 * textures have to be loaded before the drawing.
 */
#include "battle/drawing/blocks.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/bombs.h"
#include "battle/blocks/drops.h"
#include "battle/drawing/polygons.h"
#include "battle/drawing/rings.h"
#include "battle/drawing/scene.h"
#include "battle/drawing/sprites.h"
#include "battle/drawing/units.h"
#include "battle/ground/queries.h"
#include "battle/level/entries.h"
#include "battle/match/match.h"
#include "battle/models/drawing.h"
#include "battle/models/matrices.h"
#include "battle/models/models.h"
#include "battle/objects/crates.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/team.h"
#include "sdk/drawing/gte.h"
#include "sys/match_settings.h"
#include "sys/textures.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

// --- Textures ----------------------------------------------------------------------------------------

namespace {

constexpr Text block_texture_name{0x800519A4}, cubes_texture_name{0x800519B0};
constexpr u32 kPlain = 0, kMega = 1, kChest = 2;

// Index and id name the same palette row in different units, so they have to move together. The
// change stays in the texture's palette record.
void move_palette(Ptr<TexturePalette> palette, s32 rows) {
    palette->index += rows;
    palette->id += rows * kPaletteRow;
}

}  // namespace

Ptr<TextureRef> eng_block_texture(u32 index) { return block_textures + std::min(index, kChest); }

void eng_block_textures_load(u16 rows) {
    const Ptr<NamedTexture> texture = sys_tex_find(block_texture_name);
    if (const Ptr<TexturePalette> palette = texture ? sys_tex_clut(texture) : Ptr<TexturePalette>{}) {
        // The steps of 1, 1 and -2 below cancel out, but this one stays. A second call on the same
        // palette record would shift it by `rows` again.
        move_palette(palette, rows);  // for the whole level
        eng_texref_from_image(block_textures + kPlain, texture, palette);
        move_palette(palette, 1);
        eng_texref_from_image(block_textures + kChest, texture, palette);
        move_palette(palette, 1);
        // Palette rows and texture numbers differ in order: mega is texture 1 but takes the third
        // row, chest is texture 2 and takes the second.
        eng_texref_from_image(block_textures + kMega, texture, palette);
        move_palette(palette, -2);
    }
    if (match_settings->level != kLevelOfCubes) return;
    if (const Ptr<NamedTexture> cubes = sys_tex_find(cubes_texture_name))
        eng_texref_from_image(cubes_texture, cubes, sys_tex_clut(cubes));
}

// --- Cubes -------------------------------------------------------------------------------------------

namespace {

constexpr s32 kCubeSize = 256;
constexpr Ptr<Ram<u8>> cube_faces{0x800519BC};                        // 4 corners of each of 6 faces
enum CubeFace : u32 { kFront, kRight, kBack, kLeft, kTop, kBottom };  // along -z, x, z, -x, -y, y
constexpr u32 kMostFaces = 3;                                         // that one can see of a cube

struct FaceOnScreen {
    std::array<u32, 4> vertices;
    u32 slot;
};

// A cube on the screen, for the GTE's matrix
class CubeOnScreen {
    u32 corners_[8];
    s16 depths_[8];  // of corners 0, 3, 4 and 7: two of each face

public:
    CubeOnScreen(s32 x, s32 y, s32 z, s32 size) {
        // The GTE projects three points at a time, so eight corners take three rounds, and corner
        // 7 fills the spare place. Corners 0 to 3 are in front and 4 to 7 behind; 0 is the left
        // upper front corner, 6 the right lower back one at x, y and z + size. cube_faces and
        // depth_of rely on this numbering.
        for (const auto& corners : {std::array{0, 3, 4}, std::array{5, 1, 2}, std::array{7, 6, 7}}) {
            for (u32 i = 0; i < 3; ++i) {
                const s32 corner = corners[i];
                const bool is_right = corner == 1 || corner == 3 || corner == 4 || corner == 6;
                const bool is_low = corner == 2 || corner == 3 || corner >= 6;
                gte_load_vertex(i, x + is_right * size, y + is_low * size, z + (corner >= 4) * size);
            }
            gte_execute(kGteProjectThree);
            for (u32 i = 0; i < 3; ++i) {
                corners_[corners[i]] = gte_read_data(kGteScreen0 + i);
                depths_[corners[i]] = s16(gte_read_data(kGteDepth1 + i));
            }
        }
    }

    // None when it is turned away, too near, too far or beside the screen.
    std::optional<FaceOnScreen> face(u32 number) const {
        const Ptr<Ram<u8>> corners = cube_faces + 4 * number;
        FaceOnScreen face;
        for (u32 i = 0; i < 4; ++i) face.vertices[i] = corners_[corners[i] & 7];
        // The clip command gives the signed area of the first three points on the screen. Zero or
        // less means that the face is seen from behind or edge-on.
        for (u32 i = 0; i < 3; ++i) gte_write_data(kGteScreen0 + i, face.vertices[i]);
        gte_execute(kGteClip);
        if (s32(gte_read_data(kGteMac0)) <= 0) return {};
        const auto& [a, b, c, d] = face.vertices;
        const u32 depth = depth_of(number);
        if (depth < 16 || depth >= 0x2000 || !is_on_screen({a, b, c, d})) return {};
        // Bits 14 and 30, one in each coordinate, are replaced by flags from sides_beyond. The GPU
        // reads the low 11 bits of a coordinate, so the vertex doesn't move.
        for (u32& vertex : face.vertices) vertex = (vertex & 0xBFFFBFFF) | (sides_beyond(vertex) & 0x40004000);
        face.slot = depth >> 2;
        return face;
    }

private:
    u32 depth_of(u32 face) const {
        // Each pair lies diagonally across its face, so half their sum is the depth of its middle.
        // The shift by 3 makes that a quarter: 1000 and 1400 give 300, and face() then picks slot
        // 75. Two positive depths give at most 8191, so the limit 0x2000 in face() catches
        // negative sums, which the cast turns into 0xE000 or more.
        constexpr u8 kCorners[6][2] = {{0, 3}, {3, 4}, {7, 4}, {0, 7}, {4, 0}, {3, 7}};
        return u16((depths_[kCorners[face][0]] + depths_[kCorners[face][1]]) >> 3);
    }
};

// The colours of a cube's faces in the GTE's light.
struct FaceColours {
    u32 of[6];

    // The GTE copies the top byte of its colour register into each result, so every face colour
    // already carries the drawing command. The light matrix must be turned for the cube before
    // this runs.
    explicit FaceColours(u32 command) {
        gte_write_data(kGteColour, command | 0x808080);
        light(4096, {kRight, kBottom, kBack});
        light(-4096, {kLeft, kTop, kFront});
    }

private:
    // The normals go in as x, y, z, and `faces` has to name the faces in that order. 4096 is a
    // length of one; its negative gives the three opposite faces.
    void light(s32 one, const std::array<CubeFace, 3>& faces) {
        gte_load_vertex(0, one, 0, 0);
        gte_load_vertex(1, 0, one, 0);
        gte_load_vertex(2, 0, 0, one);
        gte_execute(kGteLightThreeColouredNormals);
        for (u32 i = 0; i < 3; ++i) of[faces[i]] = gte_read_data(kGteColour0 + i);
    }
};

// Turns the point by the current rotation, adds the current translation and makes the sum the new
// translation. A second call would therefore start from the first one's place, so the view has to
// be restored in between, and the rotation must still be the view's.
void move_to(s32 x, s32 y, s32 z) {
    gte_load_vertex(0, x, y, z);
    gte_execute(gte_multiply(kGteByRotation, kGteOfVertex0, kGtePlusTranslation));
    const Vector place = gte_mac();
    gte_load_translation(place.x, place.y, place.z);
}

// The GTE's matrix, or its light, as seen from what is turned by this one.
void turn_gte(GteControl registers, GteMatrix by, const RotationMatrix& turn) {
    const auto& [x, y, z] = turn.rows;
    const auto column = [&](s32 a, s32 b, s32 c) {
        gte_load_ir(a, b, c);
        gte_execute(gte_multiply(by, kGteOfIr));
        return gte_ir();
    };
    // All three columns are worked out before a register is written, because the multiplication
    // reads the very matrix that is being replaced.
    const Vector a = column(x.x, y.x, z.x), b = column(x.y, y.y, z.y), c = column(x.z, y.z, z.z);
    const u32 words[] = {packet_pair(a.x, b.x), packet_pair(c.x, a.y), packet_pair(b.y, c.y), packet_pair(a.z, b.z),
                         u32(c.z)};
    for (u32 i = 0; i < 5; ++i) gte_write_control(registers + i, words[i]);
}

// The upright axis leans to this one; the others stay.
void tilt_gte(const ShortVector& up) {
    // Replaces the second column of the rotation, the second element in each row, and keeps the
    // register halves beside it. The cube is sheared rather than turned; an axis of 0, 4096, 0
    // would change nothing.
    const Vector axis = gte_rotate(vector_of(up));
    const auto word = [](u32 i) { return gte_read_control(kGteRotation + i); };
    gte_write_control(kGteRotation, packet_pair(s32(word(0)), axis.x));
    gte_write_control(kGteRotation + 2, (word(2) & 0xFFFF0000) | (u32(axis.y) & 0xFFFF));
    gte_write_control(kGteRotation + 3, packet_pair(s32(word(3)), axis.z));
}

}  // namespace

u32 eng_draw_cube(Ptr<Placement> placement, Ptr<ShortVector> up, Ptr<TextureRef> texture) {
    const Point &position = placement->position, &angles = placement->angles;
    // Up has length 4096, so a 32nd of it is 128, half a cube: the position is where the cube
    // stands, and the origin goes to its middle. y grows downwards, so subtracting lifts. This
    // comes before any turn, as the position is in the world's axes.
    move_to(position.x - up->x / 32, position.y - up->y / 32, position.z - up->z / 32);
    u32 changed = kTranslationChanged;
    // A turned block uses its whole matrix, and its light has to turn along or the faces would be
    // shaded as if it stood straight. An upright one can just lean, which leaves the light alone.
    if (angles.x || angles.y || angles.z) {
        turn_gte(kGteLight, kGteByLight, placement->matrix);
        turn_gte(kGteRotation, kGteByRotation, placement->matrix);
        changed = kAllChanged;
    } else if (up->x || up->y != 4096 || up->z) {
        tilt_gte(*up);
        changed |= kRotationChanged;
    }

    const FaceColours colours(kDrawQuad | kDrawTextured);
    const s32 size = texture == block_textures + kChest ? 2 * kCubeSize : kCubeSize;
    const CubeOnScreen cube(-size / 2, -size / 2, -size / 2, size);
    for (u32 i = 0, drawn = 0; i < 6 && drawn < kMostFaces; ++i)
        if (const auto face = cube.face(i)) {
            draw_textured_quad(face->slot, colours.of[i], face->vertices, *texture);
            ++drawn;
        }
    return changed;
}

// --- Blocks of cubes ---------------------------------------------------------------------------------

namespace {

// How many cubes lie along each axis, or the place of one among them
struct Cells {
    u32 x, y, z;
};
// Two bits for each axis: 21 is 1 + 4 + 16, a single cube, and 54 is 2 + 4 + 48, or 2 wide, 1 high
// and 3 deep.
Cells cells_of(u16 size) { return {size & 3u, size >> 2 & 3u, size >> 4 & 3u}; }

// y counts from the top layer down, so the upper side is at y 0. The callers stop at kTop, so the
// default never has to answer for the bottom.
bool is_outside(u32 face, const Cells& cell, const Cells& count) {
    switch (face) {
        case kFront: return cell.z == 0;
        case kRight: return cell.x == count.x - 1;
        case kBack: return cell.z == count.z - 1;
        case kLeft: return cell.x == 0;
        default: return cell.y == 0;
    }
}

// A side of a block shows the whole texture once, and each cube its part of it.
std::array<u32, 4> texels_of(u32 face, const Cells& cell, const Cells& count) {
    constexpr Ptr<Ram<u16>> cube_texels{0x800519D4};  // where cubes begin and end: 2 for 1 cube, 3 for 2, 4 for 3
    const auto along = [=](u32 cubes) { return cube_texels + (cubes == 1 ? 0 : cubes == 2 ? 2 : 5); };
    const bool is_sideways = face == kRight || face == kLeft, is_mirrored = face == kBack || face == kLeft;
    const u32 column = is_sideways ? cell.z : cell.x, row = face == kTop ? cell.z : cell.y;
    const Ptr<Ram<u16>> across = along(is_sideways ? count.z : count.x), down = along(face == kTop ? count.z : count.y);
    // Seen from behind or from the left, the axis runs the other way across the screen, so the two
    // edges swap. For the second of 2 cubes, the front takes entries 3 and 4 of the table as left
    // and right, the back 4 and 3.
    const u32 left = across[column + is_mirrored] & 0xFF, right = across[column + !is_mirrored] & 0xFF;
    const u32 top = down[row + (face == kTop)] & 0xFF00, bottom = down[row + (face != kTop)] & 0xFF00;
    return {top | left, top | right, bottom | left, bottom | right};
}

void for_each_cell(const Cells& count, auto visit) {
    for (u32 x = 0; x < count.x; ++x)
        for (u32 y = 0; y < count.y; ++y)
            for (u32 z = 0; z < count.z; ++z)
                visit(Cells{x, y, z},
                      CubeOnScreen(s32(x) * kCubeSize, s32(y) * kCubeSize, s32(z) * kCubeSize, kCubeSize));
}

}  // namespace

u32 eng_draw_cube_block(Ptr<ShortVector> position, u16 size, Ptr<TextureRef> texture) {
    const Cells count = cells_of(size);
    const FaceColours colours(kDrawQuad | kDrawTextured | (texture == cubes_texture ? u32(kDrawBlended) : 0u));
    // The position is the middle of the block's underside, while cells count from the upper low
    // corner. A block 3 wide and 1 high starts at x - 384 and y - 256.
    move_to(position->x - s32(count.x) * kCubeSize / 2, position->y - s32(count.y) * kCubeSize,
            position->z - s32(count.z) * kCubeSize / 2);
    for_each_cell(count, [&](const Cells& cell, const CubeOnScreen& cube) {
        // Sides between two cubes of the block are skipped, and the loop ends at kTop, so the
        // underside is never drawn.
        for (u32 i = kFront, drawn = 0; i <= kTop && drawn < kMostFaces; ++i) {
            const auto face = is_outside(i, cell, count) ? cube.face(i) : std::nullopt;
            if (!face) continue;
            draw_textured_quad(face->slot, colours.of[i], face->vertices, *texture, texels_of(i, cell, count));
            ++drawn;
        }
    });
    return kTranslationChanged;
}

// --- What a team builds ------------------------------------------------------------------------------

namespace {

Cells cells_of_item(CpuState& cpu, u16 item) {
    const StackLocal<Ram<u16>> columns(cpu), layers(cpu), rows(cpu);
    game_build_item_size(item, columns, layers, rows);
    return {*columns, *layers, *rows};
}

// Between two cubes there is nothing to see.
bool is_between_two(u32 face, const Cells& cell, const Cells& count) {
    // Inner sides are dropped just where an axis has 2 cubes; with 3 they are still drawn.
    const bool has_two = face == kTop ? count.y == 2 : face == kFront || face == kBack ? count.z == 2 : count.x == 2;
    return has_two && !is_outside(face, cell, count);
}

}  // namespace

void eng_draw_build_grid(CpuState& cpu, Ptr<TeamBase> base) {
    cpu_enter(cpu);
    if (!base || base->is_closed || !base->owner) return;
    const Cells count = cells_of_item(cpu, u16(base->owner->building_item));
    if (!count.x) return;
    constexpr Ptr<Ram<u32>> colours{0x800519E8};  // by side
    const u32 colour = colours[base->owner->side] | kDrawQuad | kDrawBlended;
    const s32 x = base->grid_x, z = base->grid_z;
    gte_restore_view(kRotationChanged | kTranslationChanged);
    // Puts the origin at the top layer over the low corner of the grid, so the lowest layer rests
    // on the ground as measured at that corner.
    move_to(x, ground_height_at(x, z) - s32(count.y) * kCubeSize, z);
    for_each_cell(count, [&](const Cells& cell, const CubeOnScreen& cube) {
        // Cubes count from the top down but the base's layers from the ground up: of 3 layers, y 0
        // is layer 2. A cell that already holds a block gets no cube.
        const u32 layer = count.y - 1 - cell.y;
        if (base->cells[9 * layer + 3 * cell.z + cell.x]) return;
        for (u32 i = kFront, drawn = 0; i <= kTop && drawn < kMostFaces; ++i) {
            const auto face = is_between_two(i, cell, count) ? std::nullopt : cube.face(i);
            if (!face) continue;
            const auto& [a, b, c, d] = face->vertices;
            // An untextured quad can't name its own way of blending, so the drawing mode goes in
            // front of it in the same packet.
            ordering_draw(face->slot, {drawing_mode(kBlendHalf), colour, a, b, c, d});
            ++drawn;
        }
    });
}

// --- The blocks of a sector --------------------------------------------------------------------------

namespace {

// Floats over the place where a block comes down, larger for a chest.
void draw_drop_marker(CpuState& cpu, Ptr<Block> block) {
    const Ptr<ModelPart> part = model_part(*drop_marker);
    const bool is_chest = block->flags & kBlockIsChest;
    gte_restore_view(kAllChanged);
    // This writes into the block itself, and it happens before the test for a model, so the height
    // is kept up even when no marker can be drawn.
    block->drop_point.y = s16(block->position.y - (is_chest ? 1024 : 768));
    if (!part) return;
    const Ptr<ShortVector> angles{FIELD(block, pitch).address};
    if (!is_chest) {
        eng_model_draw_at_angles(cpu, part, angles, FIELD(block, drop_point), kModelIsLit);
        return;
    }
    const StackLocal<Transform> matrix(cpu);
    const StackLocal<RotationMatrix> turn(cpu), object_lights(cpu);
    eng_matrix_turn_zyx(angles, turn);
    place_model(matrix, block->drop_point.x, block->drop_point.y, block->drop_point.z);
    turn_model(matrix, turn, object_lights, kModelIsLit);
    // Makes the marker half as large again, 4096 becoming 6144. turn_model has run by now with the
    // unscaled turn, and the translation isn't touched, so the marker grows in place.
    for (ShortVector& row : matrix->rotation.rows)
        row.set(s16(row.x + (row.x >> 1)), s16(row.y + (row.y >> 1)), s16(row.z + (row.z >> 1)));
    eng_node_draw(cpu, part, model_node(part, 0), {}, kModelIsLit, matrix, object_lights);
}

u32 draw_bomb(CpuState& cpu, Ptr<Bomb> bomb, u32 changed) {
    // Without a model the old mask goes back, which at worst restores more than is needed.
    if (const Ptr<ModelPart> part = model_part(bomb->model))
        changed = eng_model_draw_at_object(cpu, part, {FIELD(bomb, position).address}, {}, kModelIsLit, 0, 0);
    if (bomb->flags & kBlockIsLit) eng_draw_countdown(cpu, u32(bomb->fuse / kFramesPerSecond), bomb);
    return changed;
}

u32 draw_block(CpuState& cpu, Ptr<Block> block, u32 changed) {
    constexpr u16 kOneCube = 21;
    const Ptr<Point> position = FIELD(block, position);
    const u32 flags = block->flags;
    gte_restore_view(changed);
    // Blocks of several cubes leave here, so shadow, bomb model and drop marker are for single
    // cubes alone.
    if (block->size != kOneCube) return eng_draw_cube_block(position, block->size, block->texture);

    constexpr u32 kIsOffTheGround = kObjectFalls | kObjectIsHeld | kObjectIsCargo;
    if (block->object_flags & kIsOffTheGround || flags & kBlockDrops)
        eng_draw_shadow(cpu, position, flags & kBlockIsChest ? 500 : 250, false);
    changed = flags & kBlockIsBomb ? draw_bomb(cpu, block.as<Bomb>(), changed)
                                   : eng_draw_cube({position.address}, FIELD(block, up), block->texture);
    if (!(flags & kBlockDrops)) return changed;
    draw_drop_marker(cpu, block);
    return kAllChanged;
}

u32 eng_draw_blocks(CpuState& cpu, Ptr<Block> first, u32 changed) {
    cpu_enter(cpu);
    // A block that isn't drawn leaves the mask as it is, so what an earlier one changed is still
    // restored before the next that is drawn.
    for (Ptr<Block> block = first; block; block = block->next.as<Block>(), cpu_turn(cpu))
        if (block->object_flags & kObjectIsDrawn) changed = draw_block(cpu, block, changed);
    return changed;
}

u32 eng_draw_nothing() { return 0; }

// --- The crates of a sector --------------------------------------------------------------------------

constexpr u32 kUntinted = 0x808080;

// Brightness sets size as well as colour: 200 with radius 130 gives radii of 330 and 450 and the
// grey 0xC8C8C8.
void draw_ring(Ptr<ShortVector> centre, s32 brightness, s32 radius, u32 outer_colour) {
    const s32 light = std::clamp(brightness, 0, 255);
    eng_draw_ring(light + radius, light + radius + 120, u32(light) * 0x010101, outer_colour, kRingCone, kBlendAdd,
                  centre, 0);
}

// In a ring that throbs.
u32 draw_crate_model(CpuState& cpu, Ptr<Crate> crate, u32 changed) {
    constexpr u32 kDarkRed = 0x000040;
    if (!crate->model) return changed;
    const Ptr<Point> position = FIELD(crate, position);
    if (!(crate->object_flags & kObjectFalls)) {
        // The heading drives the throb. With 4096 as one, the sine adds -64 to 64, so the
        // brightness goes from 128 to 256, and draw_ring cuts it at 255.
        const s32 sine = sine_table[2 * (crate->heading & 0x7FF)].sine;
        draw_ring(position, (sine >> 6) + 192, 130, kDarkRed);
    }
    const Ptr<ModelPart> part = model_part(crate->model);
    if (!part) return changed;
    // eng_draw_crates leaves the lights out when it restores the view, as crates drawn as pictures
    // do without them; a model needs them back first.
    gte_restore_view(kLightsChanged);
    const Ptr<Placement> place{position.address};
    if (crate->entry->category != kEntryWeapon)
        return eng_model_draw_at_object(cpu, part, place, {}, kModelIsLit, 0, 0);
    eng_model_part_draw(cpu, part, place, crate->flags & kCrateFlashes ? kModelIsFlat : kModelIsLit);
    return kAllChanged;
}

// Over a ring on the ground that fades with the height.
void draw_crate_picture(CpuState& cpu, Ptr<Crate> crate) {
    constexpr s32 kLift = 128;
    constexpr u32 kDarkGreen = 0x004000;
    const Ptr<LevelEntry> entry = crate->entry;
    const Point& position = crate->position;
    const Vector middle{position.x, s16(position.y - kLift), position.z};
    if (entry->number == kChestCrate) {
        draw_billboard(middle, 350, u16(chest_picture(*crate)), kOpaque, kUntinted);
        return;
    }
    const bool is_random = entry->number == kFirstRandomCrate || entry->number == kSecondRandomCrate;
    if (!(crate->object_flags & kObjectFalls) && !is_random) {
        const StackLocal<Point> ground(cpu);
        ground->set(position.x, s16(ground_height_at(position.x, position.z)), position.z);
        // The middle is 128 above the crate's position, so a crate on the ground gets 256 - 128 =
        // 128. From 256 above the ground on, draw_ring clamps the brightness to 0.
        draw_ring(ground, 256 - std::abs(middle.y - ground->y), 100, kDarkGreen);
    }
    draw_billboard(middle, 256, entry->icon, kOpaque, kUntinted);
}

u32 eng_draw_crates(CpuState& cpu, Ptr<Crate> first, u32 changed) {
    cpu_enter(cpu);
    for (Ptr<Crate> crate = first; crate; crate = crate->next.as<Crate>(), cpu_turn(cpu)) {
        if (!(crate->object_flags & kObjectIsDrawn)) continue;
        gte_restore_view(changed & ~u32(kLightsChanged));
        if (crate->entry->category == kEntryCrate) draw_crate_picture(cpu, crate);
        else changed = draw_crate_model(cpu, crate, changed);
    }
    return changed;
}

}  // namespace

// eng_draw_blocks, eng_draw_crates and eng_draw_nothing are in an unnamed namespace, so code
// outside can reach them through their addresses here but not by name.
static const TranslatedFunctions functions(kEng, {
    {0x800947AC, translated<eng_block_texture>},
    {0x800971F8, translated<eng_draw_blocks>},
    {0x800975A8, translated<eng_draw_crates>},
    {0x80097C98, translated<eng_draw_nothing>},
    {0x80098A18, translated<eng_block_textures_load>},
    {0x80098B58, translated<eng_draw_cube>},
    {0x800993F0, translated<eng_draw_cube_block>},
    {0x8009A15C, translated<eng_draw_build_grid>},
});
