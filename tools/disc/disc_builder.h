// Makes CUE/BIN disc images: the sample disc, and small discs for tests.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class DiscBuilder {
public:
    using Bytes = std::vector<std::uint8_t>;

    // "SYSTEM.CNF" or "FOLDER/NAME.BIN"; folders are made as they are named.
    void add_file(const std::string& path, Bytes contents);

    // Returns the path of the CUE sheet; the BIN files lie beside it.
    std::string write(const std::string& folder, const std::string& name) const;

private:
    struct File {
        std::string path;
        Bytes contents;
    };
    std::vector<File> files_;
};
