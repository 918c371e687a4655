#include "launcher/updates/flow.h"

#include "host/environment.h"
#include "host/settings.h"
#include "host/threads.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/system.h"
#include "launcher/updates/install.h"
#include "launcher/updates/prompt.h"
#include "launcher/updates/versions.h"

// A test that installs what it finds, and closes the window
static bool update_runs_by_itself() { return environment("VG_UPDATE_AUTO").has_value(); }

// --- Checking ------------------------------------------------------------------------------------------

void update_start_check(bool quiet) {
    if (update_state == UpdateState::checking || update_replaces_programs()) return;
    update_state = UpdateState::checking;
    const bool started = thread_start([quiet, running = launcher.version] {
        const LatestRelease latest = update_latest_release_with_notes(kLauncherReleases, running);
        update_log("check: latest '%s' (this is %s) %s", latest.tag.c_str(), running.c_str(), latest.error.c_str());
        launcher_post([latest, quiet] { update_check_finished(latest, quiet); });
    });
    if (!started) update_state = quiet ? UpdateState::idle : UpdateState::check_failed;
    launcher_redraw();
}

static void offer(const LatestRelease& latest, bool quiet) {
    update_state = UpdateState::available;
    update_offer = {latest.tag, std::string(update_version_strip_v(latest.tag)), latest.notes};
    if (update_runs_by_itself()) return update_start_install();
    if (!quiet) return;
    if (latest.tag == settings.update_skip) update_log("popup: %s was skipped, not shown", latest.tag.c_str());
    else update_open_prompt();
}

void update_check_finished(const LatestRelease& latest, bool quiet) {
    if (!latest.error.empty()) update_state = quiet ? UpdateState::idle : UpdateState::check_failed;
    else if (update_version_newer(latest.tag, launcher.version)) offer(latest, quiet);
    else update_state = UpdateState::latest;
    if (update_runs_by_itself() && update_state != UpdateState::installing) launcher_close_window();
    launcher_redraw();
}

// --- Installing ----------------------------------------------------------------------------------------

static void show_progress() { launcher_redraw(); }

void update_start_install() {
    if (update_state != UpdateState::available && update_state != UpdateState::install_failed) return;
    update_state = UpdateState::installing;
    update_install_error.clear();
    update_progress.start();
    const bool started = thread_start([tag = update_offer.tag] {
        const std::string error = update_install(launcher.game_folder, tag, update_progress);
        if (!error.empty()) update_log("install failed: %s", error.c_str());
        launcher_post([error] { update_install_finished(error); });
    });
    if (started) launcher_start_timer(show_progress, 100);
    else update_install_finished("couldn't start the download");
    launcher_redraw();
}

// Not while a game runs: the player would lose the room, and the game the launcher that leads it.
static void restart() {
    update_state = UpdateState::restarting;
    launcher_stop_timer(restart);
    if (game_running) return launcher_start_timer(restart, 500);
    if (launcher_restart()) return launcher_destroy_window();
    update_state = UpdateState::latest;
    launcher_toast("Updated. Open the launcher again to use the new version.");
}

void update_install_finished(const std::string& error) {
    launcher_stop_timer(show_progress);
    if (error.empty()) return restart();
    update_state = UpdateState::install_failed;
    update_install_error = error;
    update_install_error[0] = char(std::toupper(update_install_error[0]));
    if (update_runs_by_itself()) launcher_close_window();
    launcher_redraw();
}

// --- The next start ------------------------------------------------------------------------------------

static int clean_ups_left;

static void clean_up() {  // the old launcher may take a moment to end
    const bool settled = update_settle_backups(launcher.game_folder);
    if (!settled && --clean_ups_left > 0) return;
    launcher_stop_timer(clean_up);
    update_log("cleanup %s", settled ? "done" : "left files behind");
    if (update_runs_by_itself()) launcher_close_window();
}

void update_after_start() {
    if (launcher.updated) {
        update_log("started after the update: %s", launcher.version.c_str());
        launcher_toast("Updated to version " + launcher.version + ".");
        clean_ups_left = 8;
        launcher_start_timer(clean_up, 1500);
        clean_up();
        return;
    }
    update_settle_backups(launcher.game_folder);
    if (settings.check_updates || update_runs_by_itself()) update_start_check(true);
}
