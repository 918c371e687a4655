// A design text draws a level as 32 x 32 characters, each a square of 2 x 2 cells of ground:
//
//     Any remarks.
//     map:                      or quarter:
//     ################################
//     ...                       32 rows of 32, the north edge first
//
// A quarter is 16 rows of 16, the north-east of the map, which is turned three times around the middle for the rest.
//
//     ground   .  with f flowers  s sand  p pine  r boulder  t fruit tree  B base  y z crate zones 1 and 2
//                 g focus point, to which units go
//     meadow   1  with F flowers  S sand  P pine  R boulder  T fruit tree
//     plateau  2  with k boulder  x crate zone 0
//     rock     #  with o a tunnel's mouth, towards the one square of ground next to it
//     water    ~  shallow enough to walk  = the same, lying still
//     ford     m  dry  n amid still water  Y Z crate zones 1 and 2
//
// Land one step up or down from its neighbour makes a bank that units climb, two steps make a cliff. Water and fords
// lie half a step below the ground.
#pragma once
#include "levels/builder/level_data.h"

constexpr s32 kDesignSide = 32;
using DesignMap = Grid<char, kDesignSide>;

enum class Land : u8 { ground, meadow, plateau, rock, water, ford };

struct LegendSign {
    char sign;
    Land land;
    std::string_view models = {};      // the group from which an object is drawn by lot
    std::vector<CellKind> kinds = {};  // that its flat cells show; none: whatever suits their shape
};
const LegendSign* builder_legend(u32 sign);  // null: not in the legend

inline const LegendSign& sign_at_cell(const DesignMap& map, s32 row, s32 column) {
    return *builder_legend(map.at(row / 2, column / 2));
}

DesignMap builder_read_design(const char* design);  // Fail: null, or no map that the legend explains
Heights builder_heights(const DesignMap& map);      // of the corners of cells: that of the highest land around each
