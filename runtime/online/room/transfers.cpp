#include "online/room/transfers.h"

#include <algorithm>

MissingChunks Chunks::missing(u32 first) const {
    MissingChunks missing;
    for (u32 i = 0; i < missing.size() && first + i < count(); i++) missing[i] = !has(first + i);
    return missing;
}

void Chunks::put(u32 index, std::span<const u8> data) {
    const u32 end = std::min(first_missing_ + u32(MissingChunks().size()), count());
    if (index >= end || has(index)) return;
    const u32 start = index * kChunkSize;
    if (data.size() != std::min(kChunkSize, size_ - start)) return;
    if (has_.size() <= index) has_.resize(index + 1);
    if (bytes_.size() < start + data.size()) bytes_.resize(start + data.size());
    std::ranges::copy(data, bytes_.begin() + start);
    has_[index] = true;
    taken_++;
    while (has(first_missing_)) first_missing_++;
}

bool Upload::allows(u32 index, s64 now) {
    constexpr s64 kOnItsWay = 500, kBurst = 100;  // milliseconds; a chunk takes one
    if (sent_.size() <= index) sent_.resize(index + 1, -kOnItsWay);
    if (now - sent_[index] < kOnItsWay || !left_ || !line_.allows(now, 1, kBurst)) return false;
    sent_[index] = now;
    left_--;
    return true;
}
