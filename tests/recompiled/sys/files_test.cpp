// The game's ways to its files: the reader, the program files, the data file's members and the text in one of them.
#include "sys/files.h"

#include "host/running_game.h"
#include "main/file_reader.h"
#include "main/loader.h"
#include "main/start_up_data.h"
#include "sdk/callbacks.h"
#include "sys/game_text.h"
#include "tests/recompiled/game_disc.h"

namespace {

constexpr Text kName{0x80038F90};   // of the data file
constexpr u32 kFiles = 0x80043B60;  // where its members lie

DiscBuilder::Bytes bytes(std::string_view text) { return {text.begin(), text.end()}; }

struct Files : GameFixture {
    GameDisc disc;

    void start() {
        disc.insert();
        program_heap->start = 0x0011BFD4;
        program_heap->size = 0x00200000;
        sys_heap_init();
        sys_file_init(cpu, kName);
    }
    DiscBuilder::Bytes load(s16 number) {
        const u32 block = sys_file_load_start(cpu, number, kHeapTop);
        sys_file_load_wait(cpu);
        const u8* start = memory.at(block);
        const DiscBuilder::Bytes read(start, start + sys_file_entry_size(number));
        sys_heap_free(block, kHeapTop);
        return read;
    }
};

TEST_F(Files, MembersOfTheDataFileComeByNumber) {
    for (const auto& [number, size] : {std::pair(9u, 5), {64u, 2048}, {65u, 614420}, {317u, 1}, {766u, 70000}})
        disc.members[number] = test_bytes(size, number);
    start();
    for (const auto& [number, contents] : disc.members) EXPECT_EQ(load(s16(number)), contents) << number;

    // While one is on its way the game goes on; the next waits for it.
    const u32 free = *heap_free, first = sys_file_load_start(cpu, 65, kHeapTop);
    EXPECT_TRUE(cd_reader->busy);
    run_frames(1);
    EXPECT_TRUE(running_game.loading);
    const u32 second = sys_file_load_start(cpu, 9, kHeapTop);
    EXPECT_EQ(std::memcmp(memory.at(first), disc.members[65].data(), 614420), 0);
    sys_file_load_wait(cpu);
    EXPECT_FALSE(cd_reader->busy);
    EXPECT_EQ(*heap_free, free - 614420 - 8);
    EXPECT_EQ(second, first - 8);
}

// The service of the vertical blank goes on from whichever step has failed, at the first sector that is missing.
TEST_F(Files, AReadThatFailsGoesOn) {
    disc.members[64] = test_bytes(200001, 3);
    start();
    const auto interrupted = [&](auto interrupt) {
        const u32 block = sys_file_load_start(cpu, 64, kHeapTop);
        while (cd_reader->sectors > 50) cpu_wait(cpu);
        interrupt();
        sys_file_load_wait(cpu);
        EXPECT_EQ(std::memcmp(memory.at(block), disc.members[64].data(), 200001), 0);
        sys_heap_free(block, kHeapTop);
    };
    interrupted([&] {
        cd_reader->step = 0x06;
        for (const u32 sectors = cd_reader->sectors; cd_reader->sectors == sectors;) cpu_wait(cpu);
        EXPECT_EQ(cd_reader->step, 0x06) << "a sector that still arrives does not hide the failure";
        sdk_set_vsync_callback(cpu, address_of<main_cd_vblank_service>());
    });
    interrupted(cd_open_lid);
    for (const u16 step : {0x05, 0x06, 0x24}) interrupted([step] { cd_reader->step = step; });
}

TEST_F(Files, DiscPositionsCountInDecimalDigits) {
    const Ptr<Ram<u32>> position{cd_reader.address};
    constexpr std::pair<u32, u32> kCases[] = {
        {0x745900, 0x000001}, {0x740900, 0x001000}, {0x745909, 0x000010}, {0x190000, 0x200000}};
    for (const auto& [from, to] : kCases) {
        *position = from;
        call_at(cpu, 0x8001A5E8);  // main_cd_loc_advance
        EXPECT_EQ(*position, to);
    }
}

TEST_F(Files, TheGameDoesNotGoOnWithoutItsFiles) {
    start();
    text(kName.address, "absent.dat");
    EXPECT_EXIT(main_load_file_table(cpu, kName), testing::ExitedWithCode(1), "");
    EXPECT_EXIT(sys_file_init(cpu, kName), testing::ExitedWithCode(1), "");
}

TEST_F(Files, WithoutRoomNothingIsRead) {
    disc.members[64] = test_bytes(5000, 1);
    start();
    *heap_free = 4999;
    *Ptr<Ram<u32>>{0} = 7;
    EXPECT_EQ(sys_file_load_start(cpu, 64, kHeapBottom), 0u);
    EXPECT_EQ(sys_file_load_start(cpu, 65, kHeapBottom), 0u);  // there is no such file
    sys_file_load_wait(cpu);
    EXPECT_EQ(*Ptr<Ram<u32>>{0}, 7u);
}

TEST_F(Files, ArchivesAreSearchedByName) {
    DiscBuilder::Bytes archive(8 + 3 * sizeof(BindEntry));
    std::ranges::copy(bytes("BIND\3"), archive.begin());
    for (const auto& [i, name] : {std::pair(0, "TOYS.BIN"), {1, "LEVEL"}, {2, "LEVELS.BIN"}})
        std::ranges::copy(bytes(name), archive.begin() + 8 + i * sizeof(BindEntry));
    disc.members = {{100, archive}, {101, bytes("BOND")}};
    start();

    const Ptr<BindArchive> found = sys_file_load_bind(cpu, 100, kHeapBottom);
    constexpr Text kWanted{0x80200000};
    text(kWanted.address, "LEVELS.BIN");
    EXPECT_EQ(sys_bind_find(found, kWanted), bind_entries(found) + 2);
    text(kWanted.address, "level");
    EXPECT_FALSE(sys_bind_find(found, kWanted));

    const u32 free = *heap_free;
    EXPECT_FALSE(sys_file_load_bind(cpu, 101, kHeapBottom));
    EXPECT_EQ(*heap_free, free);
}

TEST_F(Files, TheGamesTextIsALineAnEntry) {
    const std::tuple<const char*, std::vector<std::string>> cases[] = {
        {"a\n#x\nb\n", {"a", "b"}},
        {"one\n\ntwo\n\n\nthree\n\n", {"one", "two", "three", ""}},
        {"up\\ndown\n\\\\ and \\x\nend\\\nnext\n", {"up\ndown", "\\ and x", "end", "next"}},
        {"no line end", {"no line end"}},
        {"1234567\nback\\", {"1234567", "back"}},
        {"#only\n", {}},
    };
    for (u32 i = 0; i < std::size(cases); ++i) disc.members[100 + i] = bytes(std::get<0>(cases[i]));
    start();
    for (u32 i = 0; i < std::size(cases); ++i) {
        const auto& [file, strings] = cases[i];
        SCOPED_TRACE(file);
        sys_copy32({kFiles + 8 * 9}, {kFiles + 8 * (100 + i)}, 2);
        const u32 free = *heap_free, size = (u32(std::strlen(file)) + 3) & ~3u;
        sys_game_text_load(cpu);
        EXPECT_EQ(free - *heap_free, size + 4 * strings.size());
        sys_fill32({sys_heap_alloc(64, kHeapBottom, {})}, ~0u, 16);  // what lies behind is no part of it
        for (u32 k = 0; k < strings.size(); ++k)
            EXPECT_EQ(reinterpret_cast<const char*>(game_text(k).get()), strings[k]);
    }
}

}  // namespace
