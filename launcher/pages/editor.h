// The level editor: getting it, and starting it in the browser.
#pragma once

void editor_after_start();  // once, when the window shows
void editor_shutdown();     // stops what runs
