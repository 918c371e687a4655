// The vtables of all task classes. Constructors and destructors store them, and the factories by a task's number.
#pragma once
#include "console/image_tables.h"

inline constexpr auto root_task_vtable = method_table<kGame, 0x800C26A8, 12>;       // class of every mind's root
inline constexpr auto note_time_task_vtable = method_table<kGame, 0x800C2708, 12>;  // notes the time of an event
inline constexpr auto task_vtable = method_table<kGame, 0x800C2768, 12>;
// SharedTask with a given point
inline constexpr auto travel_to_point_task_vtable = method_table<kGame, 0x800C28A0, 12>;
inline constexpr auto travel_task_vtable = method_table<kGame, 0x800C2900, 12>;        // SharedTask
inline constexpr auto choose_block_task_vtable = method_table<kGame, 0x800C29E8, 12>;  // chooses a block
// tells the team what to build
inline constexpr auto choose_building_task_vtable = method_table<kGame, 0x800C2A48, 12>;
inline constexpr auto building_task_vtable = method_table<kGame, 0x800C2AA8, 12>;  // TaskCodeAction
// SharedTask: a walk with a given point
inline constexpr auto walk_to_point_task_vtable = method_table<kGame, 0x800C2B08, 12>;
inline constexpr auto walk_task_vtable = method_table<kGame, 0x800C2B68, 12>;        // TaskGoBase
inline constexpr auto take_over_task_vtable = method_table<kGame, 0x800C2BC8, 12>;   // TaskCopyReference
inline constexpr auto turn_task_vtable = method_table<kGame, 0x800C2C28, 12>;        // TaskApproach
inline constexpr auto special_task_vtable = method_table<kGame, 0x800C2C88, 12>;     // TaskCodedAction
inline constexpr auto fight_task_vtable = method_table<kGame, 0x800C2CE8, 12>;       // TaskObjectGoal
inline constexpr auto finish_now_task_vtable = method_table<kGame, 0x800C2D48, 12>;  // TaskFinishNow
inline constexpr auto say_task_vtable = method_table<kGame, 0x800C2DA8, 12>;         // TaskUnitTableCall
// TaskPlayAnimation: sets the decision record
inline constexpr auto set_decisions_task_vtable = method_table<kGame, 0x800C2E08, 12>;
inline constexpr auto clear_order_task_vtable = method_table<kGame, 0x800C2E68, 12>;   // TaskClearOwnerWord
inline constexpr auto keep_order_task_vtable = method_table<kGame, 0x800C2EC8, 12>;    // TaskCopyUnitWord
inline constexpr auto order_team_task_vtable = method_table<kGame, 0x800C2F28, 12>;    // TaskTeamCall
inline constexpr auto order_riders_task_vtable = method_table<kGame, 0x800C2F88, 12>;  // TaskCarrierCall
inline constexpr auto pick_member_task_vtable = method_table<kGame, 0x800C2FE8, 12>;   // TaskPickMember
// TaskMemberBase, base of the three before
inline constexpr auto member_task_vtable = method_table<kGame, 0x800C3048, 12>;
inline constexpr auto drive_to_point_task_vtable = method_table<kGame, 0x800C3108, 12>;  // TaskCarrierGoToPoint
inline constexpr auto carrier_aim_task_vtable = method_table<kGame, 0x800C3168, 12>;     // TaskCarrierAim
inline constexpr auto drive_task_vtable = method_table<kGame, 0x800C31C8, 12>;           // NestedTask
inline constexpr auto pursue_point_task_vtable = method_table<kGame, 0x800C3228, 12>;    // TaskCarrierPursuePoint
inline constexpr auto pursue_task_vtable = method_table<kGame, 0x800C3288, 12>;          // TaskCarrierPursue
inline constexpr auto mark_order_task_vtable = method_table<kGame, 0x800C32E8, 12>;      // marks an ordered task
inline constexpr auto set_needs_task_vtable = method_table<kGame, 0x800C3348, 12>;       // sets what the unit needs
inline constexpr auto share_scenery_task_vtable = method_table<kGame, 0x800C33A8, 12>;
// order 178; no factory makes it
inline constexpr auto share_carrier_task_vtable = method_table<kGame, 0x800C3408, 12>;
inline constexpr auto share_crate_task_vtable = method_table<kGame, 0x800C3468, 12>;
inline constexpr auto share_target_task_vtable = method_table<kGame, 0x800C34C8, 12>;
inline constexpr auto share_itself_task_vtable = method_table<kGame, 0x800C3528, 12>;
inline constexpr auto share_block_task_vtable = method_table<kGame, 0x800C3588, 12>;  // order 157
inline constexpr auto order_other_task_vtable = method_table<kGame, 0x800C35E8, 12>;  // orders the chosen unit
// makes the target the chosen carrier
inline constexpr auto target_carrier_task_vtable = method_table<kGame, 0x800C3648, 12>;
// makes the target the chosen block
inline constexpr auto target_block_task_vtable = method_table<kGame, 0x800C36A8, 12>;
// makes the target the chosen crate
inline constexpr auto target_crate_task_vtable = method_table<kGame, 0x800C3708, 12>;
inline constexpr auto target_unit_task_vtable =
    method_table<kGame, 0x800C3768, 12>;  // makes the target the chosen unit
// chooses what is aimed or pointed at
inline constexpr auto choose_aimed_task_vtable = method_table<kGame, 0x800C37C8, 12>;
inline constexpr auto choose_carrier_task_vtable = method_table<kGame, 0x800C3828, 12>;  // chooses a carrier
inline constexpr auto choose_scenery_task_vtable = method_table<kGame, 0x800C3888, 12>;  // chooses scenery
inline constexpr auto choose_crate_task_vtable = method_table<kGame, 0x800C38E8, 12>;    // chooses a crate
inline constexpr auto choose_goal_task_vtable = method_table<kGame, 0x800C3948, 12>;     // chooses a point
inline constexpr auto choose_target_task_vtable = method_table<kGame, 0x800C39A8, 12>;   // chooses the target
inline constexpr auto choose_other_task_vtable = method_table<kGame, 0x800C3A08, 12>;    // chooses another unit
inline constexpr auto set_mood_task_vtable = method_table<kGame, 0x800C3A68, 12>;        // sets the unit's mood
inline constexpr auto motion_task_vtable = method_table<kGame, 0x800C3AC8, 12>;          // plays a motion
inline constexpr auto carrier_attack_task_vtable = method_table<kGame, 0x800C3C48, 12>;  // TaskCarrierAction
inline constexpr auto show_icon_task_vtable = method_table<kGame, 0x800C3CA8, 12>;
inline constexpr auto switch_state_task_vtable = method_table<kGame, 0x800C3D08, 12>;
