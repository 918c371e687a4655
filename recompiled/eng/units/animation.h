// Shows what a unit does: shares actions out to upper and lower body and poses its model.
#pragma once
#include "eng/units/unit.h"

// Puts the upper body into the resting frame of a unit that carries something.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_init_motion{0x80057268};
// Moves the motions of both halves of the body on and poses the model.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_anim_step{0x8005A0F8};
// Chooses the next motion of a half. Stays on the interpreter: nothing says how.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u32 half)> eng_unit_behaviour{0x800590E0};
// Shares the wished actions out to upper and lower body.
constexpr GameRoutine<void(Ptr<Actor> unit, u16 request)> eng_unit_anim_request{0x8005B620};
// Shows an action with both halves when it is the only wish.
constexpr GameRoutine<bool(Ptr<Actor> unit, u32 half, u16 action, u16 request)> eng_unit_anim_request_both{0x8005B8E4};

// --- Called by address alone -----------------------------------------------------------------------
// Gives the unit a new model and pose, and starts its motions anew.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_object_reload_model{0x80058730};
// Starts a random idle motion.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_anim_idle_pick{0x8005A634};
// Finds hands and torso of the model by name and tells upper from lower body.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_part_roles_setup{0x8005B0D8};
// Starts the first idle motion.
constexpr GameRoutine<void(Ptr<Unit> unit)> eng_unit_anim_default{0x8006019C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text first_hand_name_a{0x8004F5FC};   // model part, 11 characters compared
inline constexpr Text first_hand_name_b{0x8004F608};   // 11 characters compared
inline constexpr Text first_hand_name_c{0x8004F614};   // 6 characters compared
inline constexpr Text second_hand_name_a{0x8004F61C};  // 11 characters compared
inline constexpr Text second_hand_name_b{0x8004F628};  // 11 characters compared
inline constexpr Text second_hand_name_c{0x8004F634};  // 6 characters compared
inline constexpr Text torso_name_a{0x8004F63C};        // 9 characters compared
inline constexpr Text torso_name_b{0x8004F648};        // 8 characters compared
inline constexpr Text torso_name_c{0x8004F654};        // compared whole
inline constexpr Text upper_body_name_a{0x8004F660};   // 11 characters compared
inline constexpr Text upper_body_name_b{0x8004F66C};   // 14 characters compared
inline constexpr Text upper_body_name_c{0x8004F67C};   // 11 characters compared
inline constexpr Text upper_body_name_d{0x8004F688};   // 14 characters compared
inline constexpr Text last_blow_name_a{0x8004F698};    // 11 characters compared
inline constexpr Text last_blow_name_b{0x8004F6A4};    // 11 characters compared
