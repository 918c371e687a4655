// Units that the level brings: their classes, and the parts of large ones.
#include "battle/units/construction.h"
#include "battle/units/placed_units.h"
#include "game_disc/data.h"

#include <span>

namespace {

struct Method {
    u32 slot, function;
};
using Methods = std::span<const Method>;

constexpr Method kActor[] = {
    {2, 0x800572FC},  {5, 0x80055798},  {7, 0x800573C0},  {8, 0x80074264},  {9, 0x80059030},  {10, 0x80058B58},
    {11, 0x80075628}, {12, 0x8005A7E0}, {15, 0x8005A86C}, {17, 0x80058730}, {18, 0x80055D38}, {20, 0x8005B368},
    {21, 0x80069748}, {22, 0x8005B0D8}, {23, 0x80055BC8}, {24, 0x80055C54}, {26, 0x8005445C}, {27, 0x80058858},
    {28, 0x800589A4}, {29, 0x80058A90}, {30, 0x80058A98},
};
constexpr Method kLarge[] = {
    {1, 0x800651DC},  {3, 0x80065238},  {4, 0x80065240},  {6, 0x80065248},  {13, 0x800661AC},
    {14, 0x80065268}, {19, 0x8005AB94}, {22, 0x80065E20}, {25, 0x80065590}, {31, 0x80065390},
    {32, 0x800655E8}, {33, 0x8006574C}, {34, 0x80065768}, {35, 0x800661F0},
};
constexpr Method kClass8[] = {{1, 0x800663F8}, {13, 0x80066D38}, {14, 0x800664F8}, {16, 0x80066BF4}, {19, 0x80066BFC}};
constexpr Method kClass9[] = {{1, 0x80066EF4}, {19, 0x80066FD4}, {21, 0x800672B8}};

constexpr Method kPlaced[] = {
    {1, 0x80068548},  {3, 0x800685E0},  {4, 0x800685E8},  {6, 0x800685F0},  {13, 0x800691F0},
    {14, 0x80068B10}, {19, 0x80068780}, {25, 0x80068788}, {31, 0x80068610}, {32, 0x8006889C},
    {33, 0x80068AD8}, {34, 0x80068AF4}, {35, 0x8006889C}, {36, 0x80068A04}, {37, 0x80068A78},
};
constexpr Method kObject1[] = {{1, 0x80067434}, {16, 0x80067650}, {19, 0x80067560}, {38, 0x80067658}};
constexpr Method kObject2[] = {{1, 0x80067660}, {4, 0x8006772C}, {16, 0x80067848}, {19, 0x80067734}, {38, 0x80067850}};
constexpr Method kObject3[] = {{1, 0x80067894},  {4, 0x8006792C},  {14, 0x80067934},
                               {19, 0x80067B64}, {21, 0x80067C54}, {25, 0x800680F4}};
constexpr Method kObject4[] = {{1, 0x80069B3C}, {19, 0x80069BD4}};

// What a class does in its own way takes the place of what those before it do.
void lay_class(Ptr<VirtualSlot> vtable, std::initializer_list<Methods> classes) {
    for (const Methods methods : classes)
        for (const auto& [slot, function] : methods) vtable[slot].method = function;
}

void lay_classes() {
    lay_class(large_unit_vtable, {kActor, kLarge});
    lay_class(large_walker_vtable, {kActor, kLarge, kClass8});
    lay_class(swallower_vtable, {kActor, kLarge, kClass8, kClass9});
    lay_class(placed_unit_vtable, {kActor, kPlaced});
    lay_class(placed_fighter_vtable, {kActor, kPlaced, kObject2});
    lay_class(placed_rival_vtable, {kActor, kPlaced, kObject2, kObject1});
    lay_class(climber_vtable, {kActor, kPlaced, kObject3});
    lay_class(placed_boxer_vtable, {kActor, kPlaced, kObject4});
    disc_values<s16>({0x80050620}, {0, -256, 0, 0});  // their shapes stand on the ground
    disc_values<s16>({0x800509D0}, {0, -256, 0, 0});
}

void lay_part_names() {
    disc_text({0x80050240}, "LEFT_HAND_A");
    disc_text({0x80050254}, "RIGHT_HAND_");
    disc_text({0x80050268}, "TORSO_ALL");
    disc_text({0x80050274}, "TORSO_UP");
    disc_text({0x80050280}, "TORSO");
    disc_text({0x8005028C}, "RIGHT_FOOT_A");
    disc_text({0x800502A0}, "LEFT_FOOT_A");
    disc_text({0x800502B4}, "MOUTH");
}

const DiscData data(kEng, {lay_classes, lay_part_names});

}  // namespace
