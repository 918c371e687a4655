// Which records of two lists belong together when most of them keep their order: two rules on places in the lists.
#pragma once
#include "graphics/in_between/interp_records.h"

struct PlacePair {
    s32 now, before;
    friend auto operator<=>(const PlacePair&, const PlacePair&) = default;
};

// The most pairs that stand in the same order in both lists. They are given, and come back, as `now` rises.
class LongestChain {
public:
    std::span<const PlacePair> find(std::span<const PlacePair>);

private:
    std::vector<s32> tails_, predecessors_;
    std::vector<PlacePair> chain_;
};

// Of possible pairs with scores the choice with the highest sum that keeps the order. A pair scores one more when its
// neighbour in both lists moves as it does.
class BestOrder {
public:
    void begin() { candidates_.clear(); }
    void add(PlacePair pair, Offset moved, f32 score) { candidates_.push_back({pair, moved, score}); }  // they rise
    std::span<const PlacePair> choose(s32 places_before);  // places count from 1

private:
    struct Candidate {
        PlacePair pair;
        Offset moved;
        f32 score;
        double total = 0;  // of the best choice that ends with it
        s32 predecessor = -1;
    };
    bool moves_with_neighbour(const Candidate&, s32 step) const;
    double total(s32 candidate) const { return candidate < 0 ? 0 : candidates_[candidate].total; }
    void extend_best(s32 candidate);

    std::vector<Candidate> candidates_;
    std::vector<s32> best_;
    std::vector<PlacePair> chosen_;
};
