// Pictures on disk: screenshots and the PNG writer.
#pragma once
#include "host/types.h"

#include <string>
#include <utility>
#include <vector>

// `pixels` are 4 bytes each: red, green, blue and one that is ignored; rows lie `pitch` bytes apart.
bool platform_write_png(const std::string& path, const void* pixels, u32 width, u32 height, u32 pitch);
u32 platform_crc32(const void* data, std::size_t size, u32 crc);  // no inversion of its own

bool platform_screenshot_due();  // asked once a presented frame
void platform_save_screenshot(const void* pixels, u32 width, u32 height, u32 pitch);
void platform_request_screenshot();
bool platform_shot_vblank_near();  // within two vertical blanks
void platform_screenshots_reset();
