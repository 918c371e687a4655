// The vtables of all task classes. Constructors and destructors store them, and the factories by a task's number.
#pragma once
#include "console/image_tables.h"

inline constexpr auto root_task_vtable = method_table<kGame, 0x800C26A8, 12>;             // of every mind's root
inline constexpr auto note_time_task_vtable = method_table<kGame, 0x800C2708, 12>;        // notes the time
inline constexpr auto task_vtable = method_table<kGame, 0x800C2768, 12>;                  // the base of all
inline constexpr auto travel_to_point_task_vtable = method_table<kGame, 0x800C28A0, 12>;  // to a given point
inline constexpr auto travel_task_vtable = method_table<kGame, 0x800C2900, 12>;           // plans a way
inline constexpr auto choose_block_task_vtable = method_table<kGame, 0x800C29E8, 12>;
inline constexpr auto choose_building_task_vtable = method_table<kGame, 0x800C2A48, 12>;  // says what the team builds
inline constexpr auto building_task_vtable = method_table<kGame, 0x800C2AA8, 12>;         // works with blocks
inline constexpr auto walk_to_point_task_vtable = method_table<kGame, 0x800C2B08, 12>;    // to a given point
inline constexpr auto walk_task_vtable = method_table<kGame, 0x800C2B68, 12>;
inline constexpr auto take_over_task_vtable = method_table<kGame, 0x800C2BC8, 12>;  // what another has chosen
inline constexpr auto turn_task_vtable = method_table<kGame, 0x800C2C28, 12>;
inline constexpr auto special_task_vtable = method_table<kGame, 0x800C2C88, 12>;  // what only some kinds can do
inline constexpr auto fight_task_vtable = method_table<kGame, 0x800C2CE8, 12>;
inline constexpr auto finish_now_task_vtable = method_table<kGame, 0x800C2D48, 12>;  // does nothing
inline constexpr auto say_task_vtable = method_table<kGame, 0x800C2DA8, 12>;
inline constexpr auto set_decisions_task_vtable = method_table<kGame, 0x800C2E08, 12>;  // goes to a decision record
inline constexpr auto clear_order_task_vtable = method_table<kGame, 0x800C2E68, 12>;
inline constexpr auto keep_order_task_vtable = method_table<kGame, 0x800C2EC8, 12>;
inline constexpr auto order_team_task_vtable = method_table<kGame, 0x800C2F28, 12>;
inline constexpr auto order_riders_task_vtable = method_table<kGame, 0x800C2F88, 12>;    // all in a carrier
inline constexpr auto pick_member_task_vtable = method_table<kGame, 0x800C2FE8, 12>;     // chooses one that is free
inline constexpr auto member_task_vtable = method_table<kGame, 0x800C3048, 12>;          // the base of the three before
inline constexpr auto drive_to_point_task_vtable = method_table<kGame, 0x800C3108, 12>;  // to a given point
inline constexpr auto carrier_aim_task_vtable = method_table<kGame, 0x800C3168, 12>;
inline constexpr auto drive_task_vtable = method_table<kGame, 0x800C31C8, 12>;
inline constexpr auto pursue_point_task_vtable = method_table<kGame, 0x800C3228, 12>;  // to a given point
inline constexpr auto pursue_task_vtable = method_table<kGame, 0x800C3288, 12>;
inline constexpr auto mark_order_task_vtable = method_table<kGame, 0x800C32E8, 12>;  // shows which order it follows
inline constexpr auto set_needs_task_vtable = method_table<kGame, 0x800C3348, 12>;   // shows what it needs

// They tell the team what the unit has chosen.
inline constexpr auto share_scenery_task_vtable = method_table<kGame, 0x800C33A8, 12>;
inline constexpr auto share_carrier_task_vtable = method_table<kGame, 0x800C3408, 12>;  // no factory makes it
inline constexpr auto share_crate_task_vtable = method_table<kGame, 0x800C3468, 12>;
inline constexpr auto share_target_task_vtable = method_table<kGame, 0x800C34C8, 12>;
inline constexpr auto share_itself_task_vtable = method_table<kGame, 0x800C3528, 12>;  // tells only who it is
inline constexpr auto share_block_task_vtable = method_table<kGame, 0x800C3588, 12>;

inline constexpr auto order_other_task_vtable = method_table<kGame, 0x800C35E8, 12>;  // tells a single unit

// The target becomes the chosen carrier, block, crate or unit.
inline constexpr auto target_carrier_task_vtable = method_table<kGame, 0x800C3648, 12>;
inline constexpr auto target_block_task_vtable = method_table<kGame, 0x800C36A8, 12>;
inline constexpr auto target_crate_task_vtable = method_table<kGame, 0x800C3708, 12>;
inline constexpr auto target_unit_task_vtable = method_table<kGame, 0x800C3768, 12>;

inline constexpr auto choose_aimed_task_vtable = method_table<kGame, 0x800C37C8, 12>;  // what is aimed or pointed at
inline constexpr auto choose_carrier_task_vtable = method_table<kGame, 0x800C3828, 12>;
inline constexpr auto choose_scenery_task_vtable = method_table<kGame, 0x800C3888, 12>;
inline constexpr auto choose_crate_task_vtable = method_table<kGame, 0x800C38E8, 12>;
inline constexpr auto choose_goal_task_vtable = method_table<kGame, 0x800C3948, 12>;  // a point
inline constexpr auto choose_target_task_vtable = method_table<kGame, 0x800C39A8, 12>;
inline constexpr auto choose_other_task_vtable = method_table<kGame, 0x800C3A08, 12>;  // another unit
inline constexpr auto set_mood_task_vtable = method_table<kGame, 0x800C3A68, 12>;
inline constexpr auto motion_task_vtable = method_table<kGame, 0x800C3AC8, 12>;
inline constexpr auto carrier_attack_task_vtable = method_table<kGame, 0x800C3C48, 12>;  // by aircraft, mostly
inline constexpr auto show_icon_task_vtable = method_table<kGame, 0x800C3CA8, 12>;
inline constexpr auto switch_state_task_vtable = method_table<kGame, 0x800C3D08, 12>;
