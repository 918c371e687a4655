// Who draws: the software renderer, or Direct3D at up to eight times the console's resolution.
#pragma once
#include "graphics/gpu.h"
#include "graphics/primitive.h"

#include <memory>

class Renderer {
public:
    virtual ~Renderer() = default;

    // A polygon is drawn as the triangles (0, 1, 2) and (1, 2, 3). Like the console, it drops those that are too large.
    void draw(const Primitive&);

    // VRAM wraps around at its edges. Fills ignore masks and the drawing area; `colour` has red in the low byte.
    virtual void fill(s32 x, s32 y, s32 width, s32 height, u32 colour) = 0;
    virtual void upload(s32 x, s32 y, s32 width, s32 height, const u16* pixels, const DrawState&) = 0;
    virtual void copy(s32 from_x, s32 from_y, s32 to_x, s32 to_y, s32 width, s32 height, const DrawState&) = 0;
    virtual void read_back(s32 x, s32 y, s32 width, s32 height) = 0;  // gpu_vram then holds what was drawn there

    // At the vertical blank: begin_frame and present, or only flush when nobody sees the picture.
    virtual void begin_frame() {}
    virtual void present(const GpuDisplayMode&) = 0;
    virtual void flush() {}

    virtual bool supports_anchoring() const { return false; }  // follows DrawState's scales, anchors and letters
    virtual bool is_hardware() const { return false; }         // draws pictures between the game's frames

    // Such a picture: from begin_interp_frame, which starts it with what the display shows, until present_interp_frame,
    // draw() and fill() go there and leave VRAM alone. Vertices lie at x + fx, rectangles too.
    virtual bool prepare_interp_target(const GpuDisplayMode&) { return false; }
    virtual bool begin_interp_frame(const GpuDisplayMode&) { return false; }
    virtual void present_interp_frame(const GpuDisplayMode&, bool /*paced*/) {}

protected:
    virtual void draw_triangle(const PrimitiveVertex vertex[3], u32 mode, const DrawState&) = 0;
    virtual void draw_rect(const Primitive&) = 0;
    virtual void draw_line(const PrimitiveVertex& a, const PrimitiveVertex& b, u32 mode, const DrawState&) = 0;
};

inline std::unique_ptr<Renderer> gpu_renderer;  // who makes it uploads VRAM to it

std::unique_ptr<Renderer> gpu_create_soft_renderer();  // draws in gpu_vram
std::unique_ptr<Renderer> gpu_create_d3d_renderer();   // null: there is no Direct3D 11 device
