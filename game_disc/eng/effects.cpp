// Effects: the classes, what each kind shows, and the colours of it all.
#include "battle/effects/effects.h"
#include "battle/effects/markers.h"
#include "battle/effects/object_effects.h"
#include "battle/effects/particles.h"
#include "battle/effects/puffs.h"
#include "battle/effects/small_effects.h"
#include "game_disc/data.h"
#include "game_disc/files/numbers.h"

namespace {

// Shared by most of the classes below, as their slot 2.
constexpr u32 kDrawSprite = 0x8008C2B8;

// The position in a list is the slot that the game calls, so a method that is missing needs a 0
// and cannot be left out. The first group of classes has slots up to 3, the second only up to 2.
void lay_classes() {
    disc_vtable(puff_vtable, {0, 0x800839F0, kDrawSprite, 0x80083A44});
    disc_vtable(glow_vtable, {0, 0x80083B70, kDrawSprite, 0x80083BC4});
    disc_vtable(falling_chunk_vtable, {0, 0x80084928, kDrawSprite, 0x80084A68});
    disc_vtable(falling_flake_vtable, {0, 0x800846EC, kDrawSprite, 0x80084864});
    disc_vtable(particle_vtable, {0, 0x80084590, kDrawSprite, 0x800845E4});
    disc_vtable(object_marker_vtable, {0, 0x8008A214, 0x8008A6D0, 0x8008A520});
    disc_vtable(object_puff_vtable, {0, 0x8008AD80, kDrawSprite, 0x8008ADD4});
    disc_vtable(circling_spark_vtable, {0, 0x8008B4CC, kDrawSprite, 0x8008B78C});
    disc_vtable(object_spark_vtable, {0, 0x8008AEB4, kDrawSprite, 0x8008B248});
    disc_vtable(seat_marker_vtable, {0, 0x8008B974, kDrawSprite, 0x8008BAA0});
    disc_vtable(rising_puff_vtable, {0, 0x8008BCBC, kDrawSprite, 0x8008BD10});
    disc_vtable(animated_sprite_vtable, {0, 0x8008BDE4, kDrawSprite, 0x8008C064});
    // Slots 2 and 3 share one function here.
    disc_vtable(effect_vtable, {0, 0x8008C20C, 0x8008C240, 0x8008C240});

    disc_vtable(small_effect_vtable, {0, 0x800850E4, 0x80086424});
    disc_vtable(ripple_vtable, {0, 0x8008556C, 0x80086C2C});
    disc_vtable(debris_vtable, {0, 0x80085594, 0x80087FD0});
    disc_vtable(beam_vtable, {0, 0x80085744, 0x80086D40});
}

void lay_kinds() {
    constexpr u32 kEffectKinds = 0x800512A0, kParticleKinds = 0x80051578;
    // The index is the kind of effect, and kinds may share a function: 10, 11 and 14 do. The 22
    // entries end at 0x800512F8, where the table of launches begins, so there is no room for
    // another.
    disc_words(kEffectKinds,
               {0x80082410, 0x8008231C, 0x80082468, 0x8008249C, 0x800824DC, 0x80082FB4, 0x800825C8, 0x80082DAC,
                0x80082658, 0x80082600, 0x80082838, 0x80082838, 0x80082B2C, 0x80082B2C, 0x80082838, 0x80082FDC,
                0x80083174, 0x80083240, 0x80083094, 0x800831D0, 0x80083208, 0x80083278});
    // Each fades as long as its colours last, or they would begin anew.
    disc_words(kParticleKinds, {0x80084454, 0x80083D74, 0x80083D3C, 0x80083FB0, 0x80083FB0, 0x80084070, 0x8008438C,
                                0x800841FC, 0x8008438C, 0x80083F0C, 0x80084454, 0x80083E40, 0x80084474, 0x80084520});

    // Both tables go by the same kind of beam and must keep equal lengths. Kinds 0 and 2 share a
    // life but not their colours.
    constexpr u32 kBeamLives = 0x80051628, kBeamColours = 0x80051650;
    disc_words(kBeamLives, {0x800858D0, 0x80085794, 0x800858D0, 0x800857AC, 0x800857E8, 0x800857A0, 0x800858EC,
                            0x800857AC, 0x800857F4});
    disc_words(kBeamColours, {0x8008795C, 0x800879CC, 0x80087BF4, 0x80087AD8, 0x80087BF4, 0x8008798C, 0x80087BF4,
                              0x80087B8C, 0x80087B20});
}

// By kind of shot: a flash, and smoke from heavy ones. What bursts is plain but for some kinds in between.
void lay_shots() {
    // 57 launches end at 0x800513DC, one word before the bursts.
    constexpr Ptr<Ram<u32>> kLaunches{0x800512F8}, kBursts{0x800513E0};
    constexpr u32 kFlashes = 0x8008344C, kSmokes = 0x80083464, kPlain = 0x80083604;
    for (u32 kind = 0; kind < 57; ++kind) kLaunches[kind] = kind == kMarble || kind == kNut ? kSmokes : kFlashes;
    for (u32 kind = 0; kind < 82; ++kind) kBursts[kind] = kPlain;
    // Has to come after the loop, which would make these plain again. Six kinds, 20 to 25, are
    // replaced, from 0x80051430 on.
    disc_words(kBursts.address + 4 * 20, {0x800834FC, 0x80083594, 0x800835AC, 0x800835C4, 0x800835DC, 0x80083640});
}

void lay_profiles() {
    constexpr u32 kPuffOfImpact = 0;  // there are many at once
    // Three profiles of four words each.
    disc_words(glow_profiles.address, {2, 6, 0x404040, 0x202020, 3, 9, 0x303030, 0x141414, 2, 5, 0x505050, 0x303030});
    for (u32 i = 0; i < 10; ++i) {
        const u32 fade = i == kPuffOfImpact ? 0x0C0C0C : 0x080808;
        // Six words for each profile. Number 0 gets 160, 0x606060, 8, 400, 16 and 0x0C0C0C; number
        // 9 gets 340, 0x3C3C3C, 8, 580, 16 and 0x080808. Each colour byte loses at most 36 of its
        // 96, so none borrows from the next. 0x60 is used up in 8 steps of 0x0C, but takes 12 of
        // 0x08.
        disc_words((puff_profiles + i).address, {160 + 20 * i, 0x606060 - i * 0x040404, 8, 400 + 20 * i, 16, fade});
    }
    disc_words(0x800BA3D4, {1});  // the first random number
}

void lay_colours() {
    // The four tables adjoin: 16, 4 and 18 words lead exactly from one address to the next, so
    // none can grow.
    constexpr u32 kBlast = 0x800BA508, kFlashes = 0x800BA548, kPulses = 0x800BA558, kLightning = 0x800BA5A0;
    // Red is in the lowest byte, as the GPU has it: 0x5090F0 is orange, not blue. There are two
    // runs of eight colours, each from bright to dark.
    disc_words(kBlast, {0xFFFFFF, 0xE0F0FF, 0xB0E0FF, 0x80C0FF, 0x5090F0, 0x3060C0, 0x204080, 0x102040,  //
                        0x80C0FF, 0x60A0FF, 0x4080F0, 0x3060D0, 0x2040A0, 0x183070, 0x102040, 0x081020});
    disc_words(kFlashes, {0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040});
    // Two runs of nine, one grey and one blue, which both rise and fall again.
    disc_words(kPulses, {0x404040, 0x808080, 0xC0C0C0, 0xFFFFFF, 0xFFFFFF, 0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040,  //
                         0x200000, 0x400000, 0x600000, 0x800000, 0xA00000, 0x800000, 0x600000, 0x400000, 0x200000});
    disc_words(kLightning, {0xFFFFFF, 0xFFE0C0, 0xFFC080, 0xC08040, 0x804020});
}

// Eight triangles between three corners above, which are black, and three below. Splinters need only the lower ones.
void lay_debris() { disc_values(Ptr<Ram<u8>>{0x80051674}, {3, 4, 5, 0, 3, 5, 4}); }

// Nothing refers to this object by name; its constructor alone enters the six functions for kEng.
const DiscData data(kEng, {lay_classes, lay_kinds, lay_shots, lay_profiles, lay_colours, lay_debris});

}  // namespace
