// What stands on the ground of a level, as triangles. Places are east, up and north of the middle of the map.
#pragma once
#include "levels/builder/arithmetic.h"
#include "levels/builder/level_view.h"

#include <algorithm>
#include <map>

inline s64 dot(const BuilderVector& a, const BuilderVector& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

struct SceneTexture {  // 4 bits a pixel
    u32 width, height;
    std::array<u16, 16> colours;
    std::span<const u8> pixels;

    u16 at(s64 u, s64 v) const {
        const u32 x = u32(std::clamp<s64>(u, 0, width - 1)), y = u32(std::clamp<s64>(v, 0, height - 1));
        return colours[pixels[y * (width / 2) + x / 2] >> x % 2 * 4 & 15];
    }
};
struct SceneTriangle {
    std::array<BuilderVector, 3> corners;
    std::array<std::array<u8, 2>, 3> texels;
    const SceneTexture* texture;  // null: the plain colour
    std::array<u8, 3> colour;
};

struct SceneObjects {
    std::map<std::string, SceneTexture> textures;  // by name; they lie in the level's files
    std::vector<SceneTriangle> triangles;
};
SceneObjects scene_read_objects(const LevelView& view);  // Fail: damaged models
