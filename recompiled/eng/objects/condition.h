// What happens to any object: damage, repair, flashing, and what it ran into.
#pragma once
#include "eng/objects/world_object.h"

// Remembers the object that it ran into; null: none.
constexpr GameRoutine<void(Ptr<WorldObject> object, Ptr<WorldObject> other)> eng_object_set_linked{0x800731FC};
// How far it is from its previous position, along x and z.
constexpr GameRoutine<s32(Ptr<WorldObject> object)> eng_object_manhattan_to_44{0x800739FC};
// Mends damage.
constexpr GameRoutine<void(Ptr<WorldObject> object, s32 amount)> eng_object_repair{0x80073A44};
// Changes an object's strength, within 0 to 300.
constexpr GameRoutine<void(Ptr<WorldObject> object, s32 change)> eng_object_adjust_max_damage{0x80073A68};
// Adds damage. True: it is more than the object can take.
constexpr GameRoutine<bool(Ptr<WorldObject> object, s16 amount)> eng_object_take_damage{0x80073ADC};
// Whether an object stands in or close to another.
constexpr GameRoutine<bool(CpuState&, Ptr<WorldObject> object, Ptr<WorldObject> other)> eng_object_inside_other{
    0x80073B18};
// The crate that hides in an object pops out.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object)> eng_crate_drop_random{0x80073BFC};
// Makes an object flash in a colour for a time.
constexpr GameRoutine<void(Ptr<WorldObject> object, s16 flash, u8 time)> eng_object_set_timed_state{0x800741F8};
// Makes it flash in the colour of an order.
constexpr GameRoutine<void(Ptr<WorldObject> object, u32 order, u8 time)> eng_object_command_state{0x80074264};
// Counts the flash down; gives the frames left.
constexpr GameRoutine<u8(Ptr<WorldObject> object)> eng_object_tick_timed_state{0x80074308};
// Share of its strength that is left; 4096 is all.
constexpr GameRoutine<s32(Ptr<WorldObject> object)> eng_object_health_fraction{0x8007434C};
// The same in hundredths.
constexpr GameRoutine<s32(Ptr<WorldObject> object)> eng_object_health_percent{0x8007437C};
// Forgets the object that it ran into, when that goes away.
constexpr GameRoutine<void(Ptr<WorldObject> object, Ptr<WorldObject> other)> eng_object_clear_linked_if{0x800743BC};
// Ends being flung through the air.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object)> eng_object_clear_state_bit18{0x800743D8};

// --- Called by address alone -----------------------------------------------------------------------
// Jumps up from something that touched it.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object, Ptr<WorldObject> other)> eng_object_hop{0x80073990};
// 1.
constexpr GameRoutine<u32(Ptr<WorldObject>)> eng_return_one{0x80073C80};
