#include "graphics/in_between/interp_order.h"

std::span<const PlacePair> LongestChain::find(std::span<const PlacePair> pairs) {
    tails_.clear();  // of the chains of each length the one that ends earliest
    predecessors_.clear();
    for (const PlacePair pair : pairs) {
        const auto tail = std::ranges::lower_bound(tails_, pair.before, {}, [&](s32 i) { return pairs[i].before; });
        const s32 place = s32(predecessors_.size());
        predecessors_.push_back(tail == tails_.begin() ? -1 : tail[-1]);
        if (tail == tails_.end()) tails_.push_back(place);
        else *tail = place;
    }
    chain_.clear();
    for (s32 i = tails_.empty() ? -1 : tails_.back(); i >= 0; i = predecessors_[i]) chain_.push_back(pairs[i]);
    std::ranges::reverse(chain_);
    return chain_;
}

bool BestOrder::moves_with_neighbour(const Candidate& c, s32 step) const {
    const PlacePair pair{c.pair.now + step, c.pair.before + step};
    const auto neighbour = std::ranges::lower_bound(candidates_, pair, {}, &Candidate::pair);
    return neighbour != candidates_.end() && neighbour->pair == pair && (neighbour->moved - c.moved).squared() <= 9;
}

// best_[k] ends the best choice among the places before k, as far back as the lowest bit of k reaches.
void BestOrder::extend_best(s32 candidate) {
    Candidate& c = candidates_[candidate];
    for (s32 k = c.pair.before - 1; k > 0; k &= k - 1)
        if (total(best_[k]) > total(c.predecessor)) c.predecessor = best_[k];
    c.total = c.score + f32(moves_with_neighbour(c, -1) || moves_with_neighbour(c, 1)) + total(c.predecessor);
    for (s32 k = c.pair.before; k < s32(best_.size()); k += k & -k)
        if (c.total > total(best_[k])) best_[k] = candidate;
}

std::span<const PlacePair> BestOrder::choose(s32 places_before) {
    best_.assign(places_before + 1, -1);
    s32 winner = -1;
    const s32 count = s32(candidates_.size());
    for (s32 first = 0, end = 0; first < count; first = end) {
        while (end < count && candidates_[end].pair.now == candidates_[first].pair.now) ++end;
        for (s32 i = end - 1; i >= first; --i) {  // backwards, so that none builds on another of the same record
            extend_best(i);
            if (total(i) > total(winner)) winner = i;
        }
    }
    chosen_.clear();
    for (; winner >= 0; winner = candidates_[winner].predecessor) chosen_.push_back(candidates_[winner].pair);
    return chosen_;
}
