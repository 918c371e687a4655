// Models in the game's format, built from solid shapes. Each node is a rigid piece with a texture and a place of its
// own; y is smaller upwards, a unit of a team is about 256 wide and 300 high.
//
//     ModelMaker figure("FIGURE");
//     figure.node("BODY", "CLOTH", {0, -160, 0}).box({-60, -90, -40}, {60, 80, 40}, {0, 0, 31, 31});
//     files.push_back({"FIGURE.LOD", figure.file()});
#pragma once
#include "host/types.h"

#include <array>
#include <string>
#include <vector>

struct Corner {
    int x, y, z;
    bool operator==(const Corner&) const = default;
};
struct Texels {  // a part of the node's texture, up to 256 each way
    int u, v, right, bottom;
};

// How a node's own axes lie in the figure. Corners are given as if all were upright.
enum Frame {
    kUpright,
    kAlong,   // x runs upwards: bodies of units
    kHanging  // x runs to the left and y upwards: their arms
};

class NodeMaker {
public:
    std::string name, texture;
    Corner place;
    Frame frame = kUpright;
    u32 colour = 0x808080;  // 0xBBGGRR; 0x808080 shows the texture as it is

    NodeMaker(std::string n, std::string t, Corner p) : name(std::move(n)), texture(std::move(t)), place(p) {}

    // Seen from outside: upper left, upper right, lower left, lower right.
    NodeMaker& face(const std::array<Corner, 4>& corners, Texels texels);
    NodeMaker& box(Corner low, Corner high, Texels texels) { return tapered(low, high, 0, texels); }
    // A box whose upper face is smaller by so much on each side.
    NodeMaker& tapered(Corner low, Corner high, int narrower, Texels texels);
    // As turned on a lathe: rings around the upright line through (x, 0, z), from top to bottom. The texture goes once
    // around, and its middle looks to the front.
    struct Ring {
        int y, radius;
    };
    NodeMaker& turned(const std::vector<Ring>& rings, int sides, Texels texels, int x = 0, int z = 0);
    NodeMaker& ball(Corner middle, int radius, int sides, int rings, Texels texels);
    // A rod with four sides and open ends; it may come to a point.
    NodeMaker& rod(Corner from, int radius, Corner to, int end_radius, Texels texels);

    struct Face {
        std::array<Corner, 4> corners, normals;
        Texels texels;
    };
    const std::vector<Face>& faces() const { return faces_; }
    std::vector<u8> file() const;  // as it stands in a model
    void enlarge(int factor);

private:
    std::vector<Face> faces_;

    void add(const std::array<Corner, 4>& corners, const std::array<Corner, 4>& normals, Texels texels);
};

class ModelMaker {
public:
    explicit ModelMaker(std::string name) : name_(std::move(name)) {}
    const std::string& name() const { return name_; }
    const std::vector<NodeMaker>& nodes() const { return nodes_; }
    NodeMaker& node(std::string name, std::string texture, Corner place = {});  // valid until the next one is made
    void enlarge(int factor);                                                   // all that is there
    // A second level of detail is the same again: the loaders want two.
    std::vector<u8> file(int parts = 2) const;
    std::vector<u8> file(const ModelMaker& second_part) const;

private:
    std::string name_;
    std::vector<NodeMaker> nodes_;

    std::vector<u8> head(int parts) const;
    void put_part(std::vector<u8>& file) const;
};

// --- Motions ---------------------------------------------------------------------------------------

struct Pose {  // of a node in a frame: angles in 256ths of a turn, and its place in the model, within 4095
    int x_turn = 0, y_turn = 0, z_turn = 0;
    Corner place;
};
std::vector<u8> motion_file(const std::vector<std::vector<Pose>>& nodes);  // for each node all its frames
