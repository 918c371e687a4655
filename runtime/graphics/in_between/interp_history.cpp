#include "graphics/in_between/interp_history.h"

#include <utility>

void InterpHistory::reset() {
    constexpr std::size_t kRecordsOfABusyFrame = 5000;
    for (InterpFrame* frame : {&building, &finished, &newest, &previous, &older}) {
        std::vector<InterpPrimitive> memory = std::move(frame->records);
        if (memory.capacity() < kRecordsOfABusyFrame) memory.resize(kRecordsOfABusyFrame);
        memory.clear();
        *frame = {.records = std::move(memory)};
    }
    waiting = false;
    kept = 0;
    flips = 0;
}

// What takes longer than any frame that is blended, such as loading, does not pile up.
void InterpHistory::begin_vblank() {
    if (++flips - building.stamp <= 4) return;
    building.records.clear();
    building.lost_texels = true;
}

void InterpHistory::finish(const GpuDisplayMode& display) {
    building.display = display;
    building.stamp = flips + 1;
    std::swap(building, finished);
    building.records.clear();
    building.lost_texels = false;
    building.stamp = flips;
    waiting = true;
}

// The frames move on by swapping, so that their memory is used again.
void InterpHistory::take() {
    if (!std::exchange(waiting, false)) return;
    std::swap(older, previous);
    std::swap(previous, newest);
    std::swap(newest, finished);
    finished.records.clear();
    kept = std::min(kept + 1, 3);
}

s64 InterpHistory::interval() const { return kept >= 2 ? std::clamp<s64>(newest.stamp - previous.stamp, 1, 1000) : 1; }

// Frames that are too far apart or have too little in common are not blended.
static double progress(const InterpFrame* from, const InterpFrame& to, double now, bool low_latency) {
    const s64 span = from ? to.stamp - from->stamp : 0;
    if (span < 1 || span > 4 || to.matched < 0.5f) return 1;
    const bool goes_on = low_latency && span >= 2 && to.matched >= 0.8f;  // a little further than the game has drawn
    return std::clamp((now - double(from->stamp)) / double(span), 0.0, goes_on ? 1 + 1.0 / double(span) : 1.0);
}

// The pictures lag behind the game by its frame, less the vertical blank that shows it, and by one less at low latency.
InterpMoment interp_factor(const InterpHistory& history, double x, bool low_latency) {
    const s64 lag = std::max<s64>(history.interval() - (low_latency ? 2 : 1), 0);
    const double now = double(history.flips - 1 - lag) + x;
    const InterpFrame *newest = &history.newest, *previous = history.kept >= 2 ? &history.previous : nullptr;
    if (!previous || now >= double(previous->stamp)) return {newest, progress(previous, *newest, now, low_latency)};
    const InterpFrame* older = history.kept >= 3 ? &history.older : nullptr;
    return {previous, progress(older, *previous, now, low_latency)};
}
