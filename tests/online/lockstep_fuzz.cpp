// What hostile players send while a game is played: this machine plays on or ends the game, and sends nothing that the
// others could not read.
#include "online/lockstep.h"

#include <fuzzer/FuzzedDataProvider.h>

static u32 any_frame(FuzzedDataProvider& input, u32 frame) {
    return input.ConsumeBool() ? frame + input.ConsumeIntegralInRange(-40, 40) : input.ConsumeIntegral<u32>();
}

static InputBatch any_batch(FuzzedDataProvider& input, const Lockstep& game) {
    InputBatch batch;
    batch.player = input.ConsumeIntegralInRange(0, kMostPlayers - 1);
    batch.first = any_frame(input, game.frame());
    batch.inputs.resize(input.ConsumeIntegralInRange<std::size_t>(1, kMostInputs));
    batch.inputs[0].buttons = input.ConsumeIntegral<u8>();
    batch.fingerprint_frame = input.ConsumeBool() ? Fingerprints::kEvery : 0;
    batch.gone = input.ConsumeIntegral<u8>();
    batch.settled = input.ConsumeIntegral<u8>();
    batch.unheard = input.ConsumeIntegral<u8>();
    for (u32& frame : batch.gone_from) frame = any_frame(input, game.frame());
    batch.in_hand.fill(input.ConsumeIntegral<u8>());
    return batch;
}

static void take(Lockstep& game, int sender, const PeerPacket& packet, s64 now) {
    const std::optional<PeerPacket> read = peer_read(peer_write(packet));
    if (!read) return;
    if (const auto* batch = std::get_if<InputBatch>(&*read)) game.take(sender, *batch, now);
    if (const auto* goodbye = std::get_if<Goodbye>(&*read)) game.take(sender, *goodbye, now & 1, now & 2, now);
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    FuzzedDataProvider input(data, size);
    SessionPlan plan;
    plan.players = input.ConsumeIntegralInRange(2, kMostPlayers);
    plan.me = input.ConsumeIntegralInRange(0, plan.players - 1);
    plan.delay = input.ConsumeIntegralInRange(1, 15);
    for (PlayerSet& relays : plan.relays) relays = input.ConsumeIntegral<u8>();
    s64 now = 0;
    Lockstep game(plan, input.ConsumeBool(), now);
    for (u32 frames = input.ConsumeIntegralInRange(0, 40); frames; --frames) game.play_start({});
    game.begin(now);
    while (input.remaining_bytes() && !game.end()) {
        now += input.ConsumeIntegral<u8>() * s64(input.ConsumeBool() ? 100 : 1);
        const int sender = (plan.me + input.ConsumeIntegralInRange(1, plan.players - 1)) % plan.players;
        if (input.ConsumeIntegral<u8>()) take(game, sender, any_batch(input, game), now);
        else take(game, sender, Goodbye{Goodbye::Code(input.ConsumeIntegralInRange(0, 2))}, now);
        game.enter_own({}, input.ConsumeBool(), now);
        game.judge(now);
        for (const auto& [player, packet] : game.due(now))
            if (player == plan.me || player >= plan.players || !peer_read(peer_write(packet))) std::abort();
        if (!game.end() && !game.waits_for()) game.play_frame(now);
    }
    return 0;
}
