// Draws on a graphics card, at up to eight times the console's resolution. Primitives are gathered in batches; gpu_vram
// holds what the game put into VRAM itself, and what was read back.
#pragma once
#include "graphics/hardware/hd_text.h"
#include "graphics/hardware/hw_device.h"
#include "graphics/hardware/xbr_cache.h"
#include "graphics/renderer.h"

class HwRenderer final : public Renderer {
public:
    explicit HwRenderer(std::unique_ptr<HwDevice>);

    void fill(s32 x, s32 y, s32 width, s32 height, u32 colour) override;
    void upload(s32 x, s32 y, s32 width, s32 height, const u16* pixels, const DrawState&) override;
    void copy(s32 from_x, s32 from_y, s32 to_x, s32 to_y, s32 width, s32 height, const DrawState&) override;
    void read_back(s32 x, s32 y, s32 width, s32 height) override;

    void begin_frame() override;
    void present(const GpuDisplayMode&) override;
    void flush() override;

    bool supports_anchoring() const override { return true; }
    bool is_hardware() const override { return true; }
    bool prepare_interp_target(const GpuDisplayMode&) override;
    bool begin_interp_frame(const GpuDisplayMode&) override;
    void present_interp_frame(const GpuDisplayMode&, bool paced) override;

private:
    void draw_triangle(const PrimitiveVertex vertex[3], u32 mode, const DrawState&) override;
    void draw_rect(const Primitive&) override;
    void draw_line(const PrimitiveVertex& a, const PrimitiveVertex& b, u32 mode, const DrawState&) override;

    struct Point {
        f32 x, y;
    };
    struct Bounds {
        f32 x1, y1, x2, y2;
    };
    Point anchored(Point, const DrawState&) const;
    f32 pixel() const { return 1 / f32(device_->targets.scale); }  // of the target, in the console's pixels
    bool has_console_pixels() const { return device_->targets == HwTargets{1, 1}; }
    Point texture_slope(const Point place[3], const PrimitiveVertex corner[3]) const;
    VramRect begin_primitive(u32 mode, const DrawState&, const Bounds&);
    void end_primitive(const VramRect&);
    bool reads_unresolved(u32 mode, const DrawState&, const VramRect&) const;
    void begin_batch(u32 mode, const DrawState&);
    void use_cell(GpuVertex&, u32 mode, const DrawState&, u32 named_box, bool rectangle);
    bool use_letter(GpuVertex&, const Primitive&);

    void update_targets();
    void resolve();
    void upload_from_vram(const VramRect&);
    void dump_vram();

    std::unique_ptr<HwDevice> device_;
    HwTiles tiles_;
    HwBatch batch_;
    XbrCache cells_;
    LetterAtlas letters_;
    HwTargets asked_;
    bool in_between_ = false;  // drawing goes into a picture between the game's frames
    s64 presents_ = 0;
    std::vector<u32> pixels_;
};
