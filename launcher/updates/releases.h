// The releases of the launcher and of the level editor: which is the latest, and a download that is proved to be it.
// For workers.
#pragma once
#include "launcher/updates/network.h"

#include <string>
#include <string_view>

struct ReleaseSource {
    std::string_view repository, key;
    std::string_view package_start, package_end;  // of the file's name, around the version
    const char *not_signed, *bad_signature, *no_package, *not_downloaded, *damaged;  // told to the player
};
extern const ReleaseSource kLauncherReleases, kEditorReleases;

bool update_has_service();  // false: nobody has said where this build's releases lie

struct LatestRelease {
    std::string error = {};  // not empty: nobody knows
    std::string tag = {};    // as the service writes it; empty: there is no release yet
    std::string notes = {};  // where they were asked for
};
LatestRelease update_latest_release(const ReleaseSource&);
LatestRelease update_latest_release_with_notes(const ReleaseSource&, std::string_view running_version);
std::string update_release_page_url();  // for the player's browser

std::string update_package_name(const ReleaseSource&, std::string_view tag);

struct SignedFile {
    std::string error = {};  // not empty: nothing lies at the destination that was not there before
    std::string sha256 = {};
};
// What its signed list says of the package.
SignedFile update_signed_package(const ReleaseSource&, std::string_view tag, std::string_view sums,
                                 std::string_view signature);
SignedFile update_download_signed(const ReleaseSource&, std::string_view tag, const std::string& destination,
                                  UpdateProgress&);

// The 64 lower-case digits that a list of checksums has for a file; empty: none.
std::string update_find_checksum(std::string_view list, std::string_view file);

// A test's own server, where VG_UPDATE_SERVER is "http://127.0.0.1:" and its port. Its releases are signed with the key
// in the file that VG_UPDATE_TEST_KEY names, and with no other.
bool update_test_server(HttpServer&);

void update_log(const char* format, ...) __attribute__((format(printf, 1, 2)));  // to the file that VG_UPDATE_LOG names
