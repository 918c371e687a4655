/*
 * Plays one movie file from the disc and reports whether it ended, was skipped or failed.
 * mplr_play finds the file, open fills the shared movie state and installs the decoder's callback,
 * play loops over the frames, and close gives the memory and the volume back. Sectors gather in
 * the ring, decode_next turns a frame of them into codes, begin_frame hands these to the decoder,
 * and mplr_slice_done sends the pixels to VRAM. The interrupt reports a full page through
 * frame_is_done, and show_frame then changes pages.
 */
#include "movies/player.h"

#include "main/start_up_data.h"
#include "sdk/cd/cd_files.h"
#include "sdk/device_wait.h"
#include "sdk/kernel.h"
#include "sdk/movies/movie_bitstream.h"
#include "sdk/movies/movie_decoder.h"
#include "sdk/movies/stream.h"
#include "sdk/movies/stream_ring.h"
#include "sdk/vblank.h"
#include "sys/heap.h"

#include <algorithm>

// While the movie decoder makes the pixels of a frame, slice by slice and by interrupt, the CPU turns the next frame
// into the decoder's codes. There are two buffers for the codes, two for slices, and two pages in VRAM.

namespace {

constexpr u32 kSlots = 64;  // of the ring
constexpr int kTries = 5;
constexpr f64 kPatience = 3;  // seconds, for a frame to come or to be done

constexpr s16 kSliceWidth = 16;

bool is_24_bit() { return movie->depth != 0; }
// VRAM is counted in units of 16 bits, so three bytes a pixel need one and a half of them: 320
// pixels take 480, a slice of 16 takes 24.
s16 vram_width(s16 pixels) { return is_24_bit() ? s16(pixels * 3 >> 1) : pixels; }
// The height is rounded up to whole blocks of 16 rows: 240 rows are 15 blocks, which is 1920 words
// at 15 bits and 2880 at 24.
u32 slice_words() {
    constexpr u32 kWords15Bit = 128, kWords24Bit = 192;  // of 16 x 16 pixels
    return u32((movie->height - 1) / 16 + 1) * (is_24_bit() ? kWords24Bit : kWords15Bit);
}

Ptr<Ram<u32>> codes() { return movie->codes[movie->codes_page & 1]; }
Ptr<Ram<u32>> slice() { return movie->slices[movie->slice_page & 1]; }
const GpuRect& page() { return movie->pages[movie->page & 1]; }
Ptr<DispEnv> display() { return FIELD(movie, displays) + (movie->page & 1); }

void set_volume(CpuState& cpu, s16 left, s16 right) { sdk_stream_set_volume(cpu, kCdInput, left, right); }

// --- Beginning and end -----------------------------------------------------------------------------------------------

void clear_pages(CpuState& cpu) {
    const StackLocal<GpuRect> page(cpu);
    for (const s16 y : {0, 256}) {
        page->set(0, y, vram_width(movie->screen_width), 256);
        sdk_gpu_clear_image(cpu, page, 0, 0, 0);
    }
}

void set_up_pages(CpuState& cpu, bool clears_screen) {
    for (s16 page = 0; page < 2; ++page) {
        const s16 y = s16(256 * page);
        // The environment with the other index gets this page's rows, so display() shows the page
        // that is not being filled: while movie->page is 0, the rows from 256 are shown.
        DispEnv& other = movie->displays[1 - page];
        sdk_gpu_set_def_disp_env(FIELD(movie, displays) + (1 - page), 0, y, movie->screen_width, 256);
        other.screen.set(8, 16, 0, 256);
        other.colour_24 = movie->depth == 1;
        movie->pages[page].set(vram_width(movie->x), s16(movie->y + y), vram_width(movie->width), movie->height);
    }
    movie->slice.set(movie->pages[0].x, movie->pages[0].y, vram_width(kSliceWidth), movie->height);
    if (clears_screen || is_24_bit()) clear_pages(cpu);
    sdk_vsync(cpu, 0);
    sdk_gpu_put_disp_env(cpu, display());
}

// Everything is taken after one mark at the top of the heap, so a single release in close gives it
// back. slice_words needs the depth and height that open has set before.
void take_memory(CpuState& cpu, u32 codes_size) {
    constexpr u32 kUsualCodesSize = 0x20400;
    const auto take = [](u32 size) { return sys_heap_alloc(size, kHeapTop, {}); };
    sys_heap_mark(kHeapTop);
    for (auto& codes : movie->codes) codes = {take(codes_size ? codes_size : kUsualCodesSize)};
    movie->code_table = {take(sizeof(VlcCodeTable))};
    sdk_unpack_fixed_data(cpu, {movie->code_table.get().address});
    for (auto& slice : movie->slices) slice = {take(4 * slice_words())};
    movie->ring = {take(kSlots * (sizeof(StreamSlotHeader) + kStreamData))};
}

void mplr_slice_done(CpuState&);

void open(CpuState& cpu, Ptr<MovieEntry> entry) {
    movie->depth = u16(entry->depth);
    movie->screen_width = entry->screen_width;
    movie->x = entry->x;
    movie->y = entry->y;
    movie->width = entry->width;
    movie->height = entry->height;
    movie->last_frame = entry->last_frame;
    movie->volume = entry->volume;
    movie->frames_taken = movie->has_ended = movie->frame_is_done = 0;
    // These are reset before set_up_pages, which already picks a display by movie->page.
    movie->page = movie->codes_page = movie->slice_page = 0;
    set_up_pages(cpu, entry->clears_screen);
    take_memory(cpu, entry->codes_size);

    sdk_mdec_reset(cpu, 0);
    sdk_mdec_set_decode_limit(0);
    sdk_mdec_out_callback(cpu, address_of<mplr_slice_done>());
    sdk_stream_set_ring(movie->ring, kSlots);
    sdk_stream_init(is_24_bit() ? kStreamInOneGo : kStreamInPieces, 0, kStreamForever, 0, 0);
    sdk_stream_get_volume(cpu, kCdInput, FIELD(movie, saved_volume));
    set_volume(cpu, s16(movie->volume), s16(movie->volume));
}

// Each of up to five rounds seeks the file and starts reading; a failed start seeks anew. Five
// refused seeks within one round give up at once.
bool start_stream(CpuState& cpu, Ptr<CdFileRecord> file) {
    const auto seeks = [&] { return sdk_cd_control_ack(cpu, kCdSeek, {file.address}, {}); };
    for (int i = 0; i < kTries; ++i) {
        for (int refusals = 0; !seeks();)
            if (++refusals == kTries) return false;
        if (sdk_stream_start_read(cpu, kStreamHandlers | kCdDoubleSpeed | kCdPlaysXa)) return true;
    }
    return false;
}

void close(CpuState& cpu) {
    {
        // No interrupt can come between the two removals, and the buffers are released only
        // further down.
        const CriticalSection undisturbed(cpu);
        sdk_mdec_in_callback(cpu, 0);
        sdk_mdec_out_callback(cpu, 0);
    }
    sdk_mdec_in_sync(cpu, false);
    sdk_mdec_out_sync(cpu, false);
    sdk_cd_control_done(cpu, kCdPause, {}, {});
    sdk_stream_remove_handlers(cpu);
    if (is_24_bit()) clear_pages(cpu);
    sys_heap_release(kHeapTop);
    // Empty pointers mean that no movie is open: mplr_slice_done tests codes[0] before it touches
    // a slice.
    for (u32 i = 0; i < 2; ++i) movie->codes[i] = movie->slices[i] = {};
    movie->ring = {};
    movie->code_table = {};
    set_volume(cpu, movie->saved_volume.left, movie->saved_volume.right);
}

// --- A frame ---------------------------------------------------------------------------------------------------------

// Called when the decoder has delivered a slice, also after the end.
void mplr_slice_done(CpuState& cpu) {
    cpu_enter(cpu);
    if (is_24_bit() && stream->postponed) {
        sdk_stream_read_sector(cpu);
        stream->postponed = 0;
    }
    if (!movie->codes[0].get()) return;
    sdk_gpu_load_image(cpu, FIELD(movie, slice), slice());
    // The decoder goes on in the other buffer, so it does not write over the pixels just handed to
    // the GPU.
    movie->slice_page = movie->slice_page ^ 1;
    movie->slice.x += movie->slice.w;
    // On a 15-bit page 320 wide at x 0, the twentieth slice moves x to 320 and ends the frame.
    // Before that, each slice asks for the next.
    if (movie->slice.x >= s16(page().x + page().w)) movie->frame_is_done = 1;
    else sdk_mdec_out(cpu, slice().address, slice_words());
}

// Turns the next frame into the decoder's codes. False: none came. What does not fit the movie is its end.
bool decode_next(CpuState& cpu) {
    const StackLocal<Ram<u32>> data(cpu), header(cpu);
    const auto has_frame = [&] { return sdk_stream_get_next(data, header) == kFrame; };
    if (!device_answers(cpu, has_frame, kPatience)) return false;
    movie->frames_taken += 1;
    const Ptr<StreamSlotHeader> slot{*header};
    const bool fits = slot->width == movie->width && slot->height == movie->height;
    // A number below the count of frames taken means that the stream has gone back: frame 3 coming
    // as the eleventh ends the movie. Numbers above the count pass, so frames may be missing.
    if (!fits || slot->frame > movie->last_frame || slot->frame < movie->frames_taken) {
        movie->has_ended = 1;
        return true;
    }
    // The buffers change first because the decoder may still be reading the codes of the frame
    // before. The ring's sectors are freed only after their bitstream has been read.
    movie->codes_page = movie->codes_page ^ 1;
    sdk_mdec_decode_bitstream(cpu, {*data}, codes(), movie->code_table);
    sdk_stream_free_ring({*data});
    return true;
}

// If decode_next brought nothing, codes() is still the last buffer and the same frame is decoded
// again.
void begin_frame(CpuState& cpu) {
    sdk_mdec_in(cpu, codes(), is_24_bit() ? kMovieOpaque | kMovie24Bit : kMovieOpaque);
    sdk_mdec_out(cpu, slice().address, slice_words());
}

// Waits at most three seconds for the last slice, then turns to the other page and puts the slice
// at its left edge for the next begin_frame. The wait for the GPU lets the last upload finish
// before the page is shown.
void show_frame(CpuState& cpu) {
    const auto is_done = [] { return movie->frame_is_done != 0; };
    device_answers(cpu, is_done, kPatience);
    movie->frame_is_done = 0;
    movie->page = movie->page ^ 1;
    movie->slice.x = page().x;
    movie->slice.y = page().y;
    sdk_gpu_draw_sync(cpu, 0);
    sdk_vsync(cpu, 0);
    sdk_gpu_put_disp_env(cpu, display());
}

// --- The movie -------------------------------------------------------------------------------------------------------

// A movie that is skipped gets quiet first. True: it is.
bool fade(CpuState& cpu) {
    constexpr s32 kStep = 8;
    // The difference is signed and held at 0, where a u16 would wrap. From 127 the sixteenth step
    // reaches silence.
    movie->volume = u16(std::max(movie->volume - kStep, 0));
    set_volume(cpu, s16(movie->volume), s16(movie->volume));
    return movie->volume == 0;
}

MovieEnd play(CpuState& cpu, u32 is_skipped) {
    int failures = 0;
    while (!decode_next(cpu))
        if (++failures == kTries) return kMovieFailed;

    // From here only five failures in a row end the movie, since each frame that comes sets the
    // count back to 0.
    failures = 0;
    for (bool fades = false; !movie->has_ended;) {
        begin_frame(cpu);
        failures = decode_next(cpu) ? 0 : failures + 1;
        if (!fades && is_skipped) fades = call_at<bool>(cpu, is_skipped);
        const bool is_silent = fades && fade(cpu);
        show_frame(cpu);
        // The end is tested before the skip, so a movie that gets silent on its last frame counts
        // as ended.
        if (movie->has_ended) break;
        if (is_silent) return kMovieSkipped;
        if (failures == kTries) return kMovieFailed;
    }
    return kMovieEnded;
}

}  // namespace

MovieEnd mplr_play(CpuState& cpu, u32 number, u32 is_skipped) {
    cpu_enter(cpu);
    const StackLocal<CdFileRecord> file(cpu);
    const Ptr<MovieEntry> entry = movies + number;
    // A missing file returns before open, so there is nothing to undo. After open, close runs even
    // if the stream does not start.
    if (!sdk_cd_search_file(cpu, file, entry->path)) return kMovieFailed;
    open(cpu, entry);
    const MovieEnd end = start_stream(cpu, file) ? play(cpu, is_skipped) : kMovieFailed;
    close(cpu);
    return end;
}

// The second one is called by the decoder's interrupt alone. It goes by an address where no function begins.
static const TranslatedFunctions functions(kMplr, {
    {0x800C1E80, translated<mplr_play>},
    {0x800C1E88, translated<mplr_slice_done>},
});
