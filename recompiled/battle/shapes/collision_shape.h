// Volumes for collisions: spheres, upright cylinders, boxes and segments.
#pragma once
#include "sdk/drawing/geometry.h"

struct WorldObject;

enum ShapeKind : u32 {
    kShapeSphere = 0,
    kShapeCylinder = 1,  // upright
    kShapeSegment = 2,
    kShapeBox = 3,
    kShapeNone = 4,
};
// A volume that things touch
struct CollisionShape {
    Ram<Ptr<CollisionShape>> next;  // of the chain; 0 the last
    Point centre;                   // in the world; segment: its middle
    Ram<Ptr<WorldObject>> owner;    // its matrix and angles turn the shape
    Ram<u32> kind;                  // a ShapeKind
    Point offset;                   // of the centre from the owner's position, unturned
    Point angles;                   // folded by symmetry: 12 bits each; y is the heading
    Ram<u16> unused;
    Ram<u16> length;  // of a segment
    union {
        Point front;  // of a box or cylinder: centre of the side ahead
        Point start;  // of a segment
    };
    union {
        Point end;  // of a segment
        struct {
            Ram<u16> edges[3];        // along its x, y, z
            Ram<u16> corner_heading;  // of the corner between its x and z side
        } box;
        struct {
            Ram<u32> radius_squared;  // sphere and cylinder
            Ram<u16> radius;
            Ram<u16> height;  // of a cylinder: half above the centre, half below
        } round;
    };
    Point direction;  // of a segment, 4096 is 1.0
};
static_assert(sizeof(CollisionShape) == 64);
