#include "battle/objects/references.h"

#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/constructors.h"
#include "sdk/memory.h"

namespace {

// One side of a counted reference between two objects
struct ObjectLink : ListNode {
    Ram<s32> count;                     // how often the one refers to the other; 0 free
    Ram<Ptr<RegisteredObject>> object;  // the other one; 0 free
};
static_assert(offsetof(ObjectLink, count) == 12 && sizeof(ObjectLink) == 20);

constexpr u32 kMostObjects = 480, kMostLists = 2 * kMostObjects;
constexpr u32 kMostLinks = 1920;  // a pair of objects takes two. The console's 480 are too few for six players

constexpr auto object_link_vtable = method_table<kEng, 0x800510A4, 3>;
constexpr Ptr<IndexPool> object_ids{0x800B5798};
constexpr Ptr<IndexPool> link_pool{0x800B57B0};
constexpr Ptr<IndexPool> list_pool{0x800B57C8};
constexpr Ptr<ObjectLink> links{0x80F40000};  // above the game's own memory
constexpr Ptr<ListHead> lists{0x800B7D60};

// By id; 0 none yet. A list stays until its object is unregistered.
using ListTable = Ptr<Ram<Ptr<ListHead>>>;
constexpr ListTable reference_lists{0x800BCAC0};  // whom the object refers to
constexpr ListTable referrer_lists{0x800BD240};   // who refers to the object

template <class Record>
u32 slot_of(Ptr<Record> record, Ptr<Record> first) {
    return (record.address - first.address) / sizeof(Record);
}

// --- One side of a reference -------------------------------------------------------------------------

bool is_registered(Ptr<RegisteredObject> object) { return object && u32(object->id) < kMostObjects; }
Ptr<ListHead> list_of(ListTable table, Ptr<RegisteredObject> object) {
    return is_registered(object) ? table[object->id] : Ptr<ListHead>{};
}
Ptr<ObjectLink> first_link(Ptr<ListHead> list) { return list ? list->first.as<ObjectLink>() : Ptr<ObjectLink>{}; }

Ptr<ObjectLink> find_link(Ptr<ListHead> list, Ptr<RegisteredObject> object) {
    Ptr<ObjectLink> link = first_link(list);
    while (link && link->object != object) link = link->next.as<ObjectLink>();
    return link;
}

void add_link(Ptr<ListHead> list, Ptr<RegisteredObject> object) {
    const Ptr<ObjectLink> link = links + eng_pool_alloc(link_pool);
    link->object = object;
    link->count = 1;
    eng_dlist_push(list, link);
}

void free_link(Ptr<ListHead> list, Ptr<ObjectLink> link) {
    link->object = {};
    link->count = 0;
    eng_dlist_remove(list, link);
    eng_pool_free(link_pool, slot_of(link, links));
}

void eng_link_list_release(Ptr<ListHead> list, Ptr<RegisteredObject> object) {
    const Ptr<ObjectLink> link = find_link(list, object);
    if (link && --link->count == 0) free_link(list, link);
}
void eng_link_list_drop(Ptr<ListHead> list, Ptr<RegisteredObject> object) {
    if (const Ptr<ObjectLink> link = find_link(list, object)) free_link(list, link);
}

void eng_link_node_destruct(CpuState& cpu, Ptr<ObjectLink> link, u32 flags) {
    eng_list_node_destruct(cpu, link, flags);
}

// --- Both sides --------------------------------------------------------------------------------------

void eng_link_add_nodes(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other, Ptr<ListHead> referrers,
                        Ptr<ListHead> references) {
    if (const Ptr<ObjectLink> reference = find_link(references, other)) {
        ++reference->count;
        if (const Ptr<ObjectLink> referrer = find_link(referrers, holder)) ++referrer->count;
    } else if (link_pool->used + 2 > link_pool->capacity) {
        log_once("references", "references: no room for more than %u\n", kMostLinks / 2);
    } else {
        add_link(referrers, holder);
        add_link(references, other);
    }
}

void eng_link_drop(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other) {
    eng_link_list_drop(list_of(referrer_lists, other), holder);
    eng_link_list_drop(list_of(reference_lists, holder), other);
}

// --- An object goes away -----------------------------------------------------------------------------

void eng_object_id_release(s32 id) {
    if (u32(id) >= kMostObjects) return;
    eng_pool_free(object_ids, u32(id));
    registered_objects[id] = {};
}

void eng_object_notify_referrers(CpuState& cpu, Ptr<RegisteredObject> object) {
    cpu_enter(cpu);
    for (Ptr<ObjectLink> link = first_link(list_of(referrer_lists, object)); link; link = link->next.as<ObjectLink>())
        if (const Ptr<RegisteredObject> referrer = link->object) object_forget(cpu, referrer, object);
}

void free_list(ListTable table, Ptr<RegisteredObject> object) {
    const Ptr<ListHead> list = list_of(table, object);
    if (!list) return;
    eng_pool_free(list_pool, slot_of(list, lists));
    table[object->id] = {};
}
void eng_object_drop_references(Ptr<RegisteredObject> object) {
    while (const Ptr<ObjectLink> link = first_link(list_of(reference_lists, object)))
        eng_link_drop(object, link->object);
    free_list(reference_lists, object);
}
void eng_object_drop_referrers(Ptr<RegisteredObject> object) {
    while (const Ptr<ObjectLink> link = first_link(list_of(referrer_lists, object)))
        eng_link_drop(link->object, object);
    free_list(referrer_lists, object);
}

void eng_registry_statics(CpuState& cpu, bool constructs, u32 priority) {
    if (priority != kStaticsPriority) return;
    if (constructs) {
        for (const Ptr<IndexPool> pool : {object_ids, link_pool, list_pool}) eng_pool_construct(pool);
        for (u32 i = 0; i < kMostLinks; ++i) {
            ObjectLink& link = links[i];
            link.next = link.previous = {};
            link.vtable = object_link_vtable;
            link.count = 0;
            link.object = {};
        }
        for (u32 i = 0; i < kMostLists; ++i) eng_list_head_construct(lists + i);
    } else {
        for (u32 i = kMostLists; i--;) eng_list_head_destruct(cpu, lists + i, 0);
        for (u32 i = kMostLinks; i--;) list_node_destroy(cpu, links + i, 0);
        for (const Ptr<IndexPool> pool : {list_pool, link_pool, object_ids}) eng_pool_destruct(cpu, pool, 2);
    }
}

}  // namespace

// --- Objects -----------------------------------------------------------------------------------------

Ptr<RegisteredObject> eng_object_ref_construct(Ptr<RegisteredObject> object) {
    object->vtable = registered_object_vtable;
    object->id = -1;
    return object;
}

void eng_object_ref_destruct(CpuState& cpu, Ptr<RegisteredObject> object, u32 flags) {
    eng_object_ref_construct(object);
    if (flags & 1) sdk_free(cpu, object.address);
}

bool eng_registry_init() {
    eng_pool_init(object_ids, kMostObjects);
    eng_pool_init(link_pool, kMostLinks);
    eng_pool_init(list_pool, kMostLists);
    for (u32 id = 0; id < kMostObjects; ++id) {
        registered_objects[id] = {};
        referrer_lists[id] = reference_lists[id] = {};
    }
    for (u32 i = 0; i < kMostLinks; ++i) {
        links[i].count = 0;
        links[i].object = {};
    }
    for (u32 i = 0; i < kMostLists; ++i) eng_list_head_construct(lists + i);
    return true;
}

void eng_object_register(Ptr<RegisteredObject> object) {
    if (object->id != -1) return;
    const u32 id = eng_pool_alloc(object_ids);
    if (id == IndexPool::kNone) return;
    object->id = s32(id);
    registered_objects[id] = object;
}

bool eng_object_register_once(Ptr<RegisteredObject> object) {
    eng_object_register(object);
    return object->id != -1;
}

void eng_object_reregister(Ptr<RegisteredObject> object) {
    object->id = -1;
    eng_object_register(object);
}

void eng_object_unregister(CpuState& cpu, Ptr<RegisteredObject> object) {
    cpu_enter(cpu);
    if (object->id == -1) return;
    eng_object_id_release(object->id);  // the object keeps it until the end: its lists are found by it
    eng_object_notify_referrers(cpu, object);
    eng_object_drop_references(object);
    eng_object_drop_referrers(object);
    object->id = -1;
}

void eng_object_refer_to(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other) {
    if (!is_registered(holder) || !is_registered(other)) {
        log_once("registered", "references: from %08X to %08X, but only registered objects have any\n", holder.address,
                 other.address);
        return;
    }
    const auto list_for = [](Ram<Ptr<ListHead>>& list) {
        if (!list) list = lists + eng_pool_alloc(list_pool);
        return list.get();
    };
    const Ptr<ListHead> referrers = list_for(referrer_lists[other->id]);
    const Ptr<ListHead> references = list_for(reference_lists[holder->id]);
    eng_link_add_nodes(holder, other, referrers, references);
}

void eng_object_refer_less(Ptr<RegisteredObject> holder, Ptr<RegisteredObject> other) {
    eng_link_list_release(list_of(referrer_lists, other), holder);
    eng_link_list_release(list_of(reference_lists, holder), other);
}

// Some stand in the game twice.
static const TranslatedFunctions functions(kEng, {
    {0x80072524, translated<eng_object_ref_construct>},
    {0x80072544, translated<eng_object_ref_destruct>},
    {0x80072580, translated<eng_object_reregister>},
    {0x800725A4, translated<eng_object_refer_to>},
    {0x800725C4, translated<eng_object_refer_less>},
    {0x800725E4, translated<eng_object_register_once>},
    {0x80072638, translated<eng_registry_init>},
    {0x80072734, translated<eng_object_register>},
    {0x80072788, translated<eng_object_unregister>},
    {0x800727E4, translated<eng_object_id_release>},
    {0x80072830, translated<eng_object_unregister>},
    {0x8007288C, translated<eng_object_drop_references>},
    {0x80072950, translated<eng_object_drop_referrers>},
    {0x80072A14, translated<eng_object_notify_referrers>},
    {0x80072AF8, translated<eng_object_refer_to>},
    {0x80072BE8, translated<eng_link_add_nodes>},
    {0x80072DAC, translated<eng_object_refer_less>},
    {0x80072E28, translated<eng_link_drop>},
    {0x80072EA4, translated<eng_link_list_release>},
    {0x80072F68, translated<eng_link_list_drop>},
    {0x80073018, translated<eng_registry_statics>},
    {0x80073194, translated<eng_link_node_destruct>},
    {0x800731B4, construct_statics<eng_registry_statics>},
    {0x800731D8, destroy_statics<eng_registry_statics>},
});
