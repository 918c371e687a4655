// For tools/release, with the launcher's own eyes.
//   check_release FOLDER               names the files of a program folder that belong to a release
//   check_release FOLDER TAG UNPACKED  looks at the files of a release, whose package was unpacked there
#include "host/files.h"
#include "host/platform.h"
#include "host/windows/sha256.h"
#include "launcher/updates/install.h"
#include "launcher/updates/releases.h"
#include "launcher/updates/versions.h"

#include <algorithm>

// Folder and name are joined as they stand, so `folder` has to end in a separator. What is printed
// is the path below it, such as licenses\NAME, and that same path is what the launcher's rule
// judges.
static void list_release(const std::string& folder) {
    for (const std::string below : {"", "licenses\\"})
        for (const std::string& name : files_list(folder + below, ""))
            if (update_is_package_file(below + name)) std::puts((below + name).c_str());
}

// Gives the first fault found, or an empty text if there is none. The order matters: the signed
// list yields the hash that the package has to have, so the list is checked before the package is
// measured against it, and the unpacked files come last.
static std::string fault_of_release(const std::string& folder, const std::string& tag, const std::string& unpacked) {
    const auto read = [&](const std::string& name) {
        std::vector<u8> bytes;
        files_read(folder + name, bytes);
        return std::string(bytes.begin(), bytes.end());
    };
    const SignedFile package =
        update_signed_package(kLauncherReleases, tag, read("SHA256SUMS.txt"), read("SHA256SUMS.txt.sig"));
    if (!package.error.empty()) return package.error;
    const std::string zip = read(update_package_name(kLauncherReleases, tag));
    Sha256 hash;
    hash.add({reinterpret_cast<const u8*>(zip.data()), zip.size()});
    if (hash.hex() != package.sha256) return kLauncherReleases.damaged;
    std::vector<std::string> files;
    if (!update_list_files(unpacked, files)) return "the package holds something other than files";
    return update_check_package(unpacked, files, update_version_strip_v(tag));
}

// The program's own name counts as an argument, so one folder makes two. Returns 0 for a listing
// or a faultless release, 1 after printing a fault and 2 for a wrong number of arguments.
int main() {
    const std::vector<std::string> arguments = platform_arguments(0, nullptr);
    if (arguments.size() == 2) {
        list_release(arguments[1]);
        return 0;
    }
    if (arguments.size() != 4) return 2;
    const std::string fault = fault_of_release(arguments[1], arguments[2], arguments[3]);
    if (!fault.empty()) std::printf("%s\n", fault.c_str());
    return fault.empty() ? 0 : 1;
}
