#include "console/cards/cards_writer.h"
#include "host/files.h"
#include "tests/host/kill_before_call.h"

#include <gtest/gtest.h>
#include <cstring>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using Names = std::vector<std::string>;

std::vector<u8> save_bytes(u32 blocks, u8 fill) {
    std::vector<u8> bytes(blocks * kCardBlockSize, fill);
    bytes[0] = 'S';
    bytes[1] = 'C';
    return bytes;
}

struct Cards : testing::Test {
    const std::string root = testing::TempDir() + "cards_test_" + std::to_string(getpid());
    const std::string folder = root + "/SLUS-09931";
    Cards() { files_create_directories(folder + "/backup"); }
    ~Cards() override {
        card_writer_finish();
        card_install_image(0, {});
        card_install_image(1, {});
        std::filesystem::remove_all(root);
    }

    void load() { card_init(root, root); }
    void file(const std::string& name, const std::vector<u8>& bytes) {
        ASSERT_TRUE(files_write(folder + "/" + name, bytes));
    }
    std::vector<u8> file(const std::string& name) {
        std::vector<u8> bytes;
        files_read(folder + "/" + name, bytes);
        return bytes;
    }
    std::vector<CardSave> saves(u32 slot = 0) {
        std::vector<CardSave> found;
        std::set<std::string> broken;
        EXPECT_TRUE(card_extract_saves(card_state(slot).image, found, broken));
        return found;
    }
    Names names() {
        Names all;
        for (const CardSave& save : saves()) all.push_back(save.name);
        return all;
    }
    // The game writes a card's frames one by one.
    void write(const std::vector<CardSave>& now) {
        std::vector<u8> image;
        card_place_saves(image, now);
        for (u32 frame = 0; frame < kCardFrames; ++frame)
            ASSERT_TRUE(card_write_frame(0, frame, &image[frame * kCardFrameSize]));
    }
    void vblanks(u32 count) {
        for (u32 i = 0; i < count; ++i) card_vblank_tick();
    }
    // What the writer says about the card as it is now.
    Names write_job() {
        CardMessages messages;
        card_write_job({0, card_state(0)}, messages);
        Names lines;
        for (const auto& message : messages.list) lines.push_back(message.text);
        EXPECT_EQ(messages.error, !lines.empty() && lines[0].find("cannot") != std::string::npos);
        return lines;
    }
};

TEST_F(Cards, SavesGetTheirBlocksInOrderWhileTheyFit) {
    std::vector<u8> image;
    EXPECT_EQ(
        card_place_saves(
            image, std::vector<CardSave>{{"A", save_bytes(8, 1)}, {"B", save_bytes(8, 2)}, {"C", save_bytes(4, 3)}}),
        2u);
    const auto frame = [&](u32 n) { return &image[n * kCardFrameSize]; };
    EXPECT_EQ(std::string(frame(0), frame(0) + 2), "MC");
    EXPECT_EQ(frame(0)[127], 0x0E);
    EXPECT_EQ(std::memcmp(frame(0), frame(63), kCardFrameSize), 0);
    const struct {
        u32 frame;
        u8 state;
        u32 size;
        u16 next;
    } cases[] = {{1, 0x51, 65536, 1}, {2, 0x52, 0, 2},       {8, 0x53, 0, 0xFFFF},
                 {9, 0x51, 32768, 9}, {12, 0x53, 0, 0xFFFF}, {13, 0xA0, 0, 0xFFFF}};
    for (const auto& c : cases) {
        CardDirectoryFrame entry;
        std::memcpy(&entry, frame(c.frame), sizeof entry);
        EXPECT_EQ(entry.state, c.state) << c.frame;
        EXPECT_EQ(entry.size, c.size) << c.frame;
        EXPECT_EQ(entry.next, c.next) << c.frame;
        u8 sum = 0;
        for (u32 i = 0; i < kCardFrameSize; ++i) sum ^= frame(c.frame)[i];
        EXPECT_EQ(sum, 0) << c.frame;
    }
    EXPECT_EQ(image[9 * kCardBlockSize + 2], 3);
}

TEST_F(Cards, NamesBecomeFileNamesAndBack) {
    for (const auto& [name, text] : {std::pair{"BASLUS-09931G 1", "BASLUS-09931G 1"},
                                     {"END ", "END%20"},
                                     {"..", ".%2E"},
                                     {"a/b\\c?%", "a%2Fb%5Cc%3F%25"},
                                     {"\x83W\x1f", "%83W%1F"}}) {
        EXPECT_EQ(card_escape_name(name), text);
        EXPECT_EQ(card_unescape_name(text), name);
    }
    EXPECT_EQ(card_unescape_name("%4a%4G%4"), "J%4G%4");
}

TEST_F(Cards, LoadingTakesWhatIsWhole) {
    file("B.bin", save_bytes(1, 2));
    file("B%00.bin", save_bytes(1, 8));  // the same name to the console
    file("A%20.bin", save_bytes(2, 1));
    file("damaged.bin", std::vector<u8>(kCardBlockSize));
    file("backup/damaged.bin", save_bytes(1, 5));
    file("odd.bin", std::vector<u8>(8191));
    file("plain.bin", std::vector<u8>(kCardBlockSize, 7));  // no "SC", and no better version
    file("a name of more than 20.bin", save_bytes(1, 9));
    std::filesystem::create_directory(folder + "/folder.bin");
    file("huge.bin", {});
    std::filesystem::resize_file(folder + "/huge.bin", u64(1) << 40);
    load();
    EXPECT_EQ(names(), (Names{"A ", "B", "damaged", "plain"}));
    EXPECT_EQ(saves()[2].bytes, save_bytes(1, 5));
    EXPECT_EQ(file("damaged.bin"), std::vector<u8>(kCardBlockSize));
    EXPECT_TRUE(card_present(1));
    EXPECT_TRUE(saves(1).empty());
}

TEST_F(Cards, OfTwoFilesForOneSaveTheOneThatIsWrittenAgainCounts) {
    file("%41.bin", save_bytes(1, 1));
    file("A.bin", save_bytes(1, 2));
    load();
    ASSERT_EQ(names(), Names{"A"});
    EXPECT_EQ(saves()[0].bytes, save_bytes(1, 2));
    write({{"A", save_bytes(1, 3)}});
    write_job();
    EXPECT_EQ(file("%41.bin"), save_bytes(1, 1));
    EXPECT_EQ(file("A.bin"), save_bytes(1, 3));
    EXPECT_EQ(file("backup/A.bin"), save_bytes(1, 2));
}

TEST_F(Cards, AnInterruptedSaveIsFinishedAtTheNextStart) {
    file("A.bin", save_bytes(1, 1));
    file("A.bin.new", save_bytes(1, 2));
    file("B.bin.new", save_bytes(1, 3));
    file("C.bin.new.tmp", save_bytes(1, 4));  // was never whole
    load();
    EXPECT_EQ(names(), (Names{"A", "B"}));
    EXPECT_EQ(file("A.bin"), save_bytes(1, 2));
    EXPECT_EQ(file("backup/A.bin"), save_bytes(1, 1));
    EXPECT_FALSE(files_exists(folder + "/A.bin.new"));
}

TEST_F(Cards, OnlyWhatTheGameChangedIsWritten) {
    file("A.bin", save_bytes(1, 1));
    file("B.bin", save_bytes(1, 2));
    load();
    EXPECT_EQ(write_job(), Names{});

    write({{"A", save_bytes(2, 3)}, {"C", save_bytes(1, 2)}});
    EXPECT_EQ(write_job(), (Names{"card 1: saved A (2 blocks)\n", "card 1: saved C (1 blocks)\n",
                                  "card 1: B deleted by the game (moved to backup)\n"}));
    EXPECT_EQ(file("A.bin"), save_bytes(2, 3));
    EXPECT_EQ(file("backup/A.bin"), save_bytes(1, 1));
    EXPECT_EQ(file("backup/B.bin"), save_bytes(1, 2));
    EXPECT_EQ(files_list(folder, ""), (Names{"A.bin", "C.bin"}));

    card_state(0).image[1 * kCardFrameSize + 8] = 0;  // A's chain runs in a circle
    EXPECT_EQ(write_job(), Names{});
    card_state(0).image[0] = 0;
    EXPECT_EQ(write_job(), Names{"card 1: directory unreadable, saves not written\n"});
    EXPECT_EQ(file("A.bin"), save_bytes(2, 3));
}

TEST_F(Cards, AFailedWriteIsSaidAndKeepsTheOldFile) {
    file("A.bin", save_bytes(1, 1));
    load();
    std::filesystem::create_directories(folder + "/A.bin.new.tmp/in the way");
    write({{"A", save_bytes(1, 2)}});
    EXPECT_EQ(write_job(), Names{"card 1: cannot write " + folder + "/A.bin\n"});
    EXPECT_EQ(file("A.bin"), save_bytes(1, 1));
}

TEST_F(Cards, WhatCouldNotBeWrittenIsTriedAgainAtTheEnd) {
    load();
    const std::string obstacle = folder + "/A.bin.new.tmp";
    std::filesystem::create_directories(obstacle + "/in the way");
    write({{"A", save_bytes(1, 1)}});
    vblanks(30);
    card_writer_finish();
    EXPECT_FALSE(files_exists(folder + "/A.bin"));
    EXPECT_FALSE(card_quit());
    std::filesystem::remove_all(obstacle);
    EXPECT_TRUE(card_quit());
    EXPECT_EQ(file("A.bin"), save_bytes(1, 1));
}

// The player is told that the save is not on the disk yet, and presses OK.
TEST_F(Cards, ASlowDiskIsWaitedForOnceMore) {
    load();
    const std::string slow = root + "/slow", fresh = folder + "/A.bin.new.tmp";
    ASSERT_EQ(mkfifo(slow.c_str(), 0600), 0);  // whoever writes there waits for a reader
    std::filesystem::create_hard_link(slow, fresh);
    write({{"A", save_bytes(1, 1)}});
    vblanks(30);
    EXPECT_FALSE(card_quit());
    std::filesystem::remove(fresh);
    const int reader = open(slow.c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_TRUE(card_quit());
    EXPECT_EQ(file("A.bin"), save_bytes(1, 1));
    close(reader);
}

TEST_F(Cards, ADiskWithoutRoomForTheBackupStillTakesTheSave) {
    file("A.bin", save_bytes(1, 1));
    file("backup/A.bin", save_bytes(1, 0));
    file("A.bin.new", save_bytes(1, 2));
    std::filesystem::create_directories(folder + "/backup/A.bin.tmp/in the way");
    load();
    EXPECT_EQ(names(), Names{"A"});
    EXPECT_EQ(file("A.bin"), save_bytes(1, 2));
    EXPECT_EQ(file("backup/A.bin"), save_bytes(1, 1));
}

// A second game plays beside this one, or a save had no room on the card.
TEST_F(Cards, ASaveThatWasNeverOnTheCardIsKept) {
    file("A.bin", save_bytes(1, 1));
    file("B.bin", save_bytes(15, 1));
    load();
    ASSERT_EQ(names(), Names{"A"});
    for (const u8 round : {2, 3}) {
        file("A.bin", save_bytes(1, u8(10 * round)));
        write({{"A", save_bytes(1, round)}, {"B", save_bytes(1, round)}});
        write_job();
    }
    EXPECT_EQ(file("A.bin"), save_bytes(1, 3));
    EXPECT_EQ(file("backup/A (2).bin"), save_bytes(1, 20));
    EXPECT_EQ(file("backup/A (3).bin"), save_bytes(1, 30));
    EXPECT_EQ(file("backup/B (2).bin"), save_bytes(15, 1));
    EXPECT_EQ(files_list(folder + "/backup", "").size(), 5u);
}

// Whatever the game makes of it then is not written: it would take the place of a save that is still there.
TEST_F(Cards, ASaveThatCannotBeReadIsLeftAlone) {
    std::filesystem::create_symlink("A.bin", folder + "/A.bin");  // leads nowhere: stands in for a file that is held
    std::filesystem::create_directory(folder + "/B.bin");
    file("B.bin.new", save_bytes(1, 2));
    for (const char* name : {"backup/A.bin", "backup/B.bin"}) file(name, save_bytes(1, 0));
    load();
    EXPECT_EQ(names(), Names{});
    write({{"A", save_bytes(1, 5)}, {"B", save_bytes(1, 5)}});
    const std::string held = "card 1: cannot replace what could not be read: " + folder;
    EXPECT_EQ(write_job(), (Names{held + "/A.bin\n", held + "/B.bin\n"}));
    write({});
    EXPECT_EQ(write_job(), Names{});
    EXPECT_TRUE(std::filesystem::is_symlink(folder + "/A.bin"));
    EXPECT_EQ(file("B.bin.new"), save_bytes(1, 2));
    for (const char* name : {"backup/A.bin", "backup/B.bin"}) EXPECT_EQ(file(name), save_bytes(1, 0)) << name;
}

TEST_F(Cards, AVersionThatCouldNotTakeItsPlaceNeverReplacesANewerOne) {
    file("A.bin", save_bytes(1, 1));
    load();
    file("A.bin.new", save_bytes(1, 2));
    write({{"A", save_bytes(1, 1)}});  // the game has gone back to what the disk has
    EXPECT_EQ(write_job(), Names{});
    load();
    EXPECT_EQ(saves()[0].bytes, save_bytes(1, 1));
}

TEST_F(Cards, ACardIsWrittenWhenTheGameHasBeenQuietFor30Vblanks) {
    load();
    write({{"A", save_bytes(1, 1)}});
    vblanks(20);
    write({{"A", save_bytes(1, 2)}});
    vblanks(29);
    EXPECT_EQ(card_state(0).write_counter, 30u);
    vblanks(1);
    EXPECT_EQ(card_state(0).write_counter, 0u);
    card_writer_finish();
    EXPECT_EQ(file("A.bin"), save_bytes(1, 2));
}

TEST_F(Cards, ASaveThatMayBeUnfinishedStaysOffTheDisk) {
    for (void (*end)() : {+[] { card_quit(); }, card_flush_all}) {
        file("A.bin", save_bytes(1, 1));
        load();
        write({{"A", save_bytes(1, 2)}});
        vblanks(10);
        end();
        EXPECT_EQ(file("A.bin"), save_bytes(1, 1));
        if (end == card_flush_all) {
            EXPECT_EQ(saves()[0].bytes, save_bytes(1, 1)) << "the game starts again with the old save";
        }
        write({{"A", save_bytes(1, 3)}});
        vblanks(20);
        end();
        EXPECT_EQ(file("A.bin"), save_bytes(1, 3));
    }
}

TEST_F(Cards, AnOldCardImageIsSplitOnce) {
    std::vector<u8> image;
    card_place_saves(
        image, std::vector<CardSave>{
                   {"BASLUS-09931A", save_bytes(1, 1)}, {"BASLUS-00001B", save_bytes(2, 2)}, {"C", save_bytes(1, 3)}});
    for (const char* aside : {"card1.mcd.migrated", "card1.mcd.migrated2"}) {
        ASSERT_TRUE(files_write(root + "/card1.mcd", image));
        load();
        EXPECT_EQ(names(), Names{"BASLUS-09931A"});
        EXPECT_TRUE(files_exists(root + "/SLUS-00001/BASLUS-00001B.bin"));
        EXPECT_TRUE(files_exists(root + "/unknown/C.bin"));
        EXPECT_FALSE(files_exists(root + "/card1.mcd"));
        EXPECT_TRUE(files_exists(root + "/" + aside));
    }
}

// The game goes on with the image. A file of the first attempt would be older at the next start.
TEST_F(Cards, AnImageThatIsSplitHalfwayLeavesNoFiles) {
    std::vector<u8> image;
    card_place_saves(image,
                     std::vector<CardSave>{{"BASLUS-09931A", save_bytes(1, 1)}, {"BASLUS-00001B", save_bytes(2, 2)}});
    ASSERT_TRUE(files_write(root + "/card1.mcd", image));
    ASSERT_TRUE(files_write(root + "/SLUS-00001", image));  // where a folder must be
    load();
    EXPECT_EQ(card_state(0).image, image);
    EXPECT_EQ(files_list(folder, ""), Names{});
}

TEST_F(Cards, AnImageThatCannotBeSplitIsKeptWhole) {
    ASSERT_TRUE(files_write(root + "/card2.mcd", std::vector<u8>(kCardSize)));
    load();
    const std::vector<u8> frame(kCardFrameSize, 7);
    EXPECT_TRUE(card_write_frame(1, 1023, frame.data()));
    EXPECT_FALSE(card_write_frame(1, 1024, frame.data()));
    vblanks(30);
    card_writer_finish();
    std::vector<u8> image;
    ASSERT_EQ(card_read_image(root + "/card2.mcd", image), FileRead::ok);
    EXPECT_EQ(image, card_state(1).image);
    EXPECT_EQ(image[kCardSize - 1], 7);
}

// Online play loads the cards anew after every session.
TEST_F(Cards, ThePlayerIsToldOnceWhatIsWrongWithAnImage) {
    constexpr std::size_t kHeader = 64;
    std::vector<u8> image;
    card_place_saves(image, std::vector<CardSave>{{"BASLUS-09931A", save_bytes(1, 1)}});
    image.insert(image.begin(), kHeader, 0);
    file("B.bin", save_bytes(1, 2));
    const Names images{root + "/card1.mcd", root + "/card2.mcd"};
    for (const std::string& path : images) ASSERT_TRUE(files_write(path, image));
    testing::internal::CaptureStdout();
    load();
    const std::string log = testing::internal::GetCapturedStdout();
    for (const std::string& path : images)
        EXPECT_NE(log.find(path + " is left alone: it has 131136 bytes, and must have 131072."), log.npos) << log;
    EXPECT_EQ(names(), Names{"B"});

    testing::internal::CaptureStdout();
    load();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    for (const std::string& path : images) EXPECT_TRUE(files_exists(path));
}

TEST_F(Cards, TheHostsCardsAreNeverWritten) {
    load();
    std::vector<u8> image;
    card_place_saves(image, std::vector<CardSave>{{"A", save_bytes(1, 1)}});
    card_install_image(0, image);
    EXPECT_TRUE(card_images_installed());
    write({{"A", save_bytes(1, 2)}});
    EXPECT_EQ(card_state(0).write_counter, 0u);
    load();
    EXPECT_FALSE(card_images_installed());
    EXPECT_TRUE(names().empty());
}

// Version 2 was not yet in its place when the game ended, and now version 3 is saved. Whenever that is killed, the next
// start finds a save that is whole, 2 or 3, and the version before it in the backup.
TEST_F(Cards, AKilledGameLosesNoSave) {
    int found[4] = {};
    const auto play = [&] {
        load();
        write({{"A", save_bytes(3, 3)}});
        write_job();
    };
    for (int call = 1;; ++call) {
        file("backup/A.bin", save_bytes(3, 0));
        file("A.bin", save_bytes(3, 1));
        file("A.bin.new", save_bytes(3, 2));
        const bool killed = kill_before_call(call, play);
        load();
        ASSERT_EQ(names(), Names{"A"}) << call;
        const u8 version = saves()[0].bytes[2];
        ASSERT_EQ(saves()[0].bytes, save_bytes(3, version)) << call;
        ASSERT_EQ(file("backup/A.bin"), save_bytes(3, u8(version - 1))) << call;
        ++found[version];
        if (!killed) break;
    }
    EXPECT_GT(found[2], 20);
    EXPECT_GT(found[3], 1);
    EXPECT_EQ(found[1], 0);
}

}  // namespace
