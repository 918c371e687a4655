/*
 * Starts a lesson and changes what the player may do in it. Loading comes first: it cuts the text
 * into lines, finds the chosen lesson's header in the script and takes the level from it. Setup
 * needs that script in memory, finds the header again, empties the map and places one unit. The
 * remaining functions change shared state on request: allowed buttons, drop zones and the pause.
 */
#include "lessons/lesson.h"

#include "battle/blocks/blocks.h"
#include "battle/blocks/drops.h"
#include "battle/effects/markers.h"
#include "battle/level/map.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/match.h"
#include "battle/objects/crates.h"
#include "battle/objects/scenery.h"
#include "battle/teams/members.h"
#include "battle/teams/start.h"
#include "battle/units/units.h"
#include "battle/views/view.h"
#include "host/log.h"
#include "lessons/places.h"
#include "lessons/script.h"
#include "lessons/words.h"
#include "sdk/text.h"
#include "sys/files.h"
#include "sys/loops.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_manager.h"

#include <algorithm>

// --- Start -------------------------------------------------------------------------------------------

namespace {

constexpr s16 kTextFile = 3;

// Every line ends with a line end; what stands behind the last one is none.
void split_lines(Text text, u32 size) {
    const auto is_end = [](Text letter) { return *letter == '\n'; };
    const Text end = text + size;
    // Counts first to know the table's size, then cuts in place: each line end becomes a 0 and the
    // next line starts behind it. The table points into the loaded text, which must therefore stay
    // in memory.
    u32 count = 0;
    for (Text at = text; at != end; at = at + 1) count += is_end(at);
    cpu_block(size);
    *lesson_line_count = count;
    *lesson_lines = Ptr<Ram<Text>>{sys_heap_alloc(count * sizeof(Text), kHeapBottom, lesson_lines_name)};
    // A count of 0 makes the message box refuse every line number, so it does not touch the
    // missing table.
    if (!*lesson_lines) return void(*lesson_line_count = 0);
    u32 line = 0;
    (*lesson_lines)[0] = text;
    for (Text at = text; at != end; at = at + 1) {
        if (!is_end(at)) continue;
        *at = 0;
        if (++line < count) (*lesson_lines)[line] = at + 1;
    }
    cpu_block(size);
}

// Goes on behind the chosen lesson's header. False: there is none.
bool find_lesson(CpuState& cpu) {
    // Searches from the top each time. Success leaves the header's numbers in lesson->numbers,
    // where the load step picks them up.
    lesson->next_character = *lesson_script;
    do {
        cpu_turn(cpu);
        tuto_script_next(cpu);
        if (sdk_strcmp(FIELD(lesson, word), section_word) == 0 && u32(lesson->numbers[0]) == *chosen_lesson)
            return true;
    } while (!script_is_over());
    log_printf("lesson: the script has no lesson %u\n", +*chosen_lesson);
    return false;
}

}  // namespace

void tuto_match_start_load(CpuState& cpu) {
    cpu_enter(cpu);
    const Text text{sys_file_load_start(cpu, kTextFile, kHeapBottom)};
    sys_file_load_wait(cpu);
    split_lines(text, text ? sys_file_entry_size(kTextFile) : 0);
    *lesson_script = Text{sys_file_load_start(cpu, kScriptFile, kHeapBottom)};
    sys_file_load_wait(cpu);

    lesson->message_line = -1;
    // Stays -1 when the header has fewer than three numbers. A header with 7, 3, 2 is lesson 7
    // with level 3 and lesson_number 2; with 7 alone the level is left as it was.
    match_settings->lesson_number = -1;
    if (!find_lesson(cpu)) return;
    if (lesson->number_count >= 2) match_settings->level = u16(lesson->numbers[1]);
    if (lesson->number_count >= 3) match_settings->lesson_number = lesson->numbers[2];
}

namespace {

void reset_lesson() {
    constexpr s32 kSpotlightSize = 50;
    lesson->spotlight_level = 0;
    lesson->spotlight_size = kSpotlightSize;
    lesson->spotlight_target = 0;
    lesson->shown_messages = 0;
    lesson->allowed_buttons = kButtonTurnView;
    lesson->moves_freely = 1;
    lesson->spotlight_x = drawn_view->width >> 1;
    lesson->spotlight_y = drawn_view->height >> 1;
}

template <class First>
void destroy_all(CpuState& cpu, First first) {
    // Asks for the first object anew each time, so object_destroy has to take it out of what
    // first() looks through, or the loop would not end.
    while (const auto object = first()) {
        cpu_turn(cpu);
        object_destroy(cpu, object, 3);
    }
}

void clear_map(CpuState& cpu) {
    destroy_all(cpu, [] { return crate_pool->used ? crates + crate_pool->head : Ptr<Crate>{}; });
    destroy_all(cpu, game_unit_first);
    destroy_all(cpu, game_placed_unit_first);
    destroy_all(cpu, game_large_unit_first);
    // With 0 blocks each budget comes out as 0, whatever map bounds still apply at this point.
    tuto_drop_zones_set(0, 0);
    const StackLocal<Point> middle(cpu);
    destroy_all(cpu, [&] { return game_map_object_nearest(middle, {}); });
    game_blocks_remove(cpu, false, false);
    for (const Ptr<Scenery> object : level_scenery())
        if (object->sector) eng_object_update_sector(cpu, object, true);
    // Cuts the link from both ends, the marker's while it can still be reached.
    if (const Ptr<ObjectMarker> marker = teams->order_marker) marker->team = {};
    teams->order_marker = {};
}

}  // namespace

void tuto_match_start_setup(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kLessonOfSecondUnit = 6, kLessonOfAreas = 7;
    reset_lesson();
    find_lesson(cpu);
    // Noted before the next word is read, so that tuto_script_goto also finds a label that is the
    // lesson's first word.
    lesson->section = lesson->next_character;
    tuto_script_next(cpu);

    // Has to come before the unit is made, as it destroys units too.
    clear_map(cpu);
    eng_map_set_bounds(0, 0, 8, 8);
    eng_team_take_base(teams, 0);
    eng_start_unit_create(cpu, lesson_units + u32(*chosen_lesson == kLessonOfSecondUnit), 0, 0);
    const bool has_areas = *chosen_lesson == kLessonOfAreas;
    match_settings->type = has_areas ? kMatchDomination : kMatchStory;
    match_settings->shows_teams = has_areas;
}

// Each zone counts the blocks that lie around twice, and takes them off what the ones before it have left.
void tuto_drop_zones_set(s32 blocks, s16 mega_blocks) {
    for (u32 i = 0; i < *drop_zone_count; ++i) {
        const Ptr<DropZone> zone = *drop_zones + i;
        const bool is_used = is_on_map(zone->centre);
        // For 10 blocks with 2 lying around, the first zone on the map gets 10 - 4 = 6, the second
        // 2 and the third 0. Zones off the map get nothing and take nothing off. Mega blocks are
        // not shared out: each zone on the map gets the full number.
        if (is_used) blocks -= 2 * s32(block_pool->used);
        zone->limit[0] = 5;
        zone->limit[1] = 1;
        zone->budget[0] = s16(is_used ? std::max(blocks, 0) : 0);
        zone->budget[1] = is_used ? mega_blocks : s16(0);
        for (u32 kind = 0; kind < 2; ++kind) {
            zone->interval[kind] = 10;
            zone->is_running[kind] = 1;
            zone->start[kind] = zone->end[kind] = -1;
            zone->drops[kind] = 0;
        }
    }
}

// --- What the player may do --------------------------------------------------------------------------

void tuto_button_allow(u8 button) { lesson->allowed_buttons |= 1u << (button & 31); }
// The mask keeps the shift within 32 bits: 33 counts as button 1.
void tuto_button_block(u8 button) { lesson->allowed_buttons &= ~(1u << (button & 31)); }

bool tuto_pad_mask(Ptr<Ram<u16>> buttons) {
    *buttons &= lesson->allowed_buttons;
    // Tested after the mask, so a look button that is held but not allowed does not free the
    // movement.
    return !lesson->moves_freely && !(*buttons & kButtonLook);
}

void tuto_battle_pause() {
    match_enter(kMatchIsHeld);
    *pause_owner = first_player();
    sys_snd_pause_all();
}

void tuto_battle_resume() {
    match_enter(kMatchRuns);
    sys_snd_resume_all();
}

static const TranslatedFunctions functions(kTuto, {
    {0x801186DC, translated<tuto_button_allow>},
    {0x801186F8, translated<tuto_button_block>},
    {0x80118718, translated<tuto_pad_mask>},
    {0x80118758, translated<tuto_drop_zones_set>},
    {0x80118D28, translated<tuto_battle_pause>},
    {0x80118D68, translated<tuto_battle_resume>},
    {0x80118D98, translated<tuto_match_start_load>},
    {0x80118FA4, translated<tuto_match_start_setup>},
});
