// Who draws: the software renderer, or Direct3D at up to eight times the console's resolution.
#pragma once
#include "graphics/gpu.h"
#include "graphics/primitive.h"

#include <memory>

class Renderer {
public:
    virtual ~Renderer() = default;

    virtual void draw_triangle(const PrimitiveVertex vertex[3], u32 mode, const DrawState&) = 0;
    virtual void draw_rect(s32 x, s32 y, s32 width, s32 height, u8 r, u8 g, u8 b, u8 u, u8 v, u32 mode, const DrawState&,
                           bool flip_x, bool flip_y) = 0;
    virtual void draw_line(const PrimitiveVertex& a, const PrimitiveVertex& b, u32 mode, const DrawState&) = 0;

    // VRAM wraps around at its edges. Fills ignore masks and the drawing area.
    virtual void fill(s32 x, s32 y, s32 width, s32 height, u32 colour) = 0;
    virtual void upload(s32 x, s32 y, s32 width, s32 height, const u16* pixels, const DrawState&) = 0;
    virtual void copy(s32 from_x, s32 from_y, s32 to_x, s32 to_y, s32 width, s32 height, const DrawState&) = 0;
    virtual void read_back(s32 x, s32 y, s32 width, s32 height) = 0;  // gpu_vram then holds what was drawn there

    virtual void present(const GpuDisplayMode&) = 0;
    virtual void flush() {}
    virtual void begin_frame() {}

    virtual bool supports_anchoring() const { return false; }  // draws 2D pieces at places of their own on wide screens
    virtual bool is_hardware() const { return false; }

    // For the pictures between the game's frames.
    virtual bool between_prepare() { return false; }  // the target fits the displayed area
    virtual bool between_begin() { return false; }    // from here on drawing goes to that target
    virtual void between_end() {}
    virtual void between_draw(const Primitive&) {}
    virtual void between_fill(s32, s32, s32, s32, u32) {}
    virtual void between_present(const GpuDisplayMode&) {}
};

inline std::unique_ptr<Renderer> gpu_renderer;
std::unique_ptr<Renderer> gpu_create_soft_renderer();
std::unique_ptr<Renderer> gpu_create_d3d_renderer();  // null: there is no Direct3D 11 device
