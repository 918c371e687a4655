/*
 * Builds and destroys level-placed units in layers: class 1 rests on class 2, and classes 2, 3 and
 * 4 rest on the common placed unit, itself an actor. Each constructor runs the one below it first,
 * then puts its own table and values over what that left. Destructors run the opposite way and
 * pass the flags down, so the record is freed in one place. The table at the end ties these
 * functions to their game addresses.
 */
#include "eng/units/placed_units.h"

#include "eng/objects/world_object.h"
#include "eng/shapes/shapes.h"
#include "eng/units/construction.h"
#include "eng/units/control.h"
#include "game/units/units.h"

// Sets no fields itself; eng_placed_unit_ctor fills in next_act, can_take and own_flags each time
// a unit is made.
Ptr<PlacedUnit> eng_placed_unit_ctor_default(Ptr<PlacedUnit> record) {
    actor_prepare(record, placed_unit_vtable);
    return record;
}

Ptr<PlacedUnit> eng_placed_unit_ctor(CpuState& cpu, Ptr<PlacedUnit> record, bool is_registered) {
    cpu_enter(cpu);
    constexpr Ptr<Point> shape_offset{0x800509D0};
    actor_construct(cpu, record, is_registered);
    record->vtable = placed_unit_vtable;
    record->next_act = 0;
    record->can_take = 0;
    record->state |= kActorAimHasSettled | kActorTargetInArc;
    eng_unit_set_pose(cpu, record, kControllerComputer);
    record->own_flags = 0;
    actor_take_cylinder(record);
    eng_shape_set_end(FIELD(record, shape), shape_offset);
    return record;
}

Ptr<PlacedUnit> eng_object2_ctor(CpuState& cpu, Ptr<PlacedUnit> record, bool is_registered) {
    cpu_enter(cpu);
    eng_placed_unit_ctor(cpu, record, is_registered);
    record->vtable = object2_vtable;
    return record;
}

// The vtable field changes in steps here: placed_unit_vtable, object2_vtable, then object1_vtable,
// which stays.
Ptr<PlacedUnit> eng_object1_ctor(CpuState& cpu, Ptr<PlacedUnit> record, bool is_registered) {
    cpu_enter(cpu);
    constexpr Ptr<Point> shape_offset{0x80050620};
    eng_object2_ctor(cpu, record, is_registered);
    record->vtable = object1_vtable;
    // Replaces the end that the common constructor gave the shape, so it has to come after that
    // call.
    eng_shape_set_end(FIELD(record, shape), shape_offset);
    return record;
}

Ptr<PlacedUnit> eng_object3_ctor(CpuState& cpu, Ptr<PlacedUnit> record, bool is_registered) {
    cpu_enter(cpu);
    eng_placed_unit_ctor(cpu, record, is_registered);
    record->vtable = object3_vtable;
    // Must follow the common constructor, which clears it.
    record->can_take = 1;
    return record;
}

Ptr<PlacedUnit> eng_object4_ctor(CpuState& cpu, Ptr<PlacedUnit> record, bool is_registered) {
    cpu_enter(cpu);
    eng_placed_unit_ctor(cpu, record, is_registered);
    record->vtable = object4_vtable;
    // The common constructor already did this, but with its own table in place; now class 4's is
    // set.
    eng_unit_set_pose(cpu, record, kControllerComputer);
    for (u32 half = 0; half < 2; ++half) {
        record->first_frame[half] = record->last_frame[half] = -1;
        record->hands[half] = {};
    }
    return record;
}

namespace {

void eng_placed_unit_dtor(CpuState& cpu, Ptr<PlacedUnit> unit, u32 flags) {
    cpu_enter(cpu);
    actor_leave(cpu, unit, placed_unit_vtable);
    // The actor stage gets 0 instead of the flags, because the record goes back here, afterwards.
    // Flags 3 free it, flags 2 keep it.
    eng_actor_dtor(cpu, unit, 0);
    if (flags & 1) game_placed_unit_free(unit);
}

// With bit 0 set the record is already freed on return, so nothing may touch the unit after the
// last call.
template <Ptr<VirtualSlot> vtable>
void destroy(CpuState& cpu, Ptr<PlacedUnit> unit, u32 flags) {
    actor_leave(cpu, unit, vtable);
    eng_placed_unit_dtor(cpu, unit, flags);
}
constexpr auto eng_object2_dtor = destroy<object2_vtable>;
constexpr auto eng_object3_dtor = destroy<object3_vtable>;
constexpr auto eng_object4_dtor = destroy<object4_vtable>;

void eng_object1_dtor(CpuState& cpu, Ptr<PlacedUnit> unit, u32 flags) {
    cpu_enter(cpu);
    actor_leave(cpu, unit, object1_vtable);
    // Written before the class 2 stage, which may free the record.
    unit->class_value = 20;
    eng_object2_dtor(cpu, unit, flags);
}

void eng_placed_unit_leave_world(CpuState& cpu, Ptr<PlacedUnit> unit) { eng_object_leave_world(cpu, unit); }

// One template serves every routine that just returns a constant; answers<0>, for example, is
// entered below at four addresses.
template <u32 answer>
u32 answers(Ptr<PlacedUnit>) {
    return answer;
}
void eng_empty_handler(Ptr<PlacedUnit>) {}

}  // namespace

// Each address must equal the one that placed_units.h gives for the same routine.
static const TranslatedFunctions functions(kEng, {
    {0x80067434, translated<eng_object1_dtor>},
    {0x800674D4, translated<eng_object1_ctor>},
    {0x80067650, translated<answers<1>>},
    {0x80067658, translated<answers<0>>},
    {0x80067660, translated<eng_object2_dtor>},
    {0x800676F8, translated<eng_object2_ctor>},
    {0x8006772C, translated<answers<7>>},
    {0x80067848, translated<answers<1>>},
    {0x80067850, translated<answers<0>>},
    {0x80067858, translated<eng_object3_ctor>},
    {0x80067894, translated<eng_object3_dtor>},
    {0x8006792C, translated<answers<8>>},
    {0x800681D0, translated<eng_placed_unit_ctor_default>},
    {0x8006822C, translated<eng_placed_unit_ctor>},
    {0x80068548, translated<eng_placed_unit_dtor>},
    {0x800685E0, translated<answers<0>>},
    {0x800685E8, translated<answers<8>>},
    {0x800685F0, translated<eng_placed_unit_leave_world>},
    {0x80068780, translated<answers<0>>},
    {0x80069748, translated<eng_empty_handler>},
    {0x80069ABC, translated<eng_object4_ctor>},
    {0x80069B3C, translated<eng_object4_dtor>},
});
