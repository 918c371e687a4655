// Crates, and what objects of their class do.
#include "battle/objects/crates.h"
#include "game_disc/data.h"

namespace {

void lay_crate_class() {
    constexpr u32 kYes = 0x80073C80, kHop = 0x80073990, kShowOrder = 0x80074264;
    disc_vtable(crate_vtable,
                {0, 0x800710B8, 0, 0x8007101C, 0x80071024, kYes, 0x80071A90, kHop, kShowOrder, 0x800716B0, 0x80071AB0});
}

const DiscData data(kEng, {lay_crate_class});

}  // namespace
