#include "launcher/screenshots.h"

#include "launcher/launcher.h"
#include "launcher/settings/hud_question.h"
#include "launcher/shell.h"
#include "launcher/updates/updates.h"
#include "launcher/widgets/canvas.h"

#include <cctype>

static std::string folder;

void launcher_shot(const std::string& name, int frames) {
    ui_save_png(folder + "launcher_" + name + ".png", launcher_draw_frame, frames);
}

static UiId clicked_widget;
static int clicked_frame;

// Laid out, pressed, released, and drawn as it is then.
static void draw_clicked_frame() {
    const UiRect rect = ui_widget_rect(clicked_widget);
    ui_input.x = rect.x + rect.width / 2;
    ui_input.y = rect.y + rect.height / 2;
    ui_input.held = ui_input.pressed = clicked_frame == 1;
    ui_input.released = clicked_frame == 2;
    ++clicked_frame;
    launcher_draw_frame();
}

void launcher_shot_clicked(const std::string& name, UiId widget) {
    ui_close_dropdown();
    clicked_widget = widget;
    clicked_frame = 0;
    ui_save_png(folder + "launcher_" + name + ".png", draw_clicked_frame, 4);
    ui_input = {};
    ui_close_dropdown();
}

static std::string file_name(const Page& page) {  // "patch_notes"
    std::string name = page.name;
    for (char& letter : name) letter = letter == ' ' ? '_' : char(std::tolower(letter));
    return name;
}

static void hud_question_pictures() {
    launcher_open_hud_prompt();
    launcher_shot("hud_dialog", 3);
    hud_question.ring_shown = true;
    launcher_shot("hud_dialog_focus", 3);
    hud_question.open = false;
}

void launcher_screenshot_mode(const std::string& into) {
    folder = into;
    launcher.taking_pictures = true;
    for (const Page* page : kPages) {
        launcher.page = page;
        if (page->look_again) page->look_again();
        if (page->take_pictures) page->take_pictures();
        else launcher_shot(file_name(*page));
    }
    launcher.page = &play_page;
    update_take_pictures();
    hud_question_pictures();
}
