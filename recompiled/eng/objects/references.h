// Who refers to whom. An object that goes away is forgotten by all that refer to it.
#pragma once
#include "eng/objects/pools.h"
#include "eng/objects/world_object.h"

// One side of a counted reference between two objects
struct ObjectLink : ListNode {
    Ram<s32> count;                     // how often the one refers to the other; 0 free
    Ram<Ptr<RegisteredObject>> object;  // the other one; 0 free
};
static_assert(offsetof(ObjectLink, count) == 12 && sizeof(ObjectLink) == 20);

inline constexpr Ptr<VirtualSlot> registered_object_vtable{0x80051084};  // [4]
inline constexpr Ptr<VirtualSlot> object_link_vtable{0x800510A4};        // [3]
inline constexpr Ptr<IndexPool> object_ids{0x800B5798};                  // 480 slots: the ids of registered objects
inline constexpr Ptr<IndexPool> object_link_pool{0x800B57B0};            // 480 slots; a pair of objects takes two
inline constexpr Ptr<IndexPool> object_list_pool{0x800B57C8};            // 960 slots
inline constexpr Ptr<ObjectLink> object_links{0x800B57E0};               // [480]
inline constexpr Ptr<ListHead> object_lists{0x800B7D60};                 // [960]
inline constexpr Ptr<Ram<Ptr<RegisteredObject>>> registered_objects{0x800BC340};  // [480] by id; 0 free
// [480] by id: whom the object refers to; 0 none yet
inline constexpr Ptr<Ram<Ptr<ListHead>>> reference_lists{0x800BCAC0};
// [480] by id: who refers to the object; 0 none yet
inline constexpr Ptr<Ram<Ptr<ListHead>>> referrer_lists{0x800BD240};

// Makes an object that is not registered.
constexpr GameRoutine<Ptr<RegisteredObject>(Ptr<RegisteredObject> object)> eng_object_ref_construct{0x80072524};
// Ends an object without unregistering it; flag 1 frees it.
constexpr GameRoutine<void(CpuState&, Ptr<RegisteredObject> object, u32 flags)> eng_object_ref_destruct{0x80072544};
// Registers a new object, whatever its id was.
constexpr GameRoutine<void(Ptr<RegisteredObject> object)> eng_object_reregister{0x80072580};
// The holder refers to another object once more.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other)> eng_link_objects{0x800725A4};
// The holder refers to another object once less; null does nothing.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other)> eng_unlink_objects{0x800725C4};
// Registers an object unless it is. True: it has an id.
constexpr GameRoutine<bool(Ptr<RegisteredObject> object)> eng_object_register_once{0x800725E4};
// Forgets all objects and references at match start.
constexpr GameRoutine<bool()> eng_object_registry_init{0x80072638};
// Registers an object unless it is.
constexpr GameRoutine<void(Ptr<RegisteredObject> object)> eng_object_register{0x80072734};
// As eng_object_unregister.
constexpr GameRoutine<void(CpuState&, Ptr<RegisteredObject> object)> eng_object_unregister_b{0x80072788};
// Makes an id free.
constexpr GameRoutine<void(s32 id)> eng_object_id_release{0x800727E4};
// Ends an object's registration: whoever refers to it must forget it.
constexpr GameRoutine<void(CpuState&, Ptr<RegisteredObject> object)> eng_object_unregister{0x80072830};
// The object refers to nothing any more.
constexpr GameRoutine<void(Ptr<RegisteredObject> object)> eng_object_drop_references{0x8007288C};
// Nothing refers to the object any more.
constexpr GameRoutine<void(Ptr<RegisteredObject> object)> eng_object_drop_referrers{0x80072950};
// Tells all that refer to the object that it goes away.
constexpr GameRoutine<void(CpuState&, Ptr<RegisteredObject> object)> eng_object_notify_referrers{0x80072A14};
// Counts a reference up, with lists for it.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other)> eng_link_add{0x80072AF8};
// Counts a reference up in both objects' lists.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other, Ptr<ListHead> referrers,
                           Ptr<ListHead> references)>
    eng_link_add_nodes{0x80072BE8};
// Counts a reference down.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other)> eng_link_release{0x80072DAC};
// Ends a reference whatever its count.
constexpr GameRoutine<void(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other)> eng_link_drop{0x80072E28};
// Counts one side of a reference down.
constexpr GameRoutine<void(Ptr<ListHead> list, Ptr<RegisteredObject> object)> eng_link_list_release{0x80072EA4};
// Ends one side of a reference.
constexpr GameRoutine<void(Ptr<ListHead> list, Ptr<RegisteredObject> object)> eng_link_list_drop{0x80072F68};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys one side of a reference.
constexpr GameRoutine<void(CpuState&, Ptr<ObjectLink> node, u32 flags)> eng_link_node_destruct{0x80073194};
