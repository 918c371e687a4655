/*
 * Tests the disk cache of enlarged pictures through its files as well as its calls. A test is made
 * of several short runs, each with a cache object of its own on the same folder, and between runs
 * it looks at, damages or dates the files. What a later run sees has therefore come from disk, not
 * from memory. The tests hold the cache to its file layout, to dropping what it cannot use and to
 * its size limit.
 */
#include "graphics/upscaler/upscaler_cache.h"

#include "host/files.h"
#include "host/platform.h"

#include <gtest/gtest.h>
#include <functional>
#include <unistd.h>

namespace {

AiPicture picture(u32 width, u32 height, u32 colour) {
    return {.width = width, .height = height, .texels = std::vector<u32>(width * height, colour), .scaled = {}};
}

struct UpscalerCache : testing::Test {
    // The process number keeps test programs running side by side apart, and the umlaut puts the
    // path through its UTF-8 conversion. The closing slash is needed, since file names are
    // appended directly.
    const std::string folder = testing::TempDir() + "upscaler_cache_test_" + std::to_string(getpid()) + "/käse/";
    // With the closing slash the first parent_path just strips it; the second reaches the folder
    // named after the process.
    ~UpscalerCache() override { std::filesystem::remove_all(path_from_utf8(folder).parent_path().parent_path()); }

    // One run of the program, which ends when all is written.
    void run(const std::function<void(AiDiskCache&)>& work, u64 limit = AiDiskCache::kNoLimit) const {
        AiDiskCache cache(folder, limit, false);
        // What request answers depends on the files found, so the work starts after the search of
        // the folder.
        cache.wait_until_scanned();
        work(cache);
    }
    // Gives nothing when the cache does not know the key, and a picture without texels when its
    // file turned out unusable. The result is not matched against the key, so no other read may be
    // under way. It waits without a time limit.
    static std::optional<AiPicture> read(AiDiskCache& cache, u64 key) {
        if (!cache.request(key, 4)) return std::nullopt;
        for (;;) {
            if (std::optional<AiDone> done = cache.next_read()) return std::move(done->picture);
            platform_sleep(1);
        }
    }
    std::string path(u64 key) const {
        char name[24];
        std::snprintf(name, sizeof name, "%016llx.bin", (unsigned long long)key);
        return folder + name;
    }
    std::vector<u8> bytes(const std::string& name) const {
        std::vector<u8> bytes;
        files_read(name, bytes);
        return bytes;
    }
};

TEST_F(UpscalerCache, ALaterRunReadsWhatAnEarlierOneWrote) {
    run([](AiDiskCache& cache) {
        EXPECT_FALSE(cache.request(0xAB, 4));
        cache.write(0xAB, picture(8, 4, 0x80402010));
    });
    const std::vector<u8> file = bytes(path(0xAB)), format = bytes(folder + "format.txt");
    // A header of 24 bytes, then 32 texels of 4 bytes: 152 in all.
    EXPECT_EQ(file.size(), 24u + 8 * 4 * 4);
    EXPECT_EQ(std::string(file.begin(), file.begin() + 4), "VGAI");
    EXPECT_EQ(std::string(format.begin(), format.end()), "vorngommels aicache 1 realesr-animevideov3 pad 6 x4\n");
    run([](AiDiskCache& cache) {
        const std::optional<AiPicture> found = read(cache, 0xAB);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->texels, picture(8, 4, 0x80402010).texels);
        EXPECT_EQ(found->width, 8u);
    });
}

TEST_F(UpscalerCache, DropsDamagedFiles) {
    // The cases change the length by one byte either way, a byte of the texels (60 lies 36 behind
    // the header) and several bytes of the header.
    const std::function<void(std::vector<u8>&)> damages[] = {
        [](std::vector<u8>& file) { file.push_back(0); },
        [](std::vector<u8>& file) { file.pop_back(); },
        [](std::vector<u8>& file) { file[60] ^= 1; },
        [](std::vector<u8>& file) { file[4] = 2; },
        [](std::vector<u8>& file) { file[8] ^= 1; },
        [](std::vector<u8>& file) { file[14] = 0xFF; },
        [](std::vector<u8>& file) { std::swap(file[12], file[16]), file[12] = 2; },
    };
    u64 key = 0;
    for (const auto& damage : damages) {
        // A key of its own for each case, so that no file is left from the one before.
        ++key;
        // The run has to end before the file is changed: by then it is written, and the next run
        // meets it as something found on disk.
        run([&](AiDiskCache& cache) { cache.write(key, picture(8, 4, 5)); });
        std::vector<u8> file = bytes(path(key));
        damage(file);
        files_write(path(key), file);
        run([&](AiDiskCache& cache) {
            const std::optional<AiPicture> found = read(cache, key);
            // Damage does not show in the search of the folder: the request is accepted, and the
            // read then comes back empty. After that the key is unknown, and the file is gone once
            // the run is over.
            ASSERT_TRUE(found) << key;
            EXPECT_TRUE(found->texels.empty()) << key;
            EXPECT_FALSE(cache.request(key, 4)) << key;
        });
        EXPECT_FALSE(files_exists(path(key))) << key;
    }
}

TEST_F(UpscalerCache, KeepsOnlyFilesOfItsOwnFormat) {
    run([](AiDiskCache& cache) { cache.write(1, picture(4, 4, 5)); });
    const std::vector<u8> file = bytes(path(1));
    // Capital digits, a name that is too short and a leftover temporary file: none is a name the
    // cache would write, though the content is valid.
    const std::string foreign[] = {"00000000000000AB.bin", "ab.bin", "0000000000000002.bin.7.tmp"};
    for (const std::string& name : foreign) files_write(folder + name, file);
    files_write(path(2), std::vector<u8>(24));  // a header alone
    files_write(folder + "notes.txt", file);
    run([](AiDiskCache& cache) { EXPECT_TRUE(cache.request(1, 4)); });
    // The cache clears away what looks like its own, but a file with an unrelated name stays.
    EXPECT_EQ(files_list(folder, ""), (std::vector<std::string>{"0000000000000001.bin", "format.txt", "notes.txt"}));

    std::vector<u8> format = bytes(folder + "format.txt");
    // One byte more in the format file is enough to make the stored pictures invalid. They go, and
    // the file is written again at its proper 52 bytes.
    format.push_back('\n');
    files_write(folder + "format.txt", format);
    run([](AiDiskCache& cache) { EXPECT_FALSE(cache.request(1, 4)); });
    EXPECT_EQ(files_list(folder, ""), (std::vector<std::string>{"format.txt", "notes.txt"}));
    EXPECT_EQ(bytes(folder + "format.txt").size(), 52u);
}

TEST_F(UpscalerCache, TheLongestUnusedGoFirst) {
    constexpr u64 kSize = 24 + 16 * 16 * 4;
    run([](AiDiskCache& cache) {
        for (u64 key = 1; key <= 4; ++key) cache.write(key, picture(16, 16, 5));
    });
    const auto now = std::filesystem::file_time_type::clock::now();
    // Key 1 is an hour old and key 4 four hours, so without the read below key 4 would be the
    // first to go.
    for (int key = 1; key <= 4; ++key)
        std::filesystem::last_write_time(path_from_utf8(path(u64(key))), now - std::chrono::hours(key));
    run([](AiDiskCache& cache) { read(cache, 4); });  // makes it the youngest
    // Five files of 1048 bytes against room for three: keys 3 and 2 are now the oldest and have to
    // go.
    run([](AiDiskCache& cache) { cache.write(5, picture(16, 16, 5)); }, kSize * 3);
    for (const auto& [key, kept] : {std::pair{1, true}, {2, false}, {3, false}, {4, true}, {5, true}})
        EXPECT_EQ(files_exists(path(u64(key))), kept) << key;
    // This one needs 16408 bytes where 3144 are allowed. It must be turned away without the others
    // being cleared out for it.
    run([](AiDiskCache& cache) { cache.write(6, picture(64, 64, 5)); }, kSize * 3);  // larger than all there is
    EXPECT_FALSE(files_exists(path(6)));
    EXPECT_TRUE(files_exists(path(5)));
}

}  // namespace
