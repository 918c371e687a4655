// What HwRenderer wants of a graphics card: VRAM at `scale` times the console's size, and the atlases that redrawn
// textures and letters are drawn from. Places are VRAM pixels, and rectangles lie within VRAM.
#pragma once
#include "graphics/gpu.h"
#include "graphics/hardware/hw_tiles.h"
#include "graphics/hardware/hw_vertices.h"

#include <span>

struct HwTargets {
    s32 scale = 0, samples = 0;
    friend bool operator==(const HwTargets&, const HwTargets&) = default;
};

// What fits into the video memory that the targets may take: fewer samples first, then a smaller scale.
constexpr HwTargets fit_targets(HwTargets wanted, double memory) {
    const auto need = [&] {
        return 2.0 * wanted.scale * wanted.scale * kVramWidth * kVramHeight * 4 * (wanted.samples + 1);
    };
    while (wanted.samples > 1 && need() > memory) wanted.samples /= 2;
    while (wanted.scale > 1 && need() > memory) --wanted.scale;
    return wanted;
}

// Triangles that are drawn alike. Whether and how they blend is in the vertices, but for those that take light away.
struct HwBatch {
    bool darkens = false;
    VramRect area = {};
    bool replaced = false;  // the textures are replacement pictures
    bool redrawn = false;   // there are letters or button prompts among them
    std::vector<GpuVertex> vertices = {};
};

class HwDevice {
public:
    virtual ~HwDevice() = default;

    HwTargets targets;
    virtual void create_targets(HwTargets asked) = 0;  // `targets` tells what there was memory for

    virtual void draw(const HwBatch&) = 0;
    virtual void fill(const VramRect&, u32 colour) = 0;
    virtual void upload(const VramRect&, const u32* pixels) = 0;  // RGBA, bit 15 as alpha
    virtual void resolve(std::span<const VramRect>) = 0;  // textures, copies and read-backs know only what was resolved
    virtual void copy(const VramRect& from, s32 x, s32 y) = 0;
    virtual bool read_back(const VramRect&) = 0;  // into gpu_vram
    virtual void present(const GpuDisplayMode&) = 0;

    // Pictures between the game's frames: from begin to present, drawing and filling goes there.
    virtual bool prepare_interp_target(const GpuDisplayMode&) = 0;
    virtual void begin_interp_frame(const GpuDisplayMode&) = 0;
    virtual void present_interp_frame(const GpuDisplayMode&, bool paced) = 0;

    // The atlas of textures. Its places are its own pixels.
    virtual bool create_xbr_atlas(s32 side) = 0;  // 0: none
    virtual void bake_xbr_cells(std::span<const GpuVertex>) = 0;
    virtual void upload_xbr_cell(s32 x, s32 y, s32 width, s32 height, const u32* pixels) = 0;

    // The atlas of letters, kLetterAtlasWidth wide. A letter is drawn from fields over its texels, see ps_glyph.
    virtual bool create_letter_atlas(s32 height) = 0;  // what an older one held stays at the top
    virtual void clear_letter_atlas() = 0;
    virtual void draw_letter(const VramRect& cell, std::span<const u32> fields, f32 outline) = 0;
    virtual void upload_letter(const VramRect& cell, const u32* pixels) = 0;
};
constexpr s32 kLetterAtlasWidth = 4096, kLetterFieldsPitch = 64, kLetterFieldsRows = 32;
