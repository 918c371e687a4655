// A map by 64-bit keys that knows which entries went unused the longest, and how large all are together.
#pragma once
#include "host/types.h"

#include <list>
#include <unordered_map>
#include <utility>
#include <vector>

template <class Value>
class RecentMap {
public:
    u64 size() const { return size_; }
    std::size_t count() const { return places_.size(); }
    bool contains(u64 key) const { return places_.contains(key); }

    Value* use(u64 key) {  // null: not there. The entry becomes the youngest and stays in its place until removed
        const auto place = places_.find(key);
        if (place == places_.end()) return nullptr;
        entries_.splice(entries_.end(), entries_, place->second);
        return &place->second->value;
    }

    Value& put(u64 key, Value value, u64 size) {
        remove(key);
        entries_.push_back({key, size, std::move(value)});
        places_[key] = std::prev(entries_.end());
        size_ += size;
        return entries_.back().value;
    }

    void remove(u64 key) {
        const auto place = places_.find(key);
        if (place == places_.end()) return;
        size_ -= place->second->size;
        entries_.erase(place->second);
        places_.erase(place);
    }

    // Removes the oldest until the others fit, but none that must stay. Gives their keys.
    template <class MustStay>
    std::vector<u64> trim(u64 limit, MustStay must_stay) {
        std::vector<u64> removed;
        for (auto entry = entries_.begin(); size_ > limit && entry != entries_.end();) {
            const u64 key = (entry++)->key;
            if (must_stay(key)) continue;
            remove(key);
            removed.push_back(key);
        }
        return removed;
    }

private:
    struct Entry {
        u64 key, size;
        Value value;
    };
    std::list<Entry> entries_;  // the oldest first
    std::unordered_map<u64, typename std::list<Entry>::iterator> places_;
    u64 size_ = 0;
};
