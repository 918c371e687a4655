// What happens to any object: damage, repair, flashing, and what it ran into.
#pragma once
#include "battle/objects/world_object.h"

// Remembers the object that it ran into; null: none.
void eng_object_set_touched(Ptr<WorldObject> object, Ptr<WorldObject> other);
// How far it is from its previous position, along x and z.
s32 eng_object_way_moved(Ptr<WorldObject> object);
// Mends damage.
void eng_object_repair(Ptr<WorldObject> object, s32 amount);
// Changes an object's strength, within 0 to 300.
void eng_object_change_strength(Ptr<WorldObject> object, s32 change);
constexpr u32 kMoreThanItCanTake = 999;
// Adds damage. True: it is more than the object can take.
bool eng_object_take_damage(Ptr<WorldObject> object, s16 amount);
// What it can still take; 0 or less: it is destroyed.
inline s16 strength_left(const WorldObject& object) { return s16(object.strength - object.damage); }
// Whether an object stands in or close to another.
bool eng_object_is_inside(CpuState&, Ptr<WorldObject> object, Ptr<WorldObject> other);
// The crate that hides in an object pops out.
void eng_object_release_crate(CpuState&, Ptr<WorldObject> object);
enum ObjectFlash : u8 {
    kFlashNone = 0,
    kFlashHit = 1,
    kFlashOrder = 2,
    kFlashFriendlyOrder = 3,
    kFlashSpecialOrder = 4,
    kFlashLong = 5
};
// Makes an object flash in a colour for a time.
void eng_object_flash(Ptr<WorldObject> object, s16 flash, u8 time);
// Makes it flash in the colour of an order.
void eng_object_flash_for_order(Ptr<WorldObject> object, u32 order, u8 time);
// Counts the flash down; gives the frames left.
u8 eng_object_flash_update(Ptr<WorldObject> object);
// Share of its strength that is left; 4096 is all.
s32 eng_object_health(Ptr<WorldObject> object);
// The same in hundredths.
s32 eng_object_health_percent(Ptr<WorldObject> object);
// Forgets the object that it ran into, when that goes away.
void eng_object_forget_touched(Ptr<WorldObject> object, Ptr<WorldObject> other);
// Ends being flung through the air.
void eng_object_end_flight(CpuState&, Ptr<WorldObject> object);
