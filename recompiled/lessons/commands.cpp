#include "battle/areas/area.h"
#include "battle/blocks/base_buildings.h"
#include "battle/blocks/bases.h"
#include "battle/blocks/blocks.h"
#include "battle/ground/queries.h"
#include "battle/level/map.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/player.h"
#include "battle/objects/condition.h"
#include "battle/shapes/placement.h"
#include "battle/teams/members.h"
#include "battle/teams/start.h"
#include "battle/units/camouflage.h"
#include "battle/units/construction.h"
#include "battle/units/control.h"
#include "battle/units/death.h"
#include "battle/units/unit_type.h"
#include "battle/units/units.h"
#include "host/log.h"
#include "lessons/lesson.h"
#include "lessons/places.h"
#include "lessons/script.h"
#include "lessons/words.h"
#include "sys/loops.h"
#include "sys/match_settings.h"

#include <algorithm>

namespace {

enum Step {
    kGoesOn,
    kWaits,        // the word stays, and is read again in the next frame
    kHoldsBattle,  // until the player has read
    kEndsFrame,
    kEndsLesson,
    kMeansNothing  // with these numbers
};

s16 number(u32 i) { return lesson->numbers[i]; }
bool is_on() { return !lesson->number_count || number(0) != 0; }
Text rest_of_word(u32 from) { return FIELD(lesson, word) + from; }

void set_bits(Ram<u32>& word, u32 bits, bool is_set) { word = is_set ? word | bits : word & ~bits; }

// --- Messages ----------------------------------------------------------------------------------------

Step say(CpuState&, Ptr<Unit>) {
    if (number(0) < 1) return kMeansNothing;
    lesson->message_line = number(0) - 1;
    return kGoesOn;
}

// Behind line and spotlight may stand a mark: messages that have it come once.
Step tell(CpuState&, Ptr<Unit>) {
    if (number(0) < 1) return kMeansNothing;
    if (lesson->number_count >= 3) {
        const u32 mark = 1u << (number(2) & 31);
        if (lesson->shown_messages & mark) return kGoesOn;
        lesson->shown_messages |= mark;
    }
    lesson->message_line = number(0) - 1;
    if (lesson->number_count >= 2) lesson->spotlight_target = number(1);
    return kHoldsBattle;
}

// --- Ways through the script -------------------------------------------------------------------------

bool begins_with(Text word, s32 letters) { return tuto_word_match(FIELD(lesson, word), word, letters); }

Step wait(CpuState& cpu, Ptr<Unit> unit) {
    const bool waits = begins_with(command_wait_while, 7) ? tuto_condition(cpu, rest_of_word(8), unit)
                                                          : !tuto_condition(cpu, rest_of_word(5), unit);
    return waits ? kWaits : kGoesOn;
}

void go_if(CpuState& cpu, Ptr<Unit> unit) {
    const bool goes = begins_with(command_if_not, 5) ? !tuto_condition(cpu, rest_of_word(6), unit)
                                                     : tuto_condition(cpu, rest_of_word(3), unit);
    if (!goes) return;
    for (Text letter = rest_of_word(0); *letter; letter = letter + 1)
        if (*letter == '>') return tuto_script_goto(cpu, letter + 1);
}

void go_to(CpuState& cpu, Ptr<Unit>) { tuto_script_goto(cpu, rest_of_word(5)); }
void count_down(CpuState&, Ptr<Unit>) { lesson->countdown = number(0); }

// --- Buttons -----------------------------------------------------------------------------------------

template <auto Change>
void for_buttons(u32 moves_freely) {
    for (u32 i = 0; i < lesson->number_count; ++i) {
        if (number(i) < 0) lesson->moves_freely = moves_freely;
        else Change(u8(number(i)));
    }
}
void allow_buttons(CpuState&, Ptr<Unit>) { for_buttons<tuto_button_allow>(1); }
void block_buttons(CpuState&, Ptr<Unit>) { for_buttons<tuto_button_block>(0); }
void set_buttons(CpuState&, Ptr<Unit>) {
    lesson->allowed_buttons = kButtonTurnView;
    for (u32 i = 0; i < lesson->number_count; ++i) tuto_button_allow(u8(number(i)));
}

// --- Bases -------------------------------------------------------------------------------------------

Ptr<Scenery> nearest_on_map(s32 x, s32 z, u32 flag) {
    return nearest_free_scenery(
        x, z, [=](const Scenery& object) { return object.flags & flag && is_on_map(object.position); });
}

// Puts the two bases at places of the level and gives them their buildings.
void tuto_bases_place(s16 first, s16 second) {
    constexpr u16 kWidth = 512;
    const Ptr<BaseSiteList> list = level_section<BaseSiteList>(&LevelBlock::bases);
    for (u32 i = 0; i < list->count; ++i) {
        if (s32(i) != first && s32(i) != second) continue;
        const Ptr<TeamBase> base = bases + u32(s32(i) != first);
        const Ptr<BaseSite> site = FIELD(list, sites) + i;
        base->grid_x = site->x;
        base->grid_z = site->z;
        base->width = base->depth = kWidth;
    }
    for (u32 team = 0; team < 2; ++team) {
        const Ptr<TeamBase> base = bases + team;
        base->position.x = s16(base->grid_x + base->width / 2);
        base->position.z = s16(base->grid_z + base->depth / 2);
        base->position.y = s16(eng_ground_height(FIELD(base, position)) - 256);

        Ptr<Scenery> building, flag_pole;
        if (is_on_map(base->position)) building = nearest_on_map(base->grid_x, base->grid_z, kSceneryIsBuilding);
        if (building) flag_pole = nearest_on_map(building->position.x, building->position.z, kSceneryIsFlagPole);
        base->building = building;
        base->flag_pole = flag_pole;
        for (const Ptr<Scenery> part : {building, flag_pole})
            if (part) give_to_base(part, base, s16(teams[team].side));
    }
}

// --- The map -----------------------------------------------------------------------------------------

void set_map(CpuState&, Ptr<Unit> unit) {
    eng_map_set_bounds(number(0), number(1), number(2), number(3));
    const auto keep_between = [](Ram<s16>& at, s16 least, s16 most) { at = std::min(std::max(at.get(), least), most); };
    keep_between(unit->position.x, unit_area->min_x, unit_area->max_x);
    keep_between(unit->position.z, unit_area->min_z, unit_area->max_z);
}

void set_area(CpuState&, Ptr<Unit>) {
    if (script_names(number(0), *area_count, "area")) (*areas)[u32(number(0))].activity = number(1);
}

void place_bases(CpuState&, Ptr<Unit> unit) {
    if (lesson->number_count == 1) lesson->numbers[1] = number(0) == 0;
    tuto_bases_place(number(0), number(1));
    eng_team_take_base(teams + 1, 1);
    eng_team_take_base(teams, 0);
    const Ptr<TeamBase> base = unit->owner->base;
    unit->position.x = base->position.x;
    unit->position.z = base->position.z;
}

void drop_blocks(CpuState& cpu, Ptr<Unit> unit) {
    if (number(0) == 0) {
        game_blocks_remove(cpu, false, false);
        const Ptr<Team> team = unit->owner;
        eng_team_build_freely(cpu, team, false);
        team->builder = {};
        team->building_item = 0;
    }
    tuto_drop_zones_set(number(0), 0);
}
void drop_mega_blocks(CpuState&, Ptr<Unit>) { tuto_drop_zones_set(0, 99); }
void build_item(CpuState&, Ptr<Unit> unit) { game_base_build_blocks(unit->owner->base, u32(number(0)), false); }

void protect_scenery(CpuState&, Ptr<Unit>) {
    constexpr u32 kStrong = 100;
    for (const Ptr<Scenery> object : level_scenery())
        if (const Ptr<SceneryType> type = object->type; type && type->strength < kStrong)
            set_bits(type->flags, kSceneryKindIsProtected, number(0) != 0);
}

// In lesson 3 one row of things stays away until more than five are wanted.
bool can_come(const Scenery& object) {
    constexpr s16 kLateRow = 2880;
    const bool is_late = *chosen_lesson == 3 && number(0) <= 5 && object.position.z == kLateRow;
    const u32 flags = object.flags;
    return is_on_map(object.position) && !is_late &&
           (flags & kSceneryIsFlagPole || !(flags & kSceneryCannotBeTarget)) && !object.sector;
}
void add_scenery(CpuState& cpu, Ptr<Unit>) {
    constexpr s16 kInTheSky = 5000;
    for (const Ptr<Scenery> object : level_scenery()) {
        if (!can_come(*object)) continue;
        eng_object_update_sector(cpu, object, false);
        eng_object_update_shape(object);
        if (lesson->number_count < 2) object->position.y = s16(eng_ground_height(FIELD(object, position)) - kInTheSky);
        if (lesson->number_count == 0 || (lesson->numbers[0] -= 1) <= 0) return;
    }
}

// --- Units -------------------------------------------------------------------------------------------

void clear_scores(CpuState&, Ptr<Unit>) { teams[0].score = teams[1].score = 0; }

void mend(CpuState&, Ptr<Unit> unit) {
    eng_object_repair(unit, lesson->number_count ? number(0) : s32(kMoreThanItCanTake));
}
void mend_large_unit(CpuState&, Ptr<Unit>) {
    if (const Ptr<LargeUnit> giant = game_large_unit_first()) eng_object_repair(giant, kMoreThanItCanTake);
}
void set_health(CpuState& cpu, Ptr<Unit> unit) {
    eng_object_repair(unit, 9999);
    object_hurt(cpu, unit, u32(std::max(strength_left(*unit) - number(0), 0)));
}

void set_ammunition_of(CpuState& cpu, Ptr<Unit> unit) {
    object_spend(cpu, unit, unit->ammunition);
    eng_holder_add_ammunition(unit, u16(number(0)));
}
// A second number means the others.
void set_ammunition(CpuState& cpu, Ptr<Unit> unit) {
    if (lesson->number_count == 1) return set_ammunition_of(cpu, unit);
    for (const Ptr<Unit> other : in_use(unit_pool, first_unit()))
        if (other != unit) set_ammunition_of(cpu, other);
}
void endless_ammunition(CpuState&, Ptr<Unit>) { set_bits(match_settings->flags, kCheatAmmunition, is_on()); }

void protect_unit(CpuState&, Ptr<Unit> unit) { set_bits(unit->state, kActorIsProtected, is_on()); }
void freeze_unit(CpuState&, Ptr<Unit> unit) {
    set_bits(unit->state, kActorCannotMove, is_on());
    if (lesson->number_count >= 2) set_bits(unit->object_flags, kObjectIsDrawn, number(1) == 0);
}
void freeze_all(CpuState&, Ptr<Unit>) {
    for (const Ptr<Unit> unit : in_use(unit_pool, first_unit())) set_bits(unit->state, kActorCannotMove, is_on());
}

void place_unit(CpuState&, Ptr<Unit> unit) {
    const MapPlace place(number(0), number(1));
    unit->position.x = s16(place.x);
    unit->position.z = s16(place.z);
    unit->position.y = eng_ground_height(FIELD(unit, position));
}

void add_unit(CpuState& cpu, Ptr<Unit>) {
    if (!script_names(number(0), kMostTeams, "team")) return;
    const StackLocal<StartUnit> start(cpu);
    start->kind = lesson->number_count == 1 ? u16(kUnitCommon) : u16(number(1));
    start->weapon = start->map_object = -1;
    const u16 team = u16(number(0));
    eng_start_unit_create(cpu, start, team, u16(teams[team].member_slots.used));
}

// Its id is the second number, even if only an earlier word had one.
void add_map_object(CpuState& cpu, Ptr<Unit> unit) {
    constexpr s16 kBehind = 2048;
    unit->position.z -= kBehind;
    game_map_object_create(cpu, u16(number(1)), FIELD(unit, position));
    unit->position.z += kBehind;
}

// It comes down and is never stunned.
void send_enemy(CpuState& cpu, Ptr<Unit>) {
    constexpr u16 kKind = 50;
    const Ptr<Actor> unit = eng_level_unit_create(cpu, kKind);
    if (!unit) return;
    unit->type->stun_threshold = 30000;
    unit_come_to_life(cpu, unit);
    eng_unit_set_owner(unit, teams + 1);
    const UnitArea& area = *unit_area;
    unit->position.x = s16((3 * area.min_x + area.max_x) >> 2);
    unit->position.z = s16((area.min_z + area.max_z) >> 1);
    unit->position.y = eng_ground_height(FIELD(unit, position));
    eng_team_add_member(teams + 1, unit);
    eng_unit_set_controller(cpu, unit, kControllerComputer);
    unit->shown_palette_row = 0;
    unit_appear(unit);
}

// --- By name -----------------------------------------------------------------------------------------

template <void (*Command)(CpuState&, Ptr<Unit>)>
Step does(CpuState& cpu, Ptr<Unit> unit) {
    Command(cpu, unit);
    return kGoesOn;
}

struct Command {
    Text name;
    s32 letters;                      // that are compared, or kWholeWord
    u32 least_numbers, most_numbers;  // with others it is another one
    Step (*run)(CpuState&, Ptr<Unit>);
};
constexpr Command kCommands[] = {
    {command_set_map, kWholeWord, 0, 8, does<set_map>},
    {command_say, kWholeWord, 1, 1, say},
    {command_tell, kWholeWord, 1, 8, tell},
    {command_wait, 4, 0, 8, wait},
    {command_if, 2, 0, 8, does<go_if>},
    {command_mend_large_unit, 4, 0, 8, does<mend_large_unit>},
    {command_clear_scores, kWholeWord, 0, 8, does<clear_scores>},
    {command_go_to, 4, 0, 8, does<go_to>},
    {command_endless_ammunition, 4, 0, 8, does<endless_ammunition>},
    {command_set_area, kWholeWord, 2, 8, does<set_area>},
    {command_place_bases, kWholeWord, 1, 8, does<place_bases>},
    {command_end_frame, kWholeWord, 0, 8, [](CpuState&, Ptr<Unit>) { return kEndsFrame; }},
    {command_drop_blocks, kWholeWord, 1, 1, does<drop_blocks>},
    {command_drop_mega_blocks, kWholeWord, 0, 8, does<drop_mega_blocks>},
    {command_count_down, kWholeWord, 1, 1, does<count_down>},
    {condition_ammunition, kWholeWord, 1, 8, does<set_ammunition>},
    {command_protect_scenery, kWholeWord, 1, 1, does<protect_scenery>},
    {command_set_health, kWholeWord, 1, 1, does<set_health>},
    {command_protect_unit, kWholeWord, 0, 8, does<protect_unit>},
    {command_freeze_unit, kWholeWord, 0, 8, does<freeze_unit>},
    {command_freeze_all, kWholeWord, 0, 8, does<freeze_all>},
    {command_add_unit, kWholeWord, 1, 8, does<add_unit>},
    {command_add_map_object, kWholeWord, 1, 8, does<add_map_object>},
    {command_set_buttons, kWholeWord, 0, 8, does<set_buttons>},
    {command_allow_buttons, kWholeWord, 0, 8, does<allow_buttons>},
    {command_block_buttons, kWholeWord, 0, 8, does<block_buttons>},
    {command_build_item, kWholeWord, 1, 1, does<build_item>},
    {command_mend_unit, kWholeWord, 0, 8, does<mend>},
    {command_place_unit, kWholeWord, 2, 8, does<place_unit>},
    {command_add_scenery, kWholeWord, 0, 8, does<add_scenery>},
    {command_send_enemy, kWholeWord, 0, 8, does<send_enemy>},
};

Step run_word(CpuState& cpu) {
    const u32 numbers = lesson->number_count;
    for (const Command& command : kCommands) {
        if (numbers < command.least_numbers || numbers > command.most_numbers) continue;
        if (!begins_with(command.name, command.letters)) continue;
        if (const Step step = command.run(cpu, first_player()->unit); step != kMeansNothing) return step;
    }
    if (lesson->word[0] == ':') return kGoesOn;
    if (lesson_begins_here() || script_is_over()) return kEndsLesson;
    log_once(std::string("lesson word ") + lesson_word(), "lesson: %s with %u numbers is no command\n", lesson_word(),
             numbers);
    return kEndsFrame;
}

void end_lesson(CpuState& cpu) {
    if (script_is_over()) log_printf("lesson: the script ends within lesson %u\n", +*chosen_lesson);
    lesson->section = lesson->next_character;
    tuto_script_next(cpu);
    match_enter(kMatchEnds);
    match_settings->type = kMatchStory;
}

}  // namespace

ScriptOutcome lesson_read_on(CpuState& cpu) {
    constexpr u32 kMostWords = 1000;
    for (u32 i = 0; i < kMostWords; ++i) {
        cpu_turn(cpu);
        const Step step = run_word(cpu);
        if (step == kEndsLesson) return end_lesson(cpu), kLessonIsOver;
        if (step == kWaits) return kLessonGoesOn;
        tuto_script_next(cpu);
        if (step == kHoldsBattle) return kLessonHoldsBattle;
        if (step == kEndsFrame) return kLessonGoesOn;
    }
    log_once("endless lesson", "lesson: lesson %u runs in circles at %s\n", +*chosen_lesson, lesson_word());
    return kLessonGoesOn;
}

static const TranslatedFunctions functions(kTuto, {{0x8011BAB4, translated<tuto_bases_place>}});
