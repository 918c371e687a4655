// Where the console and the game call the rooms above them: additions and online play. Named calls with typed arguments
// stand at their places below.
#pragma once
#include "host/types.h"

#include <span>
#include <string>

struct CpuState;
struct DrawState;
struct OverlayPiece;

struct QuickBattle {  // to be played at once; -1: as the game has it
    int map = 0, type = -1, computer_teams = -1, limit = 1, toys = 0;
    std::string map_name;  // in place of the number
};

// --- The online menu inside the game's menus ---------------------------------------------------
bool menu_flow_in_setup();
bool menu_is_typing();  // its text field has the keyboard
void menu_text_input(u32 frames);
void menu_text_key(u32 character, bool repeated);
bool menu_quick_battle_options(std::span<const std::string> arguments);  // false: they ask for none
void menu_ask_quick_battle(const QuickBattle&);

// Leads the players of an online game through the game's own menus into their battle.
bool menu_flow_reached();  // it has met the menus
void menu_reset();         // the console starts anew
bool menu_reopen_pending();
void menu_set_end_message(const std::string&);  // it opens with it after the next restart

// --- Levels in place of the disc's own -----------------------------------------------------------
// Maps have numbers beyond the game's own 46. Without such maps each answer is what the game would have found itself.
inline bool disc_has_extra_maps = false;
u32 disc_last_map_for_type(u32 battle_type);  // up to which the menu steps
u32 disc_last_map_for_current_type();
u32 disc_base_map(u32 map);                             // the game's own map that it stands on
u32 disc_menu_map(u32 map);                             // whose row of the map table describes it
u32 disc_filter_battle_type(u32 map, u32 battle_type);  // 255: the map is not for such battles
u32 disc_make_map_label(u32 map, u32 image);            // the image with its name; `image` for the game's own maps
u32 disc_pick_map(u32 map);                             // the player has chosen; which one the game loads for it
void disc_clear_pick();                                 // the game has set a map of its own
void disc_patch_map_table();                            // when the menu has loaded the table
void disc_redirect_loading_picture(u32 file_number);    // before the game looks up where the file lies
u32 disc_custom_crate_zones(u32 map, u32 levels_bin);   // the address of what the game takes for LEVELS.BIN

// --- Per-player views ----------------------------------------------------------------------------
void view_frame_hook();                // once a battle's frame, before anything else
bool view_list_start();                // this display list has a view that may be another player's
bool view_filter_packet(u32 address);  // true: it is drawn
void view_list_end();
void view_reset();
void series_tell();  // how the last battle has ended, when the menus are there again

// --- The HUD ---------------------------------------------------------------------------------------
void hud_tag_list_start();
u32 hud_tag_classify(u32 packet);
void hud_tag_list_end();
bool hud_is_modern();
void hud_frame_swap();
bool hud_player_list_shown();
void hud_frame(u32 width, u32 height, const OverlayPiece* out[4]);
void hud_draw_nametags(u32 width, u32 height, const OverlayPiece* out[6]);
const OverlayPiece* hud_build_boxes_draw(u32 width, u32 height);
bool hud_build_hit_test(s32 x, s32 y);
void hud_build_send();   // a clicked box becomes an order in this machine's pad
void pad_orders_take();  // out of all players' pads, when they are there

// --- Notices and the pause menu ------------------------------------------------------------------
void notice_post(const std::string& text, u32 seconds);     // the same text again: for longer
void notice_set_status(const std::string* /*null: none*/);  // stays for as long as it is set again and again
const OverlayPiece* notice_draw(u32 width, u32 height);
const OverlayPiece* pause_draw(u32 width, u32 height);
void pause_frame();  // the pads are read; the menu takes from them what it uses
bool pause_is_open();
bool pause_online_battle();  // an online battle is on: no pad opens the game's pause menu
bool pause_button_hit(s32 x, s32 y);

// --- Letters redrawn smoothly, text in another language --------------------------------------------
struct LanguageGlyph;
void lang_glyph_learn(const DrawState&, u32 u, u32 v, u32 width, u32 height, u8 character);  // a font holds it there
void lang_glyph_lookup(DrawState&, u32 u, u32 v, u32 width, u32 height);  // marks a record whose texels are a letter
const LanguageGlyph* lang_glyph_entry(s32 index);  // null: there is none; it may move when another letter is marked
void lang_vram_changed();

// --- Six players -------------------------------------------------------------------------------------
inline bool six_player_mode = false;
void six_set_session_players(int /*0: no online game*/);
void six_player_positions();  // after the pads are read: its test writes those of the added players

// --- Online play -------------------------------------------------------------------------------------
struct NetPings {
    s32 players, self;
    s32 ping_ms[6];  // -1: unknown
    u8 route[6];     // 0 direct, 1 through the host, 2 through the server
    bool second_colour[6], shown[6];
};
bool net_is_online();
bool net_is_warming_up();  // these two hold the picture back
bool net_is_catching_up();
int net_local_player();
double net_referee_pace_hz();  // above 0: the server's clock sets the pace
void net_get_ping_info(NetPings&);
void net_frame_step();
void net_online_dialog();
bool net_send_emote(int number);
void net_log_stats();
void net_on_soft_reset();
void net_shutdown();                                                 // within a second
void net_get_ids(u64* game, u64* disc);                              // 0: no online play
bool net_init_from_options(std::span<const std::string> arguments);  // false: there is none
void link_init_from_options(std::span<const std::string> arguments);
bool link_is_background();  // the window waits hidden
bool link_solo_battle_running();
void link_poll();
void link_hand_over_next_battle();
