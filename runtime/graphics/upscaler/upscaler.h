// Textures redrawn by a neural network at four times their size. The work is done in the background; what is finished
// stays in memory, and on disk for the next run. The renderer asks here, on the main thread.
#pragma once
#include "host/types.h"

#include <span>
#include <vector>

// Texels have red in the low byte and alpha in the high one, 0 where they are transparent.
struct AiPicture {
    u32 width = 0, height = 0;  // four times the block's
    std::vector<u32> texels;    // colours multiplied by alpha; empty: it could not be drawn
    int scale = 4;
    std::vector<u32> scaled;  // the same at `scale` pixels a texel, unless that is 4
};

// The network sees this many texels of surroundings on every side of the block that it redraws; "padded" sizes count
// them.
constexpr int kAiPad = 6;

// What a block is known by, also in texture packs; never 0.
u64 ai_texel_key(std::span<const u32> texels, u32 width, u32 height);

enum class AiLookup { failed, unseen, pending, ready };
AiLookup ai_lookup(u64 key, const AiPicture*& picture, int scale);  // a picture when ready, good until the next frame

// For a block that was unseen. The picture comes with a later frame; VG_AI_SYNC=1 waits for it and gives it here.
const AiPicture* ai_submit(u64 key, std::vector<u32> texels, int padded_width, int padded_height, int scale);

// Gives the picture its copy at `scale`, so that nobody waits for it later.
void ai_keep_scale(AiPicture&, int scale);

// The picture at `scale` pixels a texel: its own texels, or `scratch` filled with them.
const std::vector<u32>& ai_picture_at_scale(const AiPicture&, int scale, std::vector<u32>& scratch);

void ai_frame_poll();  // once a frame while the upscaler is the texture filter, before textures are looked up
void ai_reset();       // when it no longer is

void ai_cache_clear();  // empties the folder on disk; at start-up, before anything else here
