/*
 * Turns the objects on a level's ground into one list of triangles. The textures are read first,
 * because each triangle points into their map; then every object's model is looked up by name and
 * its pieces are placed, turned and read as commands. Heights are positive downwards while points
 * are being placed and change sign as they are stored. The textures' pixels stay in the level's
 * files, so those must outlive the result.
 */
#include "levels/pictures/scene_objects.h"

#include "host/text.h"
#include "levels/tim.h"

namespace {

// Files and the pieces' references to textures both pass through here, so names that differ only
// in case still meet.
std::string key(std::string_view field) { return lower_case(std::string(bind_name(field))); }

std::map<std::string, SceneTexture> read_textures(const std::vector<BindView>& files) {
    std::map<std::string, SceneTexture> textures;
    for (const auto& [name, data] : files) {
        const CheckedBytes bytes{data, "TIM: read past the end"};
        if (data.size() < sizeof(TimHeader)) continue;
        const auto header = bytes.read<TimHeader>(0);
        // Only TIMs of 4 bits a pixel with a colour table are taken; others are skipped, and their
        // triangles get the plain colour.
        if (header.id != 16 || header.flags != 8) continue;
        const auto colours = bytes.read<TimBlock>(sizeof header);
        if (colours.width < 16) continue;
        // The size of the colour block counts its own header, so it leads straight to the pixel
        // block.
        const u64 pixels_at = sizeof header + u64(colours.size);
        const auto block = bytes.read<TimBlock>(pixels_at);
        if (!block.width || !block.height) continue;
        const std::string file = key(name);
        // The key is the name without its extension. Of two files with the same key the later one
        // stays.
        textures[file.substr(0, file.rfind('.'))] = {
            4u * block.width, block.height, bytes.read<std::array<u16, 16>>(sizeof header + sizeof colours),
            bytes.part(pixels_at + sizeof block, 2ull * block.width * block.height)};
    }
    return textures;
}

BuilderVector place_of(const ModelPiece& piece) {
    // Takes the lowest 13 bits as a signed number. The shift left drops whatever lies above them,
    // so the fields need no mask: 0x0FFF gives 4095, 0x1FFF gives -1.
    const auto number = [](u32 bits) { return s32(bits << 19) >> 19; };
    return {number(u32(u8(piece.x_high)) << 6 | piece.place >> 26), number(piece.place >> 13), number(piece.place)};
}

struct Placement {
    BuilderMatrix turn;  // downwards is positive here, as in the console
    BuilderVector origin;

    BuilderVector apply(const BuilderVector& point) const {
        BuilderVector placed = origin;
        // Adding half before the division, which rounds down, gives the nearest whole number for
        // negative places too.
        for (u32 i = 0; i < 3; ++i) placed[i] += builder_floor_div(dot(turn[i], point) + kBuilderOne / 2, kBuilderOne);
        return placed;
    }
    // The rows are turned, not the columns, so the new turn acts on a point before those already
    // held. The turn added last is the first that a point goes through.
    void turn_by(const BuilderMatrix& matrix) {
        for (BuilderVector& row : turn) row = builder_rotate(matrix, row);
    }
};

// A quarter turn is 1024, which is why the cosine is the sine 1024 further on. About axis 2 such a
// turn has matrix[1][0] at one and matrix[0][1] at minus one, so it takes axis 0 to axis 1.
BuilderMatrix turn_about(u32 axis, s64 angle) {
    const s64 sine = builder_sin(angle), cosine = builder_sin(angle + 1024);
    const u32 next = (axis + 1) % 3, after = (axis + 2) % 3;
    BuilderMatrix matrix{};
    matrix[axis][axis] = kBuilderOne;
    matrix[next][next] = matrix[after][after] = cosine;
    matrix[after][next] = sine;
    matrix[next][after] = -sine;
    return matrix;
}

// The commands of a piece define up to 64 numbered points, and polygons between them.
struct PieceReader {
    CheckedBytes commands;
    const Placement& placement;
    SceneTriangle look;  // what all its triangles have in common
    std::vector<SceneTriangle>& triangles;
    std::array<BuilderVector, 64> points{};
    // One bit for each slot of `points` that has been filled.
    u64 defined = 0;

    // A command of 0 or the end of the data stops the reading. The top bit tells polygons from
    // points, and the sizes differ: 40 bytes for three points, 12 for a textured polygon, 4 for a
    // plain one.
    void read() {
        constexpr u32 kPolygon = 1u << 31, kTextured = 1u << 30, kPointsSize = 40;
        for (u64 at = 0; at < commands.data.size();) {
            const u32 command = commands.read<u32>(at);
            if (command == 0) return;
            if (!(command & kPolygon)) {
                define_points(command, at);
                at += kPointsSize;
                continue;
            }
            const bool textured = command & kTextured;
            Texels texels{};
            if (textured) texels = commands.read<Texels>(at + 4);
            draw(command, {0, 1, 2}, texels, textured);
            // A fourth slot of 0 means a triangle, so point 0 cannot be a fourth corner.
            // 0x80103081 names the points 1, 2, 3 and 4 and gives the triangles 1, 2, 3 and 2, 4,
            // 3, which run the same way round.
            if (slot(command, 3)) draw(command, {1, 3, 2}, texels, textured);
            at += textured ? 12 : 4;
        }
    }

private:
    using Texels = std::array<std::array<u8, 2>, 4>;

    static u32 slot(u32 command, u32 corner) { return command >> 6 * corner & 63; }

    void define_points(u32 command, u64 at) {
        constexpr u8 kPlaces[3][3] = {{4, 6, 36}, {8, 10, 16}, {12, 14, 18}};  // of x, y and z
        for (u32 i = 0; i < 3; ++i) {
            const auto number = [&](u32 axis) { return commands.read<s16>(at + kPlaces[i][axis]); };
            BuilderVector& point = points[slot(command, i)];
            // Points are stored already placed. A slot may be filled again later; triangles drawn
            // before that keep their own copies.
            point = placement.apply({number(0), number(1), number(2)});
            point[1] = -point[1];
            defined |= 1ull << slot(command, i);
        }
    }

    void draw(u32 command, const std::array<u32, 3>& corners, const Texels& texels, bool textured) {
        SceneTriangle triangle = look;
        if (!textured) triangle.texture = nullptr;
        for (u32 i = 0; i < 3; ++i) {
            const u32 point = slot(command, corners[i]);
            if (!(defined >> point & 1)) throw Fail("LOD: a polygon on an empty slot");
            triangle.corners[i] = points[point];
            triangle.texels[i] = texels[corners[i]];
        }
        triangles.push_back(triangle);
    }
};

// In its finest detail.
void add_model(const CheckedBytes& model, const Placement& object, SceneObjects& scene) {
    if (model.read<ModelHeader>(0).details == 0) return;
    const auto detail = model.read<ModelDetail>(sizeof(ModelHeader));
    u64 at = sizeof(ModelHeader) + u64(detail.size);
    for (u32 i = 0; i < detail.pieces; ++i) {
        const auto piece = model.read<ModelPiece>(at);
        const u64 commands_at = at + piece.size, size = model.read<u32>(commands_at);
        Placement placement{object.turn, object.apply(place_of(piece))};
        // The order matters: a point is turned about axis 0 first, then 1, then 2, and by the
        // object's own turn last. A piece's angles are in steps of 16, so 64 is a quarter turn.
        placement.turn_by(turn_about(2, -16 * piece.turn_z));
        placement.turn_by(turn_about(1, -16 * piece.turn_y));
        placement.turn_by(turn_about(0, -16 * piece.turn_x));

        const auto texture = scene.textures.find(key({piece.texture, sizeof piece.texture}));
        const SceneTriangle look{{}, {}, texture != scene.textures.end() ? &texture->second : nullptr, piece.colour};
        PieceReader{{model.part(commands_at + 4, size), model.past_end}, placement, look, scene.triangles}.read();
        // The lowest bit of the size does not count here: 80 and 81 both lead 80 bytes on.
        at = commands_at + 4 + (size & ~1ull);
    }
}

// Half a turn about the other two axes is half a turn about this one.
s64 object_turn(const PndObject& object) {
    return std::abs(object.turn_x) <= 500 ? object.turn_y : 2048 - object.turn_y;
}

}  // namespace

SceneObjects scene_read_objects(const LevelView& view) {
    const auto archive = [&](const char* name) {
        return bind_view(view.files[builder_find_entry(view.files, name)].data, name);
    };
    std::map<std::string, std::span<const u8>> models;
    for (const auto& [name, data] : archive("MDL.BND")) models[key(name)] = data;
    SceneObjects scene{read_textures(archive("TIM.BND")), {}};
    for (const PndObject& object : view.ground.objects) {
        // As a u16 a negative number becomes a large one, so a single comparison refuses both: -1
        // is 65535.
        if (u16(object.model) >= view.ground.models.size()) throw Fail("PND: an object's model is past the list");
        const auto model = models.find(builder_model_key(view.ground.models[object.model]) + ".lod");
        // An object whose model is not in the archive is left out, without an error.
        if (model == models.end()) continue;
        add_model({model->second, "LOD: read past the end"},
                  {turn_about(1, -object_turn(object)), {object_x(object), -object.y * kHeightStep, object_z(object)}},
                  scene);
    }
    return scene;
}
