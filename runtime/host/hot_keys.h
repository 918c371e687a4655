// The function keys, which change how the game looks while it runs.
#pragma once

void platform_hot_key(int key, bool shift);  // 1 to 12
