#include "menus/players.h"

#include "host/log.h"
#include "menus/battles.h"
#include "menus/drawing.h"
#include "menus/frame.h"
#include "sdk/text.h"
#include "sys/frames.h"
#include "sys/game_text.h"
#include "sys/match_settings.h"
#include "sys/pads.h"
#include "sys/players.h"

#include <algorithm>
#include <string_view>
#include <vector>

void choose_player(u32 player) {
    if (match_settings->player != player) match_settings->flags = 0;
    match_settings->player = player;
}

// --- The list --------------------------------------------------------------------------------------

namespace {

constexpr u32 kChooseText = 153, kNewPlayerText = 191, kFirstActionText = 192;  // play, rename, erase
enum PlayerAction : s16 { kPlay, kRename, kErase, kPlayerActions };

bool has_name(u32 player) { return sys_player_record(player)->name[0] != 0; }
std::vector<u32> known_players() {
    std::vector<u32> known;
    for (u32 i = 0; i < kPlayers; ++i)
        if (has_name(i)) known.push_back(i);
    return known;
}
// A last one makes a new player, while there is room.
s32 count_lines(const std::vector<u32>& known) { return s32(std::min<std::size_t>(known.size() + 1, kPlayers)); }

// A name that fills its record has no end there.
void copy_name(Text to, const PlayerRecord& player) {
    for (const u8 letter : player.name) {
        *to = letter;
        to = to + 1;
    }
    *to = 0;
}

void erase(u32 player) {
    sys_player_record_init(sys_player_record(player));
    match_settings->place = 0;
}

void create_player(CpuState& cpu) {
    u32 player = 0;
    while (player + 1 < kPlayers && has_name(player)) ++player;
    choose_player(player);
    erase(player);
    mnu_name_entry_screen(cpu, true);
}

void begin_story(CpuState& cpu) {
    mnu_game_countdown_screen(cpu, true);
    *menu_screen = kStoryCountdown;
}

void move(Ram<s16>& line, u16 pressed, s32 lines) {
    for (const auto& [button, step] : {std::pair(kPadUp, -1), {kPadDown, 1}}) {
        if (!(pressed & button)) continue;
        mnu_play_sound(kSoundMoves);
        line = s16((line + step + lines) % lines);
    }
}

// These two give true when another screen follows.
bool choose_line(CpuState& cpu, const std::vector<u32>& known, u16 pressed) {
    if (pressed & kPadTriangle) {
        mnu_play_sound(kSoundGoesBack);
        mnu_title_screen(cpu, true);
        return true;
    }
    if (pressed & kPadCross) {
        mnu_play_sound(kSoundChooses);
        if (u32(*record_row) >= known.size()) return create_player(cpu), true;
        *record_action = kPlay;
        *record_step = 1;
        return false;
    }
    move(*record_row, pressed, count_lines(known));
    return false;
}

bool choose_action(CpuState& cpu, u32 player, u16 pressed) {
    move(*record_action, pressed, kPlayerActions);
    if (pressed & kPadTriangle) {
        mnu_play_sound(kSoundGoesBack);
        *record_step = 0;
    } else if (pressed & kPadCross) {
        mnu_play_sound(kSoundChooses);
        if (*record_action == kErase) {
            erase(player);
            *record_step = 0;
            return false;
        }
        choose_player(player);
        if (*record_action == kRename) return mnu_name_entry_screen(cpu, true), true;
        for (u32 i = 0; i < 2; ++i) sys_frame_end(cpu, kShowFrame | kDrawFrame | kClearFrame);
        return begin_story(cpu), true;
    }
    return false;
}

constexpr s32 kLineHeight = 28, kFirstLine = 72;
u32 style_of(bool is_selected) { return is_selected ? kTextCentred | kTextGlows : kTextCentred; }

void draw_heading() {
    constexpr u32 kHeading = 238;
    draw_image(kHeading, 24, 16);
}

void draw_players(CpuState& cpu) {
    constexpr s32 kListX = 208, kActionsX = 448;
    const std::vector<u32> known = known_players();
    const StackLocal<Ram<u8>[16]> room(cpu);
    const Text name{Ptr<Ram<u8>[16]>(room).address};
    draw_heading();
    for (u32 i = 0; i < known.size(); ++i) {
        copy_name(name, *sys_player_record(known[i]));
        mnu_draw_text(*medium_font, kListX, s16(kFirstLine + kLineHeight * s32(i)), name,
                      style_of(*record_row == s32(i)), kPlainColour);
    }
    if (const s32 last = s32(known.size()); last < s32(kPlayers))
        draw_game_text(*medium_font, kListX, kFirstLine + kLineHeight * last, kNewPlayerText,
                       style_of(*record_row == last));
    if (*record_step == 1)
        for (s32 i = 0; i < kPlayerActions; ++i)
            draw_game_text(*medium_font, kActionsX, kFirstLine + kLineHeight * i, kFirstActionText + u32(i),
                           style_of(*record_action == i));
    draw_button_hint(kCrossImage, 56, 160, kChooseText);
    draw_button_hint(kTriangleImage, 56, 194, kGoBackText);
}

void select_player(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    if (enters) {
        *menu_screen = kPlayersScreen;
        *record_row = 0;
        *record_step = 0;
        return;
    }
    const u16 pressed = game_pads->pressed;
    const std::vector<u32> known = known_players();
    const bool has_player = *record_step == 1 && u32(*record_row) < known.size();
    if (has_player ? choose_action(cpu, known[u32(*record_row)], pressed) : choose_line(cpu, known, pressed)) return;
    draw_players(cpu);
}

// --- The name --------------------------------------------------------------------------------------

void enter_name(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    constexpr u32 kNameText = 196;
    const Ptr<PlayerRecord> player = sys_player_current();
    if (enters) {
        *menu_screen = kNameScreen;
        copy_name(edited_name, *player);
        if (!*edited_name) *edited_name = *name_characters;
        return;
    }
    if (game_pads->pressed & kPadTriangle) {
        mnu_play_sound(kSoundGoesBack);
        return mnu_players_screen(cpu, true);
    }
    if (game_pads->pressed & kPadStart) {
        const u32 length = sdk_strlen(edited_name);
        for (u32 i = length; i < std::size(player->name); ++i) edited_name[i] = 0;
        sys_player_set_name(player, edited_name);
        return begin_story(cpu);
    }
    mnu_name_entry(edited_name, 0);
    draw_heading();
    draw_game_text(*medium_font, 320, 72, kNameText);
    mnu_draw_text(*large_font, 320, 108, edited_name, kTextCentred | kTextHasCursor, kPlainColour);
    draw_button_hint(kStartImage, 48, 158, kGoOnText);
    draw_button_hint(kTriangleImage, 56, 194, kGoBackText);
}

// A button acts when it is pressed, and after a while again and again.
bool acts_now(Ram<s16>& frames, const GamePad& pad) {
    constexpr s16 kBeforeRepeat = 14, kBetweenRepeats = 5;
    if (pad.pressed || !pad.held) frames = 0;
    else if (frames >= kBeforeRepeat + kBetweenRepeats - 1) frames = kBeforeRepeat;
    else ++frames;
    return frames == 0 || frames == kBeforeRepeat;
}

u8 character_beside(u8 letter, s32 step) {
    constexpr s32 kCharacters = 37;
    s32 place = 0;
    while (place < kCharacters && name_characters[u32(place)] != letter) ++place;
    if (place == kCharacters) place = 0;
    return name_characters[u32((place + step + kCharacters) % kCharacters)];
}

// --- Leaving the menus -----------------------------------------------------------------------------

void count_down(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    const Ptr<MatchSettings> match = match_settings;
    if (enters) {
        mnu_play_sound(kSoundStarts);
        *mission_countdown = 10;
        return;
    }
    if (--*mission_countdown != 0) return;

    const u16 own_side = sys_player_current()->side;
    match->side[0] = own_side;
    match->rating[0] = 0;
    constexpr u16 kOthers[] = {8, 4, 2};
    for (u32 i = 0; i < std::size(kOthers); ++i) match->side[i + 1] = kOthers[i] == own_side ? u16(0) : kOthers[i];
    match->is_set_up = 0;
    match->players = match->humans = 1;
    match->time_limit = -1;
    *menu_state = kStoryFollows;
}

}  // namespace

void mnu_name_entry(Text name, u32 player) {
    constexpr u32 kLongest = 8;
    const GamePad& pad = game_pads[found_pads[player]];
    const u32 length = sdk_strlen(name);
    if (!acts_now(name_repeat[player], pad) || length == 0) return;

    Text last = name + (length - 1);  // the character that is being chosen
    if (pad.held & (kPadRight | kPadLeft)) {
        mnu_play_sound(kSoundMoves);
        *last = character_beside(*last, pad.held & kPadRight ? 1 : -1);
    }
    if (pad.held & kPadSquare && length >= 2) {
        mnu_play_sound(kSoundMoves);
        last = name + (length - 2);
    }
    const auto insert = [&](u8 letter) {
        last[1] = last->get();
        *last = letter;
        last = last + 1;
    };
    if (pad.held & kPadCross) {
        mnu_play_sound(kSoundChooses);
        if (length < kLongest) insert(*last);
    }
    if (pad.held & kPadCircle && length < kLongest) insert(' ');
    last[1] = 0;
}

void mnu_training_battle_start(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    if (enters) return;
    match_set_level(kLevelOfTraining);
    const Ptr<MatchSettings> match = match_settings;
    const Ptr<BattleRecord> battle = mnu_find_battle_record(kLevelOfTraining, kMatchTraining);
    if (!battle) {
        log_printf("menus: level %u has no training battle\n", kLevelOfTraining);
        return mnu_title_screen(cpu, true);
    }
    match->script = s16(battle->script);
    match->players = match->humans = 1;
    match->time_limit = -1;
    *menu_state = kMenusLeaveForBattle;
    match->type = MatchType(battle->type.get());
}

static const TranslatedFunctions functions(kMnu, {
    {0x800C3EAC, translated<select_player>, kYieldsToGameCode},
    {0x800C4688, translated<enter_name>, kYieldsToGameCode},
    {0x800C4DC0, translated<count_down>, kYieldsToGameCode},
    {0x800C4EAC, translated<mnu_training_battle_start>},
    {0x800CBE5C, translated<mnu_name_entry>},
});
