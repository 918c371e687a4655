// Plays a movie from the disc.
#pragma once
#include "sdk/drawing/gpu_environments.h"
#include "sdk/drawing/gpu_library.h"
#include "sdk/movies/stream_volume.h"

struct StreamSlotHeader;
struct VlcCodeTable;

// The movie that plays
struct MovieState {
    Ram<Ptr<StreamSlotHeader>> ring;    // 64 sectors of the disc stream
    Ram<Ptr<VlcCodeTable>> code_table;  // for the frames' bitstreams
    Ram<u16> depth;                     // as in MovieEntry, like the next seven
    Ram<s16> screen_width;              // pixels
    Ram<s16> x;                         // pixels
    Ram<s16> y;                         // pixels
    Ram<s16> width;                     // pixels
    Ram<s16> height;                    // pixels
    Ram<u32> last_frame;                // its number
    Ram<u16> volume;                    // 0 to 127
    Ram<u16> unused;
    Ram<u32> frames_taken;   // from the ring
    GpuRect pages[2];        // where in VRAM the frames go by turns
    GpuRect slice;           // 16 pixels wide; moves over the page as slices arrive
    Ram<u16> has_ended;      // after the frame that is shown
    Ram<u16> frame_is_done;  // set by mplr_slice_done in the interrupt: poll it
    Ram<s16> page;           // that the decoder fills, 0 or 1
    Ram<s16> codes_page;     // buffer of codes, 0 or 1
    Ram<s16> slice_page;     // buffer of pixels, 0 or 1
    Ram<u16> unused2;
    Ram<Ptr<Ram<u32>>> codes[2];   // run-length codes of a frame; 0: no movie is open
    Ram<Ptr<Ram<u32>>> slices[2];  // pixels from the decoder
    DispEnv displays[2];           // each shows the other page
    InputVolume saved_volume;      // main volume from before
};
static_assert(sizeof(MovieState) == 128);

// A movie on the disc and how it is shown
struct MovieEntry {
    Ram<Text> path;          // of the file on the disc
    Ram<s16> depth;          // 0: 15-bit pixels, 1: 24-bit; others: 24-bit on a 15-bit display
    Ram<s16> clears_screen;  // at its start
    Ram<s16> screen_width;   // pixels
    Ram<s16> x;              // of the picture, pixels
    Ram<s16> y;              // of the picture
    Ram<s16> width;          // of a frame, pixels
    Ram<s16> height;         // of a frame
    Ram<u16> unused;
    Ram<u32> last_frame;  // its number
    Ram<u32> codes_size;  // bytes of a buffer for run-length codes; 0: 0x20400
    Ram<u16> volume;      // 0 to 127; at 0 a skip ends it at once
    Ram<u16> unused2;
};
static_assert(sizeof(MovieEntry) == 32);

inline constexpr Ptr<MovieState> movie{0x800C2B80};  // the one that plays

enum MovieEnd : u32 { kMovieEnded = 1, kMovieSkipped, kMovieFailed };

// `is_skipped` is the address of a function that is asked with every frame; 0: none.
MovieEnd mplr_play(CpuState&, u32 number, u32 is_skipped);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<MovieEntry> movies{0x800C2A20};  // [11] by number
