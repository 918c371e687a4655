// Moves an object's shapes with it, turned by its angles.
#pragma once
#include "battle/objects/world_object.h"

// Sets the angles of any shape and folds them by its symmetry.
void eng_shape_set_angles(Ptr<CollisionShape> shape, Ptr<ShortVector> angles);
// Moves all shapes of an object to where it is now.
void eng_object_update_shape(Ptr<WorldObject> object);
// Moves an object's shapes to it, turned by other angles than its own.
void eng_object_update_shape_angles(CpuState&, Ptr<WorldObject> object, Ptr<ShortVector> angles);

// While it lives, a shape stands at another place, as if its owner were there.
class ShapeElsewhere {
    const Ptr<CollisionShape> shape_;
    const s16 x_, y_, z_, rest_;

public:
    ShapeElsewhere(Ptr<CollisionShape> shape, const Point& place)
        : shape_(shape), x_(shape->centre.x), y_(shape->centre.y), z_(shape->centre.z), rest_(shape->centre.rest) {
        shape->centre = place;
    }
    ShapeElsewhere(const ShapeElsewhere&) = delete;
    ~ShapeElsewhere() {
        shape_->centre.set(x_, y_, z_);
        shape_->centre.rest = rest_;
    }
};
