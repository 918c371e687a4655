#include "game_disc/film/film.h"
#include "main/start_up_data.h"
#include "sdk/cd/cd_drive.h"
#include "sdk/cd/cd_files.h"
#include "sdk/cd/cd_sectors.h"
#include "sdk/drawing/gpu_library.h"
#include "sdk/movies/movie_bitstream.h"
#include "sdk/movies/movie_decoder.h"
#include "sdk/movies/stream.h"
#include "sdk/movies/stream_ring.h"
#include "sdk/movies/stream_volume.h"
#include "sdk/sound/sound_mixer.h"
#include "tests/disc/test_disc.h"
#include "tests/recompiled/game_fixture.h"
#include "tools/movies/bitstream.h"
#include "tools/movies/mdec_encoder.h"

namespace {

constexpr s32 kWidth = 64, kHeight = 48;  // columns of 16 pixels
constexpr u32 kSlots = 32;
constexpr Ptr<CdFileRecord> file{0x80100000};
constexpr Ptr<GpuRect> rect{0x80100020};
constexpr Ptr<Ram<u32>> data{0x80100030}, header{0x80100034};
constexpr Ptr<VlcCodeTable> table{0x80110000};
constexpr Ptr<StreamSlotHeader> ring{0x80130000};
constexpr Ptr<MovieFrame> frame{0x80150000};
constexpr Ptr<Ram<u32>> codes{0x80160000}, pixels{0x80170000};

using Picture = std::vector<std::array<u8, 3>>;  // a column below the other

Picture picture(u32 number) {
    Picture picture(kWidth * kHeight);
    for (int i = 0; i < kWidth * kHeight; ++i) {
        const int x = i / (16 * kHeight) * 16 + i % 16, y = i / 16 % kHeight;
        picture[i] = {u8(50 + x * 2), u8(200 - y * 3), u8(30 + number * 2)};
    }
    return picture;
}

struct Movies : GameFixture {
    TestFolder folder;

    Movies() {
        lay_movie_codes();
        sdk_unpack_fixed_data(cpu, {table.address});
        sdk_mdec_set_decode_limit(0);
    }
    template <class T>
    static void lay(u32 address, const std::vector<T>& values) {
        for (const T value : values) *Ptr<Ram<T>>{address} = value, address += sizeof value;
    }
    static std::vector<u16> decoded(std::size_t size) {
        std::vector<u16> result;
        for (std::size_t i = 0; i < size; ++i) result.push_back(Ptr<Ram<u16>>{codes.address + 4}[u32(i)]);
        return result;
    }

    void insert_disc(u16 frames, u16 first = 1) {
        std::vector<u8> movie;
        for (u16 i = 0; i < frames; ++i) {
            std::vector<u16> frame_codes = MdecEncoder::encode(picture(i));
            const auto frame = movie_frame(frame_codes, i % 2 ? 2 : 3);
            const auto sectors = movie_sectors(frame, {.number = u32(first + i), .least = u16(2 + i % 4)});
            movie.insert(movie.end(), sectors.begin(), sectors.end());
        }
        DiscBuilder disc;
        disc.add_file("MOVIE.STR", movie);
        disc.add_file("REST", DiscBuilder::Bytes(2048 * 20));
        ASSERT_TRUE(disc_open_image(disc.write(folder.path, "disc")));
        ASSERT_TRUE(sdk_cd_init(cpu));
        text(0x80100100, "\\MOVIE.STR;1");
        ASSERT_TRUE(sdk_cd_search_file(cpu, file, {0x80100100}));
    }
    void start_stream(u32 mode) {
        sdk_stream_set_ring(ring, kSlots);
        EXPECT_TRUE(sdk_cd_control_done(cpu, kCdSeek, {file.address}, {}));
        EXPECT_TRUE(sdk_stream_start_read(cpu, kStreamHandlers | kCdDoubleSpeed | mode));
    }
    bool next_frame() {
        for (int turns = 0; turns < 10000; ++turns, cpu_wait(cpu))
            if (sdk_stream_get_next(data, header) == kFrame) return true;
        return false;
    }
    static Ptr<StreamSlotHeader> taken() { return {*header}; }
    void stop_stream() {
        EXPECT_TRUE(sdk_cd_control_done(cpu, kCdPause, {}, {}));
        sdk_stream_remove_handlers(cpu);
    }

    void show() {
        sdk_mdec_in(cpu, codes, kMovie15Bit);
        sdk_mdec_out(cpu, pixels.address, kWidth * kHeight / 2);
        EXPECT_EQ(sdk_mdec_out_sync(cpu, false), 0);
        for (s16 column = 0; column < kWidth / 16; ++column) {
            rect->x = s16(column * 16), rect->y = 0, rect->w = 16, rect->h = kHeight;
            sdk_gpu_load_image(cpu, rect, pixels + column * 8 * kHeight);
            sdk_gpu_draw_sync(cpu, 0);
        }
    }
    static f64 error_in_vram(const Picture& picture) {
        f64 error = 0;
        for (int i = 0; i < kWidth * kHeight; ++i) {
            const u16 pixel = gpu_vram_copy[i / 16 % kHeight][i / (16 * kHeight) * 16 + i % 16];
            for (int c = 0; c < 3; ++c) error += std::abs((pixel >> 5 * c & 31) * 8 + 4 - picture[i][c]);
        }
        return error / (kWidth * kHeight * 3);
    }
};

TEST_F(Movies, AHundredFramesStreamFromTheDiscIntoVram) {
    insert_disc(100);
    sdk_gpu_reset(cpu, 0);
    sdk_mdec_reset(cpu, 0);
    for (const auto& [transfer, mode] : {std::pair{kStreamInPieces, 0u}, {kStreamInOneGo, u32(kCdWholeSectors)}}) {
        sdk_stream_init(transfer, 0, kStreamForever, 0, 0);
        start_stream(mode);
        for (u32 i = 0; i < 100; ++i) {
            ASSERT_TRUE(next_frame()) << i;
            ASSERT_EQ(taken()->frame, i + 1);
            EXPECT_EQ(sdk_mdec_decode_bitstream(cpu, {*data}, codes, table), kFrameDecoded);
            EXPECT_EQ(sdk_stream_free_ring({*data}), kFrame);
            EXPECT_EQ(sdk_stream_free_ring({*data}), kNoFrame);
            show();
            ASSERT_LT(error_in_vram(picture(i)), 6) << i;
        }
        stop_stream();
    }
}

std::vector<u32> ends;  // frames that were complete when the stream ended
void note_end() { ends.push_back(*Ptr<Ram<u32>>{0x80013FB8}); }
const TranslatedFunctions functions(kMain, {{0x80015310, translated<note_end>}});

TEST_F(Movies, AStreamBeginsAndEndsWhereItIsTold) {
    insert_disc(20);
    ends.clear();
    sdk_stream_init(kStreamInPieces, 5, 9, 0, address_of<note_end>());
    start_stream(0);
    for (u32 number = 5; number < 9; ++number) {
        ASSERT_TRUE(next_frame());
        EXPECT_EQ(taken()->frame, number);
        sdk_stream_free_ring({*data});
    }
    EXPECT_FALSE(next_frame());
    EXPECT_EQ(ends, std::vector<u32>{8});
}

TEST_F(Movies, AFullRingLosesFramesAndGoesOn) {
    insert_disc(60);
    sdk_stream_init(kStreamInPieces, 0, kStreamForever, 0, 0);
    start_stream(0);
    run_frames(40);  // some hundred sectors
    u32 last = 0;
    for (int frames = 0; frames < 15; ++frames) {
        ASSERT_TRUE(next_frame());
        const Ptr<StreamSlotHeader> slot = taken();
        EXPECT_GT(slot->frame, last);
        last = slot->frame;
        EXPECT_EQ(slot->sectors, 2 + (last - 1) % 4) << "whole frames alone";
        sdk_stream_free_ring({*data});
        EXPECT_EQ(*Ptr<Ram<u32>>{slot.address}, 0u);
    }
    EXPECT_GT(last, 20u);
}

// Headers come from the disc: no count in them leads out of the ring.
TEST_F(Movies, DamagedHeadersStayInTheRing) {
    std::vector<u8> movie;
    for (u16 i = 0; i < 64; ++i) {
        auto sectors = movie_sectors({}, {.number = i / 4 + 1u, .least = 40});
        sectors.resize(2048);
        constexpr u8 kCounts[] = {0, 32, 31, 255};
        sectors[4] = u8(i % 4 == 3), sectors[6] = kCounts[i % 4];
        movie.insert(movie.end(), sectors.begin(), sectors.end());
    }
    DiscBuilder disc;
    disc.add_file("MOVIE.STR", movie);
    ASSERT_TRUE(disc_open_image(disc.write(folder.path, "disc")));
    ASSERT_TRUE(sdk_cd_init(cpu));
    sdk_cd_int_to_pos(s32(disc_find_file("MOVIE.STR")->lba), {file.address});
    sdk_stream_init(kStreamInPieces, 0, kStreamForever, 0, 0);
    start_stream(0);
    const u32 end = ring.address + kSlots * 2048;
    words(end, {0x12345678});
    EXPECT_FALSE(next_frame());
    EXPECT_EQ(*Ptr<Ram<u32>>{end}, 0x12345678u);
    EXPECT_LE(stream->write, 1u);
}

// The drive says that a sector is ready, and then has none.
TEST_F(Movies, ADriveThatFallsSilentDropsTheFrame) {
    insert_disc(3);
    sdk_stream_init(kStreamInPieces, 0, kStreamForever, 0, 0);
    start_stream(0);
    while (stream->sectors == 0) cpu_wait(cpu);
    cd_reset();
    constexpr Ptr<Ram<u8>> data_state{0x800341CD};
    *data_state = kCdDataReady;
    sdk_stream_read_sector(cpu);
    EXPECT_EQ(*Ptr<Ram<u32>>{0x80032140}, 3u);
    EXPECT_EQ(stream->ring[stream->write].state, kSlotFree);
}

TEST_F(Movies, FramesBecomeTheDecodersCodes) {
    for (const u16 version : {2, 3}) {
        std::vector<u16> expected = MdecEncoder::encode(picture(7));
        expected.insert(expected.end(), 64, MdecEncoder::kEndOfBlock);  // more room than it needs
        lay(frame.address, movie_frame(expected, version));
        EXPECT_EQ(sdk_mdec_decode_bitstream(cpu, frame, codes, table), kFrameDecoded);
        EXPECT_EQ(*codes, 0x38000000 | expected.size() / 2);
        ASSERT_EQ(decoded(expected.size()), expected);

        sdk_mdec_set_decode_limit(100);
        for (u32 i = 0; i <= expected.size() / 2; ++i) codes[i] = 0;
        int calls = 1;
        Ptr<MovieFrame> from = frame;
        for (; sdk_mdec_decode_bitstream(cpu, from, codes, table) == kLimitReached; from = {}) ++calls;
        EXPECT_GT(calls, 2);
        EXPECT_EQ(decoded(expected.size()), expected);
        EXPECT_EQ(sdk_mdec_set_decode_limit(1), 200u);
    }
}

TEST_F(Movies, AFrameWithoutItsEndStaysInItsBuffer) {
    for (u32 seed = 1; seed < 50; ++seed) {
        lay(frame.address, test_bytes(8192, seed));
        frame->command = 0x38000000 | 32 * seed;
        codes[32 * seed + 1] = 0x12345678;
        EXPECT_EQ(sdk_mdec_decode_bitstream(cpu, frame, codes, table), kFrameDecoded);
        EXPECT_EQ(codes[32 * seed + 1], 0x12345678u);
    }
}

TEST_F(Movies, TheDecodersCommandAndItsWaits) {
    sdk_mdec_reset(cpu, 0);
    for (const auto& [depth, command] :
         {std::pair{2u, 0x3A000020u}, {3u, 0x32000020u}, {0u, 0x38000020u}, {1u, 0x30000020u}}) {
        for (u32 i = 1; i <= 32; ++i) codes[i] = 0xFE00FE00;
        *codes = 0x38000020;
        sdk_mdec_in(cpu, codes, depth);
        EXPECT_EQ(*codes, command);
        EXPECT_EQ(sdk_mdec_in_sync(cpu, true), 0);
    }

    *codes = 0x38000028;  // 40 words, of which whole blocks alone are sent: it waits for the rest
    sdk_mdec_in(cpu, codes, kMovie15Bit);
    EXPECT_NE(sdk_mdec_in_sync(cpu, true), 0);
    EXPECT_EQ(sdk_mdec_in_sync(cpu, false), -1);
    EXPECT_EQ(sdk_mdec_in_sync(cpu, false), 0);
    sdk_mdec_out(cpu, pixels.address, 32);  // of no picture
    EXPECT_EQ(sdk_mdec_out_sync(cpu, false), -1);
    EXPECT_EQ(sdk_mdec_out_sync(cpu, false), 0);
}

TEST_F(Movies, TheirVolume) {
    constexpr u32 kMixer = 0x1F801D80;
    constexpr Ptr<InputVolume> volume{0x80100000};
    for (const u8 input : {kCdInput, kExternalInput}) {
        const u32 left = kMixer + 0x30 + 4 * input;
        sdk_stream_set_volume(cpu, input, 200, 64);
        EXPECT_EQ(bus_read16(left), 127 * 258);
        EXPECT_EQ(bus_read16(left + 2), 64 * 258);
        sdk_stream_set_volume(cpu, 2, 1, 1);  // there is no such input
        sdk_stream_get_volume(cpu, input, volume);
        EXPECT_EQ(volume->left, 127);
        EXPECT_EQ(volume->right, 64);
    }

    constexpr Ptr<SpuCommonSettings> settings{0x80100010};
    bus_write16(kMixer, 0x5000);
    bus_write16(kMixer + 2, 0xF123);
    call_at(cpu, 0x80028350, settings);
    EXPECT_EQ(settings->left, -12288);
    EXPECT_EQ(settings->left_sweep, 0);
    EXPECT_EQ(settings->right, 0x123);
    EXPECT_EQ(settings->right_sweep, 7);
}

}  // namespace
