#include "game_hooks.h"

void hud_tag_list_start() {}
u32 hud_tag_classify(u32) { return 0; }
void hud_tag_list_end() {}
bool hud_is_modern() { return false; }
void hud_frame_swap() {}
bool hud_player_list_shown() { return false; }
void hud_frame(u32, u32, const OverlayPiece* [4]) {}
void hud_tag_text(Text) {}

HudTag::HudTag(HudPart, Ptr<HudLabel>) {}
HudTag::~HudTag() {}
