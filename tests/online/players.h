// Machines that play an online game in the virtual network. The game is a hash of all pads that it was played with: one
// different button, and the machines differ for ever.
#pragma once
#include "online/lockstep.h"
#include "tests/online/virtual_network.h"

// One player's machine: its Lockstep, the random source of its buttons, and the game reduced to
// one number. Players::step() moves it on.
struct Machine {
    Lockstep lockstep;
    std::mt19937 fingers;
    // The index is the number of the frame, which is how first_difference() compares two machines.
    std::vector<u64> states;  // after each frame
    s64 frame_time = 17;
    bool is_on = true;
    s64 next_frame = 0;
    // Set by begin_frame() and cleared by play(). While it is set no further frame begins, so the
    // own pad is entered once per frame.
    bool stands = false;  // a frame has begun and waits
    u64 state = 0;
    s64 longest_stand = 0, stands_since = 0;
};

class Players {
public:
    static constexpr u32 kStart = 20, kHostId = 0xA5A5A5A5;  // the frame from which the players' pads count
    // 50 of every 300 frames are loading: 200 to 249, 500 to 549 and so on. They follow each other
    // after 4 ms instead of frame_time.
    static constexpr bool is_load(u32 frame) { return frame % 300 >= 200 && frame % 300 < 250; }

    // plan.me is the loop's counter, so each Lockstep is made with its own number. Seeds lie eight
    // apart: seed 1 gives 8 and up, seed 2 gives 16 and up, so six players never share a sequence
    // with those of the next seed.
    Players(int players, const NetworkQuality& quality, int delay = 4, bool has_server = false) : network(quality) {
        SessionPlan plan;
        plan.players = players;
        plan.delay = delay;
        plan.host_id = kHostId;
        for (plan.me = 0; plan.me < players; ++plan.me)
            machines.push_back({Lockstep(plan, has_server, now), std::mt19937(quality.seed * 8 + u32(plan.me)), {}});
    }

    void run_for(s64 milliseconds) {
        for (const s64 end = now + milliseconds; now < end; now += 4)
            for (int i = 0; i < int(machines.size()); ++i)
                if (machines[i].is_on) step(i);
    }
    // True once each machine has reached the frame, is off or has ended its session. A test that
    // needs the frame itself must therefore also look at end().
    bool run_to(u32 frame, s64 limit) {  // everybody who plays
        const auto arrived = [&](const Machine& machine) {
            return !machine.is_on || machine.lockstep.end() || machine.lockstep.frame() >= frame;
        };
        for (const s64 end = now + limit; now < end && !std::ranges::all_of(machines, arrived);) run_for(4);
        return std::ranges::all_of(machines, arrived);
    }
    void say_goodbye(int player, const Goodbye& goodbye) {
        // Three copies, so that a single lost one does not hide the farewell. Afterwards the
        // machine is off but keeps its place, since the index is the player's number.
        for (int to = 0; to < int(machines.size()); ++to)
            for (int times = 0; to != player && times < 3; ++times) network.send(player, to, goodbye, now);
        machines[player].is_on = false;
    }

    // The first frame after which two machines that play on differ; nothing: all played the same.
    std::optional<u32> first_difference() const {
        const std::vector<u64>& hosts = machines[0].states;
        for (const Machine& machine : machines)
            for (u32 frame = 0; frame < std::min(machine.states.size(), hosts.size()) && machine.is_on; ++frame)
                if (machine.states[frame] != hosts[frame]) return frame;
        return {};
    }

    VirtualNetwork network;
    std::vector<Machine> machines;
    s64 now = (s64(1) << 32) - 5000;  // 32 bits would not do

private:
    // The order matters: news is taken in before judge() decides about the session, and a frame
    // begins before due() is asked, so the new pad can leave in the same step. The frame is played
    // last, if no pad is waited for.
    void step(int me) {
        Machine& machine = machines[me];
        Lockstep& lockstep = machine.lockstep;
        for (const Incoming& incoming : network.receive(me, now)) take(me, incoming);
        lockstep.judge(now);
        // An end with a goodbye is one that this machine has to tell the others; after any other
        // end it just begins no more frames.
        if (const auto& end = lockstep.end(); end && end->goodbye)
            return say_goodbye(me, {end->code, *end->goodbye, kHostId});
        if (now >= machine.next_frame && !machine.stands && !lockstep.end()) begin_frame(machine);
        for (const auto& [to, batch] : lockstep.due(now)) network.send(me, to, batch, now);
        if (!machine.stands || lockstep.end() || lockstep.waits_for()) return;
        machine.longest_stand = std::max(machine.longest_stand, now - machine.stands_since);
        play(machine, lockstep.play_frame(now));
    }

    void take(int me, const Incoming& incoming) {
        Lockstep& lockstep = machines[me].lockstep;
        const int sender = int(incoming.from.host - VirtualNetwork::address(0).host);
        if (const auto* batch = std::get_if<InputBatch>(&incoming.packet)) {
            // take() names the players who still need this batch, and it goes on to them
            // unchanged.
            const PlayerSet others = lockstep.take(sender, *batch, now);
            for (int to = 0; to < kMostPlayers; ++to)
                if (has(others, to)) network.send(me, to, *batch, now);
        }
        if (const auto* goodbye = std::get_if<Goodbye>(&incoming.packet))
            lockstep.take(sender, *goodbye, false, false, now);
    }

    // Frames before kStart need nobody's pads and are played at once. From kStart on the own pad
    // is entered and the frame stands until step() finds that nobody is waited for. The
    // fingerprint is of the state before this frame.
    void begin_frame(Machine& machine) {
        Lockstep& lockstep = machine.lockstep;
        const u32 frame = lockstep.frame();
        if (Fingerprints::is_due(frame)) lockstep.fingerprints.keep(frame, machine.state);
        if (frame < kStart) return play(machine, lockstep.play_start({}));
        if (frame == kStart) lockstep.begin(now);
        PadInput input;
        input.buttons = u16(machine.fingers());
        lockstep.enter_own(input, is_load(frame), now);
        machine.stands = true;
        machine.stands_since = now;
    }

    void play(Machine& machine, const PerPlayer<PadInput>& pads) {
        // Multiplying by an odd number loses nothing in 64 bits, so two states that differ stay
        // different when the same pads follow. It also makes the order of the pads count.
        for (const PadInput& pad : pads) machine.state = (machine.state ^ pad.buttons) * 0x100000001B3 + pad.left_x;
        machine.states.push_back(machine.state);
        machine.stands = false;
        // Counted from now and not from when the frame was due, so lost time is not made up.
        machine.next_frame = now + (is_load(machine.lockstep.frame()) ? 4 : machine.frame_time);
    }
};
