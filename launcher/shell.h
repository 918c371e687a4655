// Everything around the pages: one frame of the whole window.
#pragma once
#include <string_view>

void launcher_draw_frame();
bool launcher_page_is_covered();  // by a prompt, which alone reacts

// The title that a page draws first.
void ui_page_header(std::string_view title, std::string_view subtitle);
