// Pictures on disk: the PNG writer and the screenshots.
#pragma once
#include "host/types.h"

#include <span>
#include <string>
#include <utility>
#include <vector>

// A PNG file, quickly written rather than small. `pixels` are 4 bytes each: red, green, blue and alpha, which may be
// left out; rows lie `pitch` bytes apart. Any thread.
std::vector<u8> png_encode(const void* pixels, u32 width, u32 height, u32 pitch, bool with_alpha);
// The same into a file, without alpha.
bool platform_write_png(const std::string& path, const void* pixels, u32 width, u32 height, u32 pitch);
void png_write_chunk(std::vector<u8>& out, const char (&type)[5], std::span<const u8> data);
u32 platform_crc32(const void* data, std::size_t size, u32 crc);  // no inversion of its own

// When pictures are taken: counted in presented frames, and from given vertical blanks on.
struct ScreenshotPlan {
    s64 every = 0;                             // this many frames, 0: never
    std::vector<s64> at;                       // these frames
    std::vector<std::pair<s64, s64>> vblanks;  // from which vertical blank on, how many; one pair after the other

    static ScreenshotPlan from_text(s64 every, const std::string& at, const std::string& vblanks);
    bool due(s64 frame, s64 vblank);     // takes its picture off the plan
    bool vblank_near(s64 vblank) const;  // within two of them
};

bool platform_screenshot_due();  // asked once a presented frame
void platform_save_screenshot(const void* pixels, u32 width, u32 height, u32 pitch);
void platform_request_screenshot();
bool platform_shot_vblank_near();
void platform_screenshots_reset();  // counts frames from 0 again
