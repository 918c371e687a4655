// How long the graphics card works on a frame. Its answers come some frames late, so several questions are under way.
#pragma once
#include "host/windows/device.h"

class GpuTimer {
public:
    void begin_frame();
    void end_frame();
    int take_average();  // microseconds since the last call; -1: unknown

private:
    struct Question {
        ComPtr<ID3D11Query> clock, start, end;
        enum { free, begun, ended } state = free;
    };
    bool make(Question&);
    void collect(Question&);

    Question questions_[4];
    Question* current_ = nullptr;
    bool unavailable_ = false;
    u64 sum_ = 0, samples_ = 0;
    int average_ = -1;
};
