#include "host/windows/gpu_timer.h"

#include <utility>

bool GpuTimer::make(Question& question) {
    const auto query = [](D3D11_QUERY kind, ComPtr<ID3D11Query>& out) {
        const D3D11_QUERY_DESC description{kind, 0};
        return SUCCEEDED(display.device->CreateQuery(&description, &out));
    };
    return question.clock ||
           (query(D3D11_QUERY_TIMESTAMP_DISJOINT, question.clock) && query(D3D11_QUERY_TIMESTAMP, question.start) &&
            query(D3D11_QUERY_TIMESTAMP, question.end));
}

void GpuTimer::collect(Question& question) {
    D3D11_QUERY_DATA_TIMESTAMP_DISJOINT clock;
    u64 start, end;
    const auto answer = [](ID3D11Query* query, auto& out) {
        return display.context->GetData(query, &out, sizeof out, 0) == S_OK;
    };
    if (!answer(question.clock.Get(), clock) || !answer(question.start.Get(), start) ||
        !answer(question.end.Get(), end))
        return;
    question.state = Question::free;
    if (clock.Disjoint || !clock.Frequency || end < start) return;
    const u64 time = (end - start) * 1'000'000 / clock.Frequency;
    if (time > 1'000'000) return;
    sum_ += time;
    ++samples_;
}

void GpuTimer::begin_frame() {
    if (unavailable_) return;
    for (Question& question : questions_)
        if (question.state == Question::ended) collect(question);
    for (Question& question : questions_) {
        if (question.state != Question::free) continue;
        if (!make(question)) {
            unavailable_ = true;
            return;
        }
        display.context->Begin(question.clock.Get());
        display.context->End(question.start.Get());
        question.state = Question::begun;
        current_ = &question;
        return;
    }
}

void GpuTimer::end_frame() {
    Question* question = std::exchange(current_, nullptr);
    if (!question) return;
    display.context->End(question->end.Get());
    display.context->End(question->clock.Get());
    question->state = Question::ended;
}

int GpuTimer::take_average() {
    if (samples_) average_ = int(sum_ / samples_);
    sum_ = samples_ = 0;
    return average_;
}
