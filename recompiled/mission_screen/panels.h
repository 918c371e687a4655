// Windows with icons over the scene.
#pragma once
#include "mission_screen/pictures.h"
#include "sdk/drawing/gpu_library.h"

struct RotPanel;

// Where an item's caption stands
struct CaptionPlace {
    Ram<s16> x;      // from the window's
    Ram<s16> y;      // from the window's
    Ram<s16> width;  // lines are broken there
    Ram<u16> unused;
};
static_assert(sizeof(CaptionPlace) == 8);

// An icon in a RotPanel
struct RotPanelItem {
    Ram<s16> x;            // centre of the icon on the screen
    Ram<s16> y;            // centre of the icon on the screen
    Ram<u32> is_selected;  // has the blinking frame and shows its caption
    RotPicture picture;    // of the icon; set, but drawn by nobody
    Ram<u16> texture;      // number of the icon in textures
    Ram<u16> page;         // on which it lies
    Ram<Text> caption;     // 0 none
    Ram<Ptr<RotPanel>> panel;
    Ram<s32> kind;  // 0 saves the game, 1 lesson, 2 result, -1 figure: also chooses the caption texts
    CaptionPlace caption_place;
};
static_assert(sizeof(RotPanelItem) == 44);

enum RotPanelState : u16 { kPanelIsHidden, kPanelIsOpen, kPanelOpens, kPanelCloses };

// A window with icons over the scene
struct RotPanel {
    Ram<u32> colour;  // of the background, 0x00bbggrr
    Ram<Text> title;  // set, but shown by nobody
    GpuRect window;   // when it is open
    GpuRect visible;  // what of the window has unrolled
    Ram<u32> unused[2];
    Ram<u16> unused2;
    Ram<RotPanelState> state;
    Ram<u8> text[32];        // number or time that is being drawn
    RotPanelItem items[10];  // the mission panel has 7, the training panel 9
    Ram<u16> item_count;
    Ram<u16> selected;  // the item
    Ram<u16> page_count;
    Ram<u16> page;  // that is shown
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(RotPanel) == 520);

inline constexpr Ptr<VirtualSlot> panel_vtable{0x800C1EF4};  // [4]
inline constexpr Ptr<Ram<u32>> highlight_phase{0x800CD510};  // 0 to 63, brightest at 32

constexpr GameMethod<void(CpuState&, Ptr<RotPanel> panel)> panel_input{1};

// Makes a hidden panel with one page.
constexpr GameRoutine<Ptr<RotPanel>(Ptr<RotPanel> panel)> rot_panel_construct{0x800C8EEC};
// Destroys it; flag 1 frees its record.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel, u32 flags)> rot_panel_destroy{0x800C8F44};
// Lets it unroll or roll up.
constexpr GameRoutine<void(Ptr<RotPanel> panel, bool is_open)> rot_panel_set_open{0x800C8FA0};
// A frame: it unrolls, turns pages, takes input.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel, u32 command)> rot_panel_step{0x800C9148};
// Draws its background; rectangle null: what has unrolled.
constexpr GameRoutine<void(Ptr<RotPanel> panel, Ptr<GpuRect> rectangle, bool is_translucent)> rot_panel_fill{
    0x800C9428};

// --- Icons -----------------------------------------------------------------------------------------
// Draws all icons, the selected one brighter.
constexpr GameRoutine<void(Ptr<RotPanel> panel)> rot_panel_draw_items{0x800CA9A8};
// Draws an icon, if it lies on the page shown; selected: with frame and caption.
constexpr GameRoutine<void(Ptr<RotPanelItem> item, u32 colour)> rot_panel_draw_item{0x800CAADC};
// Draws the blinking frame around an icon.
constexpr GameRoutine<void(Ptr<RotPanelItem> item)> rot_item_draw_highlight{0x800CABC0};
// Draws a figure on an icon.
constexpr GameRoutine<void(Ptr<RotPanelItem> item, Text text)> rot_item_draw_text{0x800CAE0C};
// Draws an icon's caption.
constexpr GameRoutine<void(Ptr<RotPanelItem> item)> rot_item_draw_caption{0x800CAE64};
// Gives it a caption from the texts of its kind, in lines.
constexpr GameRoutine<void(Ptr<RotPanelItem> item, u32 caption)> rot_item_set_caption{0x800CAEF8};
// Nothing.
constexpr GameRoutine<void()> rot_no_pictures{0x800CAF74};
// Gives it an icon.
constexpr GameRoutine<void(Ptr<RotPanelItem> item, u16 texture)> rot_item_set_texture{0x800CB050};

// --- Called by address alone -----------------------------------------------------------------------
// Moves the selection; the save icon saves the game.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel)> rot_panel_handle_input{0x800C9E84};
