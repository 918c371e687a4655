#include "battle/objects/world_object.h"

#include "battle/models/model.h"
#include "battle/models/poses.h"
#include "battle/objects/motion.h"
#include "battle/objects/references.h"
#include "battle/objects/sectors.h"
#include "battle/shapes/shapes.h"

Ptr<WorldObject> eng_world_object_construct(Ptr<WorldObject> object, bool is_registered) {
    eng_object_ref_construct(object);
    object->vtable = world_object_vtable;
    eng_shape_construct(FIELD(object, shape));
    for (const Ptr<Point> point : {FIELD(object, position), object_angles(object), FIELD(object, previous_position),
                                   FIELD(object, velocity), FIELD(object, direction)}) {
        point->set(0, 0, 0);
        point->rest = 0;
    }
    object->matrix.set_identity();
    object->speed = object->palette_row = object->shown_palette_row = 0;
    object->flash_time = object->flash = 0;
    object->object_flags = 0;
    object->sector = {};
    object->next = object->previous = object->touched = {};
    object->path = {};
    object->model = {};
    object->strength = 100;
    object->damage = 0;
    if (is_registered) {
        object->object_flags = kObjectIsDrawn;
        eng_object_reregister(object);
    }
    object->shape.owner = object;
    object->heat = 0;
    object->temperature = in_64ths(*level_temperature);
    return object;
}

void object_free_model(Ptr<WorldObject> object) {
    free_model(object->model);
    object->model = {};
}

void eng_world_object_destruct(CpuState& cpu, Ptr<WorldObject> object, u32 flags) {
    object->vtable = world_object_vtable;
    object_free_model(object);
    eng_shape_destruct(FIELD(object, shape), 2);
    eng_object_ref_destruct(cpu, object, flags);
}

void eng_holding_object_destruct(CpuState& cpu, Ptr<HoldingObject> object, u32 flags) {
    object->vtable = holding_object_vtable;
    if (object->weapon) {
        object_destroy(cpu, object->weapon.as<RegisteredObject>(), 3);
        object->weapon = {};
    }
    eng_world_object_destruct(cpu, object, flags);
}

// --- In the world --------------------------------------------------------------------------------------

static void leave_sector(CpuState& cpu, Ptr<WorldObject> object) {
    if (object->sector) eng_sector_unlink(cpu, object->sector, object);
    object->sector = {};
}

// Who leaves the map stays in the sector that it was in.
static void enter_sector(CpuState& cpu, Ptr<WorldObject> object, Ptr<Sector> sector) {
    if (!sector || sector == object->sector) return;
    leave_sector(cpu, object);
    eng_sector_link(sector, object_category(cpu, object), object);
    object->sector = sector;
}

void eng_object_leave_world(CpuState& cpu, Ptr<WorldObject> object) {
    eng_object_unregister(cpu, object);
    leave_sector(cpu, object);
}

void eng_object_update_sector(CpuState& cpu, Ptr<WorldObject> object, bool leaves) {
    if (leaves) leave_sector(cpu, object);
    else enter_sector(cpu, object, eng_sector_at(FIELD(object, position)));
}

void eng_object_update_sector_clamped(CpuState& cpu, Ptr<WorldObject> object) {
    enter_sector(cpu, object, eng_sector_at_clamped(FIELD(object, position)));
}

static const TranslatedFunctions functions(kEng, {
    {0x80073250, translated<eng_world_object_construct>},
    {0x80073350, translated<eng_world_object_destruct>},
    {0x800733D8, translated<eng_object_leave_world>},
    {0x80073408, translated<eng_object_update_sector>},
    {0x800734BC, translated<eng_object_update_sector_clamped>},
    {0x80074454, translated<eng_holding_object_destruct>},
});
