// A player hears anything from the referee, in frames and in loads.
#include "online/referee.h"

#include <fuzzer/FuzzedDataProvider.h>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    constexpr std::size_t kHead = 104;
    FuzzedDataProvider input(data, size);
    RefereeTalk talk(1, 3, 0);
    for (s64 now = 0; input.remaining_bytes(); now += 16) {
        const u8 count = input.ConsumeIntegralInRange<u8>(0, 13);
        std::vector<u8> message = {4, count, 3};
        const std::vector<u8> rest = input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>());
        message.insert(message.end(), rest.begin(), rest.end());
        if (input.ConsumeBool()) message.resize(kHead + sizeof(RefereeDecision) * count);
        talk.take(message, now);
        if (input.ConsumeBool()) talk.begin_load(now);
        else talk.begin_frame({input.ConsumeIntegral<u16>()});
        talk.due({}, now);
        talk.why_out();
        if (talk.decision()) talk.play_decision();
    }
    return 0;
}
