// The menu that opens over a battle, without its look and without the game.
#pragma once
#include "host/types.h"

#include <array>
#include <span>
#include <string>

enum class PauseKind {
    none,
    online,   // the match goes on for all
    party,    // the players are still choosing colours and battle: it only asks whether to leave them
    solo,     // the launcher's: the battle goes on
    offline,  // the game waits
};

enum PauseItem : u8 {
    kPauseContinue,
    kPauseCamera,
    kPauseAutoswitch,
    kPauseEffects,
    kPauseMusic,
    kPauseSpeech,
    kPauseControls,
    kPauseVibration,
    kPauseGameMenu,
    kPauseExit,
    kPauseLeave,
    kPauseNo,
    kPauseYes,
    kPauseItems
};
using PauseValues = std::array<int, kPauseItems>;  // volumes in percent, choices by number; 0 for the others

const char* pause_label(PauseItem);
bool pause_is_volume(PauseItem);
bool pause_is_choice(PauseItem);
std::string pause_value_text(PauseItem, int value);

// All that its picture depends on.
struct PauseShown {
    PauseKind kind = PauseKind::none;
    bool is_open = false;
    bool asks = false;   // whether to leave
    bool hosts = false;  // this machine's player does, and ends it for everybody
    std::size_t line = 0;
    PauseValues values{};

    std::span<const PauseItem> items() const;
    PauseItem item() const { return items()[line]; }
    std::array<const char*, 2> titles() const;
    friend bool operator==(const PauseShown&, const PauseShown&) = default;
};

// The pointer, as the menu's layout sees it.
struct PausePointer {
    enum { on_panel = -1, outside = -2 };
    int line = on_panel;
    int percent = 0;  // of the volumes' tracks; may be beyond their ends
    bool has_moved = false, is_down = false, is_clicked = false;
};

enum class PauseChoice { none, closed, opens_game_menu, leaves };

class PauseOverlay {
    PauseShown shown_;
    bool drags_ = false;

    int& value() { return shown_.values[shown_.item()]; }
    void change(int direction);
    void ask(bool asks);
    PauseChoice choose();

public:
    const PauseShown& shown() const { return shown_; }
    void open(PauseKind, bool hosts, const PauseValues&);
    void close() { shown_ = {}; }
    PauseChoice step(u16 pressed, const PausePointer&);
};
