// From the check to the restart: what the side bar and the prompt show of an update, and what their buttons start.
// Interface thread only.
#pragma once
#include "launcher/updates/releases.h"
#include "launcher/updates/updates.h"

struct UpdateOffer {
    std::string tag, version;  // "v0.13.0" and "0.13.0"
    std::string notes;
};
inline UpdateOffer update_offer;          // while a newer version is known
inline std::string update_install_error;  // of the last try, for the player
inline UpdateProgress update_progress;

// Quiet: the one at the start, whose failure nobody needs to know.
void update_start_check(bool quiet);
void update_check_finished(const LatestRelease&, bool quiet);
void update_start_install();
void update_install_finished(const std::string& error);
