#include "host/environment.h"
#include "host/files.h"
#include "host/log.h"
#include "host/platform.h"
#include "launcher/screenshots.h"
#include "launcher/start.h"
#include "launcher/widgets/canvas.h"
#include "launcher/windows/window.h"

#include <objbase.h>

static int take_pictures(std::string folder) {
    if (!ui_init(nullptr, 96)) return 1;
    if (!folder.ends_with('/') && !folder.ends_with('\\')) folder += '\\';
    launcher_screenshot_mode(folder);
    ui_shutdown();
    return 0;
}

static int run(int show_mode) {
    if (!window_create()) return 1;
    if (!ui_init(launcher_window, window_dpi())) {
        platform_message_box("Direct2D is not available on this PC.");
        return 1;
    }
    ShowWindow(launcher_window, show_mode);
    launcher_startup_tasks();
    window_run();
    window_give_up_instance();  // who starts it again at once gets a window
    launcher_shutdown();
    ui_shutdown();
    return 0;
}

int WINAPI wWinMain(HINSTANCE, HINSTANCE, wchar_t*, int show_mode) {
    const auto pictures = environment("VG_LAUNCHER_SHOTS");
    if (!pictures && !window_first_instance()) return 0;
    CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    log_set_path(program_folder() + "launcher.log");
    launcher_init();
    platform_exit_process(pictures ? take_pictures(*pictures) : run(show_mode));
}
