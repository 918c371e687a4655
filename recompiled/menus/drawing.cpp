#include "menus/drawing.h"

#include "battle/drawing/polygons.h"
#include "host/text.h"
#include "menus/frame.h"
#include "menus/images.h"
#include "sdk/format_parts.h"
#include "sys/fonts.h"
#include "sys/game_text.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>

// --- Colours and sounds ----------------------------------------------------------------------------

void pulse(Ptr<PulsingColour> pulsing, s32 speed) {
    constexpr u32 kDarkest = 0x202020, kBrightest = 0x808080;
    const s32 step = pulsing->step;
    pulsing->colour += step;
    if (pulsing->colour >= kBrightest) {
        pulsing->colour = kBrightest;
        pulsing->step = -speed;
    } else if (pulsing->colour <= kDarkest && step < 0) {
        pulsing->colour = kDarkest;
        pulsing->step = speed;
    }
}

static constexpr s32 kPulseSpeed = 0x040404;

void mnu_highlight_pulse_step() { pulse(highlight, kPulseSpeed); }

void mnu_play_sound(s16 sound) { sys_sfx_play_loaded(sound, {}, kFullVolume); }

// --- Boxes and pictures ----------------------------------------------------------------------------

void mnu_draw_rect(s16 x, s16 y, s16 width, s16 height, u32 colour, s16 blending, s16 slot) {
    ordering_draw(u32(slot), {drawing_mode(u32(blending)), kDrawBox | (blending < 0 ? 0u : u32(kDrawBlended)) | colour,
                              packet_pair(x, y), packet_pair(width, height)});
}

struct ImagePiece {
    u32 page, u;
    s32 x, y, width;
};
static void draw_piece(const MenuImage& image, const ImagePiece& piece, u32 colour, const DrawCommands& draw) {
    draw({drawing_mode(0, piece.page), kDrawBox | kDrawTextured | colour, packet_pair(piece.x, piece.y),
          u32(image.clut << 16 | (image.v & 0xFF) << 8) | (piece.u & 0xFF), packet_pair(piece.width, image.height)});
}

void draw_in_pieces(const MenuImage& image, s32 x, s32 y, u32 colour, const DrawCommands& draw) {
    if (image.depth > 2) return;
    const s32 page_width = 256 >> image.depth;
    s32 u = image.u, left = s16(image.width);
    u16 page = image.page;
    do {
        const s32 width = u ? page_width - u : std::min(left, page_width);
        draw_piece(image, {page, u32(u), x, y, std::min(left, width)}, colour, draw);
        u = 0;
        x += width;
        left -= width;
        ++page;
    } while (left > 0);
}

static DrawCommands into(u16 slot) {
    return [slot](std::initializer_list<u32> commands) { ordering_draw(slot, commands); };
}

void mnu_draw_sprite(u32 number, u16 slot, s16 x, s16 y, u32 colour, u32, u32, bool is_centred) {
    if (MenuPartLeftOut::is_on) return;
    const MenuImage& image = menu_images[number];
    const s32 left = is_centred ? x - image.width / 2 : x, top = is_centred ? y - image.height / 2 : y;
    draw_piece(image, {image.page, image.u, left, top, image.width}, colour, into(slot));
}

void mnu_draw_wide_sprite(u32 number, u16 slot, s16 x, s16 y, u32 colour) {
    const MenuImage& image = menu_images[number];
    if (image.depth <= 1) draw_in_pieces(image, x, y, colour, into(slot));
}

constexpr u32 kLeftArrow = 254, kRightArrow = 255, kLitLeftArrow = 256, kLitRightArrow = 257;

void draw_arrows(s32 left_x, s32 right_x, s32 y) {
    draw_image(kLeftArrow, left_x, y, kPlainColour, kTextLayer);
    draw_image(kRightArrow, right_x, y, kPlainColour, kTextLayer);
}
void draw_lit_arrows(s32 left_x, s32 right_x, s32 y, bool right_pulses) {
    draw_image(kLitLeftArrow, left_x, y, highlight->colour);
    draw_image(kLitRightArrow, right_x, y, right_pulses ? highlight->colour.get() : kPlainColour);
}

// --- Text ------------------------------------------------------------------------------------------

static s32 letter_gap(Ptr<FontHandle> font) { return font == *small_font ? 1 : 2; }

static s32 line_width(Ptr<FontHandle> handle, std::string_view text) {
    const FontRecord& font = *handle->font;
    s32 width = 0;
    for (const char letter : text.substr(0, text.find('\n')))
        if (font.index[u8(letter)]) width += font.glyph(u8(letter)).width + letter_gap(handle);
    return width;
}
s16 mnu_text_width(Ptr<FontHandle> font, Text text) { return s16(line_width(font, text_at(text, -1))); }

namespace {

// One colour fades into the next from place to place.
u32 shimmer_at(s32 place, u32 brightness) {
    const s32 rising = (place >> 6) % 3, falling = rising ? rising - 1 : 2;
    const u32 risen = (place >> 2 & 15) * 8;
    const u32 full = 0x202020 + (risen << 8 * (rising & 3)) + ((127 - risen) << 8 * (falling & 3));
    u32 colour = 0;
    for (u32 bit = 0; bit < 24; bit += 8) colour |= (brightness * (full >> bit & 0xFF) >> 7 & 0xFF) << bit;
    return colour;
}

constexpr char kIconFollows = '_';

// Where a text is being written.
struct MenuPen {
    const Ptr<FontHandle> handle;
    const u32 style, colour;
    s16 x, y;
    const s16 edge = x;  // that lines lie at, or around
    const FontRecord& font = *handle->font;
    const s32 capital_height = font.glyph('A').height;
    const GlyphRecord* last = &font.glyph('A');
    s16 line_start = x;
    s32 left = INT16_MAX, top = INT16_MAX, right = INT16_MIN, bottom = INT16_MIN;  // that it covers
    u32 line_ends = 0;

    s32 line_height() const { return capital_height + 2; }
    void align_first_line(std::string_view text);
    void begin_line(std::string_view rest);
    void write_letter(u8 letter);
    void write_icon(u8 letter) const;
    void write(std::string_view text);
    void draw_cursor() const;
    void draw_box() const;
};

void MenuPen::align_first_line(std::string_view text) {
    constexpr s32 kScreenWidth = 640;
    const s32 width = line_width(handle, text);
    if (style & kTextInMiddle) x = s16((kScreenWidth - width) >> 1);
    else if (style & kTextCentred) x = s16(edge - (width >> 1));
    else if (style & kTextEndsAtX) x = s16(edge - width);
    line_start = x;
}

void MenuPen::begin_line(std::string_view rest) {
    ++line_ends;
    y = s16(y + line_height());
    if (style & kTextEndsAtX) line_start = s16(edge - line_width(handle, rest));
    x = line_start;
}

void MenuPen::write_letter(u8 letter) {
    if (!font.index[letter]) return;
    last = &font.glyph(letter);
    const u32 letter_colour = style & kTextShimmers ? shimmer_at(x + y, colour & 0xFF) : colour;
    ordering_draw(kTextLayer,
                  {drawing_mode(kBlendAdd, handle->page), kDrawBox | kDrawTextured | kDrawBlended | letter_colour,
                   packet_pair(x, y + last->drop), u32(handle->clut << 16 | last->v << 8 | last->u),
                   packet_pair(last->width, last->height)});
    x = s16(x + last->width + letter_gap(handle));
}

void MenuPen::write_icon(u8 letter) const {
    constexpr u32 kSmallCrossImage = 247;
    if (letter != 'x') return;
    if (capital_height == 8) draw_image(kSmallCrossImage, x, y - 2);
    if (capital_height == 12) draw_image(kSmallCrossImage, x, y);
    if (capital_height == 16) draw_image(kCrossImage, x, y);
}

void MenuPen::write(std::string_view text) {
    for (; !text.empty(); text.remove_prefix(1)) {
        left = std::min<s32>(left, x);
        top = std::min<s32>(top, y);
        if (text[0] == '\n') {
            begin_line(text.substr(1));
        } else if (text[0] != kIconFollows) {
            write_letter(u8(text[0]));
        } else {
            text.remove_prefix(1);
            if (text.empty()) return;
            write_icon(u8(text[0]));
        }
        right = std::max<s32>(right, x);
        bottom = std::max<s32>(bottom, y);
    }
}

void MenuPen::draw_cursor() const {
    constexpr u32 kWhite = 0xFFFFFF, kBlinks = 16;
    if (!(*menu_frames & kBlinks)) return;
    mnu_draw_rect(s16(x - last->width - 2), s16(y + last->height), std::max<s16>(last->width, 8), 2, kWhite, -1,
                  kTopLayer);
}

void MenuPen::draw_box() const {
    mnu_draw_rect(s16(left), s16(top), s16(right - left), s16(bottom - top + capital_height), 0, -1, kBoxLayer);
}

constexpr Ptr<PulsingColour> glow{0x800CD348};

u32 draw_text(Ptr<FontHandle>, s16 x, s16 y, std::string_view, u32 style, u32 colour);

// Two copies around it shimmer and pulse.
u32 draw_glowing(Ptr<FontHandle> font, s16 x, s16 y, std::string_view text, u32 style) {
    pulse(glow, kPulseSpeed);
    const u32 plain = style & ~u32(kTextGlows);
    draw_text(font, s16(x - 3), s16(y - 2), text, plain | kTextShimmers, glow->colour);
    draw_text(font, s16(x + 3), s16(y + 2), text, plain | kTextShimmers, glow->colour);
    return draw_text(font, x, y, text, plain, kPlainColour);
}

u32 draw_text(Ptr<FontHandle> font, s16 x, s16 y, std::string_view text, u32 style, u32 colour) {
    if (MenuPartLeftOut::is_on) return 0;
    if (style & kTextGlows) return draw_glowing(font, x, y, text, style);

    MenuPen pen{font, style, colour, x, y};
    pen.align_first_line(text);
    pen.write(text);
    if (style & kTextHasCursor) pen.draw_cursor();
    if (style & kTextOnBox && !text.empty()) pen.draw_box();
    return pen.line_ends;
}

// In capitals, as far as the font has them.
std::string in_letters_of(const FontRecord& font, std::string_view words) {
    const std::string capitals = upper_case(std::string(words));
    std::string text;
    for (std::string_view rest = capitals; !rest.empty();) {
        const char32_t character = text_take_character(rest);
        const char32_t letter = character == '[' ? U'(' : character == ']' ? U')' : character;
        const bool is_known = letter < std::size(font.index) && letter != kIconFollows && font.index[letter];
        if (letter == ' ' || is_known) text += char(letter);
    }
    return text;
}

}  // namespace

u32 mnu_draw_text(Ptr<FontHandle> font, s16 x, s16 y, Text text, u32 style, u32 colour) {
    return draw_text(font, x, y, text_at(text, -1), style, colour);
}

void draw_words(Ptr<FontHandle> font, s32 x, s32 y, std::string_view words, u32 style, u32 colour) {
    draw_text(font, s16(x), s16(y), in_letters_of(*font->font, words), style, colour);
}

s32 words_width(Ptr<FontHandle> font, std::string_view words) {
    return line_width(font, in_letters_of(*font->font, words));
}

std::vector<std::string> wrap_words(Ptr<FontHandle> font, std::string_view words, s32 width, u32 most_lines) {
    std::vector<std::string> lines;
    const std::string text = in_letters_of(*font->font, words);
    for (const std::string_view word : split(text, " ")) {
        if (word.empty()) continue;
        const std::string longer = lines.empty() ? "" : lines.back() + " " + std::string(word);
        if (!lines.empty() && line_width(font, longer) <= width) lines.back() = longer;
        else lines.emplace_back(word);
    }
    if (lines.size() > most_lines) {
        lines.resize(most_lines);
        if (most_lines) lines.back() += "...";
    }
    return lines;
}

void draw_game_text(Ptr<FontHandle> font, s32 x, s32 y, u32 number, u32 style, u32 colour) {
    mnu_draw_text(font, s16(x), s16(y), game_text(number), style, colour);
}

void draw_button_hint(ButtonImage button, s32 x, s32 y, u32 text) {
    const bool is_wide = button == kStartImage;
    draw_image(button, x, y);
    x += is_wide ? 24 : 16;
    y += is_wide ? 18 : 16;
    const auto other = std::ranges::find(button_words, text, &ButtonWords::text);
    if (other == button_words.end()) draw_game_text(*small_font, x, y, text);
    else draw_words(*small_font, x, y, other->words);
}

static const TranslatedFunctions functions(kMnu, {
    {0x800CAABC, translated<mnu_draw_rect>},
    {0x800CAB78, translated<mnu_draw_sprite>},
    {0x800CAC6C, translated<mnu_draw_wide_sprite>},
    {0x800CB1E0, translated<mnu_play_sound>},
    {0x800CB4B8, translated<mnu_draw_text>},
    {0x800CBD54, translated<mnu_text_width>},
    {0x800CBDE8, translated<mnu_highlight_pulse_step>},
});
