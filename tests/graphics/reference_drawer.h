// The console's drawing rules a second time, slow and obvious: what the software renderer is compared with.
#pragma once
#include "host/types.h"

#include <span>
#include <vector>

class ReferenceDrawer {
public:
    void execute(std::span<const u32> packet);  // one whole command; an upload with its pixels

    const std::vector<u16>& vram() const { return vram_; }

private:
    struct Colour {
        int r, g, b;
    };
    struct Vertex {
        int x, y;
        Colour colour;
        int u, v;
    };

    void polygon(std::span<const u32> words);
    void triangle(const Vertex& a, const Vertex& b, const Vertex& c);
    void rectangle(std::span<const u32> words);
    void lines(std::span<const u32> words);
    void line(const Vertex& a, const Vertex& b);
    void copy_pixels(int x, int y, int width, int height, const std::vector<u16>& pixels);

    Vertex vertex(u32 place, u32 colour) const;
    bool in_area(int x, int y) const;
    void pixel(int x, int y, Colour, int u, int v);
    u16 texel(int u, int v) const;
    u16& at(int x, int y) { return vram_[std::size_t((y & 511) * 1024 + (x & 1023))]; }
    u16 at(int x, int y) const { return vram_[std::size_t((y & 511) * 1024 + (x & 1023))]; }

    std::vector<u16> vram_ = std::vector<u16>(1024 * 512);
    int page_ = 0, clut_ = 0, window_ = 0;
    int left_ = 0, top_ = 0, right_ = 1023, bottom_ = 511, offset_x_ = 0, offset_y_ = 0;
    bool set_mask_ = false, check_mask_ = false;
    // Of the command being drawn.
    bool textured_ = false, raw_ = false, semi_ = false, smooth_ = false, dithered_ = false;
};
