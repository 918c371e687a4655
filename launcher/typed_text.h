// Text that the player types, a character at a time; 8 is Backspace. Each returns whether the text has changed.
#pragma once
#include "launcher/widgets/drawing.h"

#include <string>

bool type_character(std::string& text, char character, std::size_t longest);  // printable ASCII, no blank to begin with
bool type_room_code(std::string& code, char character);

// With the cursor, which is always in sight: a long text shows its end.
void draw_typed_text(std::string text, UiRect);
