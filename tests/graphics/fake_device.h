// A graphics card that draws nothing and remembers what it was asked for.
#pragma once
#include "graphics/hardware/hw_device.h"

#include <map>
#include <string>
#include <vector>

// The log belongs to the test and must outlive the device, because a renderer takes ownership of
// the device itself. Nothing is drawn, so a test can judge only what was asked for and in which
// order.
struct FakeDevice final : HwDevice {
    struct Log {
        std::vector<std::string> calls;
        std::vector<HwBatch> batches;
        std::vector<GpuVertex> baked;
        std::vector<VramRect> filled, uploaded, resolved, read;
        std::map<u32, std::vector<u32>> cells;  // by their place
        // A test lowers highest_letters to see what happens when an atlas of letters is refused.
        s32 atlas_side = 0, letters_height = 0, highest_letters = 4096, letters_drawn = 0;
    };
    explicit FakeDevice(Log& log) : log(log) {}
    Log& log;

    void create_targets(HwTargets asked) override {
        // The targets count as created exactly as asked, with no limit of the card's own.
        targets = asked;
        log.calls.push_back("create_targets");
    }
    void draw(const HwBatch& batch) override {
        log.calls.push_back("draw");
        log.batches.push_back(batch);
    }
    void fill(const VramRect& rect, u32) override { log.filled.push_back(rect); }
    void upload(const VramRect& rect, const u32*) override { log.uploaded.push_back(rect); }
    void resolve(std::span<const VramRect> rects) override {
        log.calls.push_back("resolve");
        // Holds the last call's areas only, while filled, uploaded and read grow with each call.
        log.resolved.assign(rects.begin(), rects.end());
    }
    void copy(const VramRect&, s32, s32) override { log.calls.push_back("copy"); }
    bool read_back(const VramRect& rect) override {
        log.calls.push_back("read_back");
        log.read.push_back(rect);
        // Reports success although VRAM is left as it was, so pixels read afterwards are the old
        // ones.
        return true;
    }
    void present(const GpuDisplayMode&) override { log.calls.push_back("present"); }

    bool prepare_interp_target(const GpuDisplayMode&) override { return true; }
    void begin_interp_frame(const GpuDisplayMode&) override { log.calls.push_back("begin_interp"); }
    void present_interp_frame(const GpuDisplayMode&, bool) override { log.calls.push_back("present_interp"); }

    bool create_xbr_atlas(s32 side) override {
        // Noted even when refused: a side of 0 is logged and then answered with false.
        log.atlas_side = side;
        return side > 0;
    }
    void bake_xbr_cells(std::span<const GpuVertex> vertices) override {
        log.baked.insert(log.baked.end(), vertices.begin(), vertices.end());
    }
    void upload_xbr_cell(s32 x, s32 y, s32 width, s32 height, const u32* pixels) override {
        // The pixels are copied, rows packed without gaps. A second upload to the same place
        // replaces the first, so the map shows what the atlas would hold now.
        log.cells[atlas_place(x, y)].assign(pixels, pixels + width * height);
    }

    bool create_letter_atlas(s32 height) override {
        // A refusal leaves letters_height at the last height that was granted.
        if (height > log.highest_letters) return false;
        log.letters_height = height;
        return true;
    }
    void clear_letter_atlas() override { log.calls.push_back("clear_letters"); }
    void draw_letter(const VramRect&, std::span<const u32>, f32) override { ++log.letters_drawn; }
    // Counted together with the letters drawn by draw_letter, so the sum does not tell which way a
    // letter came.
    void upload_letter(const VramRect&, const u32*) override { ++log.letters_drawn; }
};
