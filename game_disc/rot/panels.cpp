// ROT.BIN: the windows over the journey's scene, with results and with lessons.
#include "game_disc/data.h"
#include "menus/drawing.h"
#include "mission_screen/panel_contents.h"
#include "mission_screen/panels.h"

namespace {

void lay(Ptr<CaptionPlace> place, s16 y) {
    place->x = 128;
    place->y = y;
    place->width = 384;
}

void lay_results() {
    disc_text(rot_figure_format, "%d");
    disc_text(rot_short_time_format, "%s %d:0%d");
    disc_text(rot_long_time_format, "%s %d:%d");
    lay(mission_caption_place, 198);  // below the times and the mission's name
    disc_values(default_notes, {-1, -1});
}

void lay_lessons() {
    lay(lesson_caption_place, 190);
    first_lesson->x = 112;
    first_lesson->y = 72;
    // A level that must be won before, 0: none; behind the last level: it never opens.
    constexpr u32 kNever = 99;
    disc_values(lesson_unlocks, {0, 0, 0, kNever, kNever, kNever, kNever, kNever, kNever});
    disc_values(lesson_numbers, {0, 1, 2, 3, 4, 5, 6, 7, 8});
}

void lay_classes() {
    constexpr u32 kTakeInput = 0x800C9E84;
    for (const Ptr<VirtualSlot> table : {panel_vtable, training_panel_vtable}) disc_vtable(table, {0, kTakeInput});
}

const DiscData data(kRot, {lay_results, lay_lessons, lay_classes});

}  // namespace
