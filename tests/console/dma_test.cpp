/*
 * Sets DMA transfers off through the controller's registers and reads back what they leave in
 * emulated memory, the graphics status and the interrupt flags. The fixture resets the bus and the
 * controller, then enables the channels and their interrupts. A transfer runs to its end inside
 * the register write that lets it go, so the tests look at the start bit straight afterwards.
 */
#include "console/dma.h"

#include "console/bus.h"
#include "console/interrupts.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kEnable = 0x70, kInterrupts = 0x74;
constexpr u32 kStart = 1 << 24, kTrigger = 1 << 28, kFromRam = 1, kList = 2 << 9;

struct Dma : testing::Test {
    Dma() {
        bus_init();
        dma_reset();
        irq_status = 0;
        dma_write_reg(kEnable, 0x08888888);
        dma_write_reg(kInterrupts, 0x00FF0000);
    }
    // The control word goes last, because its start bit sets the transfer off with the address and
    // size that the channel holds by then.
    void start(u32 channel, u32 address, u32 size, u32 control) {
        dma_write_reg(channel * 16, address);
        dma_write_reg(channel * 16 + 4, size);
        dma_write_reg(channel * 16 + 8, control | kStart);
    }
    bool busy(u32 channel) { return dma_read_reg(channel * 16 + 8) & kStart; }
    bool asked() { return std::exchange(irq_status, 0) & 1 << kDmaInterrupt; }
};

TEST_F(Dma, AnEmptyOrderingTable) {
    start(6, 0x8010000C, 4, kTrigger);
    EXPECT_EQ(bus_read32(0x8010000C), 0x00100008u);
    EXPECT_EQ(bus_read32(0x80100004), 0x00100000u);
    EXPECT_EQ(bus_read32(0x80100000), 0x00FFFFFFu);
    EXPECT_FALSE(busy(6));
    EXPECT_TRUE(asked());
    // 0xC0 is bit 31, the summary of the flags, and bit 30, the flag of channel 6 (24 + 6). Flags
    // are cleared by writing 1 to them.
    EXPECT_EQ(dma_read_reg(kInterrupts) >> 24, 0xC0u);
    dma_write_reg(kInterrupts, 0x40FF0000);
    EXPECT_EQ(dma_read_reg(kInterrupts) >> 24, 0u);
    EXPECT_FALSE(asked());
}

TEST_F(Dma, DisplayListsEnd) {
    constexpr u32 kDrawMode = 0xE1000000;  // the low bits show in the graphics processor's status
    // The top byte says that 2 words follow, the rest that the next header is at 0x100010.
    bus_write32(0x80100000, 0x02100010);
    bus_write32(0x80100004, kDrawMode | 0x0F);
    bus_write32(0x80100008, kDrawMode | 0x15);
    bus_write32(0x80100010, 0x00FFFFFF);
    start(2, 0x80100000, 0, kList | kFromRam);
    EXPECT_EQ(bus_read32(0x1F801814) & 0x1F, 0x15u);
    EXPECT_FALSE(busy(2));
    EXPECT_EQ(dma_read_reg(0x20), 0xFFFFFFu);
    EXPECT_TRUE(asked());
    bus_write32(0x80100010, 0x00100000);  // in a circle
    start(2, 0x80100000, 0, kList | kFromRam);
    EXPECT_FALSE(busy(2));
}

TEST_F(Dma, AChannelWaitsUntilItIsEnabled) {
    dma_write_reg(kEnable, 0);
    start(6, 0x80100000, 1, kTrigger);
    EXPECT_TRUE(busy(6));
    EXPECT_EQ(bus_read32(0x80100000), 0u);
    dma_write_reg(kEnable, 0x08000000);
    EXPECT_FALSE(busy(6));
    EXPECT_EQ(bus_read32(0x80100000), 0x00FFFFFFu);
}

TEST_F(Dma, TransfersWrapAtTheEndOfMemory) {
    start(6, 0x80000000, 2, kTrigger);
    EXPECT_EQ(bus_read32(0x80000000), 0x00FFFFFCu);
    EXPECT_EQ(bus_read32(0x80FFFFFC), 0x00FFFFFFu);
    start(5, 0, 0xFFFFFFFF, 1 << 9);  // nothing is connected there
    EXPECT_FALSE(busy(5));
}

}  // namespace
