#include "launcher/screenshots.h"

#include "launcher/launcher.h"
#include "launcher/shell.h"
#include "launcher/widgets/canvas.h"

static std::string folder;

static void shot(const std::string& name, int frames = 2) {
    ui_save_png(folder + "launcher_" + name + ".png", launcher_draw_frame, frames);
}

void launcher_screenshot_mode(const std::string& into) {
    folder = into;
    launcher.taking_pictures = true;
    for (const Page* page : kPages) {
        launcher.page = page;
        if (page->look_again) page->look_again();
        shot(page->name);
    }
}
