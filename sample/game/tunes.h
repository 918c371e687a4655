// The game's music as text, for the sound processor and for the disc maker's own orchestra.
// A character is a sixteenth: 0-9 and a-z are half tones above the part's lowest note, a dot lets the last one ring.
// Drums: k kick, s snare, t tick.
#pragma once

typedef struct Tune {
    const char *lead, *harp, *bass, *drums;  // from A3, A3, A1
} Tune;

#define AM_HARP "037c73037c730373"
#define F_HARP "038c83038c830383"
#define C_HARP "37afa737afa737a7"
#define G_HARP "25aea525aea525a5"
#define E_HARP "27beb727beb727b7"
#define BEAT "k.t.s.t.k.k.s.tt"

// clang-format off
// In the garden at night.
static const Tune kNightTune = {
    "j...h.f.e.f.c..." "f...e.c.8...c..." "7...f...j...m..." "k.j.h...e......."
    "j...h.f.e.f.c..." "k...j.h.f...c..." "e.f.h...m...k..." "j.......b.......",
    AM_HARP F_HARP C_HARP G_HARP AM_HARP F_HARP G_HARP E_HARP,
    "0..0..0...0.7..." "8..8..8...8.c..." "3..3..3...3.a..." "a..a..a...a.5..."
    "0..0..0...0.7..." "8..8..8...8.c..." "a..a..a...a.5..." "7..7..7...7.b...",
    BEAT BEAT BEAT BEAT BEAT BEAT BEAT "k.t.s.t.kssss.ss"};

// The sun comes up and somebody has won.
static const Tune kDawnTune = {
    "7.a.f...j.f.m..." "k...h...f.h.k..." "j.f.c...f.j.o..." "m.k.h...j.......",
    C_HARP F_HARP AM_HARP G_HARP,
    "3...a...3...a..." "8...c...8...c..." "0...7...0...7..." "a...5...a...5...",
    "k.t.t.t.k.t.t.t." "k.t.t.t.k.t.t.t." "k.t.t.t.k.t.t.t." "k.t.t.t.s.ssssss"};
// clang-format on
