// Messages, banners at the start and the end of a match, and what has become of the level's objectives.
#pragma once
#include "eng/match/player.h"
#include "eng/views/view.h"

struct TextureDirEntry;

inline constexpr Ptr<Ram<Ptr<TextureDirEntry>>> banner_pictures{0x800BDF30};  // [8]
inline constexpr Ptr<GpuRect> message_box{0x800BDF60};
inline constexpr Ptr<Ram<u32>> message_start{0x800BDF68};   // frame in which the shown message appeared
inline constexpr Ptr<Ram<Text>> shown_message{0x800BDFA4};  // null: none
inline constexpr Ptr<Ram<Text>> next_message{0x800BDFA8};   // whoever has something to say writes it here
inline constexpr Ptr<Ram<Ptr<TextureDirEntry>>> status_icon{0x800BDFB0};

// Shows a banner; 0: goes on with it, 1 without player: finds the pictures.
constexpr GameRoutine<void(CpuState&, u32 banner, Ptr<TeamInfo> player)> eng_player_hud_draw{0x800A3994};
// Forgets all messages and places their box.
constexpr GameRoutine<void()> eng_message_init{0x800A4CCC};
// Draws the message of the moment, if any.
constexpr GameRoutine<void()> eng_message_draw{0x800AE8A0};
// Shows the next message when the last one has stood for three seconds.
constexpr GameRoutine<void()> eng_message_update{0x800AE918};

// --- Status icons ----------------------------------------------------------------------------------
// Shows what has become of the level's objectives, in a single view.
constexpr GameRoutine<void(CpuState&, Ptr<ScreenView>)> eng_status_icons_draw{0x800A47A4};
// The same in one of several views.
constexpr GameRoutine<void(CpuState&, Ptr<ScreenView>, Ptr<TeamInfo> player)> eng_status_icons_draw_player{0x800A4950};
// Draws the status icon in the colours of a side, `count` times at one place.
constexpr GameRoutine<void(u32 count, s16 x, s16 y, u32 palette_row)> eng_hud_sprite_draw{0x800A4B0C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text status_icon_1{0x80051ADC};          // texture of the status icons on levels 1 and 45
inline constexpr Text status_icon_2{0x80051AE4};          // on levels 19 and 37
inline constexpr Text status_icon_3{0x80051AF0};          // on all others
inline constexpr Text banner_name_0{0x80051C70};          // texture of the banner: start
inline constexpr Text banner_name_1{0x80051C78};          // texture of the banner: start, second
inline constexpr Text banner_name_2{0x80051C7C};          // texture of the banner: not shown
inline constexpr Text banner_name_3{0x80051C88};          // texture of the banner: not shown
inline constexpr Text banner_name_4{0x80051C90};          // texture of the banner: end 4
inline constexpr Text banner_name_5{0x80051C98};          // texture of the banner: end 5
inline constexpr Text banner_name_6{0x80051CA4};          // texture of the banner: end 6
inline constexpr Text banner_name_7{0x80051CAC};          // texture of the banner: end 7
inline constexpr Ptr<Ram<u32>> banner_cases{0x80051CB4};  // [8]
