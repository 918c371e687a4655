#include "sys/loading.h"

#include "sys/frames.h"
#include "sys/ordering_table.h"

#include <algorithm>

namespace {

struct ShadedQuad {
    Ram<u32> header;
    struct {
        Ram<u32> colour, place;
    } corners[4];
};
static_assert(sizeof(ShadedQuad) == 36);
constexpr u32 kQuads = 2;
constexpr Ptr<Ram<Ptr<ShadedQuad>>> quads{0x80042EB0};

struct LoadingBar {
    Ram<u32> quads;      // drawn in this blank
    Ram<s16> countdown;  // in blanks: then it moves on by itself
    Ram<s16> target;     // in pixels
    Ram<s16> length;     // as shown, in 1/16 pixels
};
constexpr Ptr<LoadingBar> bar{0x80046B18};

void sys_loading_bar_clear() { bar->quads = 0; }

bool sys_loading_bar_add_quad(s16 left, u16 top, s16 right, u16 bottom, u32 top_left, u32 top_right, u32 bottom_left,
                              u32 bottom_right) {
    if (bar->quads >= kQuads) return false;
    auto& corners = (*quads)[bar->quads].corners;
    bar->quads += 1;
    corners[0].colour = kDrawQuad | kDrawShaded | top_left;
    corners[0].place = packet_pair(left, top);
    corners[1].colour = top_right;
    corners[1].place = packet_pair(right, top);
    corners[2].colour = bottom_left;
    corners[2].place = packet_pair(left, bottom);
    corners[3].colour = bottom_right;
    corners[3].place = packet_pair(right, bottom);
    return true;
}

void sys_loading_bar_fill_up() {
    while (sys_loading_bar_add_quad(0, 0, 0, 0, 0, 0, 0, 0)) continue;
}

}  // namespace

void sys_loading_bar_setup() {
    bar->target = bar->length = 0;
    sys_ot_clear();
    *quads = Ptr<ShadedQuad>{current_frame().next_packet};
    current_frame().next_packet += kQuads * u32(sizeof(ShadedQuad));
    current_frame().packets += kQuads;

    sys_loading_bar_clear();
    sys_loading_bar_fill_up();
    Packet last_quad;
    for (u32 i = 0; i < kQuads; ++i) {
        last_quad = {(quads->get() + i).address};
        packet_set_length(last_quad, 8);
        ordering_add(ordering_table->slots[0], last_quad);
    }
    sys_ot_link(current_frame().list.get() + 1);
    bar->countdown = 90;

    // Each frame's settings lead to the bar, and leave out the background that would clear the screen.
    for (u32 i = 0; i < 2; ++i) *frame_first_packet(frame_record(i)) = 6 << 24 | packet_link(last_quad);
}

// It goes a 64th of its way to the target at every blank.
void sys_loading_bar_draw(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr s32 kLeft = 208, kMiddle = 320, kTop = 432, kBottom = 448;
    constexpr u32 kGold = 0x00738C, kRed = 0x00008C, kBlue = 0x8C4A00;
    bar->length += (bar->target * 16 - bar->length + 63) >> 6;
    const s32 right = kLeft + (bar->length >> 4), middle = std::min(right, kMiddle);
    sys_loading_bar_clear();
    sys_loading_bar_add_quad(kLeft, kTop, middle, kBottom, kGold, kRed, kGold, kRed);
    sys_loading_bar_add_quad(middle, kTop, right, kBottom, kRed, kBlue, kRed, kBlue);
    sys_loading_bar_fill_up();
    sdk_gpu_draw_otag(cpu, frame_first_packet(*current_frame_record));

    bar->countdown -= 1;
    if (bar->countdown <= 0) sys_loading_bar_step(5);
}

void sys_loading_bar_step(s32 pixels) {
    bar->countdown = 120;
    bar->target = std::min<s16>(s16(bar->target + pixels), kLoadingBarLength);
}

void sys_loading_bar_stop() { *loading_bar_moves = 0; }

static const TranslatedFunctions functions(kSys, {
    {0x8003A0BC, translated<sys_loading_bar_add_quad>},
    {0x8003A178, translated<sys_loading_bar_clear>},
    {0x8003A184, translated<sys_loading_bar_fill_up>},
    {0x8003A1C8, translated<sys_loading_bar_setup>},
    {0x8003A31C, translated<sys_loading_bar_stop>},
    {0x8003A328, translated<sys_loading_bar_draw>},
    {0x8003A448, translated<sys_loading_bar_step>},
});
