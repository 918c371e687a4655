// TUTO.BIN: the words that scripts of lessons are written in, and who a lesson begins with.
#include "battle/teams/start.h"
#include "game_disc/data.h"
#include "lessons/lesson.h"
#include "lessons/words.h"

#include <utility>

namespace {

// Commands that are known by their first letters keep their lengths.
constexpr std::pair<Text, const char*> kWords[] = {
    {section_word, "LESSON"},
    {lesson_lines_name, "lesson lines"},

    {condition_carries_block, "HAS_BLOCK"},
    {condition_ammunition, "AMMO"},
    {condition_has_blocks, "BASE_HOLDS"},
    {condition_changed_unit, "SWITCHED"},
    {condition_builds_freely, "BUILDS_ON"},
    {condition_has_weapon, "HOLDS_GUN"},
    {condition_has_members, "TEAM_HAS"},
    {condition_has_built, "BUILT_ITEM"},
    {condition_has_built_exactly, "ONLYITEM"},
    {condition_enemy_is_gone, "NO_ENEMY"},
    {condition_enemy_base_is_marked, "IS_MARKED"},
    {condition_sees_unit, "SEES_FIGURE"},
    {condition_always, "ALWAYS"},
    {condition_holds_button, "HOLDS_BUTTONS"},
    {condition_crates_exist, "CRATES_LIE"},
    {condition_jumps, "IS_IN_AIR"},
    {condition_tows_blocks, "TOWS_ANY"},
    {condition_time_is_over, "TIME_OVER"},
    {condition_area_counts, "AREA_COUNT_IS"},
    {condition_is_near, "STANDS_THERE"},
    {condition_builds_item, "BUILDING"},
    {condition_aims, "AIMS_NOW"},
    {condition_aims_at_target, "AIMS_AT_A_TARGET"},
    {condition_rides, "IS_RIDING"},
    {condition_holds_areas, "HAS_AREAS"},
    {condition_has_score, "POINTS"},
    {condition_large_unit_is_weak, "GIANT_WEAK"},
    {condition_is_hurt, "IS_SCRATCHED"},
    {condition_scenery_is_destroyed, "THINGS_BROKEN"},
    {condition_scenery_was_hit, "ALL_WERE_KNOCKED"},
    {condition_map_is_bare, "NOTHING_IS_THERE"},
    {condition_team_is_armed, "A_FRIEND_ARMED"},
    {condition_has_wreck, "SMOKE"},

    {command_set_map, "MAP"},
    {command_say, "SAY"},
    {command_tell, "ASK"},
    {command_wait, "WAIT"},
    {command_wait_while, "WAITNOT"},
    {command_if, "IF"},
    {command_if_not, "IFNOT"},
    {command_mend_large_unit, "HEAL"},
    {command_clear_scores, "NOPOINTS"},
    {command_go_to, "GOTO"},
    {command_endless_ammunition, "LOAD"},
    {command_set_area, "AREA"},
    {command_place_bases, "BASES"},
    {command_end_frame, "NEXT"},
    {command_drop_blocks, "BLOCKS"},
    {command_drop_mega_blocks, "MEGABLOCKS"},
    {command_count_down, "TIMER"},
    {command_protect_scenery, "SCENERYSAFE"},
    {command_set_health, "POWER"},
    {command_protect_unit, "SAFE"},
    {command_freeze_unit, "STAY"},
    {command_freeze_all, "ALLSTAY"},
    {command_add_unit, "FIGURE"},
    {command_add_map_object, "VEHICLE"},
    {command_set_buttons, "ONLY"},
    {command_allow_buttons, "ALLOW"},
    {command_block_buttons, "FORBID"},
    {command_build_item, "BUILD"},
    {command_mend_unit, "MEND"},
    {command_place_unit, "PLACE"},
    {command_add_scenery, "SCENERY"},
    {command_send_enemy, "ENEMY"},
};

void lay_words() {
    for (const auto& [place, word] : kWords) disc_text(place, word);
}

void lay_units() {
    for (u32 i = 0; i < 2; ++i) {
        const Ptr<StartUnit> unit = lesson_units + i;
        unit->kind = 1;
        unit->weapon = unit->map_object = -1;
    }
    lesson_units[1].weapon = 2;
}

const DiscData data(kTuto, {lay_words, lay_units});

}  // namespace
