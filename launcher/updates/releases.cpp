/*
 * Asks the release service for the latest version of the launcher or the editor, collects its
 * notes, and downloads its package. A ReleaseSource carries what differs between the two:
 * repository, key, file names and error texts. A download passes through a fixed chain: the list
 * of checksums, its signature, the package's line in the list, then the package itself, which
 * reaches its destination only if its hash matches. Results carry their error as text, empty for
 * success. A test server given in the environment takes the place of both hosts, and the key is
 * then read from a file.
 */
#include "launcher/updates/releases.h"

#include "host/environment.h"
#include "host/files.h"
#include "host/text.h"
#include "launcher/updates/json_strings.h"
#include "launcher/updates/notes.h"
#include "launcher/updates/release_settings.h"
#include "launcher/updates/versions.h"

#include <charconv>
#include <cstdarg>

#include <unistd.h>

// Between package_start and package_end goes the version without its "v". The names must match the
// published files exactly, because they are looked up in the checksum list and requested by name.
const ReleaseSource kLauncherReleases = {
    .repository = kLauncherRepository,
    .key = kLauncherKey,
    .package_start = "VornGommels-",
    .package_end = "-win.zip",
    .not_signed = "the release is not signed",
    .bad_signature = "the release's signature is not valid",
    .no_package = "the release has no Windows package",
    .not_downloaded = "couldn't download the release",
    .damaged = "the download is damaged (not the signed file)",
};
const ReleaseSource kEditorReleases = {
    .repository = kEditorRepository,
    .key = kEditorKey,
    .package_start = "vorngommels-editor-",
    .package_end = "-windows-x86_64.zip",
    .not_signed = "the editor's release is not signed",
    .bad_signature = "the editor's signature is not valid",
    .no_package = "the editor's release has nothing for this system",
    .not_downloaded = "couldn't download the editor",
    .damaged = "the download is damaged (not the listed file)",
};

bool update_test_server(HttpServer& server) {
    constexpr std::string_view kStart = "http://127.0.0.1:";
    const std::string address = environment("VG_UPDATE_SERVER").value_or("");
    if (!address.starts_with(kStart)) return false;
    const s32 port = text_number(std::string_view(address).substr(kStart.size()));
    // Within this range the conversion to u16 below loses nothing.
    if (port < 1 || port > 65535) return false;
    server = {"127.0.0.1", u16(port), false};
    return true;
}

static HttpServer server_of(std::string_view host) {
    HttpServer server{std::string(host)};
    // The result does not matter: without a test server the given host stays.
    update_test_server(server);
    return server;
}

bool update_has_service() { return !server_of(kReleaseApiHost).host.empty(); }

// --- Which is the latest ------------------------------------------------------------------------------------

namespace {

struct ApiAnswer {
    int status;
    std::string body;
};

ApiAnswer ask(const ReleaseSource& source, const std::string& question, const std::string& accept) {
    constexpr u64 kMostBytes = 1 << 20;
    ApiAnswer answer{};
    answer.status = update_http_get({.server = server_of(kReleaseApiHost),
                                     .path = "/repos/" + std::string(source.repository) + question,
                                     .most_bytes = kMostBytes,
                                     .headers = "Accept: " + accept + "\r\nX-GitHub-Api-Version: 2022-11-28\r\n"},
                                    answer.body);
    return answer;
}

// Tells three outcomes apart: a tag, an error, or neither, which is a repository without any
// release (404) and no failure. A missing host is checked first, or it would look like an
// unreachable service. The tag must be a valid version because it becomes part of paths and file
// names later.
LatestRelease read_answer(const ApiAnswer& answer) {
    if (!update_has_service()) return {.error = "this build names no place for releases"};
    if (answer.status == 0) return {.error = "couldn't reach GitHub"};
    if (answer.status == 403 || answer.status == 429) return {.error = "GitHub is limiting requests, try again later"};
    if (answer.status == 404) return {};
    if (answer.status != 200) return {.error = "GitHub answered " + std::to_string(answer.status)};
    const std::string tag = update_json_raw_string(answer.body, "tag_name");
    if (!update_version_valid(tag)) return {.error = "GitHub's answer named no version"};
    return {.tag = tag};
}

ApiAnswer ask_for_latest(const ReleaseSource& source) {
    return ask(source, "/releases/latest", "application/vnd.github+json");
}

ApiAnswer ask_for_changelog(const ReleaseSource& source, std::string_view tag) {
    std::string question = "/contents/CHANGELOG.md?ref=";
    // In a query a plain "+" can be read as a space, so "v1.2.0+3" is sent as "v1.2.0%2B3".
    for (const char sign : tag) question += sign == '+' ? "%2B" : std::string(1, sign);
    return ask(source, question, "application/vnd.github.raw");
}

}  // namespace

LatestRelease update_latest_release(const ReleaseSource& source) { return read_answer(ask_for_latest(source)); }

// Asks for the changelog only when the release is newer than the running version, which saves a
// request. A changelog that can't be had is no error: the notes then come from the release's own
// text, which is already in `answer`.
LatestRelease update_latest_release_with_notes(const ReleaseSource& source, std::string_view running_version) {
    const ApiAnswer answer = ask_for_latest(source);
    LatestRelease release = read_answer(answer);
    if (release.tag.empty()) return release;
    // Without a request the status stays 0, and the log shows that.
    ApiAnswer changelog{};
    if (update_version_newer(release.tag, running_version)) changelog = ask_for_changelog(source, release.tag);
    if (changelog.status == 200)
        release.notes = update_notes_from_changelog(changelog.body, running_version, release.tag, 8192);
    update_log("notes: %s (CHANGELOG.md: status %d, %d bytes)",
               release.notes.empty() ? "the release's" : "the CHANGELOG's", changelog.status,
               int(changelog.body.size()));
    if (release.notes.empty()) release.notes = update_notes_from_release(answer.body, 4096);
    return release;
}

std::string update_release_page_url() {
    return "https://" + std::string(kReleaseWebHost) + "/" + std::string(kLauncherRepository) + "/releases/latest";
}

// --- Downloads ------------------------------------------------------------------------------------------------

std::string update_package_name(const ReleaseSource& source, std::string_view tag) {
    // For the launcher, "v9.9.9" gives "VornGommels-9.9.9-win.zip".
    return std::string(source.package_start) + std::string(update_version_strip_v(tag)) +
           std::string(source.package_end);
}

// Expects lines of 64 hexadecimal digits, two spaces and the file name, and returns the digits in
// lower case. The first line with the exact name decides; if its digits are malformed the result
// is empty, the same as for a file that is not listed.
std::string update_find_checksum(std::string_view list, std::string_view file) {
    constexpr std::size_t kDigits = 64;
    for (std::string_view line : split(list, "\n")) {
        if (line.ends_with('\r')) line.remove_suffix(1);
        // The length is checked first because substr() throws when it starts beyond the end.
        if (line.size() < kDigits || line.substr(kDigits) != "  " + std::string(file)) continue;
        const std::string sum = lower_case(std::string(line.substr(0, kDigits)));
        return sum.find_first_not_of("0123456789abcdef") == sum.npos ? sum : "";
    }
    return {};
}

static std::vector<u8> verification_key(const ReleaseSource& source) {
    std::vector<u8> key;
    if (HttpServer test; update_test_server(test)) {
        // The test key's file holds the bytes themselves, not hexadecimal digits.
        files_read(environment("VG_UPDATE_TEST_KEY").value_or(""), key);
    } else {
        // Two digits make a byte, so 144 digits give 72 bytes: 4 for "ECS1", 4 for the size, 32
        // each for X and Y. An empty key gives no bytes.
        for (std::size_t at = 0; at + 2 <= source.key.size(); at += 2) {
            u8 byte = 0;
            std::from_chars(source.key.data() + at, source.key.data() + at + 2, byte, 16);
            key.push_back(byte);
        }
    }
    return key;
}

SignedFile update_signed_package(const ReleaseSource& source, std::string_view tag, std::string_view sums,
                                 std::string_view signature) {
    // The signature covers the whole list, so it is checked before any line of the list is used.
    if (!update_signature_valid(sums, signature, verification_key(source))) return {.error = source.bad_signature};
    const std::string sum = update_find_checksum(sums, update_package_name(source, tag));
    return {.error = sum.empty() ? source.no_package : "", .sha256 = sum};
}

// The caller must look at `error` first: a hash is also returned when the package did not match.
SignedFile update_download_signed(const ReleaseSource& source, std::string_view tag, const std::string& destination,
                                  UpdateProgress& progress) {
    if (!update_version_valid(tag)) return {.error = "the release's name is not a version"};
    const std::string package = update_package_name(source, tag);
    const auto get = [&](const std::string& file, u64 most_bytes, UpdateProgress* follow = nullptr) {
        return HttpGet{
            .server = server_of(kReleaseWebHost),
            .path = "/" + std::string(source.repository) + "/releases/download/" + std::string(tag) + "/" + file,
            .most_bytes = most_bytes,
            .headers = "",
            .progress = follow};
    };

    std::string sums, signature;
    int status = update_http_get(get("SHA256SUMS.txt", 65536), sums);
    if (status != 200) return {.error = status == 404 ? "the release has no SHA256SUMS.txt" : source.not_downloaded};
    status = update_http_get(get("SHA256SUMS.txt.sig", 4096), signature);
    if (status != 200) return {.error = status == 404 ? source.not_signed : source.not_downloaded};
    const SignedFile expected = update_signed_package(source, tag, sums, signature);
    if (!expected.error.empty()) return expected;
    update_log("signature ok, %s %s", package.c_str(), expected.sha256.c_str());

    // The package is written beside its destination under another name, so that an interrupted or
    // damaged download does not touch a file that is already there.
    const std::string part = destination + ".part";
    std::FILE* file = files_open(part, "wb");
    if (!file) return {.error = "can't write to the game folder"};
    std::string sha256;
    status = update_http_get(get(package, 512 << 20, &progress), file, sha256);
    // Buffered data may reach the disk only on closing, so a full disk can show up here, after a
    // download with status 200.
    const bool written = std::fclose(file) == 0;
    std::string error;
    if (status != 200 || !written) error = source.not_downloaded;
    else if (sha256 != expected.sha256) error = source.damaged;
    else if (!files_move_replace(part, destination, 0)) error = "can't write to the game folder";
    if (!error.empty()) files_remove(part);
    return {error, sha256};
}

// Does nothing unless VG_UPDATE_LOG names a file. Each call opens it for appending and closes it
// again, so lines are not lost if the program ends; the process id tells apart programs that share
// the file. Messages are cut at 1,023 characters.
void update_log(const char* format, ...) {
    const std::string path = environment("VG_UPDATE_LOG").value_or("");
    if (path.empty()) return;
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (std::FILE* file = files_open(path, "ab")) {
        std::fprintf(file, "[%d] %s\n", int(getpid()), text);
        std::fclose(file);
    }
}
