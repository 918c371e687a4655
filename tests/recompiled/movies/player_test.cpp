#include "movies/player.h"

#include "console/sound/sound.h"
#include "game_disc/film/film.h"
#include "main/start_up_data.h"
#include "host/headless/headless.h"
#include "sdk/cd/cd_drive.h"
#include "sys/heap.h"
#include "tests/disc/test_disc.h"
#include "tests/recompiled/game_fixture.h"
#include "tools/movies/bitstream.h"
#include "tools/movies/mdec_encoder.h"

namespace {

constexpr s16 kWidth = 64, kHeight = 48;
constexpr u16 kFrames = 8;
constexpr u32 kNumber = 2;
constexpr u32 kFrameRate = 15, kSoundBegins = 3;  // with this frame
constexpr s16 kVolumeBefore = 100;

// Each frame has a colour of its own.
constexpr std::array<u8, 3> colour_of(int frame) { return {u8(40 + 24 * frame), u8(220 - 24 * frame), 90}; }

// What the player asks with every frame, and what the screen showed then.
struct Viewer {
    int skips_at = 1000;
    std::vector<int> seen;  // numbers of frames; -1 is none of them
    std::vector<s16> volumes;
    std::vector<std::size_t> heard;  // how much sound had come by then
} viewer;

int frame_on_screen() {
    const GpuDisplayMode shown = gpu_display_mode();
    const auto* bytes = reinterpret_cast<const u8*>(&gpu_vram_copy[shown.y + 20][shown.x]);
    std::array<int, 3> colour;
    for (int i = 0; i < 3; ++i) {
        const int pixel = bytes[2 * 30] | bytes[2 * 30 + 1] << 8;
        colour[std::size_t(i)] = shown.colour_24 ? bytes[3 * 30 + i] : (pixel >> 5 * i & 31) * 8 + 4;
    }
    for (int frame = 0; frame < kFrames; ++frame) {
        int distance = 0;
        for (std::size_t i = 0; i < 3; ++i) distance += std::abs(colour[i] - colour_of(frame)[i]);
        if (distance < 24) return frame;
    }
    return -1;
}

bool is_skipped(CpuState& cpu) {
    const StackLocal<InputVolume> volume(cpu);
    sdk_stream_get_volume(cpu, kCdInput, volume);
    viewer.seen.push_back(frame_on_screen());
    viewer.volumes.push_back(volume->left);
    viewer.heard.push_back(headless_sound.size());
    return int(viewer.seen.size()) > viewer.skips_at;
}
const TranslatedFunctions functions(kMain, {{0x80015310, translated<is_skipped>}});

struct MoviePlayer : GameFixture {
    TestFolder folder;
    const Ptr<MovieEntry> entry = movies + kNumber;

    MoviePlayer() {
        viewer = {};
        headless_sound.clear();
        disc_data_lay(kMplr);
        program_heap->start = code_images[kMplr].end & 0xFFFFFF;
        program_heap->size = 0x200000;
        sys_heap_init();
        sdk_gpu_reset(cpu, 0);
        sdk_gpu_set_disp_mask(cpu, true);
        lay_movie_codes();
        sched_arm(kSoundEvent, kSoundPeriod, spu_tick);

        constexpr Text kPath{0x800C1E00};
        disc_text(kPath, "\\FILM.STR;1");
        entry->path = kPath;
        entry->depth = 1;
        entry->screen_width = 320;
        entry->x = 16;
        entry->width = kWidth;
        entry->height = kHeight;
        entry->last_frame = kFrames - 1;
        entry->volume = 40;
    }

    void insert_film(s16 last_height = kHeight) {
        constexpr u32 kSoundRate = 37800;
        std::vector<u8> film;
        DiscBuilder::Samples sound(2 * kSoundRate * kFrames / kFrameRate);
        for (std::size_t i = 2 * kSoundRate * (kSoundBegins + kMovieSoundDelay) / kFrameRate; i < sound.size(); ++i)
            sound[i] = i / 40 % 2 ? 12000 : -12000;
        for (u16 i = 0; i < kFrames; ++i) {
            std::vector<u16> codes = MdecEncoder::encode(std::vector(kWidth * kHeight, colour_of(i)));
            const u16 height = u16(i == kFrames - 1 ? last_height : kHeight);
            const auto sectors =
                movie_sectors(movie_frame(codes, 2), {i + 1u, kWidth, height, u16(i % 4 == 3 ? 8 : 9)});
            film.insert(film.end(), sectors.begin(), sectors.end());
        }
        DiscBuilder disc;
        disc.add_movie_file("FILM.STR", film, sound);
        disc.add_file("REST", DiscBuilder::Bytes(2048 * 20));
        ASSERT_TRUE(disc_open_image(disc.write(folder.path, "disc")));
        ASSERT_TRUE(sdk_cd_init(cpu));
        sdk_stream_set_volume(cpu, kCdInput, kVolumeBefore, kVolumeBefore);
    }
    s16 main_volume() {
        const StackLocal<InputVolume> volume(cpu);
        sdk_stream_get_volume(cpu, kCdInput, volume);
        return volume->left;
    }
    MovieEnd play() { return mplr_play(cpu, kNumber, address_of<is_skipped>()); }
};

TEST_F(MoviePlayer, ShowsEveryFrameInItsTurn) {
    insert_film();
    const u32 free = *heap_free;
    for (const s16 depth : {0, 1}) {
        viewer = {};
        entry->depth = depth;
        EXPECT_EQ(play(), kMovieEnded);
        EXPECT_EQ(viewer.seen, (std::vector{-1, 0, 1, 2, 3, 4, 5})) << depth;
        EXPECT_EQ(*heap_free, free);
        EXPECT_EQ(main_volume(), kVolumeBefore);
    }
    call_at(cpu, address_of<mplr_play>() + 8);  // a slice that comes too late
    EXPECT_EQ(gpu_vram_copy[0][0], 0);
}

TEST_F(MoviePlayer, ItsSoundIsInStep) {
    insert_film();
    play();
    const auto loud = std::ranges::find_if(headless_sound, [](s16 sample) { return std::abs(sample) > 2000; });
    constexpr f64 kHalfAFrame = 44100.0 / kFrameRate;  // left and right count
    EXPECT_NEAR(f64(loud - headless_sound.begin()), f64(viewer.heard[kSoundBegins]), kHalfAFrame);
}

TEST_F(MoviePlayer, GetsQuietBeforeItIsSkipped) {
    insert_film();
    viewer.skips_at = 2;
    entry->volume = 20;
    EXPECT_EQ(play(), kMovieSkipped);
    EXPECT_EQ(viewer.volumes, (std::vector<s16>{20, 20, 20})) << "and then nobody asks any more";
    EXPECT_EQ(main_volume(), kVolumeBefore);

    viewer = {0, {}, {}, {}};
    entry->volume = 0;
    EXPECT_EQ(play(), kMovieSkipped);
    EXPECT_EQ(viewer.seen.size(), 1u);

    viewer = {6, {}, {}, {}};
    entry->volume = 40;
    EXPECT_EQ(play(), kMovieEnded) << "it was over before it was silent";
}

TEST_F(MoviePlayer, AFrameOfAnotherSizeEndsIt) {
    insert_film(480);
    entry->last_frame = 100;
    EXPECT_EQ(play(), kMovieEnded);
    EXPECT_EQ(viewer.seen.size(), kFrames - 1u);
    entry->height = 32;
    EXPECT_EQ(play(), kMovieEnded);
    EXPECT_EQ(viewer.seen.size(), kFrames - 1u) << "none fits";
}

TEST_F(MoviePlayer, FailsWithoutItsFileOrWithoutItsEnd) {
    insert_film();
    entry->last_frame = kFrames;
    EXPECT_EQ(play(), kMovieFailed);
    EXPECT_EQ(viewer.seen.size(), kFrames + 4u) << "it waits five times";
    EXPECT_EQ(viewer.seen.back(), kFrames - 1);
    disc_text(entry->path, "\\NONE.STR;1");
    EXPECT_EQ(play(), kMovieFailed);
    EXPECT_EQ(viewer.seen.size(), kFrames + 4u);
}

}  // namespace
