// When the next frame is due, and whether this one waits for it.
#pragma once
#include "host/types.h"

// The console's own frame rate; whoever knows the video mode sets it.
inline double pace_game_rate = 33868800.0 / (263 * 2152);

double pace_rate();  // Hz: the game's own, the monitor's when that is near, or the referee's
bool pace_follows_monitor();
double pace_game_rate_ratio();
void pace_frame_wait();
void pace_between_frames(int count, bool (*draw)(double fraction));  // the frame's wait, with pictures drawn in between
void pace_shift_deadline(s64 microseconds);
s64 pace_take_wait_time();  // microseconds waited since the last call

bool pace_is_fast();  // this frame runs unpaced
bool pace_in_loading();
void pace_fast_loading_stop();
bool pace_skip_present();  // fast loading: this picture need not be shown
void pace_note_audio(const s16* samples, u32 frames);

struct AudioRegulation {
    bool submit;
    u32 silence;  // frames to add first
    double speed;
};
AudioRegulation pace_audio_regulator(u32 queued_frames);
bool pace_audio_should_submit(u32 queued_frames, u32 limit);
