// Pictures, fonts, arrows and button hints of the mission screen.
#pragma once
#include "battle/models/model.h"

struct FontHandle;

// A picture of the mission screen
struct RotPicture {
    TextureRef texture;  // where it lies
    Ram<s16> width;      // in pixels of 4 bits, whatever its depth
    Ram<s16> height;
};
static_assert(sizeof(RotPicture) == 12);

inline constexpr Ptr<RotPicture> triangle_picture{0x800CD7E4};  // texture 2; hint 1
inline constexpr Ptr<RotPicture> arrow_picture{0x800CD7F0};     // texture 0
inline constexpr Ptr<RotPicture> circle_picture{0x800CD7FC};    // texture 3; hint 3
// names of levels and locations, and the figures
inline constexpr Ptr<Ram<Ptr<FontHandle>>> rot_title_font{0x800CD81C};
inline constexpr Ptr<Ram<Ptr<FontHandle>>> rot_font{0x800CD820};          // arrows, pause, info pages, saving
inline constexpr Ptr<RotPicture> cross_picture{0x800CD888};               // texture 1; hint 2
inline constexpr Ptr<Ram<Ptr<FontHandle>>> rot_caption_font{0x800CD894};  // captions, hints, times and notes
inline constexpr Ptr<Ram<Ptr<FontHandle>>> rot_small_font{0x800CD898};    // prompts of info pages
inline constexpr Ptr<RotPicture> square_picture{0x800CD8A8};              // texture 7; hint 8
inline constexpr Ptr<TextureRef> training_texture{0x800CD8F0};            // texture 6; of the training ground's marker

// Loads the screen's pictures and fonts.
constexpr GameRoutine<void(CpuState&)> rot_pictures_load{0x800C29D0};
// Fills a picture from a texture.
constexpr GameRoutine<void(u16 texture, Ptr<RotPicture> picture)> rot_picture_load{0x800C2F48};
// Draws a picture, centred or turned by flags; size 0: its own.
constexpr GameRoutine<void(Ptr<RotPicture> picture, u16 slot, u32 flags, s16 x, s16 y, s16 width, s16 height)>
    rot_sprite_draw{0x800C2FD4};
// Draws a button and what it does: 1 triangle, 2 cross, 3 circle, 8 square.
constexpr GameRoutine<void(u32 hint)> rot_draw_button_hint{0x800C40AC};
// Draws the arrows to the next and the previous location.
constexpr GameRoutine<void(CpuState&)> rot_arrows_draw{0x800C5A24};
// Draws a swinging arrow with its button; kind 8 left, 16 right.
constexpr GameRoutine<void(CpuState&, u16 slot, u32 kind, s16 x, s16 y, s16 swing, s16 phase)> rot_draw_arrow{
    0x800C5AF4};

// --- Its own data ----------------------------------------------------------------------------------
// [12] x of the words under the buttons, four for each language
inline constexpr Ptr<Ram<s8>> hint_offsets{0x800CCB94};
