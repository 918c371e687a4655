// What the engine keeps of a match, as far as the resident layer looks into it: its players, their units, and who owns
// these.
#pragma once
#include "host/hooks.h"
#include "main/geometry.h"
#include "main/gpu_library.h"
#include "sys/options.h"

struct TeamInfo;
struct TeamRecord;

struct UnitProfile {
    Ram<u32> kind;  // of which tables take the low half
};
struct Unit {
    Ram<u32> unused;
    Ram<Ptr<VirtualSlot>> vtable;
    ShortVector position;
    Ram<u16> unused2[33];
    Ram<u32> flags, unused3[50];
    Ram<Ptr<UnitProfile>> profile;
    Ram<u32> unused4[81];
    Ram<Ptr<TeamInfo>> player;  // who controls it, if anybody does
    Ram<u32> unused5[44];
    Ram<Ptr<TeamRecord>> owner;
};
static_assert(offsetof(Unit, flags) == 80 && offsetof(Unit, profile) == 284 && offsetof(Unit, player) == 612 &&
              offsetof(Unit, owner) == 792);
constexpr u32 kUnitMarked = 0x10;
enum UnitSlot : u32 { kUnitCategory = 3, kUnitSpeak = 20 };  // in its vtable

// A team, and the units that belong to it
struct TeamRecord {
    static constexpr u32 kNobody = 0xFFFF;

    Ram<u32> side, unused[12], number;
    Ram<Ptr<Unit>> members[6];
    Ram<u32> unused2, member_count, first;  // a member's place in the list
    Ram<Ptr<Ram<u16>>> next;                // for each place
};
static_assert(offsetof(TeamRecord, number) == 52 && offsetof(TeamRecord, next) == 92);
inline constexpr Ptr<TeamRecord> team_records{0x800BAC58};

// --- Players ---------------------------------------------------------------------------------------

struct ScreenView {
    GpuRect place, visible;  // on the display
    Ram<u16> width_angle, height_angle;
    Ram<u32> distance, is_hidden, prepare, draw;  // the last two: functions, called with the view once a frame
};
static_assert(sizeof(ScreenView) == 36);

struct ViewRecord {
    Ram<u32> unused[15], direction;  // that the camera looks in, 0 to 7
};
struct HudLabel {
    Ram<u32> unused[16];
};

struct TeamInfo {
    Ram<Ptr<Unit>> unit;  // that the player controls, if any
    Ram<Ptr<ViewRecord>> view;
    Ram<Ptr<ScreenView>> screen_view;
    Ram<u16> number, pad;
    Ram<u32> wants_next_unit, keeps_unit;  // for so many frames
    Ram<Ptr<ButtonMasks>> buttons;
    HudLabel labels[4];
    Ram<u32> tint[8];
};
static_assert(sizeof(TeamInfo) == 316);
inline Ptr<TeamInfo> first_player() { return {six_player_mode ? 0x8000A400 : 0x800BA764}; }

struct PlayerViewEntry {
    Ram<Ptr<ScreenView>> screen_view;
    Ram<Ptr<ViewRecord>> view;
    Ram<Ptr<TeamInfo>> player;
};
inline Ptr<PlayerViewEntry> player_views() { return {six_player_mode ? 0x8000B000 : 0x800BB37C}; }
