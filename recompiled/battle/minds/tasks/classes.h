// The vtables of all task classes. Constructors and destructors store them, and the factories by a task's number.
#pragma once
#include "console/calls.h"

inline constexpr Ptr<VirtualSlot> root_task_vtable{0x800C26A8};             // [12] class of every mind's root
inline constexpr Ptr<VirtualSlot> note_time_task_vtable{0x800C2708};        // [12] notes the time of an event
inline constexpr Ptr<VirtualSlot> task_vtable{0x800C2768};                  // [12]
inline constexpr Ptr<VirtualSlot> travel_to_point_task_vtable{0x800C28A0};  // [12] SharedTask with a given point
inline constexpr Ptr<VirtualSlot> travel_task_vtable{0x800C2900};           // [12] SharedTask
inline constexpr Ptr<VirtualSlot> choose_block_task_vtable{0x800C29E8};     // [12] chooses a block
inline constexpr Ptr<VirtualSlot> choose_building_task_vtable{0x800C2A48};  // [12] tells the team what to build
inline constexpr Ptr<VirtualSlot> building_task_vtable{0x800C2AA8};         // [12] TaskCodeAction
inline constexpr Ptr<VirtualSlot> walk_to_point_task_vtable{0x800C2B08};  // [12] SharedTask: a walk with a given point
inline constexpr Ptr<VirtualSlot> walk_task_vtable{0x800C2B68};           // [12] TaskGoBase
inline constexpr Ptr<VirtualSlot> take_over_task_vtable{0x800C2BC8};      // [12] TaskCopyReference
inline constexpr Ptr<VirtualSlot> turn_task_vtable{0x800C2C28};           // [12] TaskApproach
inline constexpr Ptr<VirtualSlot> special_task_vtable{0x800C2C88};        // [12] TaskCodedAction
inline constexpr Ptr<VirtualSlot> fight_task_vtable{0x800C2CE8};          // [12] TaskObjectGoal
inline constexpr Ptr<VirtualSlot> finish_now_task_vtable{0x800C2D48};     // [12] TaskFinishNow
inline constexpr Ptr<VirtualSlot> say_task_vtable{0x800C2DA8};            // [12] TaskUnitTableCall
// [12] TaskPlayAnimation: sets the decision record
inline constexpr Ptr<VirtualSlot> set_decisions_task_vtable{0x800C2E08};
inline constexpr Ptr<VirtualSlot> clear_order_task_vtable{0x800C2E68};   // [12] TaskClearOwnerWord
inline constexpr Ptr<VirtualSlot> keep_order_task_vtable{0x800C2EC8};    // [12] TaskCopyUnitWord
inline constexpr Ptr<VirtualSlot> order_team_task_vtable{0x800C2F28};    // [12] TaskTeamCall
inline constexpr Ptr<VirtualSlot> order_riders_task_vtable{0x800C2F88};  // [12] TaskCarrierCall
inline constexpr Ptr<VirtualSlot> pick_member_task_vtable{0x800C2FE8};   // [12] TaskPickMember
inline constexpr Ptr<VirtualSlot> member_task_vtable{0x800C3048};  // [12] TaskMemberBase, base of the three before
inline constexpr Ptr<VirtualSlot> drive_to_point_task_vtable{0x800C3108};  // [12] TaskCarrierGoToPoint
inline constexpr Ptr<VirtualSlot> carrier_aim_task_vtable{0x800C3168};     // [12] TaskCarrierAim
inline constexpr Ptr<VirtualSlot> drive_task_vtable{0x800C31C8};           // [12] NestedTask
inline constexpr Ptr<VirtualSlot> pursue_point_task_vtable{0x800C3228};    // [12] TaskCarrierPursuePoint
inline constexpr Ptr<VirtualSlot> pursue_task_vtable{0x800C3288};          // [12] TaskCarrierPursue
inline constexpr Ptr<VirtualSlot> mark_order_task_vtable{0x800C32E8};      // [12] marks an ordered task
inline constexpr Ptr<VirtualSlot> set_needs_task_vtable{0x800C3348};       // [12] sets what the unit needs
inline constexpr Ptr<VirtualSlot> share_scenery_task_vtable{0x800C33A8};   // [12]
inline constexpr Ptr<VirtualSlot> share_carrier_task_vtable{0x800C3408};   // [12] order 178; no factory makes it
inline constexpr Ptr<VirtualSlot> share_crate_task_vtable{0x800C3468};     // [12]
inline constexpr Ptr<VirtualSlot> share_target_task_vtable{0x800C34C8};    // [12]
inline constexpr Ptr<VirtualSlot> share_itself_task_vtable{0x800C3528};    // [12]
inline constexpr Ptr<VirtualSlot> share_block_task_vtable{0x800C3588};     // [12] order 157
inline constexpr Ptr<VirtualSlot> order_other_task_vtable{0x800C35E8};     // [12] orders the chosen unit
// [12] makes the target the chosen carrier
inline constexpr Ptr<VirtualSlot> target_carrier_task_vtable{0x800C3648};
// [12] makes the target the chosen block
inline constexpr Ptr<VirtualSlot> target_block_task_vtable{0x800C36A8};
// [12] makes the target the chosen crate
inline constexpr Ptr<VirtualSlot> target_crate_task_vtable{0x800C3708};
inline constexpr Ptr<VirtualSlot> target_unit_task_vtable{0x800C3768};     // [12] makes the target the chosen unit
inline constexpr Ptr<VirtualSlot> choose_aimed_task_vtable{0x800C37C8};    // [12] chooses what is aimed or pointed at
inline constexpr Ptr<VirtualSlot> choose_carrier_task_vtable{0x800C3828};  // [12] chooses a carrier
inline constexpr Ptr<VirtualSlot> choose_scenery_task_vtable{0x800C3888};  // [12] chooses scenery
inline constexpr Ptr<VirtualSlot> choose_crate_task_vtable{0x800C38E8};    // [12] chooses a crate
inline constexpr Ptr<VirtualSlot> choose_goal_task_vtable{0x800C3948};     // [12] chooses a point
inline constexpr Ptr<VirtualSlot> choose_target_task_vtable{0x800C39A8};   // [12] chooses the target
inline constexpr Ptr<VirtualSlot> choose_other_task_vtable{0x800C3A08};    // [12] chooses another unit
inline constexpr Ptr<VirtualSlot> set_mood_task_vtable{0x800C3A68};        // [12] sets the unit's mood
inline constexpr Ptr<VirtualSlot> motion_task_vtable{0x800C3AC8};          // [12] plays a motion
inline constexpr Ptr<VirtualSlot> carrier_attack_task_vtable{0x800C3C48};  // [12] TaskCarrierAction
inline constexpr Ptr<VirtualSlot> show_icon_task_vtable{0x800C3CA8};       // [12]
inline constexpr Ptr<VirtualSlot> switch_state_task_vtable{0x800C3D08};    // [12]
