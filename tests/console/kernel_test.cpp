/*
 * Tests the kernel from the game's side: booting, the library, heap, events, interrupts, pads and
 * memory card files. Calls go through the same entry that games use, with a function number and
 * argument registers, or directly to the bios functions; handlers are small MIPS programs placed
 * in emulated RAM. The fixtures work on the global cpu_state, and the ones for the heap,
 * interrupts and files build on the first, which resets the bus, scheduler, kernel and settings
 * before each test. Results are read from v0, emulated memory, interrupt flags and captured
 * output.
 */
#include "console/kernel/kernel.h"

#include "console/cards/cards.h"
#include "console/interrupts.h"
#include "console/kernel/kernel_calls.h"
#include "console/kernel/kernel_parts.h"
#include "console/scheduler.h"
#include "host/pads.h"
#include "host/settings.h"
#include "loaded_image.h"
#include "mips.h"

#include <gtest/gtest.h>

using namespace mips;

namespace {

// call() puts kUntouched into v0 beforehand; getting it back means that the function has left v0
// alone.
constexpr u32 kCode = 0x80200000, kData = 0x80300000, kMore = 0x80310000, kUntouched = 0x12345678;
// RAM is 16 MB from 0x80000000 on, and what runs over this end goes on at address 0.
constexpr u32 kRamEnd = 0x81000000;
constexpr u32 kNone = 0xFFFFFFFF;

struct Kernel : testing::Test {
    CpuState& cpu = cpu_state;

    Kernel() {
        bus_init();
        cpu_build_registry();
        sched_reset();
        kernel_reset();
        settings = {};
        cpu.sp() = 0x80EFFFF0;
    }
    // The settings are global, and a test may have changed them, as the one for the multitap does.
    ~Kernel() { settings = {}; }

    // The id is the vector's first digit and a two-digit function number: 0xA13 is function 0x13
    // of vector 0xA0, as 0xA * 16 = 0xA0.
    u32 call(u32 id, u32 a0 = 0, u32 a1 = 0, u32 a2 = 0, u32 a3 = 0) {
        const u32 arguments[] = {a0, a1, a2, a3};
        for (u32 i = 0; i < 4; ++i) cpu.a(i) = arguments[i];
        cpu.r[9] = id & 0xFF;
        cpu.v0() = kUntouched;
        kernel_bios_call(cpu, (id >> 8) * 16);
        return cpu.v0();
    }
    // Writes the closing zero too, hence the <=. It returns the address so that it can stand among
    // the arguments of a call; two texts in one call need two places.
    static u32 put(u32 address, const std::string& text) {
        for (std::size_t i = 0; i <= text.size(); ++i) bus_write8(address + u32(i), u8(text.c_str()[i]));
        return address;
    }
    // Zeros do not end the result, so expected values with zeros in them need a length.
    static std::string bytes(u32 address, u32 count) {
        std::string out;
        for (u32 i = 0; i < count; ++i) out += char(bus_read8(address + i));
        return out;
    }
    // Anything printed in the action is caught, including the message of an expectation that fails
    // there.
    template <class Action>
    static std::string logged(Action action) {
        testing::internal::CaptureStdout();
        action();
        return testing::internal::GetCapturedStdout();
    }
};

// --- Boot ---------------------------------------------------------------------------------------------

std::vector<u8> executable(std::initializer_list<std::pair<u32, u32>> fields, const std::string& text = "") {
    // The header takes 2048 bytes whatever fields are given, and the text follows it. As the tests
    // use them, the fields are the entry at 0x10, register 28 at 0x14, text address and size at
    // 0x18 and 0x1C, the area to clear at 0x28 and 0x2C, and the stack's base and size at 0x30 and
    // 0x34.
    std::vector<u8> file(2048);
    std::memcpy(file.data(), "PS-X EXE", 8);
    for (const auto& [offset, value] : fields) std::memcpy(&file[offset], &value, 4);
    file.insert(file.end(), text.begin(), text.end());
    return file;
}

TEST_F(Kernel, BootsAnExecutable) {
    // Booting turns this 0x200000 into 0xF00000; the other value tried below, 0x1FFFFC, stays.
    bus_write32(0x14E94, 0x200000);
    put(kData, "old data");
    const auto file = executable(
        {{0x10, kCode + 4}, {0x14, 7}, {0x18, kCode}, {0x1C, 4}, {0x28, kData}, {0x2C, 3}, {0x34, 64}}, "text");
    EXPECT_EQ(kernel_executable_fault(file), nullptr);
    kernel_boot(cpu, file);
    EXPECT_EQ(cpu.pc, kCode + 4);
    EXPECT_EQ(cpu.r[28], 7u);
    EXPECT_EQ(cpu.sp(), 0x801FFFF0u);  // without a base its size counts nothing
    EXPECT_EQ(cpu.r[30], cpu.sp());
    EXPECT_EQ(bytes(kCode, 4), "text");
    EXPECT_EQ(bytes(kData, 8), std::string("\0\0\0 data", 8));
    EXPECT_EQ(bus_read32(0x14E94), 0xF00000u);

    bus_write32(0x14E94, 0x1FFFFC);
    // Base and size are added in 32 bits: 0xFFFFFFF0 + 0x20 wraps to 0x10.
    kernel_boot(cpu, executable({{0x30, 0xFFFFFFF0}, {0x34, 0x20}}));
    EXPECT_EQ(cpu.sp(), 0x10u);
    EXPECT_EQ(bus_read32(0x14E94), 0x1FFFFCu);
}

TEST_F(Kernel, BootsNoMoreTextThanThereIsAndWrapsAtTheEndOfRam) {
    put(0, "xxxx");
    // The header claims 4 GB of text but the file has 4 bytes: two go to the end of RAM, two to
    // address 0, and the x's behind them stay.
    kernel_boot(cpu, executable({{0x18, kRamEnd - 2}, {0x1C, kNone}}, "text"));
    EXPECT_EQ(bytes(kRamEnd - 2, 2) + bytes(0, 4), "textxx");
    kernel_boot(cpu, executable({{0x28, kCode}, {0x2C, kNone}}));
    EXPECT_EQ(bytes(kRamEnd - 2, 2), std::string(2, 0));

    // Three refusals: a file shorter than its header, one without the signature, and an entry
    // point among the device registers.
    EXPECT_NE(kernel_executable_fault(std::vector<u8>(2047)), nullptr);
    EXPECT_NE(kernel_executable_fault(std::vector<u8>(4096)), nullptr);
    EXPECT_NE(kernel_executable_fault(executable({{0x10, 0x1F801000}})), nullptr);
}

// --- The way into the kernel --------------------------------------------------------------------------

TEST_F(Kernel, TablesInRamLeadToItsFunctions) {
    // The first and the last checked entry of the tables for A0, B0 and C0. Function n has its
    // vector 4 * n further on: 0x4FC is entry 0xBF of the first table, so it leads to 0x80001000 +
    // 0x2FC.
    const std::pair<u32, u32> words[] = {{0x200, 0x80001000}, {0x4FC, 0x800012FC}, {0x874, 0x80001400},
                                         {0x9F0, 0x8000157C}, {0x674, 0x80001800}, {0x6F0, 0x8000187C}};
    for (const auto& [address, vector] : words) EXPECT_EQ(bus_read32(address), vector);

    const u64 calls = kernel_call_count;
    EXPECT_EQ(bios_b0_table(cpu), 0x80000874u);
    const u32 open_event = bus_read32(bios_b0_table(cpu) + 4 * 0x08);
    EXPECT_EQ(call_at<u32>(cpu, open_event, 1, 2, 0, 0), 0xF1000000u);
    // Three calls: the table was asked for twice, and the event opened once through its address.
    EXPECT_EQ(kernel_call_count, calls + 3);
    EXPECT_EQ(kernel_last_call, 0xB08u);
}

TEST_F(Kernel, NamesWhatItLacksOnce) {
    EXPECT_EQ(logged([&] { EXPECT_EQ(call(0xA13), 0u); }), "unimplemented BIOS A0:13\n");
    EXPECT_EQ(logged([&] { EXPECT_EQ(call(0xA13), 0u); }), "");
    EXPECT_EQ(logged([&] { call(0xBFF); }), "unimplemented BIOS B0:FF\n");
}

TEST_F(Kernel, CriticalSections) {
    const auto syscall = [&](u32 number) {
        cpu.a(0) = number;
        kernel_syscall(cpu);
        return cpu.v0();
    };
    // The call clears bits 0 and 10 of the status and answers 1 if interrupts were on before. The
    // second time they are off already and the answer is 0.
    cpu.status() = 0x40000401;
    EXPECT_EQ(syscall(1), 1u);
    EXPECT_EQ(cpu.status(), 0x40000000u);
    EXPECT_EQ(syscall(1), 0u);
    syscall(2);
    EXPECT_EQ(cpu.status(), 0x40000401u);
}

// --- Library ------------------------------------------------------------------------------------------

TEST_F(Kernel, Library) {
    const u32 abc = put(kData, "abc"), abd = put(kData + 8, "abd"), number = put(kData + 16, " \t-120x"),
              high = put(kData + 32, "ab\xFF"), big = put(kData + 40, "4294967297");
    // Some rows stand for limits: the number in big is 2^32 + 1 and wraps to 1, the byte 0xFF
    // compares as greater than 'c', and only the low byte of 0x100 | 'a' counts. 0xA27 takes the
    // source before the destination; what it copies to kMore is checked after the loop.
    const struct {
        u32 id, a0, a1, a2, result;
    } cases[] = {
        {0xA0E, u32(-5), 0, 0, 5},
        {0xA0E, 0x80000000, 0, 0, 0x80000000},
        {0xA10, number, 0, 0, u32(-120)},
        {0xA10, big, 0, 0, 1},
        {0xA10, abc, 0, 0, 0},
        {0xA17, abc, abd, 0, u32(-1)},
        {0xA17, high, abc, 0, 1},
        {0xA17, abc, abc, 0, 0},
        {0xA18, abc, abd, 2, 0},
        {0xA18, abc, abd, 3, u32(-1)},
        {0xA1B, number, 0, 0, 7},
        {0xA25, 0x100 | 'a', 0, 0, 'A'},
        {0xA25, 0xE4, 0, 0, 0xE4},
        {0xA26, 'Z', 0, 0, 'z'},
        {0xA29, high, abc, 3, 1},
        {0xA2D, abc, abd, 2, 0},
        {0xA27, abc, kMore, 4, kUntouched},
        {0xA44, 1, 2, 3, kUntouched},
        {0xB56, 0, 0, 0, 0x80000674},
    };
    for (const auto& c : cases) EXPECT_EQ(call(c.id, c.a0, c.a1, c.a2), c.result) << std::hex << c.id << ' ' << c.a0;
    EXPECT_EQ(bytes(kMore, 4), std::string("abc", 4));

    bus_write8(abc + 3, 'c');
    // 2 MB without a zero: the length of a text is counted no further than 1 MB.
    call(0xA2B, kMore, 'x', 0x200000);
    EXPECT_EQ(call(0xA1B, kMore), 0x100000u);
}

TEST_F(Kernel, CopiesTextsAndBlocks) {
    EXPECT_EQ(call(0xA15, put(kData, "ab"), put(kMore, "cd")), kData);
    EXPECT_EQ(bytes(kData, 5), std::string("abcd", 5));
    // Copies at most 4 characters and fills up with zeros, so "56" is the first of the old text to
    // survive.
    call(0xA1A, put(kData, "12345678"), put(kMore, "ab"), 4);
    EXPECT_EQ(bytes(kData, 6), std::string("ab\0\0", 4) + "56");
    call(0xA19, 0x1F8003FC, put(kMore, "scratchpad"));  // wraps there
    EXPECT_EQ(bytes(0x1F8003FC, 4) + bytes(0x1F800000, 6), "scratchpad");

    put(kData, "0123456789");
    // Source and destination overlap. Copying byte by byte from the front would read bytes already
    // overwritten and end in 01 instead of 45.
    EXPECT_EQ(call(0xA2A, kData + 4, kData, 6), kData + 4);
    EXPECT_EQ(bytes(kData, 10), "0123012345");
    put(0, "tail");
    call(0xA2A, kRamEnd - 2, kData, 4);
    EXPECT_EQ(bytes(kRamEnd - 2, 2) + bytes(0, 4), "0123il");
}

TEST_F(Kernel, Prints) {
    const auto printed = [&](u32 format, auto... values) {
        // Going through the function's address passes the values as MIPS code would, those beyond
        // the fourth argument included.
        return logged([&] { call_at(cpu, bios_function<void()>(0xA3F).address, format, values...); });
    };
    const u32 format = put(kData, "%5d|%-4x|%s|%c|%p|%%|%q"), text = put(kMore, "ab");
    EXPECT_EQ(printed(format, 42, 255, text, 'z', 0x1234), "   42|ff  |ab|z|00001234|%|q");
    // The huge width is held to 511: 510 blanks and the 8. A format that ends within a conversion
    // prints nothing for it.
    put(format, "%lu %hd %99999999999d|%.2s|%5-3d|%-");
    EXPECT_EQ(printed(format, kNone, 7, 8, text, 9), "4294967295 7 " + std::string(510, ' ') + "8|ab|    9|");

    // The call reports all 5000 characters as written, though the log takes no more than 4096 of
    // them.
    std::string written = logged([&] { EXPECT_EQ(call(0xB35, 1, put(kData, std::string(5000, 'w')), 5000), 5000u); });
    EXPECT_GE(written.size(), 4095u);
    EXPECT_LE(written.size(), 4096u);
    EXPECT_EQ(logged([&] { call(0xA3E, text), call(0xB3D, 'c'); }), "ab\nc");
}

// --- Heap ---------------------------------------------------------------------------------------------

struct Heap : Kernel {
    u32 allocate(u32 size) { return call(0xA33, size); }
    void release(u32 pointer) { call(0xA34, pointer); }
};

TEST_F(Heap, BlocksAreSplitJoinedAndMoved) {
    EXPECT_EQ(allocate(8), 0u);  // there is none yet
    // The start is rounded up to 8, which leaves 0x100 bytes. A block has 8 bytes in front of its
    // pointer and is rounded up to 8: 1 byte takes 16, and 24 take 32. Of the 208 left, c needs
    // 192 + 8 = 200, and the last 8 are too few for a block of their own.
    call(0xA39, kData + 1, 0x107);
    const u32 start = kData + 8, a = allocate(1), b = allocate(24), c = allocate(0x100 - 16 - 32 - 8 - 15 + 7);
    EXPECT_EQ(a, start + 8);
    EXPECT_EQ(b, a + 16);
    EXPECT_EQ(c, b + 32);
    EXPECT_EQ(allocate(0), 0u);  // a rest under 16 bytes goes with the block

    // None of these is a pointer that was handed out, so the heap must still be full afterwards.
    for (const u32 outside : {0u, start, start + 0x100, kNone}) release(outside);
    EXPECT_EQ(allocate(1), 0u);
    release(a);
    release(b);
    // 40 + 8 bytes fit only if the freed blocks of 16 and 32 are joined.
    EXPECT_EQ(allocate(40), a);

    release(c);
    put(a, "kept");
    const u32 moved = call(0xA38, a, 80);
    EXPECT_EQ(moved, c);
    EXPECT_EQ(bytes(moved, 5), std::string("kept", 5));
    // A block that cannot grow is not given up: the old one keeps its contents.
    EXPECT_EQ(call(0xA38, moved, 0x1000), 0u);
    EXPECT_EQ(bytes(moved, 4), "kept");
    // The block at a is free because its contents moved to c; the old text in it has to be
    // cleared.
    EXPECT_EQ(call(0xA37, 5, 8), a);
    EXPECT_EQ(bytes(a, 40), std::string(40, 0));
}

TEST_F(Heap, SurvivesWildSizesAndDamage) {
    call(0xA39, kData, 0x100);
    // The heap of 0x100 holds at most 0xF8 in one block. The largest sizes would wrap to small
    // ones once the 8 bytes and the rounding are added.
    for (const u32 size : {0xF9u, 0x7FFFFFFFu, kNone - 7, kNone}) EXPECT_EQ(allocate(size), 0u) << size;
    // The product is 2^32, which is 0 in 32 bits.
    EXPECT_EQ(call(0xA37, 0x10000, 0x10000), 0u);
    // These go over the word in front of the first block. 0, 7 and the huge values are no possible
    // sizes, and 0x108 reaches 8 bytes beyond the heap.
    for (const u32 header : {0u, 7u, 0xFFFFFFF8u, 0xFFFFFFF9u, 0x108u}) {
        bus_write32(kData, header);
        EXPECT_EQ(allocate(8), 0u) << header;
    }
    call(0xA39, 0x1F000000, 0x7FFFFFFF);
    EXPECT_EQ(allocate(8), 0u);
}

// --- Events -------------------------------------------------------------------------------------------

constexpr u32 kCalls = 0x1000, kMarks = 0x2000;  // modes

TEST_F(Kernel, EventsAreDeliveredOnceAndTested) {
    const u32 event = bios_open_event(cpu, 1, 2, kMarks, 0), twin = bios_open_event(cpu, 1, 2, kMarks, 0);
    bios_deliver_event(cpu, 1, 2);
    EXPECT_FALSE(bios_test_event(cpu, event));  // it was not enabled
    bios_enable_event(cpu, event);
    // A handle's low 5 bits are enough to find the event.
    bios_enable_event(cpu, twin % 32);
    bios_deliver_event(cpu, 1, 3);
    EXPECT_FALSE(bios_test_event(cpu, event));
    bios_deliver_event(cpu, 1, 2);
    EXPECT_TRUE(bios_test_event(cpu, event));
    // A test that succeeds also takes the mark away, so one delivery is seen once.
    EXPECT_FALSE(bios_test_event(cpu, event));
    // The twin was marked by the same delivery, but has not been tested yet; this takes its mark
    // back.
    bios_undeliver_event(cpu, 1, 2);
    EXPECT_FALSE(bios_test_event(cpu, twin));
    bios_disable_event(cpu, event);
    bios_deliver_event(cpu, 1, 2);
    EXPECT_FALSE(bios_test_event(cpu, event));

    // There is room for 32 events, two of which are open already. A closed one's place, and with
    // it its handle, is given out again.
    for (u32 i = 2; i < 32; ++i) EXPECT_EQ(bios_open_event(cpu, 9, 9, 0, 0), 0xF1000000 + i);
    EXPECT_EQ(bios_open_event(cpu, 9, 9, 0, 0), kNone);
    bios_close_event(cpu, twin);
    EXPECT_EQ(bios_open_event(cpu, 9, 9, 0, 0), twin);
}

// MIPS code that adds 1 to the word at kData and answers 77.
u32 counting_code(u32 address) {
    // LUI alone makes the address because the low half of kData is 0. The nop fills the load's
    // delay slot, and 77 is set in the delay slot of the return.
    return place(address, {lui(t0, kData >> 16), lw(t1, 0, t0), nop, addiu(t1, t1, 1), sw(t1, 0, t0), jr(ra),
                           addiu(v0, zero, 77)});
}

TEST_F(Kernel, EventHandlersLeaveNoTraceInTheRegisters) {
    bus_write32(kData, 0);
    bios_enable_event(cpu, bios_open_event(cpu, 1, 2, kCalls, counting_code(kCode)));
    // An enabled event without a handler is passed over; the count of 2 comes from two deliveries
    // to the other one.
    bios_enable_event(cpu, bios_open_event(cpu, 1, 2, kCalls, 0));
    // The handler sets v0 to 77, but the kernel puts the registers back before it returns.
    EXPECT_EQ(call(0xB07, 1, 2), kUntouched);
    EXPECT_EQ(call(0xB07, 1, 2), kUntouched);
    EXPECT_EQ(bus_read32(kData), 2u);
}

TEST_F(Kernel, WaitsForAnEvent) {
    const u32 event = bios_open_event(cpu, 0xF2000003, 2, kMarks, 0);
    bios_enable_event(cpu, event);
    // The CPU's status and the interrupt mask must both let the vertical blank through, or the
    // wait would have nothing to end it.
    cpu.status() |= 0x401;
    irq_mask = 1;
    sched_arm(kVblankEvent, 100000, [](u32) { irq_raise(kVblankInterrupt); });
    EXPECT_TRUE(bios_wait_event(cpu, event));
    EXPECT_GE(sched_cpu_cycles(), 100000u);
    EXPECT_FALSE(bios_wait_event(cpu, event));  // nothing delivers it any more
}

// --- Interrupts ---------------------------------------------------------------------------------------

// MIPS code that returns from the exception. It would write 0 to kData if it came back.
u32 returning_code(u32 address) {
    // Calls function 0x17 of vector 0xB0, with the number in t1. The store after the jump is the
    // trace of a call that returned.
    return place(address, {lui(t0, kData >> 16), addiu(t1, zero, 0x17), addiu(t2, zero, 0xB0), jalr(ra, t2), nop,
                           sw(zero, 0, t0), jr(ra), nop});
}

// Raises interrupts and enters the kernel's exception handler directly. All 11 lines are unmasked,
// and the two words at kData are where handlers leave their traces.
struct Interrupts : Kernel {
    Interrupts() {
        bus_write32(kData, 0);
        bus_write32(kData + 4, 0);
        cpu.status() = 0x40000401;
        irq_mask = 0x7FF;
    }
    // The word at the address itself is the link to the next entry, which the kernel fills in when
    // the entry joins a chain.
    static u32 entry(u32 address, u32 handler, u32 check) {
        bus_write32(address + 4, handler);
        bus_write32(address + 8, check);
        return address;
    }
    // An interrupt must leave the registers as they were.
    void interrupt(u32 line) {
        irq_raise(line);
        const CpuState before = cpu;
        kernel_exception(cpu);
        EXPECT_EQ(std::memcmp(&before, &cpu, sizeof cpu), 0);
    }
};

TEST_F(Interrupts, ChainsRunByPriority) {
    // The check answers 77; the handler stores what it is given.
    const u32 handler = place(kCode + 64, {lui(t0, kData >> 16), sw(a0, 4, t0), jr(ra), nop});
    const u32 check = counting_code(kCode);
    const u32 full = entry(kMore, handler, check), bare = entry(kMore + 16, 0, check);
    const u32 empty = entry(kMore + 32, handler, 0);
    for (const u32 e : {full, bare, empty}) EXPECT_EQ(bios_add_to_chain(cpu, 2, e), 0u);
    interrupt(kSoundInterrupt);
    // Two checks have counted, those of full and bare. The handler got the check's answer of 77 in
    // a0, and the entry without a check added nothing.
    EXPECT_EQ(bus_read32(kData), 2u);
    EXPECT_EQ(bus_read32(kData + 4), 77u);
    EXPECT_EQ(irq_status, 0u);

    // The first address is in no chain, and removing it must do no harm.
    bios_remove_from_chain(cpu, 2, kMore + 48);
    bios_remove_from_chain(cpu, 2, full);
    bios_remove_from_chain(cpu, 2, empty);
    interrupt(kSoundInterrupt);
    EXPECT_EQ(bus_read32(kData), 3u);

    // The entry now links to itself, and the kernel gives up after 32 steps.
    bus_write32(bare, bare);  // a chain that never ends
    interrupt(kSoundInterrupt);
    EXPECT_EQ(bus_read32(kData), 3u + 32);
}

TEST_F(Interrupts, RootCountersDeliverEvents) {
    const u32 counter1 = bios_open_event(cpu, 0xF2000001, 2, kMarks, 0);
    bios_enable_event(cpu, counter1);
    bios_set_custom_exit(cpu, kMore);  // keeps the kernel from acknowledging everything
    bus_write32(kMore, counting_code(kCode));
    irq_raise(4);
    interrupt(5);
    EXPECT_TRUE(bios_test_event(cpu, counter1));
    EXPECT_EQ(irq_status, 0u);
    // The answer is the setting from before: on at first, then off.
    EXPECT_TRUE(bios_set_counter_acknowledge(cpu, 1, false));
    EXPECT_FALSE(bios_set_counter_acknowledge(cpu, 1, false));
    interrupt(5);
    EXPECT_EQ(irq_status, 1u << 5);
    // With the line still raised, the CPU has to look for events again at once.
    EXPECT_EQ(cpu_next_event, 0u);  // it is still pending
}

TEST_F(Interrupts, TheGameLeavesThroughItsJumpBuffer) {
    // Distinct values show which word goes where: word 0 becomes the address to go on at, word 1
    // is sp and word 3 is s0.
    for (u32 i = 0; i < 12; ++i) bus_write32(kMore + 4 * i, 0x100 + i);
    place(kCode, {lui(t0, kData >> 16), sw(v0, 0, t0), sw(s0, 4, t0), sw(sp, 8, t0), j(kCode + 64), nop});
    bus_write32(kMore, kCode);
    returning_code(kCode + 64);
    bios_set_custom_exit(cpu, kMore);
    interrupt(kSoundInterrupt);
    // The code at kCode got 1 in v0, as after a longjmp.
    EXPECT_EQ(bus_read32(kData), 1u);  // and not 0: the return from exception did not come back
    EXPECT_EQ(bus_read32(kData + 4), 0x103u);
    EXPECT_EQ(bus_read32(kData + 8), 0x101u);
    // The game's own exit has to acknowledge the interrupt; the kernel's default exit does it
    // below.
    EXPECT_EQ(irq_status, 1u << kSoundInterrupt);

    bios_set_default_exit(cpu);
    EXPECT_EQ(call(0xB17), kUntouched);  // no exception, no effect
    interrupt(kSoundInterrupt);
    EXPECT_EQ(irq_status, 0u);
}

// Handlers in C++: one ends the exception as its last act, one calls MIPS code that does.
void end_exception(CpuState& cpu) { bios_return_from_exception(cpu); }
// The inner code ends the exception, so this function must be left from within the call, before it
// writes the 0.
void call_returning_code(CpuState& cpu) {
    call_at(cpu, kCode + 64);
    bus_write32(kData, 0);
}
constexpr u32 kEndException = 0x80039000, kCallReturningCode = 0x80039010;
const TranslatedFunctions functions(kSys, {{kEndException, end_exception}, {kCallReturningCode, call_returning_code}});

TEST_F(Interrupts, AnyHandlerCanEndTheException) {
    // The two C++ handlers are registered for addresses in this image, so it has to be loaded for
    // them to be found.
    load_image(kSys);
    returning_code(kCode + 64);
    // This entry comes later in the order and would count kData up to 6 if the chains went on
    // after the exception has ended.
    bios_add_to_chain(cpu, 3, entry(kMore, 0, counting_code(kCode)));
    for (const u32 handler : {kEndException, kCallReturningCode, kCode + 64}) {
        bus_write32(kData, 5);
        // The handler is its own check as well, so the exception already ends in the check.
        bios_add_to_chain(cpu, 0, entry(kMore + 16, handler, handler));
        interrupt(kSoundInterrupt);
        EXPECT_EQ(bus_read32(kData), 5u) << std::hex << handler;
        EXPECT_EQ(irq_status, 1u << kSoundInterrupt);
        bios_remove_from_chain(cpu, 0, kMore + 16);
    }
    // Without the entry that ended the exception, the later chain is reached again and counts from
    // 5 to 6.
    interrupt(kSoundInterrupt);
    EXPECT_EQ(bus_read32(kData), 6u);
}

// It ends the exception, and with it the handler that has delivered the event or waits for it.
TEST_F(Interrupts, AnEventsHandlerCanEndTheException) {
    constexpr u32 kClass = 0xF0000000, kSpec = 1, kCallsHandler = 0x1000;
    returning_code(kCode);
    bios_enable_event(cpu, bios_open_event(cpu, kClass, kSpec, kCallsHandler, kCode));
    // Delivers the event by function 7 of vector 0xB0. The 0 would be written if the delivery came
    // back.
    const u32 delivers =
        place(kCode + 64, {lui(a0, kClass >> 16), addiu(a1, zero, kSpec), addiu(t1, zero, 7), addiu(t2, zero, 0xB0),
                           jalr(ra, t2), nop, lui(t0, kData >> 16), sw(zero, 0, t0), addiu(ra, zero, 0), jr(ra), nop});
    // An endless loop, which only the queued event can end, delivered while it runs.
    const u32 waits = place(kCode + 128, {j(kCode + 128), nop});
    for (const u32 handler : {delivers, waits}) {
        bus_write32(kData, 5);
        if (handler == waits) kernel_queue_event(kClass, kSpec);
        bios_add_to_chain(cpu, 0, entry(kMore, 0, handler));
        interrupt(kSoundInterrupt);
        EXPECT_EQ(bus_read32(kData), 5u);
        EXPECT_EQ(irq_status, 1u << kSoundInterrupt);
        bios_remove_from_chain(cpu, 0, kMore);
    }
}

TEST_F(Interrupts, VerticalBlankFillsThePadBuffers) {
    pad_ports[0].connected = true;
    pad_ports[0].buttons = kPadStart | kPadCross;
    // An answer of 0, the pad's type 0x41, then the buttons with 0 for pressed: Start is bit 3 and
    // makes F7 of the first byte, Cross is bit 14 and makes BF of the second.
    const std::string pad("\0\x41\xF7\xBF", 4), none(4, '\xFF');
    call(0xB12, kData, 34, kMore, 4);
    EXPECT_EQ(bytes(kData, 34), std::string(34, '\xFF'));
    call(0xB13);
    call(0xB15, 0, kMore + 8);
    interrupt(kVblankInterrupt);
    EXPECT_EQ(bytes(kData, 5), pad + '\xFF');
    EXPECT_EQ(bytes(kMore, 4), none);
    // This buffer gets the button bytes alone and in the opposite order, and FFFF for the port
    // without a pad.
    EXPECT_EQ(bytes(kMore + 8, 4), "\xBF\xF7\xFF\xFF");
    EXPECT_EQ(call(0xB16), u32(kPadStart | kPadCross));

    settings.multitap = true;
    interrupt(kVblankInterrupt);
    // The multitap's answer is 2 bytes and four pads of 8 bytes, 34 in all; the one pad fills the
    // first 4 of its 8.
    EXPECT_EQ(bytes(kData, 34), std::string("\0\x80", 2) + pad + std::string(28, '\xFF'));
    // One byte too short for a multitap, so the buffer gets the single pad's answer again.
    call(0xB12, kData, 33, 0, 0);
    interrupt(kVblankInterrupt);
    EXPECT_EQ(bytes(kData, 4), pad);

    call(0xB14);
    // The buttons are let go, but reading has been stopped and the buffer keeps its old contents.
    pad_ports[0].buttons = 0;
    interrupt(kVblankInterrupt);
    EXPECT_EQ(bytes(kData, 4), pad);
}

// --- Files on the memory cards --------------------------------------------------------------------------

struct Files : Kernel {
    // A card in the first slot, formatted by the kernel itself, and none in the second.
    Files() {
        card_install_image(0, {});
        card_state(1) = {};
        call(0xB41, put(kMore, "bu00:"));
        irq_mask = 0;
    }
    ~Files() { card_state(0) = {}; }

    u32 open(const std::string& path, u32 flags = 0) { return call(0xB32, put(kMore, path), flags); }
    // The upper half of the flags is the size in blocks, and 0x200 asks for a new file.
    u32 create(const std::string& path, u32 blocks) { return open(path, blocks << 16 | 0x200); }
    // How the card's events say that it went: 4 or 0x100. One of each class comes, some time later.
    u32 outcome() {
        u32 result = 0;
        u32 events[4];
        // Two classes, each with an event for success (4) and one for failure (0x100). Both
        // classes answer alike, so the sum is twice the outcome; if one stayed silent, the half
        // would be 2 or 0x80.
        for (u32 i = 0; i < 4; ++i) {
            events[i] = bios_open_event(cpu, i % 2 ? 0xF4000001 : 0xF0000011, i < 2 ? 4 : 0x100, kMarks, 0);
            bios_enable_event(cpu, events[i]);
        }
        // The answer comes after a delay, so time is moved on by hand; the events are open by then
        // to catch it.
        cpu_instructions += 40000;
        cpu_poll(cpu);
        for (u32 i = 0; i < 4; ++i) {
            if (bios_test_event(cpu, events[i])) result += i < 2 ? 4 : 0x100;
            bios_close_event(cpu, events[i]);
        }
        return result / 2;
    }
};

TEST_F(Files, AreWrittenAndReadInWholeFrames) {
    const u32 file = create("bu00:SAVE", 2);
    EXPECT_EQ(file, 2u);
    // One frame of 128 bytes before the second block, so that the a's end the first block and the
    // b's begin the second. Of the 300 bytes, two whole frames are written.
    EXPECT_EQ(call(0xB33, file, 8192 - 128, 0), 8192u - 128);
    std::string text(300, 'a');
    std::ranges::fill(text.begin() + 128, text.end(), 'b');
    EXPECT_EQ(call(0xB35, file, put(kData, text), 300), 256u);  // from the first block into the second
    EXPECT_EQ(outcome(), 4u);
    EXPECT_EQ(call(0xB36, file), file);
    EXPECT_EQ(call(0xB34, file, kData, 128), kNone);

    // Names are found in either case, and 0x8000 asks for transfers that answer by events.
    const u32 again = open("BU00:save", 0x8000);
    EXPECT_EQ(call(0xB33, again, 8192, 1), 8192u);
    call(0xA28, kData, 300);
    EXPECT_EQ(call(0xB34, again, kData, 100), 0u);
    EXPECT_EQ(outcome(), 4u);
    EXPECT_EQ(call(0xB34, again, kData, 10000), 0u);  // the events tell, not the result
    EXPECT_EQ(bytes(kData, 130), std::string(128, 'b') + std::string(2, 0));
    // 10000 bytes were asked for at position 8192, but reading stopped at the end of the two
    // blocks.
    EXPECT_EQ(call(0xB33, again, 0, 1), 16384u);
}

TEST_F(Files, TheDirectoryListsRenamesAndDeletes) {
    const auto listed = [&](const std::string& pattern) {
        std::string names;
        // The entry is written to kData: the name first, the size at 24 and the number of the
        // file's first block at 32. An answer of 0 ends the search.
        for (u32 found = call(0xB42, put(kMore, pattern), kData); found; found = call(0xB43, kData)) {
            EXPECT_EQ(found, kData);
            names += bytes(kData, 1) + char('0' + bus_read32(kData + 32)) + ' ';
        }
        return names;
    };
    create("bu00:A", 1), create("bu00:B", 13), call(0xB36, 2), call(0xB36, 3);
    // The attempts that follow must fail without changing a byte of the card.
    const std::vector<u8> before = card_state(0).image;
    EXPECT_EQ(create("bu00:a", 1), kNone);
    EXPECT_EQ(create("bu00:C", 2), kNone);  // one block is left
    EXPECT_EQ(open("bu20:A"), kNone);
    EXPECT_EQ(open("bu10:A"), kNone);
    EXPECT_EQ(card_state(0).image, before);
    EXPECT_EQ(listed("bu00:"), "A1 B2 ");
    EXPECT_EQ(bus_read32(kData + 24), 13 * 8192u);
    EXPECT_EQ(listed("bu00:?"), "A1 B2 ");
    EXPECT_EQ(listed("bu00:b*"), "B2 ");
    EXPECT_EQ(listed("bu00:??"), "");

    // Renaming to a name that is taken is refused.
    EXPECT_EQ(call(0xB44, put(kMore, "bu00:A"), put(kMore + 64, "bu00:B")), 0u);
    EXPECT_EQ(call(0xB44, put(kMore, "bu00:A"), put(kMore + 64, "bu00:Z")), 1u);
    EXPECT_EQ(call(0xB45, put(kMore, "bu00:B")), 1u);
    EXPECT_EQ(call(0xB45, put(kMore, "bu00:B")), 0u);
    EXPECT_EQ(listed("bu00:*"), "Z1 ");
    // 15 blocks less the one of Z are 14, so this works only if the 13 of B were all given back.
    EXPECT_EQ(create("bu00:D", 14), 2u);  // all blocks of B are free again
    EXPECT_EQ(call(0xB41, put(kMore, "bu10:")), 0u);
}

TEST_F(Files, FramesAnswerByEvents) {
    put(kData, std::string(128, 'f'));
    // 1023 is the last frame of a card of 128 KB.
    EXPECT_EQ(call(0xB4E, 0, 1023, kData), 1u);
    EXPECT_EQ(outcome(), 4u);
    // Half the frame fits before the end of RAM, and the other half lands at address 0.
    EXPECT_EQ(call(0xB4F, 0, 1023, kRamEnd - 64), 1u);
    EXPECT_EQ(bytes(0, 64), std::string(64, 'f'));
    EXPECT_EQ(outcome(), 4u);
    // A frame past the end of the card, and a slot without a card: both answer with the failure
    // event.
    for (const auto& [port, frame] : {std::pair{0u, 1024u}, {0x10u, 0u}}) {
        call(0xB4F, port, frame, kData);
        EXPECT_EQ(outcome(), 0x100u);
    }
    call(0xAAB, 0x10);
    EXPECT_EQ(outcome(), 0x100u);
}

}  // namespace
