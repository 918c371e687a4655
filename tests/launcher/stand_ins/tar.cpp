// Stands in for the tar.exe that Windows brings: tar -xf ARCHIVE -C FOLDER
#include "host/files.h"
#include "host/platform.h"
#include "levels/zip.h"

int main(int count, char** words) {
    const std::vector<std::string> arguments = platform_arguments(count, words);
    if (arguments.size() != 5) platform_exit_process(1);
    std::vector<u8> archive;
    std::string error;
    const auto write = [&](const std::string& path, u32, std::vector<u8>& data) {
        const std::string to = arguments.at(4) + "/" + path;
        files_create_directories(to.substr(0, to.rfind('/')));
        return files_write(to, data);
    };
    const bool good = files_read(arguments.at(2), archive) == FileRead::ok &&
                      package_zip_read(archive, {.files = 1000, .file_size = 1 << 30}, write, error);
    platform_exit_process(good ? 0 : 1);
}
