// The host's memory cards and its custom level on their way to the guests, in chunks that are asked for until they
// have come.
#pragma once
#include "online/packets.h"
#include "online/rate.h"

class Chunks {  // the guest's side
public:
    explicit Chunks(u32 size = 0) : size_(size) {}

    // Only what `missing` asks for is taken, so memory grows with what comes.
    void put(u32 index, std::span<const u8> data);
    u32 first_missing() const { return first_missing_; }
    MissingChunks missing(u32 first) const;
    bool is_complete() const { return taken_ == count(); }
    int percent() const { return size_ ? int(u64(taken_) * 100 / count()) : 0; }
    std::vector<u8> take() { return std::move(bytes_); }

private:
    u32 count() const { return (size_ + kChunkSize - 1) / kChunkSize; }
    bool has(u32 index) const { return index < has_.size() && has_[index]; }

    u32 size_, taken_ = 0, first_missing_ = 0;
    std::vector<bool> has_;
    std::vector<u8> bytes_;
};

// The host's side, for one guest. A request is answered with far more than it weighs, and may have a forged sender: so
// each guest gets so much a second, and in all no more than losses on the way can explain.
class Upload {
public:
    explicit Upload(u32 size = 0) : left_(4 * ((size + kChunkSize - 1) / kChunkSize)) {}
    bool allows(u32 index, s64 now);  // false: too much, or it is still on its way

private:
    u32 left_;  // chunks
    Budget line_;
    std::vector<s64> sent_;
};
