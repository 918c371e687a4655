// What everything in the battle's world starts from: the classes below those that the battle uses.
#include "battle/objects/pools.h"
#include "battle/objects/references.h"
#include "game_disc/data.h"

namespace {

void lay_classes() {
    constexpr u32 kListNodeDestroy = 0x80072090, kTreeNodeDestroy = 0x80051F4C, kObjectDestroy = 0x80072544;
    constexpr u32 kWorldObjectDestroy = 0x80073350, kHolderDestroy = 0x80074454;
    constexpr u32 kHop = 0x80073990, kYes = 0x80073C80;
    disc_vtable(tree_node_vtable, {0, kTreeNodeDestroy});
    disc_vtable(list_node_vtable, {0, kListNodeDestroy});
    disc_vtable({0x80050CF0}, {0, 0x8006C3A8});  // pieces of outlines in a sector
    disc_vtable({0x800510A4}, {0, 0x80073194});  // references
    disc_vtable(registered_object_vtable, {0, kObjectDestroy});
    disc_vtable(world_object_vtable, {0, kWorldObjectDestroy, 0, 0, 0, kYes, 0, kHop});
    disc_vtable(holding_object_vtable, {0, kHolderDestroy, 0, 0, 0, kYes, 0, kHop});
}

// By kind of zone: through a door, into a pit (units that sink are drawn so for these two), into the sky by a beam, by
// magic, through the air, into the sky.
void lay_transits() {
    disc_words(0x8005111C, {0x8007507C, 0x80075068, 0x80074B04, 0x80074DB4, 0x80074854, 0x80074B04});
}

const DiscData data(kEng, {lay_classes, lay_transits});

}  // namespace
