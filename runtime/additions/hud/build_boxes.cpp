#include "game_hooks.h"

const OverlayPiece* hud_build_boxes_draw(u32, u32) { return nullptr; }
bool hud_build_hit_test(s32, s32) { return false; }
void hud_build_send() {}
void build_orders_carry_out(CpuState&) {}
