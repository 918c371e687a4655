#include "sdk/pads/pads.h"

#include "host/pads.h"
#include "host/settings.h"
#include "sdk/kernel_patches.h"
#include "sdk/pads/pad_configuration.h"
#include "sdk/pads/pad_frames.h"
#include "sdk/pads/pad_port.h"
#include "tests/recompiled/game_fixture.h"

#include <functional>
#include <vector>

namespace {

using List = std::vector<u8>;

constexpr u32 kPort1 = 0x8004A7AC, kPort2 = 0x8004A7CE;  // the game's buffers
constexpr Ptr<Ram<u8>> motor_data{0x80046A00}, alignment{0x80046A28};
const List kEmpty{0xFF, 0x00};

List bytes(u32 address, u32 size) {
    List list;
    for (u32 i = 0; i < size; ++i) list.push_back(Ptr<Ram<u8>>{address}[i]);
    return list;
}
void lay(Ptr<Ram<u8>> to, const List& list) {
    for (u32 i = 0; i < list.size(); ++i) to[i] = list[i];
}

struct Pads : GameFixture {
    Pads() {
        settings = {};
        settings.analog_stick = false;
        for (PadPortState& pad : pad_ports) pad = {false, 0, 0x80, 0x80, 0x80, 0x80, 0, 0};
        pad_ports[0].connected = true;
        sdk_pad_init({kPort1}, {kPort2});
        sdk_pad_start(cpu);
        sdk_pad_setup(cpu, 3);
    }
    ~Pads() {
        settings = {};
        for (PadPortState& pad : pad_ports) pad = {};
    }

    bool becomes_ready(u32 pad) {
        for (int frame = 0; frame < 300 && sdk_pad_get_state(cpu, pad) != kPadReady; ++frame) run_frames(1);
        return sdk_pad_get_state(cpu, pad) == kPadReady;
    }
    void align(u32 pad) {
        lay(alignment, {0, 1, 0xFF, 0xFF, 0xFF, 0xFF});
        ASSERT_TRUE(becomes_ready(pad));
        ASSERT_TRUE(sdk_pad_act_align(cpu, pad, alignment));
        run_frames(2);
        EXPECT_NE(sdk_pad_get_state(cpu, pad), kPadReady);
        ASSERT_TRUE(becomes_ready(pad));
        sdk_pad_act(cpu, pad, motor_data, 2);
    }
};

TEST_F(Pads, FollowTheInput) {
    pad_ports[1] = {true, kPadCircle, 1, 2, 3, 4, 0, 0};
    run_frames(3);
    EXPECT_EQ(bytes(kPort1, 4), (List{0, 0x41, 0xFF, 0xFF}));
    EXPECT_EQ(bytes(kPort2, 4), (List{0, 0x41, 0xFF, 0xDF}));
    settings.analog_stick = true;
    ASSERT_TRUE(becomes_ready(0x10));
    EXPECT_EQ(bytes(kPort2, 8), (List{0, 0x73, 0xFF, 0xDF, 3, 4, 1, 2}));
    pad_ports[0].buttons = kPadStart | kPadCross;
    run_frames(2);
    EXPECT_EQ(bytes(kPort1, 4), (List{0, 0x73, 0xF7, 0xBF}));

    pad_ports[0].connected = false;
    run_frames(11);
    EXPECT_EQ(bytes(kPort1, 2), (List{0, 0x73}));  // a few lost frames are nothing
    run_frames(2);
    EXPECT_EQ(bytes(kPort1, 2), kEmpty);
    EXPECT_EQ(sdk_pad_get_state(cpu, 0), kPadAbsent);
    pad_ports[0].connected = true;
    EXPECT_TRUE(becomes_ready(0));
}

TEST_F(Pads, TellTheirModes) {
    ASSERT_TRUE(becomes_ready(0));
    const struct {
        u32 term;
        s32 index;
        u32 answer;
    } cases[] = {{kPadType, 0, kDigitalPad},
                 {kPadMode, 0, 4},
                 {kPadModeIndex, 0, 0},
                 {kPadModes, -1, 2},
                 {kPadModes, 0, 4},
                 {kPadModes, 1, 7},
                 {kPadModes, 2, 0},
                 {kPadFailures, 0, 0},
                 {0, 0, 0},
                 {5, 0, 0},
                 {99, 0, 0}};
    for (const auto& [term, index, answer] : cases)
        EXPECT_EQ(sdk_pad_query_info(cpu, 0, term, index), answer) << term << ", " << index;
}

TEST_F(Pads, Vibrate) {
    EXPECT_FALSE(sdk_pad_act_align(cpu, 0, alignment));  // not before the pad has told about its motors
    align(0);
    lay(motor_data, {1, 200});
    run_frames(2);
    EXPECT_EQ(pad_ports[0].small_motor, 0xFF);
    EXPECT_EQ(pad_ports[0].large_motor, 200);
    lay(motor_data, {2, 0});  // the small motor knows on and off, in the lowest bit
    run_frames(2);
    EXPECT_EQ(pad_ports[0].small_motor, 0);
    EXPECT_EQ(pad_ports[0].large_motor, 0);
}

// The motors of one pad take 30, and 60 is all there is.
TEST_F(Pads, FourShareAMultitapAndItsPower) {
    settings.multitap = true;
    for (u32 i = 0; i < 4; ++i) {
        pad_ports[i].connected = true;
        pad_ports[i].buttons = u16(1 << i);
    }
    lay(motor_data, {1, 100});
    for (u32 i = 0; i < 4; ++i) align(i);
    run_frames(4);
    EXPECT_EQ(bytes(kPort1, 2), (List{0, 0x80}));
    for (u32 i = 0; i < 4; ++i) {
        EXPECT_EQ(bytes(kPort1 + 2 + 8 * i, 4), (List{0, 0x41, u8(~(1 << i)), 0xFF})) << i;
        EXPECT_EQ(pad_ports[i].large_motor, i < 2 ? 100 : 0) << i;
    }
    EXPECT_EQ(bytes(kPort2, 2), kEmpty);
}

TEST_F(Pads, APortThatWasOffForLongStartsAgain) {
    ASSERT_TRUE(becomes_ready(0));
    EXPECT_EQ(sdk_pad_setup(cpu, 3), 3u);
    EXPECT_EQ(sdk_pad_setup(cpu, 2), 3u);
    run_frames(149);
    EXPECT_EQ(sdk_pad_setup(cpu, 3), 2u);
    EXPECT_EQ(sdk_pad_get_state(cpu, 0), kPadReady);
    EXPECT_EQ(sdk_pad_setup(cpu, 0), 3u);
    run_frames(150);
    EXPECT_EQ(sdk_pad_setup(cpu, 3), 0u);
    EXPECT_EQ(sdk_pad_get_state(cpu, 0), kPadAbsent);
    EXPECT_TRUE(becomes_ready(0));
    words(pad_engine.address + offsetof(PadEngine, first_port), {0x10000000, 0x10000000});  // there are two alone
    run_frames(1);
    sdk_pad_stop(cpu);
    pad_ports[0].buttons = kPadCross;
    run_frames(3);
    EXPECT_EQ(bytes(kPort1, 4), (List{0, 0x41, 0xFF, 0xFF}));
}

// A port that stays in one state, whichever: its registers are plain memory here.
TEST_F(Pads, NoWaitHangs) {
    constexpr u32 kDeadPort = 0x80050000;
    run_frames(3);
    for (const bool clock_stands : {false, true})
        for (const u16 status : {0x000, 0x001, 0x003, 0x083, 0x203, 0x283}) {
            words(0x80034D58, {kDeadPort});
            words(0x80034DA0, {kDeadPort});
            *Ptr<Ram<u16>>{kDeadPort + 4} = status;
            bus_write16(0x1F801124, clock_stands ? 1 : 0);
            const u64 start = sched_cpu_cycles();
            run_frames(1);
            EXPECT_LT(sched_cpu_cycles() - start, 2'000'000u) << status;
            EXPECT_NE(pad_engine->result[0], 0) << status;
        }
    bus_write16(0x1F801124, 0);
    words(0x80034D58, {0x1F801040});
    words(0x80034DA0, {0x1F801040});
    EXPECT_TRUE(becomes_ready(0));
}

TEST_F(Pads, ABlankThatIsMaskedIsNotTheirs) {
    cpu.status() = 0;
    constexpr GameRoutine<bool(CpuState&)> sdk_pad_vblank_check{0x8002C920};
    irq_status = irq_mask = 1;
    EXPECT_TRUE(sdk_pad_vblank_check(cpu));
    irq_status = 1;
    irq_mask = 0;
    EXPECT_FALSE(sdk_pad_vblank_check(cpu));
}

// --- Pads that the emulated port does not have ---------------------------------------------------

struct OddPad {
    u8 motors = 0, combinations = 1;
    List list;  // of each combination
    std::function<u8(u8 value)> noise = [](u8 value) { return value; };
    bool configuring = false;
    u32 told = 0;

    List answer(u8 command, u8 parameter) {
        List data(6);
        const auto tell = [&](u32 place, u32 count) {
            for (u32 i = 0; i < count && told < list.size(); ++i) data[place + i] = list[told++];
        };
        switch (command) {
            case kGetPadCounts: data = {1, 1, 0, motors, combinations, 0}; break;
            case kGetPadMode: data[3] = noise(7); break;
            case kGetPadMotor: data = {0, 0, parameter, 0x82, 1, 10}; break;
            case kGetPadCombination:
                data[2] = u8(list.size());
                told = 0;
                tell(3, 3);
                break;
            case kContinuePadCombination: tell(1, 5); break;
        }
        data.insert(data.begin(), {u8(configuring ? 0xF3 : 0x73), kPadReadyByte});
        if (command == kConfigurePad) configuring = parameter;
        return data;
    }
};

struct OddPads : Pads {
    const Ptr<PadRecord> pad = pad_port(0);

    // Frames without a port: as many as the pad needs to settle.
    void settle(OddPad& device) {
        sdk_pad_setup(cpu, 0);
        for (int frame = 0; frame < 200 && (pad->step != kPadSettled || device.configuring); ++frame) {
            sdk_pad_choose_command(cpu, pad);
            const u8 command = pad->command;
            lay({pad->frame.get().address}, device.answer(command, command ? pad->parameter.get() : 0));
            pad->received = 8;
            sdk_pad_decode_frame(cpu, pad);
            sdk_pad_shift_commands(pad);
        }
        EXPECT_EQ(pad->step, kPadSettled);
        EXPECT_FALSE(device.configuring);
    }
};

TEST_F(OddPads, LongListsComeInPieces) {
    OddPad device{.motors = 2, .combinations = 2, .list = {1, 2, 3, 4, 5, 6, 7, 8, 9}};
    settle(device);
    EXPECT_EQ(pad->state, kPadReady);
    for (u32 i = 0; i < 2; ++i) EXPECT_EQ(bytes(pad->combinations[i].motors.get().address, 9), device.list);
    EXPECT_EQ(bytes(pad->motors.get().address, 10), (List{0, 2, 1, 10, 1, 1, 2, 1, 10, 1}));
    EXPECT_EQ(pad->motors.get().address, pad.address + 104);
}

TEST_F(OddPads, AnAnswerMustComeTwice) {
    int readings = 0;
    OddPad device{.motors = 1, .list = {0}};
    device.noise = [&](u8 value) { return ++readings % 3 ? value : u8(0xEE); };
    settle(device);
    EXPECT_EQ(pad->state, kPadReady);
    EXPECT_EQ(sdk_pad_query_info(cpu, 0, kPadModes, 0), 7u);
}

TEST_F(OddPads, TablesThatDoNotFitLeaveASimplePad) {
    OddPad device{.motors = 20, .combinations = 4, .list = {0, 1}};
    settle(device);
    EXPECT_EQ(pad->state, kPadIsSimple);
    EXPECT_FALSE(pad->motors);
}

// --- The kernel's code ---------------------------------------------------------------------------

TEST_F(Pads, PatchesLandWhereTheGameReadsThem) {
    words(0x800304D4, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    words(0x80030464, {11});
    words(0x80002EF4, {12});
    words(0x8002B5CC, {13, 13, 13, 13, 13, 13});  // the kernel that the geometry patch is for is another
    words(0x8002B5E4, {14, 14, 14, 14, 14, 14});
    sdk_gte_patch_exception_handler(cpu);
    sdk_card_copy_kernel_fragment();
    sdk_card_patch_exception_handler(cpu);
    sdk_card_patch_pad_acknowledge(cpu);
    sdk_card_clear_kernel_word(cpu);

    const struct {
        u32 address, word;
    } cases[] = {{0x28, 1},      {0x34, 4},   {0x38, 5},    {0x3C, 0},   {0xDF80, 11}, {0xDFEC, 0},
                 {0xDFFC, 0x3C}, {0x1F34, 6}, {0x1F44, 10}, {0x2EF4, 0}, {0x1840, 0}};
    for (const auto& [address, word] : cases) EXPECT_EQ(*Ptr<Ram<u32>>{address}, word) << std::hex << address;
}

}  // namespace
