// The mission screen from start to end.
#pragma once
#include "battle/views/view.h"
#include "sys/sound/sound_effects.h"

enum RotState : u32 {
    kRotStarts,
    kRotRuns,
    kRotLeavesForMission,  // which follows a frame later
    kRotMissionFollows,
    kRotQuits,  // the game; nobody asks for it
    kRotMenusFollow,
    kRotMovieFollows  // of the location that the player looks at, and then this screen again
};
inline constexpr Ptr<Ram<RotState>> rot_state{0x800CD808};

enum RotPhase : u32 {
    kRotBuilds,
    kRotBrowses,
    kRotBrowsesAgain,  // like the one before
    kRotPauseBegins,
    kRotPause,
    kRotShowsLessons
};
inline constexpr Ptr<Ram<RotPhase>> rot_phase{0x800CD67C};

inline constexpr Ptr<Ram<Ptr<ScreenView>>> rot_screen_view{0x800CC514};
inline constexpr Ptr<Ram<u32>> rot_frames{0x800CD80C};
inline constexpr Ptr<Ram<u32>> rot_milliseconds{0x800CD810};  // 33 a frame; swings, pulses and turns go by it

// In the order of their file
enum RotSound : s16 {
    kMissionBeginsSound,
    kHiddenMissionBeginsSound,
    kRefusedSound,
    kNextMissionSound,
    kLocationComesSound = 5,
    kPanelOpensSound,
    kPanelClosesSound,
    kFlightDownSound,
    kFlightUpSound,
    kPanelMovesSound
};
inline void rot_play_sound(RotSound sound, Ptr<ShortVector> position) {
    sys_sfx_play_loaded(sound, position, kFullVolume);
}

// A frame of the screen: 0 it goes on, else where the game goes next.
u32 rot_screen_main(CpuState&);
