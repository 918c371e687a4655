// Models: parts for different distances, made of rigid nodes with their own texture and place.
#pragma once
#include "sdk/drawing/geometry.h"

constexpr s32 kPaletteRow = 64;  // from a palette to that below it, as primitives name them

enum ModelColourFlag : u32 {
    kModelNodeIsTranslucent = 0x2000000,  // set for a drawing at a time
};
// One rigid piece of a model
struct ModelNode {
    Point angles;      // negated, 12 bits each
    Point position;    // in the model
    Transform matrix;  // from angles and position
    Ram<u16> unused;
    Ram<u16> shifts_palette;      // takes the colours of a side
    Point corner_a;               // as in ModelPart
    Point corner_b;               // as in ModelPart
    Ram<u16> uv;                  // added to every texel of its polygons
    Ram<u16> palette;             // as primitives name it
    Ram<u16> page;                // as primitives name it
    Ram<u16> flash;               // colour for the next drawing only; 0 none
    Ram<u32> colour;              // ModelColourFlag: 0x00bbggrr, mode bits in the top byte
    Ram<Ptr<Ram<u32>>> commands;  // ModelVertices and ModelPolygons, ended by a 0
    Ram<u8> name[32];             // tells which part of the body it is
};
static_assert(sizeof(ModelNode) == 116);

// A model in one level of detail; its nodes follow it
struct ModelPart {
    Ram<u16> unused;
    Ram<u16> count;   // of its nodes
    Ram<u16> radius;  // around the centre
    Ram<u16> unused2;
    Ram<Ptr<ModelNode>> nodes;  // the first
    Ram<u32> unused3[8];
    Point centre;    // of its box
    Point corner_a;  // smallest x, largest y, smallest z
    Point corner_b;  // largest x, smallest y, largest z
};
static_assert(sizeof(ModelPart) == 68);

// Where the nodes of an object's model are now
struct ModelPose {
    Transform parts[10];  // for each node
    Ram<u16> slot;        // in pose_pool
    Ram<u16> unused;
};
static_assert(sizeof(ModelPose) == 324);

// A model that is loaded
struct ModelSet {
    Ram<u8> name[32];              // in capitals
    Ram<u16> part_count;           // of those kept: 1 or 2
    Ram<u16> has_parts;            // 0: the file holds no model
    Ram<Ptr<ModelPart>> parts[1];  // really part_count
};

// An object's model and pose
struct ModelHandle {
    Ram<Ptr<ModelSet>> set;    // 0 none
    Ram<Ptr<ModelPose>> pose;  // 0 none
    Ram<u16> slot;             // in model_handle_pool
    Ram<u16> unused;
};
static_assert(sizeof(ModelHandle) == 12);

// What the model drawers take of an object: WorldObject from its position on
struct Placement {
    Point position;
    Point angles;  // not read by the drawers
    RotationMatrix matrix;
};
static_assert(sizeof(Placement) == 36);

// A cell in a sheet of icons, counted from where the sheet lies
struct TexelOffset {
    Ram<s16> u;  // from the texture's own place
    Ram<s16> v;  // from the texture's own place
};
static_assert(sizeof(TexelOffset) == 4);

// Where a texture lies, as primitives name it
struct TextureRef {
    Ram<u16> clut;  // 0 none
    Ram<u16> page;
    Ram<u16> u;  // texel column in the page
    Ram<u16> v;  // texel row in the page
};
static_assert(sizeof(TextureRef) == 8);
