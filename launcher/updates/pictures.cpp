// Pictures of everything that there can be to say about an update.
#include "host/environment.h"
#include "launcher/launcher.h"
#include "launcher/screenshots.h"
#include "launcher/updates/flow.h"
#include "launcher/updates/notes.h"
#include "launcher/updates/prompt.h"

#include <utility>

// A release as the service describes it.
static const char kRelease[] =
    R"({"tag_name": "v9.9.9", "author": {"body": "not this one"}, "body": "## What's new\r\n\r\n)"
    R"(- **Six players** on every map, see [the list](https://example.com/list)\r\n- The `pgxp` setting keeps edges )"
    R"(straight\u200b\r\n  also on the widest screens\r\n\r\n---\r\n### Fixed\r\n> - A \"quoted\" name with a \\ )"
    R"(in it no longer ends the game\r\n- Saves from the memory card show their date\r\n- Two controllers of one )"
    R"(kind keep their places after a restart\r\n- The radar shows bases again\r\n\r\n)"
    R"(Thanks to everybody who sent a report."})";

// Both 9.9.9 and 9.9.8 are newer than the 9.9.7 that prompt_pictures() pretends to run, so this
// covers an update across more than one release. "Unreleased" stands above them as a section
// without a version.
static const char kChangelog[] = R"(# Changelog

## Unreleased

- Nothing that shows yet.

## 9.9.9 - 2026-12-20

### Added

- **Six players** on every map.
- Quick matches find players with the same custom levels first, and those nearby before those far away.

### Fixed

- The radar shows bases again after a restart.

## 9.9.8 - 2026-12-01

- Smoother sound on slow machines.
)";

static void panel_pictures() {
    // The two entries for `installing` must stay next to each other: the loop recognises the
    // second one by the state not having changed.
    constexpr std::pair<UpdateState, const char*> kStates[] = {
        {UpdateState::checking, "update_checking"},      {UpdateState::latest, "update_latest"},
        {UpdateState::check_failed, "update_failed"},    {UpdateState::available, "update_available"},
        {UpdateState::installing, "update_downloading"}, {UpdateState::installing, "update_installing"},
        {UpdateState::restarting, "update_restarting"},  {UpdateState::install_failed, "update_install_failed"}};
    update_install_error = "The release's signature is not valid";
    // The download picture reads "4.2 of 9.4 MB", with the bar at about 45 percent.
    update_progress.done = 4'404'019;
    update_progress.total = 9'856'000;
    for (const auto& [state, name] : kStates) {
        // exchange() sets the new state and returns the old one. They are equal at the second
        // `installing`, which then shows the checking stage instead of the download.
        const bool second = std::exchange(update_state, state) == state;
        update_progress.stage = second ? UpdateProgress::checking : UpdateProgress::downloading;
        launcher_shot(name, 12);
    }
    update_install_error.clear();
    update_progress.start();
}

static void prompt_pictures() {
    constexpr int kFrames = 3;
    // The state has to be `available` before the prompt opens, or update_prompt() closes it again
    // at the next drawing. Each opening also starts with fresh focus, ring and scroll position.
    const auto open = [](const std::string& notes) {
        update_state = UpdateState::available;
        update_offer.notes = notes;
        update_open_prompt();
    };
    open(update_notes_from_release(kRelease, 4096));
    launcher_shot("update_dialog", kFrames);
    // From the default, install (2), this goes to later (1) and makes the ring visible.
    update_prompt_nav(PromptKey::previous);
    launcher_shot("update_dialog_focus", kFrames);
    // The same notes again, only to get rid of the ring and the moved focus.
    open(update_offer.notes);
    // A page is at least 40, so this asks for 2,000 or more, to get to the end of the notes.
    for (int i = 0; i < 50; ++i) update_prompt_nav(PromptKey::page_down);
    launcher_shot("update_dialog_scrolled", 12);  // the way there is animated
    open("");
    launcher_shot("update_dialog_plain", kFrames);
    // The dialog also prints the running version, so the pretended one must stay until the picture
    // is taken.
    const std::string version = std::exchange(launcher.version, "9.9.7");
    open(update_notes_from_changelog(kChangelog, "9.9.7", "v9.9.9", 8192));
    launcher_shot("update_dialog_changelog", kFrames);
    launcher.version = version;
    update_close_prompt();
}

// Fills the shared update state with made-up values, takes the pictures and empties the offer
// again. With VG_UPDATE_LIVE set, it then makes a real check for one more picture and goes back to
// idle.
void update_take_pictures() {
    update_offer = {"v9.9.9", "9.9.9", ""};
    panel_pictures();
    prompt_pictures();
    update_offer = {};
    update_state = UpdateState::idle;
    if (!environment("VG_UPDATE_LIVE")) return;
    update_check_finished(update_latest_release_with_notes(kLauncherReleases, launcher.version), false);
    launcher_shot("update_live");
    update_state = UpdateState::idle;
}
