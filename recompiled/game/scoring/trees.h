// How units rate what they could do: a tree of nodes, whose leaves measure something and map it by a curve.
#pragma once
#include "game/units/mind.h"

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
inline constexpr Ptr<Ram<u32>> scoring_node_count{0x8010C1CC};  // 0 when the level has no tree: set it before loading

// Builds the level's scoring tree.
constexpr GameRoutine<void(Ptr<ScoringTreeFile> file)> game_score_tree_load{0x800C6198};
// Gives the four timed nodes the lists of a variant, stretched to the time limit.
constexpr GameRoutine<void(Ptr<ScoringTreeFile> file, u32 variant)> game_score_timed_nodes_load{0x800C6408};
// What a node gives a unit; 0 when it cannot beat the best so far.
constexpr GameRoutine<s32(CpuState&, u16 node, Ptr<UnitMind> mind, u32 best)> game_score_node_eval{0x800C6760};
// Gives a node the handler of its id.
constexpr GameRoutine<void(Ptr<ScoringNode> node, u32 id)> game_score_handler_entry{0x800C67D8};
// The greatest score that a node can give, computed once.
constexpr GameRoutine<u32(CpuState&, Ptr<ScoringNode> node)> game_score_node_compute{0x800C7460};
// Computes the greatest score of every node of the level.
constexpr GameRoutine<void(CpuState&)> game_score_nodes_eval_all{0x800C758C};
// What a response curve gives for a value, between its points.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, s32 value)> game_curve_lookup{0x800C763C};
// Rates the squared distance of two points on the ground.
constexpr GameRoutine<s32(Ptr<ScoringNode> curve, Ptr<ShortVector> a, Ptr<ShortVector> b)> game_score_flat_distance_sq{
    0x800C778C};

// --- Its own data ----------------------------------------------------------------------------------
// a ScoringTreeFile that begins with this text is not taken as timed nodes
inline constexpr Text timed_nodes_name{0x800C1D58};
inline constexpr Ptr<VirtualSlot> scoring_handlers{0x800C1D88};  // [115] in the order of the nodes' kinds
inline constexpr Ptr<Ram<u16>> timed_nodes{0x8010C1D0};  // [4] numbers of the nodes that the time limit stretches
