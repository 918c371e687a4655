// Direct2D and DirectWrite.
#include "launcher/widgets/drawing.h"

#include "host/environment.h"
#include "host/pictures.h"
#include "host/windows/wide.h"
#include "launcher/widgets/canvas.h"

#include <d2d1.h>
#include <dwrite.h>
#include <wincodec.h>
#include <wrl/client.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <compare>
#include <initializer_list>
#include <map>
#include <unordered_map>

using Microsoft::WRL::ComPtr;

namespace {

struct Bitmap {
    ComPtr<ID2D1Bitmap> bitmap;
    bool used;  // in this frame; the others are let go at its end
};

// Wine's Direct2D draws the edges of shapes jagged. There everything is drawn larger, and shrunk at the end of the
// frame.
bool edges_are_jagged() {
    // Wine's ntdll exports this function, that of Windows does not. Looked up once, as the answer
    // cannot change while the program runs.
    static const bool wine = GetProcAddress(GetModuleHandleW(L"ntdll.dll"), "wine_get_version") != nullptr;
    return wine;
}

// A surface to draw on, with the things that belong to its render target and are lost with it.
// Where edges are smooth, target and output are the same object; otherwise target is the larger
// one, and output only receives the finished frame.
struct Canvas {
    ComPtr<ID2D1RenderTarget> output;  // the window or a picture
    ComPtr<ID2D1BitmapRenderTarget> larger;
    ComPtr<ID2D1RenderTarget> target;    // drawn to: one of the two
    ComPtr<ID2D1SolidColorBrush> brush;  // recoloured for every shape
    // By the image's number. Bitmaps are tied to the render target that made them, so each canvas
    // has its own and they go when it is emptied.
    std::unordered_map<u64, Bitmap> bitmaps;

    // Starts from an empty canvas and makes the brush last. A canvas with a brush is therefore
    // complete, which is what ui_begin_frame() checks.
    bool open(ComPtr<ID2D1RenderTarget> drawn_to) {
        *this = {};
        target = output = std::move(drawn_to);
        if (edges_are_jagged()) {
            const D2D1_SIZE_F size = output->GetSize();
            const D2D1_SIZE_U pixels = output->GetPixelSize();
            // The same size in DIPs with twice the pixels each way: a window of 1040 by 680 pixels
            // gets 2080 by 1360, and the coordinates of all drawing stay as they are.
            if (FAILED(output->CreateCompatibleRenderTarget(size, {pixels.width * 2, pixels.height * 2}, &larger)))
                return false;
            target = larger;
        }
        target->SetTextAntialiasMode(D2D1_TEXT_ANTIALIAS_MODE_GRAYSCALE);
        return SUCCEEDED(target->CreateSolidColorBrush(D2D1::ColorF(0), &brush));
    }

    // Ends the frame and, if it was drawn larger, shrinks it into the output in a second pass.
    // Either way the result is that of the output's EndDraw(), from which ui_end_frame() learns
    // that the device is lost.
    HRESULT end_draw() {
        const HRESULT drawn = target->EndDraw();
        if (!larger) return drawn;
        const D2D1_SIZE_F size = output->GetSize();
        ComPtr<ID2D1Bitmap> bitmap;
        larger->GetBitmap(&bitmap);
        output->BeginDraw();
        output->DrawBitmap(bitmap.Get(), D2D1::RectF(0, 0, size.width, size.height));
        return output->EndDraw();
    }
};

struct TextFormat {
    ComPtr<IDWriteTextFormat> format;
    ComPtr<IDWriteInlineObject> ellipsis;
};

// The key of the layout cache: everything that layout_of() builds into a layout. Position and
// colour are missing because they are given only when drawing, so equal texts in different places
// share one layout. The members' order is the map's order; a width or height that is not a number
// would break it.
struct TextPlace {
    std::string text;
    TextFormatSlot slot;
    float width, height;
    TextAlign align;
    bool wrap;
    friend auto operator<=>(const TextPlace&, const TextPlace&) = default;
};
struct TextLayout {
    ComPtr<IDWriteTextLayout> layout;
    bool used;  // in this frame; the others are let go at its end
};

// All state of this drawing code, from ui_init() to ui_shutdown(). Factories, text formats,
// layouts and icon geometries do not depend on a device and survive the loss of the window's
// target; only what is in a canvas has to be made again.
struct Kit {
    HWND window = nullptr;
    float dpi = 96;
    ComPtr<ID2D1Factory> factory;
    ComPtr<IDWriteFactory> text;
    ComPtr<ID2D1StrokeStyle> round_ends;
    std::array<TextFormat, kTextFormatCount> formats;
    std::map<TextPlace, TextLayout> layouts;
    std::array<ComPtr<ID2D1PathGeometry>, std::size_t(Icon::count)> icons;
    Canvas window_canvas, picture_canvas;
    // Points into this object itself, so a Kit must not be copied or moved.
    Canvas* canvas = &window_canvas;
    bool resized = false;  // the window's canvas is of another size now
    bool unseen = false;   // this frame only moves things on, and need not be drawn
    s64 last_frame = 0;    // performance counter

    bool offscreen() const { return canvas == &picture_canvas; }
};
Kit* kit;

// --- Conversions ---------------------------------------------------------------------------------------

D2D1_RECT_F edges(UiRect rect) { return D2D1::RectF(rect.x, rect.y, rect.right(), rect.bottom()); }

// Colours are 0xAARRGGBB: 0xFF336699 becomes red 0.2, green 0.4, blue 0.6, opaque. There is one
// brush for each canvas, so the result holds only until the next call: two colours cannot be held
// at once.
ID2D1Brush* brush(Colour colour) {
    const auto channel = [&](int shift) { return float(colour >> shift & 0xFF) / 255; };
    kit->canvas->brush->SetColor(D2D1::ColorF(channel(16), channel(8), channel(0), channel(24)));
    return kit->canvas->brush.Get();
}

// In pixels, not DIPs.
D2D1_SIZE_U client_size() {
    RECT client{};
    GetClientRect(kit->window, &client);
    return D2D1::SizeU(UINT32(client.right), UINT32(client.bottom));
}

// --- Text formats --------------------------------------------------------------------------------------

using Families = std::initializer_list<const wchar_t*>;

// The first that is installed. The last ones are for Windows programs on other systems.
const wchar_t* installed_family(IDWriteFontCollection* fonts, Families families) {
    for (const wchar_t* family : families) {
        UINT32 index;
        BOOL exists = FALSE;
        if (SUCCEEDED(fonts->FindFamilyName(family, &index, &exists)) && exists) return family;
    }
    // A name is enough here even if that family is missing too: CreateTextFormat() does not fail
    // for an unknown one.
    return L"Segoe UI";
}

bool make_text_formats() {
    ComPtr<IDWriteFontCollection> fonts;
    if (FAILED(kit->text->GetSystemFontCollection(&fonts, FALSE))) return false;
    const auto family = [&](const wchar_t* wanted) {
        return installed_family(fonts.Get(), {wanted, L"Segoe UI", L"Open Sans", L"DejaVu Sans"});
    };
    // These point to string literals, so they stay good after the lists they were chosen from are
    // gone.
    const wchar_t* const text = family(L"Segoe UI Variable Text");
    const wchar_t* const display = family(L"Segoe UI Variable Display");
    const wchar_t* const black = family(L"Segoe UI Black");
    // In the order of TextFormatSlot, by which layout_of() picks a format. The headless drawing
    // has the same sizes in a table of its own, to be changed along with this one.
    const struct {
        const wchar_t* family;
        float size;
        int weight;
    } slots[kTextFormatCount] = {{text, 15, 400},    {text, 13, 400},    {text, 14, 600},
                                 {text, 12, 600},    {text, 16, 600},    {display, 22, 600},
                                 {display, 30, 600}, {display, 42, 700}, {black, 27, 900}};
    for (int i = 0; i < kTextFormatCount; ++i) {
        TextFormat& made = kit->formats[i];
        if (FAILED(kit->text->CreateTextFormat(slots[i].family, nullptr, DWRITE_FONT_WEIGHT(slots[i].weight),
                                               DWRITE_FONT_STYLE_NORMAL, DWRITE_FONT_STRETCH_NORMAL, slots[i].size,
                                               L"en-us", &made.format)) ||
            FAILED(kit->text->CreateEllipsisTrimmingSign(made.format.Get(), &made.ellipsis)))
            return false;
    }
    return true;
}

// --- Icons ---------------------------------------------------------------------------------------------

D2D1_POINT_2F point(IconPoint at) { return D2D1::Point2F(at.x, at.y); }

// Keeps the icon's own units, as ui_draw_icon() scales while drawing: one geometry serves every
// size. Null if Direct2D fails.
ComPtr<ID2D1PathGeometry> icon_geometry(const IconShape& shape) {
    ComPtr<ID2D1PathGeometry> geometry;
    ComPtr<ID2D1GeometrySink> sink;
    if (FAILED(kit->factory->CreatePathGeometry(&geometry)) || FAILED(geometry->Open(&sink))) return nullptr;
    for (const IconShape::Figure& figure : shape.figures) {
        sink->BeginFigure(point(figure.start), shape.filled ? D2D1_FIGURE_BEGIN_FILLED : D2D1_FIGURE_BEGIN_HOLLOW);
        for (const IconShape::Curve& curve : figure.curves) {
            // Icons mark a straight line by a second control point that lies on the end. A real
            // curve with that property would be drawn straight as well.
            const bool straight = curve.control2.x == curve.end.x && curve.control2.y == curve.end.y;
            if (straight) sink->AddLine(point(curve.end));
            else sink->AddBezier({point(curve.control1), point(curve.control2), point(curve.end)});
        }
        sink->EndFigure(figure.closed ? D2D1_FIGURE_END_CLOSED : D2D1_FIGURE_END_OPEN);
    }
    // A sink reports errors of the calls above only when it is closed, so this one check covers
    // them.
    return SUCCEEDED(sink->Close()) ? geometry : nullptr;
}

// --- Pictures ------------------------------------------------------------------------------------------

ID2D1Bitmap* bitmap_of(const UiImage& image) {
    const RgbaPicture& picture = image.picture;
    Bitmap& entry = kit->canvas->bitmaps[image.number];
    entry.used = true;
    if (entry.bitmap) return entry.bitmap.Get();
    std::vector<u32> premultiplied;
    premultiplied.reserve(picture.pixels.size());
    // The picture has red in the lowest byte, while Direct2D gets blue there and wants the colours
    // multiplied by alpha. Half transparent red, 0x800000FF, has 255 * 128 / 255 = 128 left of its
    // red and becomes 0x80800000.
    for (const u32 pixel : picture.pixels) {
        const u32 alpha = pixel >> 24;
        const auto channel = [&](int shift) { return (pixel >> shift & 0xFF) * alpha / 255; };
        premultiplied.push_back(alpha << 24 | channel(0) << 16 | channel(8) << 8 | channel(16));
    }
    const auto format = D2D1::PixelFormat(DXGI_FORMAT_B8G8R8A8_UNORM, D2D1_ALPHA_MODE_PREMULTIPLIED);
    // At 96 dpi a pixel of the picture is one DIP, which the scale in ui_draw_image() relies on.
    kit->canvas->target->CreateBitmap(D2D1::SizeU(picture.width, picture.height), premultiplied.data(),
                                      picture.width * 4, D2D1::BitmapProperties(format, 96, 96), &entry.bitmap);
    return entry.bitmap.Get();
}

template <class Entries>
void forget_unused(Entries& entries) {
    // First drops what the ended frame did not touch, then clears the marks so that the next frame
    // has to set them again. The other order would drop everything.
    std::erase_if(entries, [](const auto& entry) { return !entry.second.used; });
    for (auto& [key, entry] : entries) entry.used = false;
}

// --- Window --------------------------------------------------------------------------------------------

bool make_window_target() {
    auto properties = D2D1::RenderTargetProperties();
    // With this, drawing takes DIPs: at 144 dpi one DIP covers 1.5 pixels.
    properties.dpiX = properties.dpiY = kit->dpi;
    ComPtr<ID2D1HwndRenderTarget> target;
    return SUCCEEDED(kit->factory->CreateHwndRenderTarget(
               properties, D2D1::HwndRenderTargetProperties(kit->window, client_size()), &target)) &&
           kit->window_canvas.open(target);
}

void drop_window_target() { kit->window_canvas = {}; }

// Stores the present count while taking the one before. At the first frame that one is 0 and the
// difference is the counter's whole value, which the clamp brings down to 0.1 s.
double seconds_since_last_frame() {
    constexpr double kLongest = 0.1;  // after a pause, animations go on where they were
    LARGE_INTEGER frequency, now;
    QueryPerformanceFrequency(&frequency);
    QueryPerformanceCounter(&now);
    const double seconds =
        double(now.QuadPart - std::exchange(kit->last_frame, now.QuadPart)) / double(frequency.QuadPart);
    return std::clamp(seconds, 0.0, kLongest);
}

}  // namespace

// Without a window there is no window target, and only ui_save_png() has something to draw on. The
// kit is set even when this fails, so ui_shutdown() is still needed to free it.
bool ui_init(void* window, float dpi) {
    kit = new Kit;
    kit->window = static_cast<HWND>(window);
    kit->dpi = dpi;
    const auto round = D2D1::StrokeStyleProperties(D2D1_CAP_STYLE_ROUND, D2D1_CAP_STYLE_ROUND, D2D1_CAP_STYLE_ROUND,
                                                   D2D1_LINE_JOIN_ROUND);
    if (FAILED(D2D1CreateFactory(D2D1_FACTORY_TYPE_SINGLE_THREADED, IID_PPV_ARGS(&kit->factory))) ||
        FAILED(DWriteCreateFactory(DWRITE_FACTORY_TYPE_SHARED, __uuidof(IDWriteFactory),
                                   reinterpret_cast<IUnknown**>(kit->text.GetAddressOf()))) ||
        FAILED(kit->factory->CreateStrokeStyle(round, nullptr, 0, &kit->round_ends)) || !make_text_formats())
        return false;
    return !window || make_window_target();
}

// Leaves the pointer null, which ui_set_dpi() checks for; a second call deletes nothing.
void ui_shutdown() { delete std::exchange(kit, nullptr); }

void ui_set_dpi(float dpi) {
    if (!kit) return;
    kit->dpi = dpi;
    kit->resized = true;  // a frame may be under way: the next one sees to it
}

// --- The frame -----------------------------------------------------------------------------------------

// Null: nobody will see this frame.
static ID2D1RenderTarget* surface() { return kit->unseen ? nullptr : kit->canvas->target.Get(); }

bool ui_begin_frame() {
    if (!kit->offscreen()) {
        // Dropping comes before the check for a brush, so that the target is made again within the
        // same frame, with the new size and dpi. The same check brings back a target that was lost
        // or could not be made earlier.
        if (std::exchange(kit->resized, false)) drop_window_target();
        if (!kit->window_canvas.brush && !make_window_target()) return false;
        const D2D1_SIZE_U pixels = client_size();
        // 1560 pixels at 144 dpi are 1040 DIPs. Set before the page is laid out, which happens
        // between this call and ui_end_frame().
        ui_window_width = float(pixels.width) * 96 / kit->dpi;
        ui_window_height = float(pixels.height) * 96 / kit->dpi;
    }
    // Also for frames that are not drawn, since they are run to move animations on. Frames for a
    // picture count as a second each, whatever time they take.
    ui_begin_frame_state(kit->offscreen() ? 1 : seconds_since_last_frame(), kit->offscreen());
    if (ID2D1RenderTarget* const target = surface()) {
        target->BeginDraw();
        target->SetTransform(D2D1::Matrix3x2F::Identity());
        // ColorF takes the red, green and blue bits here and adds an alpha of 1 itself, so the
        // mask removes the colour's own alpha.
        target->Clear(D2D1::ColorF(kBackground & 0xFFFFFF));
    }
    return true;
}

void ui_end_frame() {
    // An unseen frame had no BeginDraw(), so it must have no EndDraw() either.
    const bool lost = surface() && kit->canvas->end_draw() == HRESULT(D2DERR_RECREATE_TARGET);
    // Needed after every frame, drawn or not: it clears the input's edges, which would otherwise
    // act again in the next one.
    const bool wants_more = ui_end_input_frame();
    // Only those of the canvas in use: the other one's bitmaps had no chance to be marked in this
    // frame.
    forget_unused(kit->canvas->bitmaps);
    forget_unused(kit->layouts);
    // A picture has no window to repaint; ui_save_png() decides how many frames it gets.
    if (kit->offscreen()) return;
    if (lost) drop_window_target();
    // Asks for another paint instead of drawing at once. After a loss this is needed even if
    // nothing moves, because the frame did not reach the screen.
    if (lost || wants_more) InvalidateRect(kit->window, nullptr, FALSE);
}

// --- Shapes --------------------------------------------------------------------------------------------

void ui_fill_rect(UiRect rect, Colour colour, float radius) {
    ID2D1RenderTarget* const target = surface();
    if (!target) return;
    if (radius > 0) target->FillRoundedRectangle({edges(rect), radius, radius}, brush(colour));
    else target->FillRectangle(edges(rect), brush(colour));
}

void ui_stroke_rect(UiRect rect, Colour colour, float radius, float width) {
    ID2D1RenderTarget* const target = surface();
    if (!target) return;
    // Direct2D centres a line on the edge it follows. Moved in by half its width, it stays inside
    // the rectangle: at 100 wide with a line of 2, the path starts 1 further in and is 98 wide.
    // The radius shrinks by the same half, so that the outer edge keeps the rounding asked for.
    const float inset = width / 2;
    const D2D1_RECT_F line = edges({rect.x + inset, rect.y + inset, rect.width - width, rect.height - width});
    if (radius > 0) target->DrawRoundedRectangle({line, radius - inset, radius - inset}, brush(colour), width);
    else target->DrawRectangle(line, brush(colour), width);
}

void ui_fill_circle(float x, float y, float radius, Colour colour) {
    if (ID2D1RenderTarget* const target = surface()) target->FillEllipse({{x, y}, radius, radius}, brush(colour));
}

void ui_draw_line(float x1, float y1, float x2, float y2, Colour colour, float width) {
    if (ID2D1RenderTarget* const target = surface()) target->DrawLine({x1, y1}, {x2, y2}, brush(colour), width);
}

void ui_push_clip(UiRect rect) {
    // Before the test for a surface, because ui_hovered() needs the clips in unseen frames too.
    ui_clips.push_back(rect);
    if (ID2D1RenderTarget* const target = surface())
        target->PushAxisAlignedClip(edges(rect), D2D1_ANTIALIAS_MODE_ALIASED);
}
// Must match a ui_push_clip() of the same frame: Direct2D reports an error from EndDraw() if clips
// are left over or missing.
void ui_pop_clip() {
    ui_clips.pop_back();
    if (ID2D1RenderTarget* const target = surface()) target->PopAxisAlignedClip();
}

void ui_draw_icon(Icon icon, UiRect rect, Colour colour, float size) {
    constexpr float kUnits = 24, kLineWidth = 1.6f;
    ID2D1RenderTarget* const target = surface();
    if (!target || icon == Icon::none) return;
    const IconShape& shape = icon_shape(icon);
    auto& geometry = kit->icons[std::size_t(icon)];
    // Made at the first use. A geometry belongs to the factory and not to a render target, so both
    // canvases can share it and it outlives a lost device.
    if (!geometry) geometry = icon_geometry(shape);
    if (!geometry) return;
    // Centres the icon: a size of 20 in a rectangle 40 wide at x = 100 starts at 110.
    const float x = rect.x + (rect.width - size) / 2, y = rect.y + (rect.height - size) / 2;
    // Scaled first, then moved; the other way round the position would be scaled too. Lines scale
    // along: 1.6 units wide, they are 1 DIP wide at a size of 15.
    target->SetTransform(D2D1::Matrix3x2F::Scale(size / kUnits, size / kUnits) * D2D1::Matrix3x2F::Translation(x, y));
    if (shape.filled) target->FillGeometry(geometry.Get(), brush(colour));
    else target->DrawGeometry(geometry.Get(), brush(colour), kLineWidth, kit->round_ends.Get());
    // All other drawing gives its coordinates in the page's own DIPs and sets no transform, so
    // this one must not stay.
    target->SetTransform(D2D1::Matrix3x2F::Identity());
}

void ui_draw_image(const UiImage& image, UiRect rect, float radius) {
    ID2D1RenderTarget* const target = surface();
    const RgbaPicture& picture = image.picture;
    if (!target) return;
    // Direct2D reads width * height pixels from the array, so a picture with fewer is not drawn.
    // The product is taken as size_t, wide enough for large pictures.
    if (!picture.width || !picture.height || picture.pixels.size() < std::size_t(picture.width) * picture.height)
        return;
    ID2D1Bitmap* bitmap = bitmap_of(image);
    if (!bitmap) return;
    ComPtr<ID2D1BitmapBrush> pattern;
    // DrawBitmap() knows no round corners, so a rounded rectangle is filled with the picture as
    // its brush. If that brush cannot be made, the picture is still drawn, with square corners.
    if (radius > 0 && SUCCEEDED(target->CreateBitmapBrush(bitmap, &pattern))) {
        // A brush begins at the target's origin and not at the shape it fills. For a picture 64
        // wide in a rectangle 32 wide at x = 100, it is scaled by 0.5 and then moved by 100.
        pattern->SetTransform(
            D2D1::Matrix3x2F::Scale(rect.width / float(picture.width), rect.height / float(picture.height)) *
            D2D1::Matrix3x2F::Translation(rect.x, rect.y));
        target->FillRoundedRectangle({edges(rect), radius, radius}, pattern.Get());
    } else {
        target->DrawBitmap(bitmap, edges(rect), 1, D2D1_BITMAP_INTERPOLATION_MODE_LINEAR);
    }
}

// --- Text ----------------------------------------------------------------------------------------------

// Laying text out takes long, and most of it stays as it is from frame to frame.
static IDWriteTextLayout* layout_of(const TextPlace& place) {
    // Indexed by TextAlign, so the order here has to follow that of its values.
    constexpr DWRITE_TEXT_ALIGNMENT kAlignments[] = {DWRITE_TEXT_ALIGNMENT_LEADING, DWRITE_TEXT_ALIGNMENT_CENTER,
                                                     DWRITE_TEXT_ALIGNMENT_TRAILING};
    constexpr DWRITE_TRIMMING kWhole{}, kAtCharacter{DWRITE_TRIMMING_GRANULARITY_CHARACTER, 0, 0};
    // Adds an empty entry if there is none. When the layout cannot be made the entry stays empty,
    // and the next call with the same key tries again.
    TextLayout& entry = kit->layouts[place];
    entry.used = true;
    if (entry.layout) return entry.layout.Get();
    const auto& [format, ellipsis] = kit->formats[place.slot];
    const std::wstring characters = wide(place.text);
    if (FAILED(kit->text->CreateTextLayout(characters.data(), UINT32(characters.size()), format.Get(), place.width,
                                           place.height, &entry.layout)))
        return nullptr;
    const bool wrap = place.wrap;
    entry.layout->SetTextAlignment(kAlignments[place.align]);
    // Wrapped text starts at the top of its rectangle; a single line is centred in the height.
    entry.layout->SetParagraphAlignment(wrap ? DWRITE_PARAGRAPH_ALIGNMENT_NEAR : DWRITE_PARAGRAPH_ALIGNMENT_CENTER);
    entry.layout->SetWordWrapping(wrap ? DWRITE_WORD_WRAPPING_WRAP : DWRITE_WORD_WRAPPING_NO_WRAP);
    // A single line that is too wide is cut between characters and ends in the ellipsis of its
    // format. Wrapped text is not trimmed.
    entry.layout->SetTrimming(wrap ? &kWhole : &kAtCharacter, wrap ? nullptr : ellipsis.Get());
    return entry.layout.Get();
}

static void draw_text(const TextPlace& place, float x, float y, Colour colour) {
    ID2D1RenderTarget* const target = surface();
    // Leaves before layout_of(), so unseen frames lay out only the texts that are measured.
    if (!target) return;
    if (IDWriteTextLayout* const layout = layout_of(place))
        target->DrawTextLayout({x, y}, layout, brush(colour), D2D1_DRAW_TEXT_OPTIONS_CLIP);
}

void ui_draw_text(std::string_view text, UiRect rect, TextFormatSlot slot, Colour colour, TextAlign align) {
    draw_text({std::string(text), slot, rect.width, rect.height, align, false}, rect.x, rect.y, colour);
}
void ui_draw_wrapped_text(std::string_view text, UiRect rect, TextFormatSlot slot, Colour colour, TextAlign align) {
    draw_text({std::string(text), slot, rect.width, rect.height, align, true}, rect.x, rect.y, colour);
}

// Needs no surface, so pages are laid out the same in unseen frames. A width of 0 means no limit.
// The large height is part of the cache key, so a text that is measured and drawn usually has two
// layouts. If no layout can be made, all measures are 0.
static DWRITE_TEXT_METRICS measure(std::string_view text, TextFormatSlot slot, float width, bool wrap) {
    constexpr float kEndless = 10000;
    DWRITE_TEXT_METRICS metrics{};
    if (IDWriteTextLayout* const layout =
            layout_of({std::string(text), slot, width ? width : kEndless, kEndless, kLeft, wrap}))
        layout->GetMetrics(&metrics);
    return metrics;
}

float ui_text_width(std::string_view text, TextFormatSlot slot) {
    // Counts spaces at the end, which the plain width leaves out: "a " is wider than "a".
    return measure(text, slot, 0, false).widthIncludingTrailingWhitespace;
}
float ui_text_height(std::string_view text, TextFormatSlot slot, float width) {
    return measure(text, slot, width, true).height;
}

// --- Into a picture ------------------------------------------------------------------------------------

static bool write_png(const std::string& path, IWICBitmap& bitmap, UINT width, UINT height) {
    std::vector<u32> pixels(std::size_t(width) * height);
    if (FAILED(bitmap.CopyPixels(nullptr, width * 4, UINT(pixels.size() * 4), reinterpret_cast<BYTE*>(pixels.data()))))
        return false;
    // Swaps red and blue, as the bitmap has blue in the lowest byte and the PNG writer gets red
    // there: 0xFF336699 becomes 0xFF996633.
    for (u32& pixel : pixels) pixel = (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
    return platform_write_png(path, pixels.data(), width, height, width * 4);
}

// Runs the page `count` times and draws only the last run, the ones before letting animations and
// layout settle. Works without a window, but needs a kit made by ui_init().
bool ui_save_png(const std::string& path, void (*frame)(), int count) {
    const float dpi = float(environment_number("VG_LAUNCHER_DPI", 144));
    // At the default of 144 dpi, a page of 1040 by 680 DIPs becomes 1560 by 1020 pixels.
    const UINT width = UINT(std::lround(ui_window_width * dpi / 96));
    const UINT height = UINT(std::lround(ui_window_height * dpi / 96));
    ComPtr<IWICImagingFactory> imaging;
    ComPtr<IWICBitmap> bitmap;
    ComPtr<ID2D1RenderTarget> target;
    const auto properties = D2D1::RenderTargetProperties(
        D2D1_RENDER_TARGET_TYPE_SOFTWARE, D2D1::PixelFormat(DXGI_FORMAT_B8G8R8A8_UNORM, D2D1_ALPHA_MODE_PREMULTIPLIED),
        dpi, dpi);
    if (FAILED(CoCreateInstance(CLSID_WICImagingFactory, nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&imaging))) ||
        FAILED(imaging->CreateBitmap(width, height, GUID_WICPixelFormat32bppPBGRA, WICBitmapCacheOnLoad, &bitmap)) ||
        FAILED(kit->factory->CreateWicBitmapRenderTarget(bitmap.Get(), properties, &target)) ||
        !kit->picture_canvas.open(target))
        return false;
    // Every drawing function reaches its target through this pointer, so from here on they all
    // draw into the picture.
    kit->canvas = &kit->picture_canvas;
    for (int left = count; left > 0; --left) {
        // With a count of 3, `left` is 3, 2, 1 and the frames are unseen, unseen, drawn. The last
        // round leaves the flag false, as the window's frames need it.
        kit->unseen = left > 1;
        frame();
    }
    // Back to the window before the picture's canvas is emptied, or the next paint would find a
    // canvas without a target.
    kit->canvas = &kit->window_canvas;
    kit->picture_canvas = {};
    // The canvas and this pointer both held the render target. It is let go before the pixels are
    // read; the bitmap has its own reference and stays.
    target.Reset();
    return write_png(path, *bitmap.Get(), width, height);
}
