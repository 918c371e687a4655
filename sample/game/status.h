// What the game tells of itself, at a fixed address. Tests read it there, and may set the time left to end a round.
#pragma once
#include <stdint.h>

enum { kStatusAddress = 0x80180000, kStatusMagic = 0x48544F4D };
enum { kPlayers = 6 };

enum GameState { kLoading, kTitle, kReady, kPlaying, kRoundOver, kNightOver };
enum SaveResult { kNotSaved, kSaved, kSaveFailed };

typedef struct GameStatus {
    uint32_t magic;  // "MOTH"
    uint32_t state;  // GameState
    uint32_t frame;  // since the start
    uint32_t round;  // of this night, from 1
    uint32_t frames_left;
    uint32_t pads;     // a bit for each that is plugged in
    uint32_t players;  // a bit for each moth that a pad steers
    uint32_t scores[kPlayers];
    uint32_t crowns[kPlayers];
    int32_t x[kPlayers], y[kPlayers];  // 1/256 pixels
    uint32_t file_size, file_sum;      // of GARDEN.PAK as it came from the disc; the sum is right when it is kPackSum
    uint32_t record, save_result;
} GameStatus;
