// Windows with icons over the scene.
#pragma once
#include "console/image_tables.h"
#include "mission_screen/pictures.h"
#include "sdk/drawing/gpu_library.h"

struct RotPanel;

// It also chooses the caption's texts
enum PanelItemKind : s32 { kItemIsFigure = -1, kItemSavesGame, kItemIsLesson, kItemIsResult };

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
    Ram<PanelItemKind> kind;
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

inline constexpr auto panel_vtable = method_table<kRot, 0x800C1EF4, 4>;
inline constexpr Ptr<Ram<u32>> highlight_phase{0x800CD510};  // of the frame around an icon
constexpr u32 kBrightestPhase = 32;

constexpr GameMethod<void(CpuState&, Ptr<RotPanel> panel)> panel_input{1};

// Makes a hidden panel with one page.
Ptr<RotPanel> rot_panel_construct(Ptr<RotPanel> panel);
// Destroys it; flag 1 frees its record.
void rot_panel_destroy(CpuState&, Ptr<RotPanel> panel, u32 flags);
// Lets it unroll or roll up.
void rot_panel_set_open(Ptr<RotPanel> panel, bool is_open);
// A frame: it unrolls, turns pages, takes input.
void rot_panel_step(CpuState&, Ptr<RotPanel> panel, u32 command);
// Draws its background; rectangle null: what has unrolled.
void rot_panel_fill(Ptr<RotPanel> panel, Ptr<GpuRect> rectangle, bool is_translucent);

// --- Icons -----------------------------------------------------------------------------------------
// Selects one, and its frame begins at its brightest.
void select_item(Ptr<RotPanel> panel, u16 item);
// Draws all icons, the selected one brighter.
void rot_panel_draw_items(Ptr<RotPanel> panel);
// Draws an icon, if it lies on the page shown; selected: with frame and caption.
void rot_panel_draw_item(Ptr<RotPanelItem> item, u32 colour);
// Draws a figure on an icon.
void rot_item_draw_text(Ptr<RotPanelItem> item, Text text);
// Gives it a caption from the texts of its kind, in lines.
void rot_item_set_caption(Ptr<RotPanelItem> item, u32 caption);
// Gives it an icon.
void rot_item_set_texture(Ptr<RotPanelItem> item, u16 texture);
