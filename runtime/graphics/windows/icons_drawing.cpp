// The prompts, drawn with GDI+: round buttons with letters, and key caps with the names of the keys that are bound.
#include "graphics/icons_atlas.h"

#include "host/key_labels.h"
#include "host/pads.h"
#include "host/windows/wide.h"

#include <windows.h>
#include <objidl.h>

#include <algorithm>

namespace Gdiplus {
using std::max;
using std::min;
}  // namespace Gdiplus
#include <gdiplus.h>

using namespace Gdiplus;

namespace {

// Letters that would be wider become narrower, and those that would be lower become higher.
struct TextLimits {
    REAL widest = 800, lowest = 0;
    REAL room = 0;  // above and below the middle, for marks
};

void draw_text(Graphics& canvas, const std::wstring& text, PointF centre, REAL size, Color fill, const Pen* outline,
               const TextLimits& limits = {}) {
    const FontFamily heavy(L"Arial Black"), *family = &heavy;
    FontFamily any;  // Wine may have neither of the others
    INT style = FontStyleRegular, found = 0;
    if (!heavy.IsAvailable()) {
        style = FontStyleBold;
        family = FontFamily::GenericSansSerif();
    }
    if (!family || !family->IsAvailable()) {
        InstalledFontCollection().GetFamilies(1, &any, &found);
        family = &any;
    }
    StringFormat centred;
    centred.SetAlignment(StringAlignmentCenter);
    centred.SetLineAlignment(StringAlignmentCenter);
    const auto add = [&](GraphicsPath& path, const std::wstring& letters) {
        path.AddString(letters.c_str(), INT(letters.size()), family, style, size,
                       RectF(centre.X - 400, centre.Y - 200, 800, 400), &centred);
        RectF bounds;  // of the strokes, which lie unevenly in the line that the font leaves for them
        path.GetBounds(&bounds);
        return bounds;
    };
    GraphicsPath path, capital;
    const RectF bounds = add(path, text), whole = add(capital, L"H");
    REAL wide = std::min(limits.widest / bounds.Width, 1.0f), high = std::max(limits.lowest / bounds.Height, 1.0f);
    const REAL middle = bounds.Y + bounds.Height / 2;
    if (limits.room > 0 && bounds.Height < 0.6f * whole.Height) {
        // In the middle a comma, a period and a quote would look alike: they are large, and as high as in a line.
        wide = high = 2;
        const REAL most = limits.room - bounds.Height;
        centre.Y += std::clamp(middle - whole.Y - whole.Height / 2, -most, most);
    }
    const Matrix to_centre(wide, 0, 0, high, centre.X - wide * (bounds.X + bounds.Width / 2), centre.Y - high * middle);
    path.Transform(&to_centre);
    if (outline) canvas.DrawPath(outline, &path);
    const SolidBrush brush(fill);
    canvas.FillPath(&brush, &path);
}

void add_rounded_rect(GraphicsPath& path, RectF box, REAL radius) {
    const REAL side = 2 * radius, right = box.X + box.Width - side, bottom = box.Y + box.Height - side;
    path.AddArc(box.X, box.Y, side, side, 180, 90);
    path.AddArc(right, box.Y, side, side, 270, 90);
    path.AddArc(right, bottom, side, side, 0, 90);
    path.AddArc(box.X, bottom, side, side, 90, 90);
    path.CloseFigure();
}

void fill_rounded_rect(Graphics& canvas, RectF box, REAL radius, Color colour) {
    GraphicsPath path;
    add_rounded_rect(path, box, radius);
    const SolidBrush brush(colour);
    canvas.FillPath(&brush, &path);
}

void draw_shoulder_button(Graphics& canvas, int icon, REAL width, REAL height) {
    constexpr const wchar_t* kNames[] = {L"LB", L"RB", L"LT", L"RT"};
    GraphicsPath face;
    add_rounded_rect(face, {8, 8, width - 16, height - 16}, 80);
    const SolidBrush dark(Color(0xFF343438));
    const Pen rim(Color(0xFF0C0C0C), 12);
    canvas.FillPath(&dark, &face);
    canvas.DrawPath(&rim, &face);
    draw_text(canvas, kNames[icon - kL1Icon], {width / 2, height / 2}, 170, Color(0xFFF0F0F0), nullptr);
}

bool draw_pad_button(Graphics& canvas, int icon, REAL width, REAL height) {
    if (icon >= kL1Icon) return draw_shoulder_button(canvas, icon, width, height), true;
    const REAL tall = height - 16, wide = (icon == kStartIcon ? std::min(width, height) : width) - 16;
    const RectF disc((width - wide) / 2, 8, wide, tall);
    const SolidBrush face(Color(0xFF343438)), shine(Color(0x3CFFFFFF));
    const Pen rim(Color(0xFF0C0C0C), 12);
    canvas.FillEllipse(&face, disc);
    canvas.DrawEllipse(&rim, disc);
    canvas.FillEllipse(&shine, RectF(disc.X + 0.18f * wide, disc.Y + 0.08f * tall, 0.64f * wide, 0.3f * tall));

    if (icon == kStartIcon) {  // three bars
        const REAL size = std::min(wide, tall), length = 0.46f * size, thickness = 0.085f * size;
        for (int bar = -1; bar <= 1; ++bar) {
            const REAL middle = height / 2 + REAL(bar) * 0.17f * size;
            fill_rounded_rect(canvas, {(width - length) / 2, middle - thickness / 2, length, thickness}, thickness / 2,
                              Color(0xFFF0F0F0));
        }
        return true;
    }
    constexpr ARGB kColours[] = {0xFF6EC832, 0xFFEB3C32, 0xFF3282F0, 0xFFFAC81E};
    Pen outline(Color(0xFF0A0A0A), 14);
    outline.SetLineJoin(LineJoinRound);
    draw_text(canvas, std::wstring(1, L"ABXY"[icon]), {width / 2, height / 2}, 150, Color(kColours[icon]), &outline);
    return true;
}

bool draw_key_cap(Graphics& canvas, int icon, REAL width, REAL height) {
    constexpr u16 kButtons[kIconCount] = {kPadCross, kPadCircle, kPadSquare, kPadTriangle, kPadStart,
                                          kPadL1,    kPadR1,     kPadL2,     kPadR2};
    const std::wstring label = wide(key_label(kButtons[icon])).substr(0, 7);
    if (label.empty()) return false;
    GraphicsPath side;
    add_rounded_rect(side, {14, 14, width - 28, height - 28}, 40);
    const SolidBrush grey(Color(0xFF96969E));
    const Pen rim(Color(0xFF101014), 10);
    canvas.FillPath(&grey, &side);
    fill_rounded_rect(canvas, {28, 24, width - 56, height - 68}, 30, Color(0xFFEEEEF2));
    canvas.DrawPath(&rim, &side);

    const REAL fitting = 420 / REAL(label.size()) * width / 384;
    const REAL size = label.size() > 1 ? std::min(fitting, 150.0f) : 150;
    const TextLimits word{width - 80, 92};  // or SPACE could not be read
    draw_text(canvas, label, {width / 2, (height - 68) / 2 + 24}, size, Color(0xFF18181C), nullptr,
              label.size() > 1 ? word : TextLimits{.room = 76});
    return true;
}

void draw_cell(Graphics& canvas, int slot, IconAtlas& atlas) {
    const int column = slot % kIconColumns, row = slot / kIconColumns;
    if (column >= kIconCount) return;
    constexpr REAL kCell = kIconCell;
    // How wide the game's sprites are on the screen, whose columns are half as wide as its rows are high.
    const REAL stretch = column < kStartIcon ? 1 : column == kStartIcon ? 1.5f : 1.6f;
    const GraphicsState state = canvas.Save();
    canvas.SetClip(RectF(kCell * REAL(column), kCell * REAL(row), kCell, kCell));
    canvas.TranslateTransform(kCell * REAL(column), kCell * REAL(row));
    canvas.ScaleTransform(1 / stretch, 1);
    atlas.drawn[slot] = (row == 0 ? draw_pad_button : draw_key_cap)(canvas, column, kCell * stretch, kCell);
    canvas.Restore(state);
}

}  // namespace

std::optional<IconAtlas> icons_draw_atlas() {
    ULONG_PTR token = 0;
    const GdiplusStartupInput input;
    if (GdiplusStartup(&token, &input, nullptr) != Ok) return std::nullopt;
    IconAtlas atlas;
    {
        constexpr INT kWidth = kIconCell * kIconColumns, kHeight = kIconCell * kIconRows;
        Bitmap picture(kWidth, kHeight, kWidth * 4, PixelFormat32bppPARGB,
                       reinterpret_cast<BYTE*>(atlas.pixels.data()));
        Graphics canvas(&picture);
        canvas.SetSmoothingMode(SmoothingModeAntiAlias);
        canvas.SetPixelOffsetMode(PixelOffsetModeHalf);
        for (int slot = 0; slot < int(atlas.drawn.size()); ++slot) draw_cell(canvas, slot, atlas);
        canvas.Flush(FlushIntentionSync);
    }
    GdiplusShutdown(token);
    return atlas;
}
