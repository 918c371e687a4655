// Saves that another program holds. Only Windows knows such files.
#include "console/cards/cards_files.h"
#include "tests/windows/windows_test.h"

namespace {

std::vector<u8> save_bytes(u8 fill) {
    std::vector<u8> bytes(kCardBlockSize, fill);
    bytes[0] = 'S';
    bytes[1] = 'C';
    return bytes;
}

TEST(Saves, AHeldSaveKeepsAllItsVersions) {
    const std::string root = test_folder() + "saves", folder = root + "\\SLUS-09931\\";
    files_create_directories(folder + "backup");
    const std::pair<std::string, std::vector<u8>> versions[] = {
        {"backup\\A.bin", save_bytes(0)}, {"A.bin", save_bytes(1)}, {"A.bin.new", save_bytes(2)}};
    for (const auto& [name, bytes] : versions) ASSERT_TRUE(files_write(folder + name, bytes));

    const auto hold = [&](DWORD others_may) {
        return CreateFileW(path_from_utf8(folder + "A.bin").c_str(), GENERIC_READ, others_may, nullptr, OPEN_EXISTING,
                           0, nullptr);
    };
    for (const DWORD others_may : {DWORD(FILE_SHARE_READ), DWORD(0)}) {
        const HANDLE held = hold(others_may);
        ASSERT_NE(held, INVALID_HANDLE_VALUE);
        card_init(root, root);
        std::vector<u8> image;
        card_place_saves(image, std::vector<CardSave>{{"A", save_bytes(9)}});
        CardMessages messages;
        card_write_job({0, {.image = image, .save_folder = folder}}, messages);
        CloseHandle(held);
        EXPECT_TRUE(messages.error);
        for (const auto& [name, bytes] : versions) {
            std::vector<u8> now;
            files_read(folder + name, now);
            EXPECT_EQ(now, bytes) << name << ", others may " << others_may;
        }
    }
    card_init(root, root);
    std::vector<CardSave> saves;
    std::set<std::string> broken;
    ASSERT_TRUE(card_extract_saves(card_state(0).image, saves, broken));
    ASSERT_EQ(saves.size(), 1u);
    EXPECT_EQ(saves[0].bytes, save_bytes(2));
}

}  // namespace
