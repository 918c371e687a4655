// Who refers to whom. An object that goes away is forgotten by all that refer to it.
#pragma once
#include "battle/objects/pools.h"
#include "battle/objects/world_object.h"
#include "console/image_tables.h"

inline constexpr auto registered_object_vtable = method_table<kEng, 0x80051084, 4>;
inline constexpr Ptr<Ram<Ptr<RegisteredObject>>> registered_objects{0x800BC340};  // [480] by id; 0 free

// Makes an object that is not registered.
Ptr<RegisteredObject> eng_object_ref_construct(Ptr<RegisteredObject> object);
// Ends an object without unregistering it; flag 1 frees it.
void eng_object_ref_destruct(CpuState&, Ptr<RegisteredObject> object, u32 flags);

// Forgets all objects and references at match start.
bool eng_registry_init();
// Registers an object unless it is.
void eng_object_register(Ptr<RegisteredObject> object);
// The same. True: it has an id.
bool eng_object_register_once(Ptr<RegisteredObject> object);
// Registers a new object, whatever its id was.
void eng_object_reregister(Ptr<RegisteredObject> object);
// Ends an object's registration: whoever refers to it must forget it.
void eng_object_unregister(CpuState&, Ptr<RegisteredObject> object);

// The holder refers to another object once more.
void eng_object_refer_to(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other);
// The holder refers to another object once less; null does nothing.
void eng_object_refer_less(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other);
