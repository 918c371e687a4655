#include "console/bus.h"

#include "console/dma.h"
#include "console/interrupts.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

struct Bus : testing::Test {
    Bus() {
        bus_init();
        dma_reset();
    }
};

TEST_F(Bus, MemoryHasNoMirrorsAndNoAlignmentFaults) {
    bus_write32(0x80200000, 0x11223344);
    EXPECT_EQ(bus_read32(0x80000000), 0u);
    EXPECT_EQ(bus_read32(0x00200003), 0x11223344u);
    EXPECT_EQ(bus_read16(0xA0200003), 0x1122u);
    bus_write16(0x9F800201, 0xABCD);  // the scratchpad
    EXPECT_EQ(bus_read8(0x1F800201), 0xABu);
    bus_write32(0x81000000, 1);  // behind RAM there is nothing
    EXPECT_EQ(bus_read32(0x81000000), 0u);
    EXPECT_EQ(bus_read16(0x1F000000), 0xFFFFu);
    EXPECT_EQ(bus_read32(0xBFC00000), 0u);
}

TEST_F(Bus, TheWatchSeesStoresIntoItsRange) {
    static std::vector<u32> seen;
    seen.clear();
    memory.watch = {0x1F800, 16, [](u32 offset, u32, u32) { seen.push_back(offset); }};
    bus_write32(0x8001F80C, 1);
    bus_write32(0x8001F7FC, 1);
    bus_write8(0x8001F810, 1);
    bus_write32(0x1F800000, 1);
    memory.watch = {};
    EXPECT_EQ(seen, std::vector<u32>{0x1F80C});
}

TEST_F(Bus, InterruptRegisters) {
    const auto acknowledge = [](auto write, u32 address, u32 value) {
        irq_status = 0x7FF;
        write(address, value);
        return irq_status;
    };
    EXPECT_EQ(acknowledge(bus_write32, 0x1F801070, 0xFFFFFFFB), 0x7FBu);
    EXPECT_EQ(acknowledge(bus_write16, 0x1F801070, 0), 0u);
    EXPECT_EQ(acknowledge(bus_write8, 0x1F801071, 0), 0x0FFu);
    bus_write32(0x1F801074, 0xFFFFFFFF);
    EXPECT_EQ(irq_mask, 0x7FFu);
    bus_write8(0x1F801074, 0x12);
    EXPECT_EQ(bus_read16(0x1F801074), 0x712u);
    EXPECT_EQ(bus_read8(0x1F801075), 7u);
}

TEST_F(Bus, RegistersThatOnlyRemember) {
    EXPECT_EQ(bus_read32(0x1F801008), 0x0013243Fu);
    EXPECT_EQ(bus_read32(0x1F801060), 0xB88u);
    bus_write32(0xFFFE0130, 0x1E988);
    EXPECT_EQ(bus_read32(0xFFFE0130), 0x1E988u);
    bus_write8(0x1F802041, 7);
    EXPECT_EQ(bus_read8(0x1F802041), 7u);
    EXPECT_EQ(bus_read32(0x1F801054), 5u);
    EXPECT_EQ(bus_read32(0x1F802FFC), 0u);
}

TEST_F(Bus, SoundRegistersAreHalfWords) {
    bus_write32(0x1F801D80, 0x12343456);
    EXPECT_EQ(bus_read16(0x1F801D80), 0x3456u);
    EXPECT_EQ(bus_read8(0x1F801D83), 0x12u);
    EXPECT_EQ(bus_read32(0x1F801D80), 0x12343456u);
}

// Channel 6 has finished and asks; storing one byte of the register must not take its question back.
TEST_F(Bus, PartsOfDmaRegisters) {
    bus_write32(0x1F8010F4, 1 << 23 | 1 << 22);
    bus_write8(0x1F8010F3, 0x08);
    bus_write32(0x1F8010E0, 0x80100010);
    bus_write32(0x1F8010E4, 4);
    bus_write32(0x1F8010E8, 0x11000002);
    EXPECT_EQ(bus_read8(0x1F8010F7), 0xC0u);
    bus_write8(0x1F8010F6, 0xFF);
    EXPECT_EQ(bus_read32(0x1F8010F4), 0xC0FF0000u);
    bus_write8(0x1F8010F7, 0x40);
    EXPECT_EQ(bus_read32(0x1F8010F4), 0x00FF0000u);
}

}  // namespace
