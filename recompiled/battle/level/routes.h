// Loads outlines, paths and routes, and finds where a movement crosses an outline.
#pragma once
#include "battle/level/outline.h"
#include "console/image_tables.h"

// Edges of an outline that lie in one sector, which lists them
struct OutlineChunk {
    Ram<u8> outline;  // low byte of its number; in the file: sector, 0 to 63
    Ram<u8> unused;
    Ram<u16> edge_count;
    OutlineEdge edges[1];  // edge_count of them
};

// Begins an outline in the level's data. Vertices, normals and chunks follow
struct OutlineHeader {
    Ram<u16> vertex_count;  // and of its normals
    Ram<u8> chunk_count;
    Ram<u8> path;  // number of its Path
};
static_assert(sizeof(OutlineHeader) == 4);

inline constexpr Ptr<Route> routes{0x800B9C3C};          // [10] level objects name one, 1-based
inline constexpr Ptr<Ram<Ptr<Path>>> paths{0x800BD9D8};  // in the heap
inline constexpr Ptr<Ram<u32>> path_count{0x800BD9DC};
inline constexpr Ptr<Ram<u32>> outline_count{0x800BD9E0};
inline constexpr Ptr<Ram<Ptr<Outline>>> outlines{0x800BD9E4};  // first outline; 0 when the level has none
inline constexpr Ptr<Ram<u32>> route_count{0x800BD9E8};
inline constexpr auto path_vtable = method_table<kGame, 0x800C21F8, 5>;   // only its address is stored here
inline constexpr auto route_vtable = method_table<kGame, 0x800C2220, 5>;  // only its address is stored here

// Loads the level's paths, routes and outlines.
void eng_level_ways_load(CpuState&, Ptr<Ram<u32>> outline_data);
// The route of this number, from 1; null for 0.
Ptr<Route> eng_route_by_number(u8 number);
// The route whose first point is nearest; null when there is none.
Ptr<Route> eng_route_nearest(Ptr<ShortVector> position);

// --- Outlines --------------------------------------------------------------------------------------
// Where a movement crosses a chunk: 512ths of it, 0x7fffffff for nowhere.
s32 eng_outline_crossing(Ptr<OutlineChunk> chunk, Ptr<ShortVector> start, Ptr<ShortVector> movement,
                         Ptr<ShortVector> out, Ptr<CrossingResult> crossing, bool finds_farthest);
