// The tutorial's lesson: its start, its frames, and what the player may do meanwhile.
#pragma once
#include "console/calls.h"

struct StartUnit;

// What a script's light falls on: parts of the display, the own base's building, and two places beside them
enum SpotlightTarget : s32 {
    kLightsStrength = 1,
    kLightsAmmunition,
    kLightsRadar,
    kLightsTeam,
    kLightsHouse,
    kLightsLeft,
    kLightsRight
};

// What the tutorial keeps of its lesson: text, script, allowed buttons, spotlight
struct Lesson {
    Ram<s32> message_line;     // line of lesson_lines that is shown; below 1 none
    Ram<u32> allowed_buttons;  // a bit for each of UnitInput.buttons; low half used
    Ram<u32> moves_freely;     // 0: only while the look button is held
    Ram<Text> next_character;  // of the script
    Ram<u32> unused;
    Ram<u8> word[80];   // last word of the script, ended by a 0
    Ram<Text> section;  // where labels are looked for: behind the section's header
    Ram<u32> unused2[3];
    Ram<s16> numbers[8];        // behind the last word; older ones stay behind them
    Ram<u32> number_count;      // of the last word's numbers, at most 8
    Ram<s32> countdown;         // frames; stands still while the battle is held
    Ram<s32> spotlight_x;       // on the screen; glides
    Ram<s32> spotlight_y;       // on the screen; glides
    Ram<s32> spotlight_level;   // how dark it is around, 0 to 255; glides
    Ram<s32> spotlight_size;    // radius; glides
    Ram<s32> spotlight_target;  // a SpotlightTarget; 0 none
    Ram<u32> shown_messages;    // a bit for each message that comes only once
};
static_assert(sizeof(Lesson) == 164);

// number of the tutorial; the front end writes it. 6 starts with another unit, 7 is a battle of type 3
inline constexpr Ptr<Ram<u32>> chosen_lesson{0x800BB378};
inline constexpr Ptr<Ram<u32>> lesson_line_count{0x800BDF90};        // lines of the tutorial's text
inline constexpr Ptr<Ram<Ptr<Ram<Text>>>> lesson_lines{0x800BDF94};  // by number; 0: the text has none
constexpr s16 kScriptFile = 4;
inline constexpr Ptr<Ram<Text>> lesson_script{0x800BDFAC};  // ends with its block

// Loads the lesson's text and script, and takes the level from its header.
void tuto_match_start_load(CpuState&);
// Clears the battlefield and places the player's one unit.
void tuto_match_start_setup(CpuState&);
// A frame of the lesson: message, spotlight, then the script's commands.
void tuto_frame(CpuState&, bool is_held);

// --- What the player may do ------------------------------------------------------------------------
// Lets the player use a button.
void tuto_button_allow(u8 button);
// Takes a button away from the player.
void tuto_button_block(u8 button);
// Drops the buttons that are not allowed. True: the player may not move either.
bool tuto_pad_mask(Ptr<Ram<u16>> buttons);
// Says how many blocks fall from the sky, within the map.
void tuto_drop_zones_set(s32 blocks, s16 mega_blocks);
// Holds the battle and silences it.
void tuto_battle_pause();
// Lets the battle and its sounds go on.
void tuto_battle_resume();

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text lesson_lines_name{0x80118358};       // name of a heap block
inline constexpr Ptr<StartUnit> lesson_units{0x80118368};  // [2] the player's first unit, the second for lesson 6
inline constexpr Ptr<Lesson> lesson{0x8011BF30};
