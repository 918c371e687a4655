#include "console/controller_port.h"

#include "console/bus.h"
#include "console/images.h"
#include "console/interrupts.h"
#include "console/scheduler.h"
#include "host/pads.h"
#include "host/settings.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<u8>;

struct ControllerPort : testing::Test {
    static constexpr u32 kData = 0, kStatus = 4, kControl = 10, kBaud = 14;
    static constexpr u32 kByteTime = 136 * 8 + 120;  // until the pad has acknowledged it

    ControllerPort() {
        bus_init();
        cpu_build_registry();
        sched_reset();
        sio_reset();
        settings = {};
        settings.analog_stick = false;
        for (PadPortState& pad : pad_ports) pad = {false, 0, 0x80, 0x80, 0x80, 0x80, 0, 0};
        pad_ports[0] = {true, kPadStart | kPadCross, 1, 2, 3, 4, 0, 0};
    }
    ~ControllerPort() {
        settings = {};
        for (PadPortState& pad : pad_ports) pad = {};
    }

    // Sends the bytes as a game does, each after the last one's acknowledge, and gives the replies up to the first byte
    // that the pad did not acknowledge.
    static Bytes exchange(const Bytes& sent, u32 port = 0) {
        sio_write_reg(kControl, 0);
        sio_write_reg(kControl, 0x1003 | port << 13);
        Bytes replies;
        for (const u8 byte : sent) {
            irq_status = 0;
            sio_write_reg(kData, byte);
            cpu_instructions += kByteTime;
            sched_run_due();
            replies.push_back(u8(sio_read_reg(kData)));
            if (!(irq_status & 1 << kControllerInterrupt)) break;
            sio_write_reg(kControl, 0x1013 | port << 13);
        }
        return replies;
    }
    static void configure(const Bytes& command) {
        exchange({0x01, 0x43, 0, 1, 0, 0, 0, 0, 0});
        exchange(command);
        exchange({0x01, 0x43, 0, 0, 0, 0, 0, 0, 0});
    }
};

const Bytes kRead{0x01, 0x42, 0, 0, 0, 0, 0, 0, 0};

TEST_F(ControllerPort, APadIsReadAndSwitchedToAnalog) {
    const Bytes digital{0xFF, 0x41, 0x5A, 0xF7, 0xBF}, analog{0xFF, 0x73, 0x5A, 0xF7, 0xBF, 3, 4, 1, 2};
    EXPECT_EQ(exchange(kRead), digital);
    configure({0x01, 0x44, 0, 1, 3, 0, 0, 0, 0});
    EXPECT_EQ(exchange(kRead), analog);
    configure({0x01, 0x44, 0, 0, 0, 0, 0, 0, 0});
    EXPECT_EQ(exchange(kRead), digital);
    settings.analog_stick = true;
    EXPECT_EQ(exchange(kRead), analog);

    EXPECT_EQ(exchange(kRead, 1), Bytes{0xFF});
    EXPECT_EQ(exchange({0x02, 0x42}), Bytes{0xFF});  // no multitap
    EXPECT_EQ(exchange({0x81, 0x52}), Bytes{0xFF});  // a memory card's address
}

TEST_F(ControllerPort, ConfigurationAnswers) {
    exchange({0x01, 0x43, 0, 1, 0});
    const struct {
        u8 command, parameter;
        Bytes answer;
    } cases[] = {
        {0x42, 0, {0xF7, 0xBF, 3, 4, 1, 2}}, {0x45, 0, {1, 2, 0, 2, 1, 0}},
        {0x46, 0, {0, 0, 1, 2, 0, 0x0A}},    {0x46, 1, {0, 0, 1, 0, 1, 0x14}},
        {0x47, 0, {0, 0, 2, 0, 1, 0}},       {0x4C, 0, {0, 0, 0, 4, 0, 0}},
        {0x4C, 1, {0, 0, 0, 7, 0, 0}},       {0x4D, 0, {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}},
        {0x4D, 0, {0, 0, 0, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        Bytes expected{0xFF, 0xF3, 0x5A};
        expected.insert(expected.end(), c.answer.begin(), c.answer.end());
        EXPECT_EQ(exchange({0x01, c.command, 0, c.parameter, 0, 0, 0, 0, 0}), expected) << int(c.command);
    }
}

TEST_F(ControllerPort, MotorsFollowTheirMapping) {
    settings.analog_stick = true;
    exchange({0x01, 0x42, 0, 1, 200, 0, 0, 0, 0});
    EXPECT_EQ(pad_ports[0].large_motor, 0);
    configure({0x01, 0x4D, 0, 0, 1, 0xFF, 0xFF, 0xFF, 0xFF});
    exchange({0x01, 0x42, 0, 1, 200, 9, 9, 9, 9});
    EXPECT_EQ(pad_ports[0].small_motor, 0xFF);
    EXPECT_EQ(pad_ports[0].large_motor, 200);
    exchange(kRead);
    EXPECT_EQ(pad_ports[0].large_motor, 0);
}

TEST_F(ControllerPort, AMultitapGivesFourPadsAFrameLate) {
    settings.multitap = true;
    pad_ports[2] = {true, kPadUp, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(exchange({0x03, 0x42, 0, 0, 0}), (Bytes{0xFF, 0x41, 0x5A, 0xEF, 0xFF}));
    EXPECT_EQ(exchange({0x02, 0x42}), Bytes{0xFF});
    EXPECT_EQ(exchange(kRead, 1), Bytes{0xFF});

    Bytes all{0x01, 0x42, 0x01};
    for (u32 slot = 0; slot < 4; ++slot) all.insert(all.end(), {0x42, 0, 0, 0, 0, 0, 0, 0});
    exchange({0x01, 0x42, 1, 0, 0});
    EXPECT_EQ(exchange(all).size(), 35u);
    Bytes expected(35, 0xFF);
    std::ranges::copy(Bytes{0xFF, 0x80, 0x5A, 0x41, 0x5A, 0xF7, 0xBF}, expected.begin());
    std::ranges::copy(Bytes{0x41, 0x5A, 0xEF, 0xFF}, expected.begin() + 3 + 16);
    EXPECT_EQ(exchange(all), expected);
}

TEST_F(ControllerPort, Registers) {
    sio_write_reg(kControl, 0x1003);
    sio_write_reg(kData, 0x01);
    EXPECT_EQ(sio_read_reg(kStatus), 1u);
    cpu_instructions += kByteTime - 1;
    sched_run_due();
    EXPECT_EQ(sio_read_reg(kStatus), 1u);
    cpu_instructions += 1;
    sched_run_due();
    EXPECT_EQ(sio_read_reg(kStatus), 0x287u);
    EXPECT_EQ(sio_read_reg(kStatus), 0x207u);
    EXPECT_EQ(sio_read_reg(kData), 0xFFFFFFFFu);
    EXPECT_EQ(sio_read_reg(kStatus) & 2, 0u);
    sio_write_reg(kControl, 0x1013);
    EXPECT_EQ(sio_read_reg(kStatus) & 0x200, 0u);
    EXPECT_EQ(sio_read_reg(kControl), 0x1003u);

    sio_write_reg(kBaud, 10);
    sio_write_reg(kData, 0x99);  // a selected pad acknowledges even a command that it does not know
    EXPECT_EQ(cpu_next_event, cpu_instructions + 10 * 8 + 120);
    sio_write_reg(kControl, 0x40);
    EXPECT_FALSE(sched_is_armed(kControllerEvent));
    EXPECT_EQ(sio_read_reg(kStatus), 5u);
    EXPECT_EQ(sio_read_reg(kControl), 0u);
}

}  // namespace
