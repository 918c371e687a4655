// How the prompts come into their picture, and how the game's own look.
#pragma once
#include "graphics/icons.h"

#include <array>
#include <optional>
#include <vector>

constexpr s32 kIconCell = 256, kIconColumns = 10, kIconRows = 2;  // above the buttons of a pad, below the keys
enum Icon { kCrossIcon, kCircleIcon, kSquareIcon, kTriangleIcon, kStartIcon, kL1Icon, kR1Icon, kL2Icon, kR2Icon };
constexpr int kIconCount = 9;

struct IconAtlas {
    std::vector<u32> pixels = std::vector<u32>(kIconCell * kIconColumns * kIconCell * kIconRows);
    std::array<bool, kIconColumns* kIconRows> drawn = {};  // a button without a key has no prompt
};
std::optional<IconAtlas> icons_draw_atlas();  // none: this system cannot draw
void icons_install(std::optional<IconAtlas>);

struct IconSprite {
    int icon;
    u32 width, height;
    u64 hash;  // texel_block_hash
};
extern std::vector<IconSprite> icons_known;  // tests have prompts of their own
