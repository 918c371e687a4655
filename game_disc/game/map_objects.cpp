// GAME.BIN: map objects: their classes, the names of what their models are made of, and what differs from id to id.
#include "battle/map_objects/construction.h"
#include "battle/map_objects/map_objects.h"
#include "game_disc/data.h"

#include <algorithm>

namespace {

// --- Classes -----------------------------------------------------------------------------------------

struct Method {
    u32 slot, function;
};
using Methods = std::initializer_list<Method>;

void lay_class(Ptr<VirtualSlot> vtable, std::initializer_list<Methods> from_base_to_own) {
    for (const Methods& methods : from_base_to_own)
        for (const auto& [slot, function] : methods) {
            vtable[slot].this_delta = 0;
            vtable[slot].method = function;
        }
}

void lay_classes() {
    constexpr u32 kTurnsItself = 0x80073C80, kShowsOrder = 0x80074264, kTakesDamage = 0x80073ADC;
    const Methods any{{1, 0x800F0AEC},  {2, 0x800F0C64},  {3, 0x800F36B8},  {4, 0x800F36C0},   {5, kTurnsItself},
                      {6, 0x800F0D14},  {7, 0x800F2DF4},  {8, kShowsOrder}, {9, kTakesDamage}, {10, 0x800F36C8},
                      {11, 0x800F3728}, {12, 0x800F35F0}, {13, 0x800F2C50}, {14, 0x800F3730},  {15, 0x800F3474},
                      {16, 0x800F3738}, {17, 0x800F59CC}, {18, 0x800F38BC}};
    const Methods vehicle{{1, 0x800F5364},  {13, 0x800F53B8}, {16, 0x800F8EC0}, {18, 0x800F8DF8},
                          {19, 0x800F3738}, {20, 0x800F6E34}, {21, 0x800F7058}, {22, 0x800F7A6C},
                          {23, 0x800F67B4}, {24, 0x800F5CFC}, {25, 0x800F38BC}, {26, 0x800F7458}};
    const Methods car{{1, 0x800F9634}, {14, 0x800F99A0}, {19, 0x800F9688}, {25, 0x800F99B4}};
    const Methods hovercraft{{1, 0x800FB674}, {14, 0x800FBB48}, {19, 0x800FB6C8}, {25, 0x800FBB50}};

    lay_class(map_object_vtable, {any});
    lay_class(gun_turret_vtable,
              {any, {{1, 0x800FCC9C}, {2, 0x800FCFC8}, {7, 0x800FC8B4}, {13, 0x800FCCF0}, {14, 0x800FD010}}});
    lay_class(vehicle_vtable, {any, vehicle});
    lay_class(
        tank_vtable,
        {any, vehicle, {{1, 0x800F9CE0}, {14, 0x800FA08C}, {15, 0x800FA11C}, {19, 0x800F9D34}, {25, 0x800FA114}}});
    lay_class(car_vtable, {any, vehicle, car});
    lay_class(bike_vtable, {any, vehicle, car, {{1, 0x800F9A44}, {19, 0x800F9A98}, {21, 0x800F9AC8}}});
    lay_class(
        plane_vtable,
        {any, vehicle, car, {{1, 0x800FA364}, {14, 0x800FB290}, {19, 0x800FA3B8}, {25, 0x800FAD70}, {26, 0x800FB0E0}}});
    lay_class(
        helicopter_vtable,
        {any, vehicle, car, {{1, 0x800FD70C}, {14, 0x800FE914}, {19, 0x800FD760}, {25, 0x800FE460}, {26, 0x800FE764}}});
    lay_class(hovercraft_vtable, {any, vehicle, hovercraft});
    lay_class(floater_vtable, {any, vehicle, hovercraft, {{1, 0x800FB40C}, {19, 0x800FB460}, {23, 0x800FB56C}}});
    lay_class(walker_vtable,
              {any,
               vehicle,
               hovercraft,
               {{1, 0x800FBD18}, {19, 0x800FBD80}, {21, 0x800FBDC0}, {23, 0x800FBDA0}, {25, 0x800FC008}}});
    lay_class(giant_vtable, {any,
                             vehicle,
                             hovercraft,
                             {{1, 0x800FEB9C}, {2, 0x800FFAA0}, {13, 0x800FF1F4}, {21, 0x801007E8}, {25, 0x800FF454}}});
}

// By kind: tank, car, bike, walker, hovercraft, plane, floater, turret, two helicopters, giant walker, none.
void lay_kinds() {
    disc_text({0x800C4100}, "MAPOBJECTS");  // names their memory
    disc_words(0x800C4110, {0x800F0000, 0x800F0020, 0x800F0040, 0x800F0060, 0x800F0080, 0x800F00A0, 0x800F00C0,
                            0x800F00E0, 0x800F0100, 0x800F0100, 0x800F0120, 0x800F0140});
    disc_words(0x800C45F8, {0x800F4F9C, 0x800F4F48, 0x800F4FEC, 0x800F5084, 0x800F4F20, 0x800F5008, 0x800F50B8,
                            0x800F5108, 0x800F5008, 0x800F50B8, 0x800F50A0, 0x800F5108});
    disc_values<s16>({0x800C49D0}, {0, -256, 0, 0});
    disc_values<s16>({0x800C4C88}, {0, -512, 0, 0});
    disc_values<s16>({0x800C4F08}, {0, -512, 0, 0});
    disc_values<s16>({0x80117384}, {0, 0, 120, 0, 0, 96, 0, 0, 0, 96, 0, 0, 0, 96, 0, 0});  // ends of a walker's limbs
}

// --- Models ------------------------------------------------------------------------------------------

void lay_names() {
    disc_text({0x800C41F0}, "GUNAHEAD");  // where the seat is that works the weapon
    disc_text({0x800C41FC}, "GUNABAFT");
    disc_text({0x800C4208}, "PERCH1");  // numbered from 1 on
    disc_text({0x800C4210}, "TREADS1");
    disc_text({0x800C4218}, "ROLLER1");
    disc_text({0x800C4220}, "SWIVEL");  // what turns with the operator's seat
    disc_text({0x800C4228}, "SPINNER");
    disc_text({0x800C4230}, "NECK");
    disc_text({0x800C4238}, "TILLERS");  // turns with a bike's wheel
    disc_text({0x800C4240}, "FIRSTG");   // muzzles move with the turret
    disc_text({0x800C4248}, "OTHERG");
    disc_values<s16>({0x800C41E0}, {32767, 32767, 32767, 0, -32768, -32768, -32768, 0});  // an empty box

    for (const u32 propeller : {0x800C44B8, 0x800C44C0}) disc_text({propeller}, "SCREW");  // slow and fast
}

// The game's code goes on at one address for some ids and at another for the rest.
void lay_cases(u32 table, u32 first, u32 count, u32 rest, std::initializer_list<std::pair<u32, u32>> others) {
    for (u32 i = 0; i < count; ++i) disc_words(table + 4 * i, {rest});
    for (const auto& [id, address] : others) disc_words(table + 4 * (id - first), {address});
}
void lay_ids() {
    lay_cases(0x800C4250, 13, 69, 0x800F3E58, {{22, 0x800F3DEC}});  // second weapons on the turret
    lay_cases(
        0x800C4368, 0, 84, 0x800F40AC,  // contact points
        {{2, 0x800F4118}, {17, 0x800F4118}, {5, 0x800F4184}, {29, 0x800F4194}, {79, 0x800F4394}, {82, 0x800F4394}});
    lay_cases(0x800C44C8, 6, 75, 0x800F4DB0,  // where seats do not turn to
              {{13, 0x800F4D4C}, {14, 0x800F4D8C}, {16, 0x800F4D8C}, {22, 0x800F4D14}});
}

const DiscData data(kGame, {lay_classes, lay_kinds, lay_names, lay_ids});

}  // namespace
