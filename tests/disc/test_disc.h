// A disc in a folder of its own, opened as the player's.
#pragma once
#include "disc/image.h"
#include "host/files.h"
#include "tools/disc/disc_builder.h"

#include <gtest/gtest.h>
#include <unistd.h>

struct TestFolder {
    const std::string path = testing::TempDir() + "disc_test_" + std::to_string(getpid()) + "/";
    TestFolder() { files_create_directories(path); }
    ~TestFolder() { std::filesystem::remove_all(path); }

    std::string write(const std::string& name, const std::string& text) const {
        EXPECT_TRUE(files_write(path + name, {reinterpret_cast<const u8*>(text.data()), text.size()}));
        return path + name;
    }
};

// Bytes that differ from sector to sector and from seed to seed.
inline std::vector<u8> test_bytes(std::size_t size, u32 seed) {
    std::vector<u8> bytes(size);
    for (u8& byte : bytes) byte = u8((seed = seed * 1664525 + 1013904223) >> 24);
    return bytes;
}
