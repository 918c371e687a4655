#include "launcher/pages/notes.h"

#include "host/environment.h"
#include "launcher/launcher.h"
#include "launcher/pages/page.h"
#include "launcher/screenshots.h"
#include "launcher/shell.h"
#include "launcher/system.h"
#include "launcher/updates/notes.h"

static float scroll;

static void draw() {
    ui_page_header("Patch notes", "Everything new or fixed in this port, newest first.");
    ui_notes_view(release_notes, {288, 132, ui_window_width - 328, ui_window_height - 220}, scroll, 40);
}

static void take_pictures() {
    launcher_shot("patch_notes");
    scroll = 400;
    launcher_shot("patch_notes_scrolled");
    scroll = 0;
}

const Page notes_page{.name = "Patch notes", .icon = Icon::document, .draw = draw, .take_pictures = take_pictures};

void notes_load() {
    const std::string changelog = launcher_load_changelog();
    release_notes = update_parse_notes(changelog);
    launcher.version = environment("VG_UPDATE_VERSION").value_or(update_changelog_newest_version(changelog));
}

void notes_from_the_start() { scroll = 0; }
