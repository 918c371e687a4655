/*
 * Renders a level's ground and objects into a picture, seen from a given camera. Corners are
 * projected to the screen, triangles are filled into a grid of samples twice as fine as the
 * picture, and each sample keeps what is nearest to the eye. Objects store their final colour
 * there, while ground stores its cell and the place in it, so that its texture and light are
 * looked up at the end for what is still seen. Four samples are then averaged into a pixel.
 * Drawing must be finished before the picture is taken.
 */
#include "levels/pictures/level_scene.h"

#include "levels/pictures/ground_texel.h"
#include "levels/pictures/scene_objects.h"

#include <algorithm>

namespace {

using Vector = BuilderVector;

Vector operator-(const Vector& a, const Vector& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }
Vector cross(const Vector& a, const Vector& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

// --- The camera ------------------------------------------------------------------------------------------------------

constexpr s32 kFiner = 2;  // samples to a pixel, in each direction
constexpr s32 kColumns = kPictureWidth * kFiner, kRows = kPictureHeight * kFiner;
// The middle of sample n is at 16 * n + 8.
constexpr s64 kStep = 16;  // places on the screen count 16ths of a sample

struct ScreenPoint {
    s64 x, y;
    s64 nearness;  // 0: too near or behind the camera, not drawn
};

// The axes are scaled by kBuilderOne. Looking along +z, `right` is +x and `up` is +y; `up` is the
// cross product of `forward` and `right`, shortened because right[1] is 0.
struct Camera {
    Vector eye, forward, right, up;
    s64 focal_length;

    explicit Camera(const LoadingCamera& from) : focal_length(from.focal_length) {
        const Vector target{from.target[0], from.target[1], from.target[2]};
        eye = {from.eye[0], from.eye[1], from.eye[2]};
        const auto [x, y, z] = target - eye;
        // `along` is the distance on the level plane. It is 0 also when eye and target coincide,
        // so the test below keeps both divisions from zero.
        const s64 distance = builder_isqrt(x * x + y * y + z * z), along = builder_isqrt(x * x + z * z);
        if (along == 0 || focal_length <= 0) throw Fail("the camera: looking straight up or down, or no focal length");
        constexpr s64 one = kBuilderOne;
        forward = {x * one / distance, y * one / distance, z * one / distance};
        right = {z * one / along, 0, -x * one / along};
        up = {forward[1] * right[2] / one, (right[0] * forward[2] - forward[0] * right[2]) / one,
              -(right[0] * forward[1] / one)};
    }

    // `depth` and the products in `screen` carry the same factor kBuilderOne, which cancels out,
    // so the focal length counts in picture pixels. Screen rows run downwards, hence the minus for
    // `up`.
    ScreenPoint project(const Vector& point) const {
        constexpr s64 kNearest = 256 * kBuilderOne, kScale = kStep * kFiner;
        const Vector away = point - eye;
        const s64 depth = dot(away, forward);
        if (depth < kNearest) return {};
        const auto screen = [&](const Vector& axis) {
            return builder_floor_div(kScale * focal_length * dot(away, axis), depth);
        };
        // One over the depth, unlike the depth itself, changes evenly across a triangle on the
        // screen, so it can be mixed from the corners.
        return {kScale * kPictureWidth / 2 + screen(right), kScale * kPictureHeight / 2 - screen(up),
                (s64(1) << 38) / depth};
    }
};

// --- Drawing ---------------------------------------------------------------------------------------------------------

struct Weights {  // how much each corner has of a sample, as the eye sees it
    std::array<s64, 3> corner;
    s64 sum;

    // Since the corners' shares include their nearness, values mixed here follow the perspective
    // and do not swim across slanted faces. `sum` must be above 0, which draw_triangle checks
    // before it paints.
    s64 mix(s64 a, s64 b, s64 c, s64 scale = 1) const {
        return (corner[0] * a + corner[1] * b + corner[2] * c) * scale / sum;
    }
};

struct Sample {
    // 0 is further than anything drawn. `east` and `north` hold values once `cell` is 0 or more,
    // `colour` once it is kObject.
    s64 nearness = 0;
    s16 cell = kEmpty;  // what is seen of the ground: a cell, and the place in it
    u16 east, north;
    u16 colour;  // of an object

    static constexpr s16 kEmpty = -1, kObject = -2;
};
constexpr s64 kCellParts = 1024;

struct Scene {
    const LevelView& view;
    Camera camera;
    std::vector<Sample> samples = std::vector<Sample>(kColumns * kRows);

    // Calls `paint` with each sample of the triangle that nothing nearer covers. It says whether it covers the sample.
    template <class Paint>
    void draw_triangle(const std::array<ScreenPoint, 3>& corners, Paint paint) {
        const auto& [a, b, c] = corners;
        // A triangle with one corner too near is left out whole; nothing is cut at the near plane.
        if (!a.nearness || !b.nearness || !c.nearness) return;
        // Twice the area, its sign telling which way the corners turn. `side` evens out that sign,
        // so both faces of a triangle are drawn.
        const s64 area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (area == 0) return;
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        constexpr s64 kWidest = 2048;
        // The last sample whose middle is at or before the place: 23 gives 0, 24 gives 1.
        const auto sample_of = [](s64 place) { return builder_floor_div(place - kStep / 2, kStep); };
        // Corners just past the near limit can land far off the screen. Dropping such triangles
        // keeps the products in `side` small.
        if (sample_of(right) - sample_of(left) > kWidest || sample_of(bottom) - sample_of(top) > kWidest) return;

        const auto side = [&](const ScreenPoint& from, const ScreenPoint& to, s64 x, s64 y) {
            const s64 turn = (y - from.y) * (to.x - from.x) - (x - from.x) * (to.y - from.y);
            return area > 0 ? turn : -turn;
        };
        for (s64 row = std::max<s64>(0, sample_of(top)); row <= std::min<s64>(kRows - 1, sample_of(bottom) + 1); ++row)
            for (s64 column = std::max<s64>(0, sample_of(left));
                 column <= std::min<s64>(kColumns - 1, sample_of(right) + 1); ++column) {
                const s64 x = column * kStep + kStep / 2, y = row * kStep + kStep / 2;
                const s64 of_a = side(b, c, x, y), of_b = side(c, a, x, y), of_c = side(a, b, x, y);
                // A sample right on an edge counts as inside, so neighbouring triangles leave no
                // gap. Where both reach it equally near, the first one drawn stays.
                if (of_a < 0 || of_b < 0 || of_c < 0) continue;
                // The three sides add up to the area, so each is the share of the corner opposite
                // to it. Times the nearness, it becomes the share in perspective.
                Weights weights{{of_a * a.nearness, of_b * b.nearness, of_c * c.nearness}, 0};
                weights.sum = weights.corner[0] + weights.corner[1] + weights.corner[2];
                if (weights.sum <= 0) continue;
                Sample& sample = samples[row * kColumns + column];
                const s64 nearness = weights.sum * 256 / std::abs(area);
                // `paint` runs after the depth test and may still refuse, for a transparent texel.
                // It must then leave the sample untouched, since what lies behind remains in it.
                if (nearness > sample.nearness && paint(sample, weights)) sample.nearness = nearness;
            }
    }

    void draw_ground() {
        // Cells share their vertices, so each vertex is projected once beforehand.
        Grid<ScreenPoint, kGroundVertices> points;
        for (s32 row = 0; row < kGroundVertices; ++row)
            for (s32 column = 0; column < kGroundVertices; ++column)
                points.at(row, column) =
                    camera.project({column * kCellSize - kGroundEdge, view.ground.heights.at(row, column) * kHeightStep,
                                    row * kCellSize - kGroundEdge});
        for (s32 row = 0; row < kGroundCells; ++row)
            for (s32 column = 0; column < kGroundCells; ++column) {
                const auto draw = [&](s32 a, s32 b, s32 c) {  // corners 0 to 3: bit 0 is east, bit 1 north
                    const auto point = [&](s32 i) { return points.at(row + i / 2, column + i % 2); };
                    draw_triangle({point(a), point(b), point(c)}, [&](Sample& sample, const Weights& weights) {
                        sample.cell = s16(row * kGroundCells + column);
                        // A corner's own east is 0 or 1, so the mix is the place in the cell in
                        // 1024ths, 1024 itself on the far edge.
                        sample.east = u16(weights.mix(a % 2, b % 2, c % 2, kCellParts));
                        sample.north = u16(weights.mix(a / 2, b / 2, c / 2, kCellParts));
                        return true;
                    });
                };
                // `split` chooses the diagonal: from corner 1 to 2 if set, otherwise from 0 to 3.
                if (view.ground.cells.at(row, column).split) draw(0, 1, 2), draw(1, 3, 2);
                else draw(0, 1, 3), draw(0, 3, 2);
            }
    }

    // As bright as ground of that slope.
    s64 light_on(const std::array<Vector, 3>& corners) const {
        // Halving keeps the direction and brings every part below 2 to the 30th, so the sum of
        // three squares fits into 64 bits.
        Vector facing = cross(corners[1] - corners[0], corners[2] - corners[0]);
        while (std::max({std::abs(facing[0]), std::abs(facing[1]), std::abs(facing[2])}) >> 30)
            for (s64& part : facing) part /= 2;
        // The corners may turn either way, so the normal is flipped towards the eye if it points
        // away.
        if (dot(corners[0] - camera.eye, facing) > 0) facing = Vector{} - facing;
        // At least 1, as a triangle without area has no normal and would divide by zero.
        const s64 length = std::max<s64>(builder_isqrt(dot(facing, facing)), 1);
        const s64 towards = std::max<s64>(dot(facing, {-1926, 2792, -2296}), 0);
        // A face turned from the light gets 225280 / 4096 = 55. The light's direction is nearly
        // 4096 long, so one that meets it squarely gets 55 + 72.99, cut to 127.
        return (towards * 73 + length * 225280) / (length * 4096);
    }

    void draw_object(const SceneTriangle& triangle) {
        const auto& [a, b, c] = triangle.corners;
        const s64 light = light_on(triangle.corners);
        draw_triangle({camera.project(a), camera.project(b), camera.project(c)},
                      [&](Sample& sample, const Weights& weights) {
                          const auto& texels = triangle.texels;
                          u16 texel = 0;
                          if (triangle.texture) {
                              texel = triangle.texture->at(weights.mix(texels[0][0], texels[1][0], texels[2][0]),
                                                           weights.mix(texels[0][1], texels[1][1], texels[2][1]));
                              // Before any write to the sample, as draw_triangle requires.
                              if (texel == 0) return false;
                          }
                          sample.cell = Sample::kObject;
                          sample.colour = 0;
                          for (u32 i = 0; i < 3; ++i) {
                              const s64 lit = light * triangle.colour[i];
                              // With a texture, a triangle colour of 128 leaves the texel as the
                              // light makes it, and higher values brighten it up to the limit of
                              // 31.
                              const s64 channel =
                                  triangle.texture ? builder_channel5(texel, i) * lit / (kFullLight * 128) : lit / 1024;
                              sample.colour |= std::min<s64>(31, channel) << 5 * i;
                          }
                          return true;
                      });
    }

    u16 colour_of(const Sample& sample) const {
        if (sample.cell == Sample::kObject) return sample.colour;
        if (sample.cell == Sample::kEmpty) return 0;
        const s32 row = sample.cell / kGroundCells, column = sample.cell % kGroundCells;
        const CellLook& look = view.ground.cells.at(row, column).look;
        if (!look.textured()) return 0;
        const u16 texel = ground_texel(view, look, sample.east, sample.north, kCellParts);
        const s64 east = sample.east, west = kCellParts - east, north = sample.north, south = kCellParts - north;
        const auto light = [&](s32 i, s32 j) -> s64 { return view.light.at(row + i, column + j); };
        // The light of the four corners, weighted by closeness. The weights add up to 1024 * 1024,
        // which the division below takes out again.
        const s64 lit =
            (north * light(1, 1) + south * light(0, 1)) * east + (north * light(1, 0) + south * light(0, 0)) * west;
        u16 colour = 0;
        for (u32 i = 0; i < 3; ++i)
            colour |= std::min<s64>(31, lit * builder_channel5(texel, i) / (kCellParts * kCellParts * kFullLight))
                      << 5 * i;
        return colour;
    }

    LevelPicture picture() const {
        LevelPicture picture;
        for (s32 y = 0; y < kPictureHeight; ++y)
            for (s32 x = 0; x < kPictureWidth; ++x) {
                const Sample* sample = &samples[y * kFiner * kColumns + x * kFiner];
                const u16 colours[] = {colour_of(sample[0]), colour_of(sample[1]), colour_of(sample[kColumns]),
                                       colour_of(sample[kColumns + 1])};
                u16 mean = 0;
                for (u32 i = 0; i < 3; ++i) {
                    // Starting at 2 rounds to the nearest: 10, 10, 11 and 11 give 44 / 4 = 11.
                    s64 sum = 2;
                    for (const u16 colour : colours) sum += builder_channel5(colour, i);
                    mean |= sum / 4 << 5 * i;
                }
                picture.push_back(mean);
            }
        return picture;
    }
};

}  // namespace

LevelPicture builder_draw_view(std::span<const u8> level, const LoadingCamera& from) {
    const Camera camera(from);
    const LevelView view = builder_read_level(level);
    const SceneObjects objects = scene_read_objects(view);
    // `scene` holds a reference to `view`, which must outlive it, as picture() still reads
    // textures and light from there.
    Scene scene{view, camera};
    scene.draw_ground();
    for (const SceneTriangle& triangle : objects.triangles) scene.draw_object(triangle);
    return scene.picture();
}
