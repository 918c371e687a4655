// GAME.BIN: weapons and what they shoot with: their classes, the names of muzzles, and what differs from type to type.
#include "battle/weapons/shots.h"
#include "battle/weapons/weapons.h"
#include "game_disc/data.h"

#include <algorithm>

namespace {

constexpr u32 kTurnsItself = 0x80073C80, kShowsOrder = 0x80074264, kNothing = 0x80109C88, kNone = 0x80109C80;

void lay_weapon_class() {
    disc_vtable(weapon_vtable, {0, 0x80102324, 0x801041A4, 0x801037E0, 0x801037E8, kTurnsItself, 0x801036EC, 0x80103D70,
                                kShowsOrder, 0x80103D78, kNone});
}

// What a class does in its own way takes the place of what every shot does.
struct Method {
    u32 slot, function;
};
void lay_shot_class(Ptr<VirtualSlot> vtable, std::initializer_list<Method> own) {
    constexpr u32 kDestroy = 0x801053D4, kForget = 0x801077AC, kCategory = 0x8010549C, kDetail = 0x801054A4;
    disc_vtable(vtable, {0,          kDestroy,    kForget,    kCategory,  kDetail,    kTurnsItself, 0x80107B9C,
                         kNothing,   kShowsOrder, 0x80109C90, kNone,      0x80108FF0, 0x80107DD0,   0x8010606C,
                         0x801054F4, 0x801056A8,  0x80109E48, 0x8010823C, 0x8010823C, 0x8010A74C});
    for (const auto& [slot, function] : own) vtable[slot].method = function;
}
void lay_strike_class(Ptr<VirtualSlot> vtable, std::initializer_list<Method> own) {
    lay_shot_class(vtable, {{1, 0x8010AD9C},
                            {2, 0x8010B738},
                            {12, 0x8010B270},
                            {13, 0x8010AE60},
                            {15, 0x8010B10C},
                            {16, 0x8010B45C},
                            {18, 0x8010AF08},
                            {19, 0x8010B464},
                            {20, 0x8010AEA0}});
    for (const auto& [slot, function] : own) vtable[slot].method = function;
}
void lay_shot_classes() {
    lay_shot_class(shot_vtable, {});
    lay_shot_class(blast_vtable, {{1, 0x8010BA7C}, {14, 0x8010BB4C}, {15, 0x8010BB7C}, {19, 0x8010BBB8}});
    lay_shot_class(patch_vtable, {{1, 0x8010BC70}, {14, 0x8010BD4C}, {15, 0x8010BE04}, {19, 0x8010BBB8}});
    lay_strike_class(strike_vtable, {});
    lay_strike_class(strong_strike_vtable, {{1, 0x8010B7FC}, {16, 0x8010B884}});
    lay_strike_class(grabbing_strike_vtable, {{1, 0x8010B88C}, {16, 0x8010BA74}, {19, 0x8010B914}});
}

void lay_muzzle_names() {
    disc_text({0x800C5514}, "MOUTHA");  // of a weapon that is a part of its map object
    disc_text({0x800C551C}, "MOUTHB");
    disc_text({0x800C5524}, "OUTLET");
    disc_text({0x800C552C}, "FIRSTG");  // in a map object's model
    disc_text({0x800C5534}, "OTHERG");
    disc_text({0x800C553C}, "TIP_");  // in the weapon's own
    disc_text({0x800C5544}, "TOP_");
    disc_text({0x800C554C}, "IN_HAND");
    disc_text({0x800C5558}, "BESIDE");
    disc_values<s16>({0x800C5564}, {0, -32, -32, 0});  // how fast smoke leaves outlets and mouths
    disc_values<s16>({0x800C556C}, {0, -32, 32, 0});
}

// The game's code goes on at one address for some numbers and at another for the rest.
void lay_cases(u32 table, u32 first, u32 count, u32 rest, u32 some, std::initializer_list<u32> numbers) {
    for (u32 i = 0; i < count; ++i) disc_words(table + 4 * i, {std::ranges::count(numbers, first + i) ? some : rest});
}

void lay_types() {
    disc_words(0x800C5000, {0x8010109C, 0x801011A0, 0x8010125C, 0x80101318, 0x801013D4, 0x80101494, 0x8010154C,
                            0x80101664, 0x80101724, 0x8010160C, 0x80101638, 0x801017E0, 0x8010180C, 0x8010109C});
    disc_values<s32>({0x800C5038}, {-1, -1, -1});
    lay_cases(0x800C5048, 38, 43, 0x801021B0, 0x801021A0, {60, 61});      // types whose shots glow
    lay_cases(0x800C50F8, 8, 80, 0x801021E8, 0x801021D8, {20, 81});       // that hum
    lay_cases(0x800C5308, 37, 51, 0x80102710, 0x8010268C, {37, 40, 81});  // that look like their holder
    lay_cases(0x800C53D8, 2, 75, 0x80102EF0, 0x80102C98, {4, 9, 10});     // whose shots fly in an arc
    lay_cases(0x800C55D8, 4, 68, 0x801052CC, 0x801052BC, {9, 10, 11});    // kinds of shots that leave a trail
}

void lay_looks() {
    disc_values<s16>({0x800C56E8}, {0, -128, 0, 0});                         // where a shocked unit shines
    lay_cases(0x800C56F0, 2, 75, 0x80109600, 0x801095F4, {20, 81});          // weapons that fire level
    lay_cases(0x800C5AF0, 0, 40, 0x8010B5FC, 0x8010B5F0, {31, 33, 37, 38});  // kinds of units whose blows throw or spin

    constexpr u32 kModel = 0x80109B7C, kFlames[] = {0x801099A0, 0x80109A20, 0x80109AA4, 0x80109AC8, 0x80109AE0};
    constexpr u32 kPlainBeam = 0x8010A6E8, kBeams[] = {0x8010A3DC, 0x8010A3F8, 0x8010A510, 0x8010A540, 0x8010A6A0};
    for (u32 kind = 0; kind < 65; ++kind) disc_words(0x800C5820 + 4 * kind, {kModel});
    for (u32 kind = 5; kind < 78; ++kind) disc_words(0x800C5928 + 4 * (kind - 5), {kPlainBeam});
    for (u32 i = 0; i < 5; ++i) {
        disc_words(0x800C5820 + 4 * (40 + i), {kFlames[i]});
        disc_words(0x800C5928 + 4 * (50 + i - 5), {kBeams[i]});
    }
}

const DiscData data(kGame, {lay_weapon_class, lay_shot_classes, lay_muzzle_names, lay_types, lay_looks});

}  // namespace
