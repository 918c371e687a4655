#include "battle/hud/labels.h"

#include "battle/level/content.h"
#include "battle/match/match.h"
#include "battle/models/model.h"
#include "battle/models/models.h"
#include "battle/objects/condition.h"
#include "battle/units/unit_type.h"
#include "game_hooks.h"
#include "sdk/drawing/geometry.h"
#include "sdk/format.h"
#include "sys/loops.h"
#include "sys/match_settings.h"
#include "sys/options.h"
#include "sys/ordering_table.h"
#include "sys/players.h"
#include "sys/text_drawing.h"
#include "sys/textures.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr Text number_format{0x80051980};

bool views_are_small() { return match_settings->last_view >= 2; }

struct TextBuffer {
    Ram<u8> letters[32];
};
Text text_of(const StackLocal<TextBuffer>& buffer) { return {Ptr<TextBuffer>(buffer).address}; }

// --- What it shows -------------------------------------------------------------------------------------

s16 number_of(const HudLabel& label) {
    const Ptr<Actor> unit = label.unit;
    const Ptr<Area> area = label.area;
    switch (label.kind) {
        case kLabelStrength: return strength_left(*unit);
        case kLabelAmmunition: return s16(unit->ammunition);
        case kLabelArea: return s16(area ? total_of(*area) : (match_outcome->flags & kMatchCollected) >> 8);
        default: return s16(sys_player_current()->level_count[0] + sys_player_current()->level_count[1]);
    }
}

// A quarter of the way, but at least one.
s16 step_toward(s32 shown, s32 number) {
    const s32 step = (3 * shown + number) / 4;
    return s16(shown < number ? std::max(shown + 1, step) : std::min(shown - 1, step));
}

void write_digits(CpuState& cpu, HudLabel& label, s16 number) {
    const StackLocal<TextBuffer> text(cpu);
    sdk_sprintf(cpu, text_of(text), number_format, s32(number));
    const u32 count = number < 0 ? 0 : number < 10 ? 1 : number < 100 ? 2 : number < 1000 ? 3 : 4;
    label.digit_count = u8(count);
    for (u32 i = 0; i < std::size(label.digits); ++i) label.digits[i] = i < count ? text->letters[i].get() : u8(0);
}

void eng_hud_label_update(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    constexpr s16 kMost = 9999;
    if (!label->unit && !label->area) {
        label->unread = 0;
        return;
    }
    const bool is_of_unit = label->kind == kLabelStrength || label->kind == kLabelAmmunition;
    if (is_of_unit ? !label->unit : label->kind != kLabelArea && label->kind != kLabelLevelsWon) return;
    const s16 number = number_of(*label);
    if (label->shown == number) return;
    const s16 shown = std::min(step_toward(label->shown, number), kMost);
    write_digits(cpu, *label, shown);
    label->shown = shown;
}

// --- Its place -----------------------------------------------------------------------------------------

s32 height_in_view(const GpuRect& place) {
    if (views_are_small()) return place.h - (place.y ? 27 : 21);
    return place.h - 21 - (place.y > 0 ? 16 : 0) + (match_settings->last_view == 1 ? 9 : 0);
}

void place_icon(HudLabel& label) {
    if (label.kind == kLabelArea || label.kind == kLabelLevelsWon) {
        label.icon_x = 38;
        label.icon_y = 57;
        return;
    }
    const GpuRect& place = label.view->place;
    const bool is_beside_another = views_are_small() && place.x;
    const bool is_strength = label.kind == kLabelStrength;
    label.icon_x = s16(is_strength ? place.w - (is_beside_another ? 54 : 102) : is_beside_another ? 70 : 38);
    label.icon_y = s16(height_in_view(place));
    label.icon = is_strength ? 0 : 1;
}

void eng_hud_label_place(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    place_icon(*label);
    label->shadow_x = -10;
    label->shadow_y = 0;
    const s32 lower = views_are_small() ? 8 : 0;
    label->text_x = s16(label->icon_x + label->icon_width - 24 + lower);
    label->text_y = s16(label->icon_y - (label->kind == kLabelArea ? 32 : 16) + lower);
    eng_hud_label_update(cpu, label);
}

}  // namespace

// --- Whose it is ---------------------------------------------------------------------------------------

void eng_hud_label_reset(Ptr<HudLabel> label) {
    label->icon_x = label->icon_y = 0;
    label->kind = kLabelStrength;
    label->unit = {};
    label->area = {};
    label->unread = 0;
    label->unread2 = 0;
    label->icon_width = views_are_small() ? 16 : 32;
    label->colour = 0x808080;
    label->shown = 0;
    label->second_number = -1;
    label->digits[5] = 0;
    label->digit_count = 1;
    label->text_phase = label->warning_time = 0;
    label->icon = 3;
}

void eng_hud_label_show_area(CpuState& cpu, Ptr<HudLabel> label, Ptr<Area> area, Ptr<ScreenView> view) {
    cpu_enter(cpu);
    const bool is_new = area && label->area != area;
    label->area = area;
    label->view = view;
    if (!is_new) return;
    eng_hud_label_place(cpu, label);
    label->unit = {};
}

void eng_hud_label_show_unit(CpuState& cpu, Ptr<HudLabel> label, Ptr<Actor> unit, Ptr<ScreenView> view) {
    cpu_enter(cpu);
    const bool is_new = unit && label->unit != unit;
    label->unit = unit;
    label->view = view;
    if (is_new) eng_hud_label_place(cpu, label);
}

void eng_hud_label_set_kind(CpuState& cpu, Ptr<HudLabel> label, u32 kind) {
    cpu_enter(cpu);
    const bool is_new = label->kind != kind;
    label->kind = kind;
    if (is_new) eng_hud_label_place(cpu, label);
}

void eng_hud_label_shift(Ptr<HudLabel> label, s16 x, s16 y, u16 parts) {
    const auto shift = [=](Ram<s16>& of_x, Ram<s16>& of_y) {
        of_x += x;
        of_y += y;
    };
    if (parts & kLabelIcon) shift(label->icon_x, label->icon_y);
    if (parts & kLabelText) shift(label->text_x, label->text_y);
    if (parts & kLabelShadow) shift(label->shadow_x, label->shadow_y);
}

bool eng_hud_label_is_shown(Ptr<HudLabel> label) { return match_settings->has_crates || label->area; }

// --- Numbers -------------------------------------------------------------------------------------------

void eng_hud_number_print(CpuState& cpu, s32 value, s16 x, s16 y, u32, u32 colour) {
    cpu_enter(cpu);
    const StackLocal<TextBuffer> text(cpu);
    sdk_sprintf(cpu, text_of(text), number_format, value);
    sys_text_draw_simple(*hud_font, x, y, text_of(text), colour);
}

void eng_hud_numbers_print(CpuState& cpu, s32 value, s32 second, s16 x, s16 y, bool is_time) {
    cpu_enter(cpu);
    constexpr Text kTime{0x80051984}, kTimeWithZero{0x8005198C}, kShare{0x80051994};
    const HudTag tag(kHudNumbers);
    const StackLocal<TextBuffer> text(cpu);
    sdk_sprintf(cpu, text_of(text), !is_time ? kShare : second < 10 ? kTimeWithZero : kTime, value, second);
    hud_tag_text(text_of(text));
    sys_text_draw_simple(*hud_font, x, y, text_of(text), 0x808080);
}

void eng_hud_scores_draw(CpuState& cpu, Ptr<Team> team, Ptr<ScreenView> view) {
    cpu_enter(cpu);
    const s32 right = drawn_view->width;
    const auto print = [&](const Team& of, s32 from_right, s32 y) {
        const u32 colour = side_colours[of.side] >> 1 & 0x7F7F7F;
        eng_hud_number_print(cpu, of.score, s16(right - from_right), s16(y), 0, colour);
    };
    if (match_settings->last_view == 3) return print(*team, 40, 64);
    const s32 line = most_players() > 4 ? 14 : 16;  // six end above the modern display's list of players
    const bool is_under_radar = match_settings->last_view < 2 || (view->place.x == 0 && view->place.y != 0);
    s32 y = is_under_radar ? 48 : 12;
    print(*team, 50, y);
    for (u32 i = 0; i < *teams_in_match; ++i)
        if (teams + i != team) print(teams[i], 50, y += line);
}

// --- A label on the screen -----------------------------------------------------------------------------

namespace {

constexpr Ptr<TextureRef> hud_icons{0x800BDAC0};
constexpr Ptr<TexelOffset> hud_icon_cells{0x800BDAC8};  // [10]

bool is_unit(CpuState& cpu, Ptr<Actor> object) { return object && object_category(cpu, object) == kCategoryUnit; }

// The units of this kind have neither strength nor ammunition to show.
bool shows_nothing(CpuState& cpu, Ptr<Actor> unit) { return is_unit(cpu, unit) && unit->type->number == kUnitWaiting; }

void eng_hud_label_text_draw(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    if (!label->area && (!label->unit || shows_nothing(cpu, label->unit))) return;
    label->text_phase = (label->text_phase + 32) & 0xFFF;
    if (label->second_number >= 0)
        return eng_hud_numbers_print(cpu, label->shown, label->second_number, label->text_x, label->text_y, false);
    const Text digits = FIELD(label, digits);
    hud_tag_text(digits);
    sys_text_draw_ot(*hud_font, label->view, label->text_x, label->text_y, digits);
}

// How far its corners are from where they belong, as vertices: upper left, upper right, lower left, lower right.
struct Throb {
    std::array<u32, 4> icon{}, shadow{};
};

// The longer little is left, the faster it throbs.
Throb throb(HudLabel& label) {
    constexpr u16 kSlow = 52, kFast = 563;
    const bool is_strength = label.kind == kLabelStrength;
    const u16 left = is_strength ? u16(strength_left(*label.unit.get())) : u16(label.unit->ammunition);
    if (left > (is_strength ? 20 : 10)) {
        label.warning_time = 0;
        label.warning_rate = kSlow;
        return {};
    }
    if (label.warning_rate < kFast) label.warning_rate = u16(label.warning_time + kSlow);
    const SineCosine& angle = sine_table[u32(label.warning_rate) * label.warning_time & 0xFFF];
    if (*match_state != kMatchIsHeld) label.warning_time = (label.warning_time + 1) & 0x1FF;

    const s32 x = 5 * angle.sine >> 12, y = 5 * angle.cosine >> 12;
    if (is_strength) {  // it grows
        const s32 size = std::abs(x);
        const std::array<u32, 4> corners{packet_pair(-size, -size), packet_pair(size, -size), packet_pair(-size, size),
                                         packet_pair(size, size)};
        return {corners, corners};
    }
    const u32 down = packet_pair(x, y), up = packet_pair(x, -y);  // it sways
    return {{up, down, up, down}, {down, down, down, down}};
}

struct Box {
    s32 left, top, right, bottom;
};
void draw_icon(u32 command, const Box& box, const std::array<u32, 4>& offsets, u32 icon) {
    constexpr u32 kLastTexel = 31;
    const u32 u = u32(hud_icons->u + hud_icon_cells[icon].u), v = u32(hud_icons->v + hud_icon_cells[icon].v);
    const u32 texels = u | v << 8;
    const auto vertex = [&](s32 x, s32 y, u32 corner) { return packet_pair(x, y) + offsets[corner]; };
    ordering_draw(0, {command,                                                            //
                      vertex(box.left, box.top, 0), texels | u32(hud_icons->clut) << 16,  //
                      vertex(box.right, box.top, 1), (texels + kLastTexel) | u32(hud_icons->page) << 16,
                      vertex(box.left, box.bottom, 2), (texels + (kLastTexel << 8)) & 0xFFFF,
                      vertex(box.right, box.bottom, 3), (texels + (kLastTexel << 8 | kLastTexel)) & 0xFFFF});
}

void eng_hud_label_icon_draw(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    const HudTag tag(kHudLabelIcon, label);
    if (!label->area && !label->unit) return;
    if (label->kind != kLabelArea && shows_nothing(cpu, label->unit)) return;
    const bool can_warn = label->unit && label->kind != kLabelArea && label->kind != kLabelLevelsWon;
    const Throb offsets = can_warn ? throb(*label) : Throb{};

    const bool is_small = views_are_small();
    const s32 x = label->icon_x, y = label->icon_y;
    const s32 shadow_x = s16(x + label->shadow_x), shadow_y = s16(y + label->shadow_y);
    const Box icon = is_small ? Box{x, y - 14, x + 15, y} : Box{x, y - 29, x + 31, y};
    const Box shadow = is_small ? Box{shadow_x + 10, shadow_y - 13, shadow_x + 25, shadow_y + 2}
                                : Box{shadow_x + 21, shadow_y - 26, shadow_x + 52, shadow_y + 5};
    draw_icon(kDrawQuad | kDrawTextured | 0x808080, icon, offsets.icon, label->icon);
    draw_icon(kDrawQuad | kDrawTextured | kDrawBlended, shadow, offsets.shadow, label->icon);  // behind the icon
}

// Forgets a unit that is gone.
void eng_hud_label_follow_unit(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    if (label->unit && label->unit->id == -1) label->unit = {};
    if (label->area || is_unit(cpu, label->unit)) eng_hud_label_update(cpu, label);
}

}  // namespace

void eng_hud_label_draw(CpuState& cpu, Ptr<HudLabel> label) {
    cpu_enter(cpu);
    const HudTag tag(kHudLabel, label);
    if (label->kind == kLabelAmmunition && is_unit(cpu, label->unit)) {
        const u32 kind = label->unit->type->number;
        if (kind == kUnitFloater || kind == kUnitMegaFloater) return;  // they have no weapons
    }
    eng_hud_label_text_draw(cpu, label);
    eng_hud_label_icon_draw(cpu, label);
    eng_hud_label_follow_unit(cpu, label);
}

void eng_hud_label_icons_load() {
    constexpr Text kIcons{0x8005199C};
    constexpr s16 kCells[][2] = {{0, 96},  {64, 96}, {64, 64}, {0, 64}, {32, 96},
                                 {96, 64}, {32, 64}, {96, 96}, {0, 32}, {32, 32}};
    const Ptr<NamedTexture> texture = sys_tex_find(kIcons);
    eng_texref_from_image(hud_icons, texture, texture ? sys_tex_clut(texture) : Ptr<TexturePalette>{});
    for (u32 i = 0; i < std::size(kCells); ++i) {
        hud_icon_cells[i].u = kCells[i][0];
        hud_icon_cells[i].v = kCells[i][1];
    }
}

static const TranslatedFunctions functions(kEng, {
    {0x80091634, translated<eng_hud_label_reset>},
    {0x800916AC, translated<eng_hud_label_show_area>},
    {0x800916F0, translated<eng_hud_label_show_unit>},
    {0x80091774, translated<eng_hud_label_shift>},
    {0x800917F8, translated<eng_hud_label_set_kind>},
    {0x80091828, translated<eng_hud_label_place>},
    {0x80091A8C, translated<eng_hud_label_update>},
    {0x80091AAC, translated<eng_hud_label_follow_unit>},
    {0x80091B3C, translated<eng_hud_label_draw>},
    {0x80091BE0, translated<eng_hud_label_update>},
    {0x80091E04, translated<eng_hud_label_text_draw>},
    {0x80091EE4, translated<eng_hud_number_print>},
    {0x80091F58, translated<eng_hud_numbers_print>},
    {0x8009200C, translated<eng_hud_label_icon_draw>},
    {0x8009265C, translated<eng_hud_label_is_shown>},
    {0x8009268C, translated<eng_hud_scores_draw>},
    {0x80092850, translated<eng_hud_label_icons_load>},
});
