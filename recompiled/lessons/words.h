// The words that a lesson's script is written in, as the disc has them. How many letters of a command count is said in
// commands.cpp; of a condition all do, and more may follow.
#pragma once
#include "console/ram.h"

inline constexpr Text section_word{0x80118350};  // begins each lesson

// --- Conditions --------------------------------------------------------------------------------------
inline constexpr Text condition_carries_block{0x80118388};  // the unit carries a block
// the unit has more than 50 shots; also a command that sets them
inline constexpr Text condition_ammunition{0x80118394};
inline constexpr Text condition_has_blocks{0x8011839C};            // its base has blocks
inline constexpr Text condition_changed_unit{0x801183A8};          // the player has just taken another unit
inline constexpr Text condition_builds_freely{0x801183B4};         // its team builds freely
inline constexpr Text condition_has_weapon{0x801183C0};            // the unit holds a weapon
inline constexpr Text condition_has_members{0x801183CC};           // its team has so many units
inline constexpr Text condition_has_built{0x801183D8};             // the base's blocks form an item
inline constexpr Text condition_has_built_exactly{0x801183E4};     // they form the item and nothing else
inline constexpr Text condition_enemy_is_gone{0x801183F0};         // the second team has no units
inline constexpr Text condition_enemy_base_is_marked{0x801183FC};  // an order marks the second team's building
inline constexpr Text condition_sees_unit{0x80118408};             // another unit is in the middle of the view
inline constexpr Text condition_always{0x80118414};                // yes
inline constexpr Text condition_holds_button{0x80118420};          // the player holds this button
inline constexpr Text condition_crates_exist{0x80118430};          // crates lie around
inline constexpr Text condition_jumps{0x8011843C};                 // the unit jumps
inline constexpr Text condition_tows_blocks{0x80118448};           // its carrier tows so many blocks
inline constexpr Text condition_time_is_over{0x80118454};          // the countdown has ended
inline constexpr Text condition_area_counts{0x80118460};           // an area counts exactly so many
inline constexpr Text condition_is_near{0x80118470};               // the unit stands near a point
inline constexpr Text condition_builds_item{0x80118480};           // its team builds this item
inline constexpr Text condition_aims{0x8011848C};                  // the player aims
inline constexpr Text condition_aims_at_target{0x80118498};        // the player aims at a target
inline constexpr Text condition_rides{0x801184AC};                 // the unit rides in a carrier
inline constexpr Text condition_holds_areas{0x801184B8};           // the first team holds so many areas of kind 4
inline constexpr Text condition_has_score{0x801184C4};             // a team has so many points
inline constexpr Text condition_large_unit_is_weak{0x801184CC};    // the large unit has less strength left, in percent
inline constexpr Text condition_is_hurt{0x801184D8};               // the unit is damaged
inline constexpr Text condition_scenery_is_destroyed{0x801184E8};  // some scenery of the map is destroyed
inline constexpr Text condition_scenery_was_hit{0x801184F8};  // all scenery was hit; what wobbles from it is wrecked
inline constexpr Text condition_map_is_bare{0x8011850C};      // no scenery on the map can be a target
inline constexpr Text condition_team_is_armed{0x80118520};    // a unit of its team has a weapon or a carrier
inline constexpr Text condition_has_wreck{0x80118530};        // some scenery smokes

// --- Commands ----------------------------------------------------------------------------------------
inline constexpr Text command_set_map{0x80118538};             // sets the size of the map
inline constexpr Text command_say{0x80118540};                 // shows a message and goes on
inline constexpr Text command_tell{0x80118544};                // shows a message and holds the battle
inline constexpr Text command_wait{0x80118548};                // waits for a condition
inline constexpr Text command_wait_while{0x80118550};          // waits while a condition holds
inline constexpr Text command_if{0x80118558};                  // goes to a label if a condition holds
inline constexpr Text command_if_not{0x8011855C};              // goes to a label if it does not
inline constexpr Text command_mend_large_unit{0x80118564};     // mends the large unit
inline constexpr Text command_clear_scores{0x8011856C};        // sets the points of both teams to 0
inline constexpr Text command_go_to{0x80118578};               // goes to a label
inline constexpr Text command_endless_ammunition{0x80118580};  // switches endless ammunition
inline constexpr Text command_set_area{0x80118588};            // makes an area active or not
inline constexpr Text command_place_bases{0x80118598};         // places the two bases
inline constexpr Text command_end_frame{0x801185A0};           // goes on in the next frame
inline constexpr Text command_drop_blocks{0x801185A8};         // lets plain blocks fall; 0: removes all
inline constexpr Text command_drop_mega_blocks{0x801185B0};    // lets mega blocks fall
inline constexpr Text command_count_down{0x801185BC};          // starts the countdown
inline constexpr Text command_protect_scenery{0x801185C4};     // protects scenery from hits, or not
inline constexpr Text command_set_health{0x801185D0};          // leaves the unit so much strength
inline constexpr Text command_protect_unit{0x801185D8};        // protects the unit from hits, or not
inline constexpr Text command_freeze_unit{0x801185E4};         // stops the unit or lets it go, and shows or hides it
inline constexpr Text command_freeze_all{0x801185F0};          // stops all units or lets them go
inline constexpr Text command_add_unit{0x801185FC};            // makes a unit for a team
inline constexpr Text command_add_map_object{0x80118608};      // makes a map object behind the unit
inline constexpr Text command_set_buttons{0x80118618};         // allows these buttons alone
inline constexpr Text command_allow_buttons{0x80118624};       // allows these buttons too, or free movement
inline constexpr Text command_block_buttons{0x80118630};       // takes these buttons away, or free movement
inline constexpr Text command_build_item{0x8011863C};          // lets an item's blocks fall into the base
inline constexpr Text command_mend_unit{0x80118648};           // mends the unit
inline constexpr Text command_place_unit{0x80118654};          // puts the unit somewhere on the map
inline constexpr Text command_add_scenery{0x80118660};         // brings scenery into the world
inline constexpr Text command_send_enemy{0x80118670};          // lets a unit of the second team arrive
