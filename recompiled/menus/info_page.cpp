#include "menus/info_page.h"

#include "battle/drawing/polygons.h"
#include "mission_screen/pictures.h"
#include "sdk/drawing/tim.h"
#include "sdk/memory.h"
#include "sdk/text.h"
#include "sys/files.h"
#include "sys/frames.h"
#include "sys/game_text.h"
#include "sys/options.h"
#include "sys/pads.h"
#include "sys/sound/sound_music.h"
#include "sys/sound/sound_update.h"
#include "sys/text_drawing.h"
#include "sys/video.h"

#include <algorithm>

namespace {

bool is_in_menus() { return cpu_loaded_image_names() != "ROT"; }
const InfoPageData& info_pages() { return is_in_menus() ? menu_info_pages : rot_info_pages; }

enum PagePicture : u16 {
    kOwnPicture = 1,
    kUpArrow,
    kDownArrow,
    kLitUpArrow,
    kLitDownArrow,
    kUpperButton,
    kLowerButton
};

// Kinds 33 to 37 are maps: what belongs to the menus looks and sounds as there.
constexpr u32 kFirstMapKind = 33, kLastMapKind = 37;
bool is_of_map(u32 kind) { return kind >= kFirstMapKind && kind <= kLastMapKind; }

// --- Boxes and pictures ----------------------------------------------------------------------------
// What is drawn first is on top.

void mnu_page_draw_box(s16 x, s16 y, s16 width, s16 height, u32 colour, s16 blending) {
    frame_draw_first({drawing_mode(u32(blending)), kDrawBox | (blending < 0 ? 0u : u32(kDrawBlended)) | colour,
                      packet_pair(x, y), packet_pair(width, height)});
}
void fill_black(s32 x, s32 y, s32 width, s32 height) {
    mnu_page_draw_box(s16(x), s16(y), s16(width), s16(height), 0, -1);
}

void mnu_page_draw_shade(s16 x, s16 y, s16 width, s16 height, u32, u32 top_colour, u32 bottom_colour) {
    frame_draw_first({drawing_mode(kBlendSubtract), kDrawQuad | kDrawShaded | kDrawBlended | top_colour,
                      packet_pair(x, y),  //
                      top_colour, packet_pair(x + width, y), bottom_colour, packet_pair(x, y + height), bottom_colour,
                      packet_pair(x + width, y + height)});
}

void mnu_page_load_picture(CpuState& cpu, u16 picture) {
    const Ptr<InfoPage> page = info_pages().page;
    const bool is_lower = !is_in_menus() && picture == kOwnPicture;
    place_image(cpu, FIELD(page, pictures) + picture, FIELD(page, palette_rows), is_lower ? 32 : 0);
}

void mnu_page_draw_picture(u16 picture, u32, s16 x, s16 y, u32 colour, bool is_centred) {
    const MenuImage& image = info_pages().page->pictures[picture];
    draw_in_pieces(image, is_centred ? 320 - image.width / 2 : x, y, colour, frame_draw_first);
}
void draw_picture(PagePicture picture, s16 x, s16 y, u32 colour = kPlainColour) {
    mnu_page_draw_picture(picture, 0, x, y, colour, false);
}

void mnu_pulse_step() { pulse(FIELD(info_pages().layout, lit_arrow), 0x101010); }

// --- Loading ---------------------------------------------------------------------------------------

// Behind the text come two empty lines, so that its end can be scrolled into sight.
Text copy_text(Text from, u32 size) {
    if (size >= EmulatedRam::kRamSize) return {};  // a damaged archive
    const Text copy{sys_heap_alloc(size + 20, kHeapTop, {})};
    if (!copy) return copy;
    sdk_memcpy(copy, from, s32(size));
    copy[size] = 0;
    const Text end = copy + sdk_strlen(copy);
    end[0] = end[1] = u8('\n');
    end[2] = 0;
    return copy;
}

// Both frames have it, and nothing clears it away.
void show_background(CpuState& cpu, u32 tim) {
    const StackLocal<TimImageInfo> info(cpu);
    sdk_tim_open(tim);
    if (!sdk_tim_read(cpu, info)) return;
    for (const s16 y : {16, 272}) {
        info->pixel_rect->y = y;
        sdk_gpu_load_image(cpu, info->pixel_rect, info->pixels);
        sdk_gpu_draw_sync(cpu, 0);
    }
}

void load_picture(CpuState& cpu, u32 picture, u32 tim) {
    info_pages().page->pictures[picture].tim = tim;
    mnu_page_load_picture(cpu, u16(picture));
}

void mnu_info_page_load(CpuState& cpu, u16) {
    cpu_enter(cpu);
    constexpr u32 kSharedPictures = 406, kKinds = 45;
    const InfoPageData& data = info_pages();
    const u32 kind = data.page->kind;
    data.page->text = {};
    const Ptr<BindArchive> own =
        sys_file_load_bind(cpu, s16(kSharedPictures + kKinds * game_options->language + kind), kHeapTop);
    if (own && own->entries >= 3) {
        const Ptr<BindEntry> entries = bind_entries(own);
        data.page->text = copy_text({own.address + entries[0].offset}, entries[0].size);
        show_background(cpu, own.address + entries[1].offset);
        load_picture(cpu, kOwnPicture, own.address + entries[2].offset);
    }

    const Ptr<BindArchive> shared = sys_file_load_bind(cpu, s16(kSharedPictures), kHeapTop);
    if (!shared) return;
    u32 picture = kUpArrow;
    for (const Text name :
         {FIELD(data.names, up_arrow), FIELD(data.names, down_arrow), FIELD(data.names, lit_up_arrow),
          FIELD(data.names, lit_down_arrow), FIELD(data.names, upper_button), FIELD(data.names, lower_button)}) {
        if (const Ptr<BindEntry> entry = sys_bind_find(shared, name))
            load_picture(cpu, picture, shared.address + entry->offset);
        ++picture;
    }
}

// --- A frame ---------------------------------------------------------------------------------------

constexpr s32 kLineHeight = 12;

// The next line's start, or the text's end.
Text skip_lines(Text text, s32 lines) {
    for (; lines > 0 && *text; text = text + 1) lines -= *text == '\n';
    return text;
}

// Lines come into sight and leave it behind the black bars. True: the text goes on below the window.
bool draw_window(const InfoPageData& data, const GpuRect& window) {
    const s16 x = window.x, y = window.y, width = window.w, height = window.h;
    constexpr s16 kFading = 48;
    mnu_page_draw_shade(x, s16(y + height - kFading), width, kFading, 0, 0, 0xFFFFFF);
    fill_black(x, y - kLineHeight, width, kLineHeight);
    fill_black(x, y + height, width, 2 * kLineHeight);

    bool goes_on = false;
    if (data.page->text) {
        const s32 scroll = data.page->scroll;
        const Text first = skip_lines(data.page->text, scroll / kLineHeight);
        const Text end = skip_lines(first, height / kLineHeight + 2);
        const u8 cut = *end;
        *end = 0;
        sys_text_draw(data.page->text_font, x, s16(y - scroll % kLineHeight), first, s16(y - kLineHeight),
                      s16(y + height + 2 * kLineHeight), false, kPlainColour);
        *end = cut;
        goes_on = cut != 0;
    }
    fill_black(x, y - kLineHeight, width, height + 3 * kLineHeight);
    return goes_on;
}

void draw_prompt(CpuState& cpu, Ptr<FontHandle> font, PagePicture button, s16 y, u32 text) {
    constexpr s16 kLeft = 40;
    constexpr u32 kSize = 64;
    draw_picture(button, kLeft, y);
    const StackLocal<Ram<u8>[kSize]> room(cpu);
    const Text centred{Ptr<Ram<u8>[kSize]>(room).address};
    centred[0] = '_';
    centred[1] = 'D';
    sdk_strncpy(centred + 2, game_text(text), kSize - 3);
    sys_text_draw(font, kLeft + 16, s16(y + 16), centred, 0, 240, false, kPlainColour);
}

PageAnswer answer_of(const InfoPageData& data, bool goes_on) {
    InfoPage& page = *data.page;
    const u32 held = game_pads->held, pressed = game_pads->pressed;
    const PulsingColour& lit = data.layout->lit_arrow;
    if (!(held & (kPadUp | kPadDown))) data.layout->lit_arrow.colour = 0;
    if (held & kPadUp && page.scroll > 1) {
        page.scroll -= 2;
        draw_picture(kLitUpArrow, 40, 96, lit.colour);
    } else if (held & kPadDown && goes_on) {
        page.scroll += 2;
        draw_picture(kLitDownArrow, 40, 116, lit.colour);
    } else if (pressed & kPadTriangle) {
        return kPageBack;
    } else if (pressed & (kPadCross | kPadStart)) {
        return kPageGoOn;
    }
    return kPageStays;
}

u32 mnu_info_page_frame(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kChooseText = 195;
    const InfoPageData& data = info_pages();
    const Ptr<FontHandle> font = data.page->prompt_font;
    const bool is_map = data.page->kind <= kLastMapKind;
    mnu_pulse_step();
    mnu_page_draw_picture(kOwnPicture, 0, 0, 176, kPlainColour, true);
    const bool goes_on = draw_window(data, data.layout->windows[is_map ? 0 : 1]);
    draw_prompt(cpu, font, kUpperButton, 160, is_map ? kChooseText : kGoOnText);
    if (is_map) draw_prompt(cpu, font, kLowerButton, 194, kGoBackText);

    const PageAnswer answer = answer_of(data, goes_on);
    draw_picture(kUpArrow, 40, 96);
    draw_picture(kDownArrow, 40, 116);
    fill_black(24, 96, 64, 128);
    return answer;
}

// --- The page --------------------------------------------------------------------------------------

void choose_looks(Ptr<InfoPage> page) {
    const Ptr<PaletteRows> rows = FIELD(page, palette_rows);
    rows->long_row = is_in_menus() ? palette_rows->long_row : u16(511);
    rows->short_row = is_in_menus() ? palette_rows->short_row : u16(256);
    page->prompt_font = is_in_menus() ? *small_font : *rot_small_font;
    page->text_font = is_in_menus() ? *medium_font : *rot_font;
}

u32 run_page(CpuState& cpu) {
    for (u32 answer = kPageStays;; cpu_turn(cpu)) {
        sys_snd_update(cpu);
        const bool is_pad_missing = sys_input_read(cpu);
        sys_ot_clear();
        answer = is_pad_missing ? u32(kPageBack) : mnu_info_page_frame(cpu);
        sys_ot_link(current_frame().list.get() + 1);
        sys_frame_end(cpu, kShowFrame | kDrawFrame);
        if (answer != kPageStays) return answer;
    }
}

void play_music(CpuState& cpu, const InfoPageData& data, u8 channel) {
    sys_xa_open(cpu, FIELD(data.names, music), 1);
    sys_xa_play(cpu, channel, true);
}

}  // namespace

u32 mnu_info_page_show(CpuState& cpu, u16 number) {
    cpu_enter(cpu);
    const InfoPageData& data = info_pages();
    const Ptr<InfoPage> page = data.page;
    if (number >= std::size(data.layout->kinds)) return kPageStays;
    const u32 kind = data.layout->kinds[number];
    page->kind = kind;
    if (kind == 0) return kPageGoOn;

    sys_heap_mark(kHeapTop);
    choose_looks(page);
    sys_clear_screen(cpu, false);
    mnu_info_page_load(cpu, number);
    screen->least_blanks = 1;
    page->scroll = 0;
    if (page->text) sys_text_wrap(page->text_font, page->text, u32(data.layout->windows[0].w));
    play_music(cpu, data, 0);

    const u32 answer = run_page(cpu);
    for (u32 i = 0; i < 2; ++i) sys_frame_end(cpu, kShowFrame | kDrawFrame | kClearFrame);
    sys_heap_release(kHeapTop);
    if (answer == kPageBack && !is_of_map(kind)) play_music(cpu, data, 6);
    return answer;
}

static const TranslatedFunctions menu_functions(kMnu, {
    {0x800C1F54, translated<mnu_info_page_show>},
    {0x800C2174, translated<mnu_info_page_frame>},
    {0x800C2778, translated<mnu_info_page_load>},
    {0x800C2B00, translated<mnu_page_draw_box>},
    {0x800C2BB4, translated<mnu_page_draw_shade>},
    {0x800C2C7C, translated<mnu_page_load_picture>},
    {0x800C2E18, translated<mnu_page_draw_picture>},
    {0x800C2FD4, translated<mnu_pulse_step>},
});
static const TranslatedFunctions rot_functions(kRot, {
    {0x800CB3F0, translated<mnu_info_page_show>},
    {0x800CB610, translated<mnu_info_page_frame>},
    {0x800CBC14, translated<mnu_info_page_load>},
    {0x800CBF9C, translated<mnu_page_draw_box>},
    {0x800CC050, translated<mnu_page_draw_shade>},
    {0x800CC118, translated<mnu_page_load_picture>},
    {0x800CC2E0, translated<mnu_page_draw_picture>},
    {0x800CC49C, translated<mnu_pulse_step>},
});
