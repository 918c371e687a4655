#include "online/test_network.h"

#include "host/environment.h"
#include "host/log.h"
#include "host/text.h"

#include <algorithm>

std::vector<TestNetwork::Cut> TestNetwork::read_cuts(std::string_view text) {
    std::vector<Cut> cuts;
    for (const std::string_view entry : split(text, ",")) {
        const std::size_t way = entry.find_first_of("->"), at = entry.find('@');
        if (way == entry.npos || at == entry.npos) continue;
        const int from = text_number(entry) - 1, to = text_number(entry.substr(way + 1)) - 1;
        const u32 frame = u32(text_number(entry.substr(at + 1)));
        cuts.push_back({from, to, frame});
        if (entry[way] == '-') cuts.push_back({to, from, frame});
    }
    return cuts;
}

BadNetwork bad_network_wanted() {
    BadNetwork wanted{int(environment_number("VG_NET_LOSS")), 0, ""};
    if (!platform_is_hidden_run()) return wanted;
    wanted.lag = environment_number("VG_NET_LAG");
    wanted.cuts = environment("VG_NET_CUT").value_or("");
    return wanted;
}

TestNetwork::TestNetwork(const BadNetwork& wanted)
    : loss_(wanted.loss), lag_(wanted.lag), cuts_(read_cuts(wanted.cuts)) {}

bool TestNetwork::loses(int from, int to, u32 frame) {
    if (loss_ > 0) {
        random_ = random_ * 1103515245 + 12345;
        if (int((random_ >> 16) % 100) < loss_) return true;
    }
    return std::ranges::any_of(cuts_,
                               [&](const Cut& cut) { return cut.from == from && cut.to == to && frame >= cut.frame; });
}

std::vector<Outgoing> TestNetwork::pass(Outgoing packet, int from, int to, u32 frame, s64 now) {
    std::vector<Outgoing> out = due(now);
    if (loses(from, to, frame)) return out;
    if (lag_ > 0) delayed_.push_back({now + lag_, std::move(packet)});
    else out.push_back(std::move(packet));
    return out;
}

std::vector<Outgoing> TestNetwork::due(s64 now) {
    std::vector<Outgoing> out;
    for (; !delayed_.empty() && delayed_.front().due <= now; delayed_.pop_front())
        out.push_back(std::move(delayed_.front().packet));
    return out;
}
