#include "sys/text_drawing.h"

#include "host/pads.h"
#include "sys/frames.h"
#include "sys/ordering_table.h"

#include <algorithm>

namespace {

// --- Buttons ---------------------------------------------------------------------------------------

struct Sprite {  // on a font's page
    u8 u, v;
    s32 width, height;
};

struct ButtonIcon {
    u16 button;
    Sprite sprite;
};
constexpr ButtonIcon kButtonIcons[] = {
    {kPadCross, {0, 98, 24, 12}},   {kPadSquare, {24, 98, 24, 12}}, {kPadTriangle, {48, 98, 24, 12}},
    {kPadCircle, {72, 98, 24, 12}}, {kPadR1, {0, 110, 32, 10}},     {kPadR2, {32, 110, 32, 10}},
    {kPadL1, {64, 110, 32, 10}},    {kPadL2, {96, 110, 32, 10}},
};

struct GameMenu {
    Ram<u32> unused[6];
    Ram<Ptr<Ram<u16>>> buttons;  // by action, of the player whose menu it is
};
constexpr Ptr<Ram<Ptr<GameMenu>>> game_menu{0x800BDFC0};

u16 button_of(u8 letter) {
    switch (letter) {
        case 'x': return kPadCross;
        case 't': return kPadTriangle;
        case 'o': return kPadCircle;
        case 'q': return kPadSquare;
        case '4': return (*game_menu)->buttons[11];
        default: return letter >= '0' && letter <= '9' ? (*game_menu)->buttons[letter - '0'].get() : u16(0);
    }
}

// Buttons without a picture of their own show what was drawn last.
Sprite icon_of(u8 letter, u8 last_u) {
    if (letter == 'c') return {64, 110, 16, 10};
    if (letter == 'p') return {80, 110, 16, 10};
    const u16 button = button_of(letter);
    for (const ButtonIcon& icon : kButtonIcons)
        if (icon.button == button) return icon.sprite;
    return {last_u, 98, 24, 12};
}

// --- Text with everything --------------------------------------------------------------------------

struct Pen {
    const FontHandle& handle;
    s32 x, y;
    const s32 top, bottom;

    void draw(Sprite, s32 drop, u32 colour) const;
};

void Pen::draw(Sprite sprite, s32 drop, u32 colour) const {
    constexpr u32 kMode = 0xE1000220;  // dithered, added to what is behind
    if (y >= bottom || y + sprite.height <= top) return;
    const s32 first = std::max(y + drop, top), hidden = first - (y + drop);
    const s32 height = std::min(sprite.height - hidden, bottom - first);
    if (height <= 0) return;
    const Packet packet = frame_packet({kMode | handle.page, colour, packet_pair(x, first),
                                        u32(handle.clut << 16 | u8(sprite.v + hidden) << 8 | sprite.u),
                                        packet_pair(sprite.width, height)});
    if (packet) packet_insert(current_frame().list, packet);
}

s32 line_width(const FontRecord& font, Text text) {
    constexpr s32 kIconWidth = 16;
    s32 width = 0;
    for (; *text && *text != '\n'; text = text + 1) {
        if (*text != '_') {
            width += s32(font.width(*text));
        } else {
            width += kIconWidth;
            if (text[1]) text = text + 1;
        }
    }
    return width;
}

// One colour fades into the next from place to place, and the three of them take turns.
u32 shimmer_at(s32 place) {
    const u32 rising = u32((place >> 6) % 3 + 3) % 3, falling = (rising + 2) % 3;
    const u32 risen = (place >> 2 & 15) * 8;
    return 0x404040 + (risen << 8 * rising) + ((127 - risen) << 8 * falling);
}

// --- One line of letters ---------------------------------------------------------------------------

struct PlainLine {
    s32 right, spacing;
    u32 colour;
};

// Each letter becomes a packet. They need the page that draw_page sets, so room is left for that.
template <class Add>
bool draw_letters(const FontHandle& handle, s16& x, s16 y, Text text, const PlainLine& line, Add add) {
    constexpr u32 kLetterWords = 5, kPageWords = 2;
    const FontRecord& font = *handle.font;
    bool drew = false;
    for (; *text && x < line.right; text = text + 1) {
        if (!font.index[*text]) continue;
        const GlyphRecord& glyph = font.glyph(*text);
        if (*text != ' ' && frame_has_room(kLetterWords + kPageWords)) {
            add(frame_packet({0x64000000 | line.colour, packet_pair(x, y + glyph.drop),
                              u32(handle.clut << 16 | glyph.v << 8 | glyph.u),
                              packet_pair(glyph.width, glyph.height)}));
            drew = true;
        }
        x += s16(glyph.width + line.spacing);
    }
    return drew;
}

template <class Add>
void draw_page(const FontHandle& handle, Add add) {
    if (const Packet packet = frame_packet({0xE1000200u | handle.page})) add(packet);
}

}  // namespace

void sys_text_draw(Ptr<FontHandle> handle, s16 x, s16 y, Text text, s16 top, s16 bottom, bool shimmers, u32 colour) {
    constexpr u32 kBlended = 0x66000000, kIconColour = 0x64808080;
    const FontRecord& font = *handle->font;
    Pen pen{*handle, x, y, top, bottom};
    u32 glyph = 0;
    u8 last_u = 0;
    for (; *text; text = text + 1) {
        if (*text == '\n') {
            pen.x = x;
            pen.y += font.glyph(' ').line_height;
        } else if (*text != '_') {
            if (!font.index[*text]) continue;
            glyph = font.index[*text];
            const auto& [u, v, width, height, line_height, drop, unused] = font.glyphs[glyph];
            const u32 own = shimmers ? shimmer_at(pen.x + pen.y) : colour;
            if (*text != ' ') pen.draw({u, v, width, height}, drop, kBlended | own);
            pen.x += width;
            last_u = u;
        } else {
            text = text + 1;
            switch (*text) {
                case 0: return;
                case '_': break;
                case 'C': pen.x = (640 - line_width(font, text + 1)) / 2; break;
                case 'D': pen.x = x - line_width(font, text + 1) / 2; break;
                case 'R': pen.x = x - line_width(font, text + 1); break;
                default: {
                    // Icons lie on the same quarter of the page as the letters.
                    Sprite icon = icon_of(*text, last_u);
                    last_u = icon.u += font.glyphs[glyph].u & 0x80;
                    icon.v += font.glyphs[glyph].v & 0x80;
                    pen.draw(icon, 0, kIconColour);
                    pen.x += icon.width + 2;
                }
            }
        }
    }
}

void sys_text_draw_outlined(Ptr<FontHandle> handle, s16 x, s16 y, Text text, s16 top, s16 bottom, bool is_thick) {
    if (is_thick)
        for (const s32 row : {y - 1, y + 1}) sys_text_draw(handle, x, s16(row), text, top, bottom, true, 0x808080);
    sys_text_draw(handle, x, y, text, top, bottom, true, 0x808080);
}

s16 sys_text_draw_simple(Ptr<FontHandle> handle, s16 x, s16 y, Text text, u32 colour) {
    if (screen->height < y || screen->width < x) return x;
    const auto add = [list = current_frame().list.get()](Packet packet) { packet_insert(list, packet); };
    draw_letters(*handle, x, y, text, {screen->width, 2, colour}, add);
    draw_page(*handle, add);
    return x;
}

s16 sys_text_draw_ot(Ptr<FontHandle> handle, Ptr<TextLimits> limits, s16 x, s16 y, Text text) {
    if (limits->bottom < y || limits->right < x) return x;
    const auto add = [](Packet packet) { ordering_add(ordering_table->slots[0], packet); };
    if (draw_letters(*handle, x, y, text, {limits->right, 0, 0x808080}, add)) draw_page(*handle, add);
    return x;
}

static const TranslatedFunctions functions(kSys, {
    {0x80041504, translated<sys_text_draw_outlined>},
    {0x800416F0, translated<sys_text_draw>},
    {0x80041E64, translated<sys_text_draw_simple>},
    {0x80042024, translated<sys_text_draw_ot>},
});
