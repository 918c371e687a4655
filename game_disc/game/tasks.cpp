// GAME.BIN: which class of task each number stands for, and what all tasks have in common. The other classes lie with
// their own subjects.
#include "battle/level/routes.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/classes.h"
#include "game_disc/data.h"

namespace {

struct ClassNumbers {
    u32 code;
    std::initializer_list<u16> numbers;
};
// Some classes look at the number again to know what to do.
const ClassNumbers kClasses[] = {
    // Work with blocks, choose one, say what the team builds, note a time
    {0x800CCECC, {2}},
    {0x800CCF34, {3}},
    {0x800CCF08, {4}},
    {0x800CCEA0, {5}},
    // Travel, walk, turn, fight
    {0x800CCF60, {19}},
    {0x800CCF90, {41, 49, 50, 51, 53, 71, 72, 199, 200, 201, 202, 203, 204, 205, 216, 220}},
    {0x800CCFE4, {73, 74, 183, 226, 245, 246}},
    {0x800CD30C, {101, 102, 103, 104, 105, 106, 107, 108, 217, 218, 227}},
    // Do what only some units can do, play a motion
    {0x800CDCA0, {8}},
    {0x800CDBE0, {9}},
    // Choose another unit, the target, a point, a crate, scenery, a carrier, what is aimed at, a member
    {0x800CD020, {75, 77, 78, 79, 80, 82, 84, 96, 97, 99, 121, 122, 230}},
    {0x800CD04C, {42, 70, 85, 86, 87, 88, 89, 90, 92, 93, 94, 95, 98, 119, 120, 156, 228, 232, 241}},
    {0x800CD078, {6}},
    {0x800CD0A4, {10}},
    {0x800CD0D0, {11}},
    {0x800CD0FC, {12}},
    {0x800CD230, {13}},
    {0x800CDA80, {14}},
    // Take the target as the chosen unit, carrier, block or crate
    {0x800CD25C, {15}},
    {0x800CD288, {16}},
    {0x800CD2B4, {17}},
    {0x800CD2E0, {18}},
    // Give orders
    {0x800CD128, {20}},
    {0x800CD154, {21}},
    {0x800CD180, {22}},
    {0x800CD1AC, {23}},
    {0x800CD1D8, {24}},
    {0x800CD204, {25}},
    {0x800CDAAC, {26}},
    {0x800CDAD8, {27}},
    // Change the unit or its mind
    {0x800CDB04, {28}},
    {0x800CDB30, {29}},
    {0x800CDB5C, {30}},
    {0x800CDB88, {31}},
    {0x800CDBB4, {32}},
    {0x800CDC1C, {33}},
    {0x800CDC48, {34}},
    {0x800CDC74, {35}},
    {0x800CDCDC, {36}},
    // At the wheel: drive, pursue, aim, fire
    {0x800CD348, {43, 44, 48, 52, 54, 109, 110, 111, 112, 113, 114, 115, 116, 157, 206, 207, 208, 209, 222, 223, 224}},
    {0x800CD44C, {55, 181, 182, 225}},
    {0x800CD614, {37}},
    {0x800CD7DC, {38}},
};

void lay_classes() {
    constexpr u32 kCases = 0x800C2298, kFirst = 2, kLast = 246, kPlain = 0x800CDD18;
    for (u32 number = kFirst; number <= kLast; ++number) disc_words(kCases + 4 * (number - kFirst), {kPlain});
    for (const auto& [code, numbers] : kClasses)
        for (const u16 number : numbers) disc_words(kCases + 4 * (number - kFirst), {code});
}

void lay_common_classes() {
    disc_vtable(task_vtable, {0, 0x800CC9DC, 0x800CCAD0, 0x800CCAB8, 0x800CCAB0, 0x800CCAA8, 0x800CCAA0, 0x800CE050,
                              0x800CDD88, 0x800CDE74, 0x800CEDF8, 0});
    constexpr u32 kNothing = 0x800CFA1C, kIsValid = 0x800CCAA8;
    disc_vtable(root_task_vtable, {0, 0x800CF9CC, kNothing, kNothing, kNothing, kIsValid, kNothing, kNothing, kNothing,
                                   kNothing, 0x800CFA24, 0});
    disc_vtable(unit_mind_vtable, {0, 0x800CAAC4, 0x800CAD84, 0});
}

void lay_ways() {
    constexpr u32 kAdvance = 0x800CC174, kNextToward = 0x800CC2C8, kFollow = 0x800CC1B4, kStep = 0x800CC4D8;
    disc_vtable(path_vtable, {0, kAdvance, kNextToward, kFollow, 0});
    disc_vtable(route_vtable, {0, kStep, kNextToward, kFollow, 0});
    constexpr u32 kNearest = 0x800C2670, kBlock = 0x800CEFD8, kCrate = 0x800CEFF4, kScenery = 0x800CF010;
    constexpr u32 kNothing = 0x800CF024;
    disc_words(kNearest, {kNothing, kBlock, kCrate, kNothing, kNothing, kNothing, kScenery});
}

void lay_marks() {
    disc_text({0x800C2248}, "OLD");
    disc_text({0x800C2250}, "The level's tasks are old\n");
    no_point->set(0, 0, 0);
    no_goal_point->set(0, 0x4000, 0);
}

const DiscData data(kGame, {lay_classes, lay_common_classes, lay_ways, lay_marks});

}  // namespace
