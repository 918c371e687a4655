// How units rate what they could do: a tree of nodes, whose leaves measure something and map it by a curve.
#pragma once
#include "battle/minds/mind.h"

// A point of a response curve
struct CurvePoint {
    Ram<u32> input;  // ascending
    Ram<s32> score;  // that it gives
};
static_assert(sizeof(CurvePoint) == 8);

// A leaf measures something and maps it by a curve; an inner node joins its children
struct ScoringNode {
    VirtualSlot handler;          // copied whole from scoring_handlers
    Ram<u16> count;               // of its points or children
    Ram<u16> child_count;         // 0 for a leaf
    Ram<Ptr<Ram<u32>>> inputs;    // leaf: x of the curve's points; otherwise 0
    Ram<Ptr<Ram<s32>>> scores;    // leaf: y of the curve's points; otherwise 0
    Ram<Ptr<Ram<u32>>> children;  // inner node: node numbers, low half; otherwise 0
    Ram<u32> greatest;            // score that it can give; 0xffffffff not computed
};
static_assert(sizeof(ScoringNode) == 28);

struct ScoringNodeData {
    Ram<u32> unread;  // read by nobody
    Ram<u32> id;      // chooses the handler; below 1000 a leaf
    Ram<u32> count;   // points or children; low half kept
};
static_assert(sizeof(ScoringNodeData) == 12);

// Points of curves and numbers of children follow, then the nodes
struct ScoringTreeFile {
    Ram<u32> node_count;   // nodes; timed nodes come in groups of four
    Ram<u32> point_count;  // CurvePoints in the lists
    Ram<u32> child_count;  // child numbers in the lists
};

inline constexpr Ptr<Ram<Ptr<ScoringNode>>> scoring_nodes{0x8010C1C8};  // first node of the level
inline constexpr Ptr<Ram<u32>> scoring_node_count{0x8010C1CC};          // 0 when the level has no tree

// Builds the level's scoring tree.
void game_score_tree_load(Ptr<ScoringTreeFile> file);
// Gives the four timed nodes the lists of a variant, stretched to the time limit.
void game_score_timed_nodes_load(Ptr<ScoringTreeFile> file, u32 variant);
// What a node gives a unit; 0 when it cannot beat the best so far.
s32 game_score_node_eval(CpuState&, u16 node, Ptr<UnitMind> mind, u32 best);
// Computes the greatest score of every node of the level.
void game_score_nodes_find_greatest(CpuState&);
// What a response curve gives for a value, between its points.
s32 game_curve_lookup(Ptr<ScoringNode> curve, s32 value);
