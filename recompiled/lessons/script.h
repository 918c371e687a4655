// The script of a lesson: its words, the conditions that it waits for, and what its commands do.
#pragma once
#include "battle/units/unit.h"

// Whether two words begin alike, in any letter case. Length below 1: whole words.
constexpr GameRoutine<bool(Text a, Text b, s32 length)> tuto_word_match{0x8011867C};
// Reads the script's next word and the numbers behind it.
constexpr GameRoutine<void(CpuState&)> tuto_script_next{0x801188C4};
// Goes on behind a label of this lesson; stays if there is none.
constexpr GameRoutine<void(CpuState&, Text label)> tuto_script_goto{0x80118C60};

// --- Conditions and commands -----------------------------------------------------------------------
// Whether what the script asks for is so. False for unknown names.
constexpr GameRoutine<bool(CpuState&, Text name, Ptr<Unit> unit)> tuto_condition{0x801193FC};
// Puts the two bases at places of the level and gives them their buildings.
constexpr GameRoutine<void(s16 first, s16 second)> tuto_bases_place{0x8011BAB4};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text section_word{0x80118350};  // begins each lesson in the script
// condition 1: the unit carries a block. Compared: 9 characters
inline constexpr Text condition_carries_block{0x80118388};
// condition 2: the unit has more than 50 shots; also a command that sets them. Compared: 4 characters
inline constexpr Text condition_ammunition{0x80118394};
inline constexpr Text condition_has_blocks{0x8011839C};  // condition 3: its base has blocks. Compared: 10 characters
// condition 4: the player has just taken another unit. Compared: 8 characters
inline constexpr Text condition_changed_unit{0x801183A8};
// condition 5: its team builds freely. Compared: 9 characters
inline constexpr Text condition_builds_freely{0x801183B4};
inline constexpr Text condition_has_weapon{0x801183C0};  // condition 6: the unit holds a weapon. Compared: 9 characters
// condition 7: its team has so many units. Compared: 8 characters
inline constexpr Text condition_has_members{0x801183CC};
// condition 8: the base's blocks form an item. Compared: 10 characters
inline constexpr Text condition_has_built{0x801183D8};
// condition 9: they form the item and nothing else. Compared: 8 characters
inline constexpr Text condition_has_built_exactly{0x801183E4};
// condition 10: the second team has no units. Compared: 8 characters
inline constexpr Text condition_enemy_is_gone{0x801183F0};
// condition 11: an order marks the second team's building. Compared: 9 characters
inline constexpr Text condition_enemy_base_is_marked{0x801183FC};
// condition 12: another unit is in the middle of the view. Compared: 11 characters
inline constexpr Text condition_sees_unit{0x80118408};
inline constexpr Text condition_always{0x80118414};  // condition 13: yes. Compared: 13 characters
// condition 14: the player holds this button. Compared: 13 characters
inline constexpr Text condition_holds_button{0x80118420};
inline constexpr Text condition_crates_exist{0x80118430};  // condition 15: crates lie around. Compared: 10 characters
inline constexpr Text condition_jumps{0x8011843C};         // condition 16: the unit jumps. Compared: 9 characters
// condition 17: its carrier tows so many blocks. Compared: 8 characters
inline constexpr Text condition_tows_blocks{0x80118448};
// condition 18: the countdown has ended. Compared: 9 characters
inline constexpr Text condition_time_is_over{0x80118454};
// condition 19: an area counts exactly so many. Compared: 13 characters
inline constexpr Text condition_area_counts{0x80118460};
// condition 20: the unit stands near a point. Compared: 12 characters
inline constexpr Text condition_is_near{0x80118470};
// condition 21: its team builds this item. Compared: 8 characters
inline constexpr Text condition_builds_item{0x80118480};
inline constexpr Text condition_aims{0x8011848C};  // condition 22: the player aims. Compared: 8 characters
// condition 23: the player aims at a target. Compared: 16 characters
inline constexpr Text condition_aims_at_target{0x80118498};
inline constexpr Text condition_rides{0x801184AC};  // condition 24: the unit rides in a carrier. Compared: 9 characters
// condition 25: the first team holds so many areas of kind 4. Compared: 9 characters
inline constexpr Text condition_holds_areas{0x801184B8};
// condition 26: a team has so many points. Compared: 6 characters
inline constexpr Text condition_has_score{0x801184C4};
// condition 27: the large unit has less strength left, in percent. Compared: 10 characters
inline constexpr Text condition_large_unit_is_weak{0x801184CC};
inline constexpr Text condition_is_hurt{0x801184D8};  // condition 28: the unit is damaged. Compared: 12 characters
// condition 29: some scenery of the map is destroyed. Compared: 13 characters
inline constexpr Text condition_scenery_is_destroyed{0x801184E8};
// condition 30: all scenery was hit; what wobbles from it is wrecked. Compared: 16 characters
inline constexpr Text condition_scenery_was_hit{0x801184F8};
// condition 31: no scenery on the map can be a target. Compared: 16 characters
inline constexpr Text condition_map_is_bare{0x8011850C};
// condition 32: a unit of its team has a weapon or a carrier. Compared: 14 characters
inline constexpr Text condition_team_is_armed{0x80118520};
inline constexpr Text condition_has_wreck{0x80118530};  // condition 33: some scenery smokes. Compared: 5 characters
inline constexpr Text command_set_map{0x80118538};      // command: sets the size of the map. Compared: the whole word
inline constexpr Text command_say{0x80118540};  // command: shows a message and goes on. Compared: the whole word
// command: shows a message and holds the battle. Compared: the whole word
inline constexpr Text command_tell{0x80118544};
inline constexpr Text command_wait{0x80118548};        // command: waits for a condition. Compared: 4 characters
inline constexpr Text command_wait_while{0x80118550};  // command: waits while a condition holds. Compared: 7 characters
inline constexpr Text command_if{0x80118558};  // command: goes to a label if a condition holds. Compared: 2 characters
inline constexpr Text command_if_not{0x8011855C};  // command: goes to a label if it does not. Compared: 5 characters
inline constexpr Text command_mend_large_unit{0x80118564};  // command: mends the large unit. Compared: 4 characters
// command: sets the points of both teams to 0. Compared: the whole word
inline constexpr Text command_clear_scores{0x8011856C};
inline constexpr Text command_go_to{0x80118578};  // command: goes to a label. Compared: 4 characters
// command: switches endless ammunition. Compared: 4 characters
inline constexpr Text command_endless_ammunition{0x80118580};
inline constexpr Text command_set_area{0x80118588};  // command: makes an area active or not. Compared: the whole word
inline constexpr Text command_place_bases{0x80118598};  // command: places the two bases. Compared: the whole word
inline constexpr Text command_end_frame{0x801185A0};    // command: goes on in the next frame. Compared: the whole word
// command: lets plain blocks fall; 0: removes all. Compared: the whole word
inline constexpr Text command_drop_blocks{0x801185A8};
inline constexpr Text command_drop_mega_blocks{0x801185B0};  // command: lets mega blocks fall. Compared: the whole word
inline constexpr Text command_count_down{0x801185BC};        // command: starts the countdown. Compared: the whole word
// command: protects scenery from hits, or not. Compared: the whole word
inline constexpr Text command_protect_scenery{0x801185C4};
// command: leaves the unit so much strength. Compared: the whole word
inline constexpr Text command_set_health{0x801185D0};
// command: protects the unit from hits, or not. Compared: the whole word
inline constexpr Text command_protect_unit{0x801185D8};
// command: stops the unit or lets it go, and shows or hides it. Compared: the whole word
inline constexpr Text command_freeze_unit{0x801185E4};
// command: stops all units or lets them go. Compared: the whole word
inline constexpr Text command_freeze_all{0x801185F0};
inline constexpr Text command_add_unit{0x801185FC};  // command: makes a unit for a team. Compared: the whole word
// command: makes a map object behind the unit. Compared: the whole word
inline constexpr Text command_add_map_object{0x80118608};
inline constexpr Text command_set_buttons{0x80118618};  // command: allows these buttons alone. Compared: the whole word
// command: allows these buttons too, or free movement. Compared: the whole word
inline constexpr Text command_allow_buttons{0x80118624};
// command: takes these buttons away, or free movement. Compared: the whole word
inline constexpr Text command_block_buttons{0x80118630};
// command: lets an item's blocks fall into the base. Compared: the whole word
inline constexpr Text command_build_item{0x8011863C};
inline constexpr Text command_mend_unit{0x80118648};  // command: mends the unit. Compared: the whole word
// command: puts the unit somewhere on the map. Compared: the whole word
inline constexpr Text command_place_unit{0x80118654};
// command: brings scenery into the world. Compared: the whole word
inline constexpr Text command_add_scenery{0x80118660};
// command: lets a unit of the second team arrive. Compared: the whole word
inline constexpr Text command_send_enemy{0x80118670};
