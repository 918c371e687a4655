#include "tests/online/referee.h"

#include "online/launcher_link.h"
#include "tests/online/virtual_network.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

constexpr int kPlayers = 3;

// What the server sends, with decisions in which player 1 presses the frame's number.
struct Decisions {
    u32 first = 0, count = 0;
    u32 newest = 0;
    u8 flags = 0, held = 0, reason = 0;
    u32 echo = 0;
    u16 hold_time = 0;

    std::vector<u8> bytes() const {
        std::vector<u8> message(104 + 38 * count);
        const auto put = [&](std::size_t at, auto value) { std::memcpy(&message[at], &value, sizeof value); };
        put(0, u8(4)), put(1, u8(count)), put(2, u8(kPlayers)), put(3, flags), put(4, held), put(5, reason);
        put(6, hold_time), put(8, first), put(12, newest), put(16, echo);
        put(20, u16(35)), put(22, u16(0xFFFF));
        put(32 + 4 * 2, u32(240)), put(56 + 8 * 2, u64(0xABCD));
        for (u32 i = 0; i < count; i++) put(104 + 38 * i + 2 + 6, u16(first + i));
        return message;
    }
};

struct RefereeTest : testing::Test {
    RefereeTalk talk{0, kPlayers, 1000};
    s64 now = 1000;

    void hear(const Decisions& decisions) { talk.take(decisions.bytes(), now); }
    // Whether each of the next frames catches up, as long as there are decisions.
    std::string play(int most = 100) {
        std::string frames;
        for (; most && talk.decision(); most--) {
            EXPECT_EQ(talk.decision()->inputs[1].buttons, u16(talk.decided()));
            talk.begin_frame({});
            talk.play_decision();
            frames += talk.is_catching_up() ? '+' : '.';
        }
        return frames;
    }
    std::vector<u16> own_buttons(const std::vector<u8>& message) {
        std::vector<u16> buttons;
        for (std::size_t at = 30; at < message.size(); at += 6)
            buttons.push_back(u16(message[at] | message[at + 1] << 8));
        return buttons;
    }
};

TEST_F(RefereeTest, PlaysWhatIsDecidedAndCatchesUp) {
    EXPECT_FALSE(talk.decision());
    hear({.first = 0, .count = 1});
    EXPECT_EQ(play(), ".");
    hear({.first = 1, .count = 6, .newest = 6});
    EXPECT_EQ(play(), "+.+...");
    hear({.first = 7, .count = 12, .newest = 18});
    hear({.first = 19, .count = 4, .newest = 22});
    EXPECT_EQ(play(), "+++++.+.+.+.+...");
    hear({.first = 23, .count = 12, .newest = 100});
    EXPECT_EQ(play(), "++++++++++++");
    hear({.first = 35, .count = 8, .newest = 100});
    EXPECT_EQ(play(), "+++.++++") << "always behind, but now and then a frame is seen";
    hear({.first = 43, .count = 12, .newest = 100, .flags = 8});
    EXPECT_EQ(play(), "............") << "held by the referee";

    hear({.first = 55 + 63, .count = 2});
    hear({.first = 50, .count = 5});
    EXPECT_FALSE(talk.decision());
    for (u32 first = 55; first < 118; first += 9) hear({.first = first, .count = 9});
    play();
    EXPECT_EQ(talk.decided(), 55u + 64) << "further ahead is not kept";
}

TEST_F(RefereeTest, IgnoresWhatIsNoMessageOfThisGame) {
    std::vector<u8> good = Decisions{.first = 0, .count = 1}.bytes(), other_game = good, shorter = good;
    other_game[2] = 2;
    shorter.pop_back();
    for (const std::vector<u8>& bad : {other_game, shorter, Decisions{.count = 13}.bytes(), std::vector<u8>{4, 0}})
        talk.take(bad, now);
    EXPECT_FALSE(talk.decision());
    talk.take(good, now);
    EXPECT_TRUE(talk.decision());
}

TEST_F(RefereeTest, SendsItsNewestInputsAgainWhileItWaits) {
    for (u16 frame = 1; frame <= 10; frame++) talk.begin_frame({frame});
    std::vector<u8> message = talk.due({120, 7}, now);
    EXPECT_EQ(message.size(), 30u + 6 * 8);
    EXPECT_EQ(message[4], 10);
    EXPECT_EQ(message[18], 120);
    EXPECT_EQ(own_buttons(message), (std::vector<u16>{3, 4, 5, 6, 7, 8, 9, 10}));
    EXPECT_TRUE(talk.due({}, now + 30).empty());
    EXPECT_FALSE(talk.due({}, now + 31).empty());

    talk.begin_load(now += 100);
    EXPECT_EQ(talk.due({}, now)[3], 1);
    EXPECT_TRUE(talk.due({}, now + 15).empty());
    hear({.newest = 2});
    EXPECT_EQ(talk.due({}, now + 16)[3], 0) << "there are frames to catch up";
    EXPECT_EQ(talk.due({}, now + 500)[3], 1);
}

TEST_F(RefereeTest, AnInputIsHeldBackWhenTheServerHasMoreThanItNeeds) {
    const struct {
        u16 earlier, later, sent;
    } cases[] = {{1, 2, 3}, {0x30F0, 0x4000, 0x30F0}, {0x4000, 0x30F0, 0x30F0}, {0x40C1, 0x0030, 0x4031}};
    u32 decided = 0;
    for (const auto& test : cases) {
        hear({.first = decided, .count = 11, .held = 2});
        decided += 11;
        play();
        talk.begin_frame({test.earlier});
        talk.begin_frame({test.later});
        const std::vector<u16> buttons = own_buttons(talk.due({}, now += 100));
        EXPECT_EQ(buttons.back(), test.sent) << "no button is lost, and no order is given by chance";
        EXPECT_EQ(buttons[buttons.size() - 2], 0);
    }
}

TEST_F(RefereeTest, NoPressIsLostWhileItCatchesUp) {
    hear({.first = 0, .count = 12, .newest = 100});
    play(1);
    ASSERT_TRUE(talk.is_catching_up());
    for (const u16 buttons : {0, 0, 0x4000, 0x4000, 0, 0, 0x4000}) talk.begin_frame({buttons});
    EXPECT_EQ(own_buttons(talk.due({}, now)), (std::vector<u16>{0, 0x4000, 0, 0x4000}));
}

// It stands in the sticks of one frame.
TEST_F(RefereeTest, TheNextBattleGoesOutOnce) {
    const PadInput battle{.left_x = 3, .left_y = 4, .right_x = kNextBattleX, .right_y = kNextBattleY};
    const auto battles = [&] {
        const std::vector<u8> message = talk.due({}, now += 100);
        int count = 0;
        for (std::size_t at = 30; at < message.size(); at += 6) count += !std::memcmp(&message[at], &battle, 6);
        return std::pair(count, !std::memcmp(&message[message.size() - 6], &battle, 6));
    };
    hear({.first = 0, .count = 12, .newest = 11, .held = 2});
    play(11);
    talk.begin_frame(battle);
    EXPECT_EQ(battles(), std::pair(1, true)) << "it is not held back";
    hear({.first = 12, .count = 12, .newest = 100});
    talk.play_decision();
    ASSERT_TRUE(talk.is_catching_up());
    talk.begin_frame({});
    EXPECT_EQ(battles(), std::pair(1, false)) << "the server may take the last input again";
}

TEST_F(RefereeTest, KnowsPingsFingerprintsAndWhyItIsOut) {
    EXPECT_FALSE(talk.ping());
    now = (s64(1) << 32) + 10;  // the clock on the wire begins anew
    hear({.echo = 0xFFFFFFF0, .hold_time = 60});
    EXPECT_EQ(talk.ping(), 20);
    hear({.echo = 0xFFFFFFF0, .hold_time = 0xFFFF});
    hear({.echo = 5, .hold_time = 100});
    EXPECT_EQ(talk.ping(), 0);
    EXPECT_EQ(talk.pings()[0], 35);
    EXPECT_EQ(talk.pings()[1], std::nullopt);
    EXPECT_EQ(talk.fingerprints()[2].frame, 240u);
    EXPECT_EQ(talk.fingerprints()[2].hash, 0xABCDu);

    EXPECT_FALSE(talk.why_out());
    hear({.flags = 4, .reason = 6});
    EXPECT_EQ(talk.why_out(), "this machine took too long to load");
}

// Machines that play by the referee in the virtual network. Their game is a hash of everybody's buttons.
class RefereeGame : public testing::Test {
protected:
    static constexpr int kServer = 100;
    struct Machine {
        RefereeTalk talk;
        std::mt19937 fingers;
        std::vector<u64> states{0};  // after each frame
        s64 next_frame = 0;
        bool stands = false;
    };

    void SetUp() override {
        for (int i = 0; i < kPlayers; i++) machines_.push_back({RefereeTalk(i, kPlayers, now_), std::mt19937(u32(i))});
        referee_.take(0, std::vector<u8>{1, kPlayers}, now_);
    }
    void run_for(s64 milliseconds) {
        for (const s64 end = now_ + milliseconds; now_ < end; now_ += 4) {
            for (const auto& [from, bytes] : network_.arrived(VirtualNetwork::address(kServer), now_))
                send(referee_.take(int(from.host - VirtualNetwork::address(0).host), bytes, now_));
            send(referee_.due(now_));
            for (int i = 0; i < kPlayers; i++) step(i, machines_[i]);
        }
    }
    void send(const Referee::Messages& messages) {
        for (const auto& [to, bytes] : messages) network_.send(kServer, {VirtualNetwork::address(to), bytes}, now_);
    }
    void step(int i, Machine& machine) {
        RefereeTalk& talk = machine.talk;
        for (const auto& [from, bytes] : network_.arrived(VirtualNetwork::address(i), now_)) talk.take(bytes, now_);
        if (talk.why_out() || (!machine.stands && now_ < machine.next_frame)) return;
        const bool loads = machine.states.size() % 300 >= 250;
        if (loads) talk.begin_load(now_);
        else if (!std::exchange(machine.stands, true)) talk.begin_frame({u16(machine.fingers())});
        const std::vector<u8> inputs = talk.due({}, now_);
        if (!inputs.empty()) network_.send(i, {VirtualNetwork::address(kServer), inputs}, now_);
        if (!loads && !talk.decision()) return;

        u64 state = machine.states.back() * 0x100000001B3 + 1;
        for (int player = 0; player < kPlayers && !loads; player++)
            if (talk.decision()->counts(player)) state = state * 31 + talk.decision()->inputs[player].buttons;
        machine.states.push_back(state);
        machine.stands = false;
        if (!loads) talk.play_decision();
        machine.next_frame = now_ + (loads ? 4 + 8 * i : talk.is_catching_up() ? 0 : 17);
    }
    void expect_equal(std::size_t least) {
        for (const Machine& machine : machines_) {
            const std::size_t frames = std::min(machine.states.size(), machines_[0].states.size());
            for (std::size_t frame = 0; frame < frames; frame++)
                ASSERT_EQ(machine.states[frame], machines_[0].states[frame]) << "after frame " << frame;
            EXPECT_TRUE(machine.talk.why_out() || machine.states.size() >= least);
        }
    }

    s64 now_ = (s64(1) << 32) - 5000;
    VirtualNetwork network_{{.loss = 0.1, .delay = 40, .spread = 40, .duplicates = 0.02}};
    Referee referee_;
    std::vector<Machine> machines_;
};

TEST_F(RefereeGame, AllPlayTheSameAndGoOnWithoutTheSilent) {
    run_for(30000);
    expect_equal(1500);
    network_.cut(2, kServer);
    run_for(15000);
    EXPECT_TRUE(has(machines_[0].talk.decision() ? machines_[0].talk.decision()->out : only(2), 2));
    network_.join(2, kServer);
    run_for(1000);
    EXPECT_EQ(machines_[2].talk.why_out(), "the match server stopped hearing this machine (connection lost)");
    expect_equal(2000);
}

}  // namespace
