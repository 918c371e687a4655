/*
 * Runs single MIPS instructions and short programs on the interpreter and compares registers,
 * memory and counters with what they should leave. The simpler tests hand one instruction word to
 * cpu_execute, with operands in t0 and t1; those about control flow place code in emulated memory
 * and enter it with cpu_call, which comes back when the code returns. The fixture has its own
 * CpuState, but memory, the scheduler and the instruction count are shared with the rest of the
 * program, so it resets the bus and the scheduler before each test.
 */
#include "console/bus.h"
#include "console/images.h"
#include "console/interrupts.h"
#include "console/scheduler.h"
#include "graphics/gte.h"
#include "mips.h"

#include <gtest/gtest.h>

using namespace mips;

namespace {

// kReturn stands for the caller: it is what ra holds when a test's code is entered, so jr ra ends
// the run.
constexpr u32 kCode = 0x80200000, kData = 0x80300000, kReturn = 0xB0000000;

struct Interpreter : testing::Test {
    CpuState cpu{};

    Interpreter() {
        bus_init();
        cpu_build_registry();
        sched_reset();
        cpu.ra() = kReturn;
        cpu.sp() = 0x80EFFFF0;
    }
    // Registers are not reset here, so a second run in the same test starts with what the first
    // has left.
    void run(std::initializer_list<u32> code) { cpu_call(cpu, place(kCode, code)); }
};

// Operands in t0 and t1, the result in t2.
TEST_F(Interpreter, Arithmetic) {
    constexpr u32 kMin = 0x80000000, kMax = 0x7FFFFFFF;
    const auto r = [](u32 function, u32 shift = 0) { return special(function, t2, t0, t1, shift); };
    const auto i = [](u32 opcode, s32 value) { return immediate(opcode, t2, t0, value); };
    // Shifts by a constant take their operand from t1, and the 9 in t0 is there to be ignored.
    // Variable shifts use the low 5 bits of t0: 36 counts as 4, which makes 0xF8000000 of
    // 0x80000000. The logical immediates are not sign-extended: -32768 is 0x8000 to ORI, and
    // 0x12340001 becomes 0x12348001.
    const struct {
        const char* name;
        u32 word, a, b, result;
    } cases[] = {
        {"sll", r(0x00, 31), 9, 3, kMin},
        {"sll by 0", r(0x00), 9, 0x12345678, 0x12345678},
        {"srl", r(0x02, 31), 9, kMin, 1},
        {"sra", r(0x03, 31), 9, kMin, ~0u},
        {"sra of a positive", r(0x03, 30), 9, kMax, 1},
        {"sllv takes 5 bits", r(0x04), 33, 1, 2},
        {"srlv takes 5 bits", r(0x06), 0xFFFFFFE4, 0xF0, 0xF},
        {"srav takes 5 bits", r(0x07), 36, kMin, 0xF8000000},
        {"add does not trap", r(0x20), kMax, 1, kMin},
        {"addu", r(0x21), ~0u, 2, 1},
        {"sub does not trap", r(0x22), kMin, 1, kMax},
        {"subu", r(0x23), 0, 1, ~0u},
        {"and", r(0x24), 0xFF00FF00, 0x0FF00FF0, 0x0F000F00},
        {"or", r(0x25), 0xFF00FF00, 0x0FF00FF0, 0xFFF0FFF0},
        {"xor", r(0x26), 0xFF00FF00, 0x0FF00FF0, 0xF0F0F0F0},
        {"nor", r(0x27), 0xFF00FF00, 0x0FF00FF0, 0x000F000F},
        {"slt", r(0x2A), kMin, kMax, 1},
        {"slt of equals", r(0x2A), 5, 5, 0},
        {"sltu", r(0x2B), kMin, kMax, 0},
        {"sltu of the ends", r(0x2B), 0, ~0u, 1},
        {"addi does not trap", i(0x08, 1), kMax, 0, kMin},
        {"addiu", i(0x09, -32768), 0, 0, 0xFFFF8000},
        {"slti", i(0x0A, -1), ~1u, 0, 1},
        {"sltiu extends the sign first", i(0x0B, -1), 0xFFFFFFFE, 0, 1},
        {"andi", i(0x0C, -1), 0x12345678, 0, 0x5678},
        {"ori", i(0x0D, -32768), 0x12340001, 0, 0x12348001},
        {"xori", i(0x0E, -1), 0xFFFFFFFF, 0, 0xFFFF0000},
        {"lui", immediate(0x0F, t2, 0, -1), 9, 9, 0xFFFF0000},
    };
    for (const auto& c : cases) {
        // The odd value in t2 makes an instruction that writes nothing fail its case.
        cpu.r[t0] = c.a, cpu.r[t1] = c.b, cpu.r[t2] = 0xDEADBEEF;
        cpu_execute(cpu, kCode, c.word);
        EXPECT_EQ(cpu.r[t2], c.result) << c.name;
    }
    // Register 0 reads as 0 whatever is written to it; here 7 more than t0 is thrown away.
    cpu_execute(cpu, kCode, addiu(zero, t0, 7));
    EXPECT_EQ(cpu.r[0], 0u);
}

TEST_F(Interpreter, MultiplyAndDivide) {
    constexpr u32 kMin = 0x80000000, kMult = 0x18, kMultu = 0x19, kDiv = 0x1A, kDivu = 0x1B;
    // Division truncates towards zero and the remainder takes the dividend's sign: -7 / 2 gives -3
    // in LO and -1 in HI. A zero divisor leaves the dividend in HI, and in LO -1, or 1 if the
    // signed dividend is negative. The smallest number divided by -1 overflows and stays as it is;
    // in C++ that division would be undefined, so it cannot simply be handed to the host.
    const struct {
        u32 function, a, b, hi, lo;
    } cases[] = {
        {kMult, ~0u, ~0u, 0, 1},
        {kMult, kMin, kMin, 0x40000000, 0},
        {kMult, kMin, 1, ~0u, kMin},
        {kMultu, ~0u, ~0u, 0xFFFFFFFE, 1},
        {kMultu, kMin, 2, 1, 0},
        {kDiv, u32(-7), 2, ~0u, u32(-3)},
        {kDiv, 7, u32(-2), 1, u32(-3)},
        {kDiv, kMin, ~0u, 0, kMin},
        {kDiv, 7, 0, 7, ~0u},
        {kDiv, u32(-7), 0, u32(-7), 1},
        {kDivu, ~0u, 16, 15, 0x0FFFFFFF},
        {kDivu, 7, 0, 7, ~0u},
    };
    for (const auto& c : cases) {
        cpu.r[t0] = c.a, cpu.r[t1] = c.b;
        cpu_execute(cpu, kCode, special(c.function, 0, t0, t1));
        cpu_execute(cpu, kCode, special(0x10, v0, 0, 0));  // MFHI
        cpu_execute(cpu, kCode, special(0x12, v1, 0, 0));  // MFLO
        EXPECT_EQ(cpu.r[v0], c.hi) << std::hex << c.function << ' ' << c.a << ' ' << c.b;
        EXPECT_EQ(cpu.r[v1], c.lo) << std::hex << c.function << ' ' << c.a << ' ' << c.b;
    }
    // t0 and t1 still hold the 7 and 0 of the last case.
    cpu_execute(cpu, kCode, special(0x11, 0, t0, 0));  // MTHI
    cpu_execute(cpu, kCode, special(0x13, 0, t1, 0));  // MTLO
    EXPECT_EQ(cpu.hi, 7u);
    EXPECT_EQ(cpu.lo, 0u);
}

TEST_F(Interpreter, Loads) {
    // Memory is little-endian, so the word at kData is the bytes 44 33 22 81. LWL fills the
    // register from the top with the bytes up to the address: at offset 1 these are 33 44, and
    // CCDD stays below them. LWR fills it from the bottom with the bytes from the address on: at
    // offset 1 these are 81 22 33, and AA stays on top.
    const struct {
        u32 opcode;
        s32 offset;
        u32 result;
    } cases[] = {
        {0x20, 0, 0x44},       {0x20, 3, 0xFFFFFF81},  // LB
        {0x24, 3, 0x81},       {0x24, -4, 0x88},       // LBU
        {0x21, 2, 0xFFFF8122}, {0x21, 0, 0x3344},      // LH
        {0x25, 2, 0x8122},     {0x25, 1, 0x3344},      // LHU, odd addresses lose their low bit
        {0x23, 0, 0x81223344}, {0x23, 3, 0x81223344},  // LW
        {0x22, 0, 0x44BBCCDD}, {0x22, 1, 0x3344CCDD}, {0x22, 2, 0x223344DD}, {0x22, 3, 0x81223344},  // LWL
        {0x26, 0, 0x81223344}, {0x26, 1, 0xAA812233}, {0x26, 2, 0xAABB8122}, {0x26, 3, 0xAABBCC81},  // LWR
    };
    bus_write32(kData - 4, 0x55667788);
    bus_write32(kData, 0x81223344);
    for (const auto& c : cases) {
        cpu.r[t0] = kData, cpu.r[t1] = 0xAABBCCDD;
        cpu_execute(cpu, kCode, immediate(c.opcode, t1, t0, c.offset));
        EXPECT_EQ(cpu.r[t1], c.result) << std::hex << c.opcode << ' ' << c.offset;
    }
}

TEST_F(Interpreter, Stores) {
    // The low address bits that do not fit the size are dropped: SH at offset 3 writes the
    // halfword at 2. SWL at offset 1 puts the register's top half, AABB, into bytes 0 and 1; SWR
    // at offset 1 puts its low three bytes into bytes 1 to 3.
    const struct {
        u32 opcode;
        s32 offset;
        u32 result;
    } cases[] = {
        {0x28, 0, 0x112233DD}, {0x28, 3, 0xDD223344},                                                // SB
        {0x29, 0, 0x1122CCDD}, {0x29, 3, 0xCCDD3344},                                                // SH
        {0x2B, 0, 0xAABBCCDD}, {0x2B, 2, 0xAABBCCDD},                                                // SW
        {0x2A, 0, 0x112233AA}, {0x2A, 1, 0x1122AABB}, {0x2A, 2, 0x11AABBCC}, {0x2A, 3, 0xAABBCCDD},  // SWL
        {0x2E, 0, 0xAABBCCDD}, {0x2E, 1, 0xBBCCDD44}, {0x2E, 2, 0xCCDD3344}, {0x2E, 3, 0xDD223344},  // SWR
    };
    // The second base lies in the scratchpad, so that both RAM and the scratchpad see the partial
    // stores.
    for (const u32 base : {kData, 0x1F800100u})
        for (const auto& c : cases) {
            bus_write32(base, 0x11223344);
            cpu.r[t0] = base, cpu.r[t1] = 0xAABBCCDD;
            cpu_execute(cpu, kCode, immediate(c.opcode, t1, t0, c.offset));
            EXPECT_EQ(bus_read32(base), c.result) << std::hex << c.opcode << ' ' << c.offset;
        }
}

TEST_F(Interpreter, Coprocessors) {
    // rs picks the operation: 0 and 4 move a data register out and in, 2 and 6 do so for control
    // registers, and 16 sets the bit that marks a command.
    const auto cop = [](u32 number, u32 rs, u32 rt, u32 rd) {
        return (0x10 | number) << 26 | rs << 21 | rt << 16 | rd << 11;
    };
    constexpr u32 kStatus = 12, kCause = 13;
    cpu.r[t0] = 0xFFFFFFFF;
    cpu_execute(cpu, kCode, cop(0, 4, t0, kCause));
    EXPECT_EQ(cpu.cause(), 0x300u);  // only the software interrupts can be written
    cpu.r[t0] = 0x4000043C;
    cpu_execute(cpu, kCode, cop(0, 4, t0, kStatus));
    // RFE copies bits 2 to 5 of the status two places down and leaves bits 4 and 5 standing: 0x3C
    // becomes 0x3F.
    cpu_execute(cpu, kCode, cop(0, 16, 0, 0) | 0x10);  // RFE
    cpu_execute(cpu, kCode, cop(0, 0, t1, kStatus));
    EXPECT_EQ(cpu.r[t1], 0x4000043Fu);

    constexpr u32 kColour = 6, kOffset = 24;
    cpu.r[t0] = 0x01020304;
    cpu_execute(cpu, kCode, cop(2, 4, t0, kColour));
    cpu_execute(cpu, kCode, cop(2, 0, t1, kColour));
    EXPECT_EQ(cpu.r[t1], 0x01020304u);
    cpu_execute(cpu, kCode, cop(2, 6, t0, kOffset));
    cpu_execute(cpu, kCode, cop(2, 2, t2, kOffset));
    EXPECT_EQ(cpu.r[t2], 0x01020304u);

    constexpr u32 kCorners = 12, kSum = 24, kNclip = 0x06;  // twice the area of a triangle
    // A corner has x in its low half and y in its high half, so these are (0, 0), (2, 0) and (0,
    // 3), and twice the area is 2 * 3 = 6.
    gte_write_data(kCorners, 0);
    gte_write_data(kCorners + 1, 2);
    gte_write_data(kCorners + 2, 3 << 16);
    cpu_execute(cpu, kCode, cop(2, 16, 0, 0) | kNclip);
    EXPECT_EQ(gte_read_data(kSum), 6u);

    cpu.r[t3] = kData;
    bus_write32(kData, 0x0A0B0C0D);
    cpu_execute(cpu, kCode, immediate(0x32, kColour, t3, 0));  // LWC2
    cpu_execute(cpu, kCode, immediate(0x3A, kColour, t3, 4));  // SWC2
    EXPECT_EQ(bus_read32(kData + 4), 0x0A0B0C0Du);
}

TEST_F(Interpreter, Branches) {
    constexpr u32 kMin = 0x80000000;
    const auto z = [](u32 opcode, u32 rt = 0) { return immediate(opcode, rt, t0, 3); };
    const struct {
        const char* name;
        u32 word, a, b;
        bool taken;
    } cases[] = {
        {"beq", beq(t0, t1, 3), 5, 5, true}, {"beq", beq(t0, t1, 3), 5, 6, false},                                  //
        {"bne", bne(t0, t1, 3), 5, 6, true}, {"bne", bne(t0, t1, 3), 5, 5, false},                                  //
        {"blez", z(6), 0, 0, true},          {"blez", z(6), kMin, 0, true},        {"blez", z(6), 1, 0, false},     //
        {"bgtz", z(7), 1, 0, true},          {"bgtz", z(7), 0, 0, false},          {"bgtz", z(7), kMin, 0, false},  //
        {"bltz", z(1, 0), ~0u, 0, true},     {"bltz", z(1, 0), 0, 0, false},                                        //
        {"bgez", z(1, 1), 0, 0, true},       {"bgez", z(1, 1), kMin, 0, false},
    };
    for (const auto& c : cases) {
        cpu.r[t0] = c.a, cpu.r[t1] = c.b, cpu.r[t2] = cpu.r[t3] = 0;
        // The offset 3 counts from the delay slot at kCode + 4 and leads to jr ra at kCode + 16. A
        // taken branch therefore skips the count in t3, but not the one in t2.
        run({c.word, addiu(t2, t2, 1), addiu(t3, t3, 1), nop, jr(ra), nop});
        EXPECT_EQ(cpu.r[t2], 1u) << "the delay slot always runs";
        EXPECT_EQ(cpu.r[t3], c.taken ? 0u : 1u) << c.name;
    }
}

// A subroutine counts t2 up; BLTZAL and BGEZAL set ra whether they call it or not.
TEST_F(Interpreter, Calls) {
    const u32 count = place(kCode + 0x100, {jr(ra), addiu(t2, t2, 1)});
    // The branch is the second word of the code, at kCode + 4, and its offset counts from kCode +
    // 8: (0x100 - 8) / 4 = 62 words to the subroutine.
    const auto linking = [&](u32 rt) { return immediate(1, rt, t0, (0x100 - 4 - 4) / 4); };
    const struct {
        const char* name;
        u32 word, t0;
        u32 calls;
    } cases[] = {
        {"jal", jal(count), 0, 1},         {"jalr", jalr(ra, t1), 0, 1},
        {"bltzal", linking(0x10), ~0u, 1}, {"bltzal not taken", linking(0x10), 0, 0},
        {"bgezal", linking(0x11), 0, 1},   {"bgezal not taken", linking(0x11), ~0u, 0},
    };
    for (const auto& c : cases) {
        cpu.r[t0] = c.t0, cpu.r[t1] = count, cpu.r[t2] = 0;
        cpu.ra() = kReturn;
        // s0 keeps the way out, since the instruction under test overwrites ra. The delay slot
        // clears t1, so JALR must have read its target before. The link is kCode + 12, the word
        // after the delay slot.
        run({addu(s0, ra, zero), c.word, addiu(t1, zero, 0), addu(v0, ra, zero), jr(s0), nop});
        EXPECT_EQ(cpu.r[t2], c.calls) << c.name;
        EXPECT_EQ(cpu.v0(), kCode + 12) << c.name;
        EXPECT_EQ(cpu.pending_return, 0u);
    }
}

TEST_F(Interpreter, TheDelaySlotComesAfterTheDecision) {
    // The target is the jr ra in the fourth word. If the cleared t0 were used, or the jump not
    // taken, the code would not arrive there with v0 still 0.
    cpu.r[t0] = kCode + 12;
    run({jr(t0), addu(t0, zero, zero), addiu(v0, zero, 99), jr(ra), nop});
    EXPECT_EQ(cpu.v0(), 0u);
    run({beq(zero, zero, 2), beq(zero, zero, 5), addiu(v0, zero, 99), jr(ra), nop});
    EXPECT_EQ(cpu.v0(), 0u) << "a branch in a delay slot does nothing";
}

TEST_F(Interpreter, LoopsPassPollPoints) {
    static int polls;
    polls = 0;
    sched_arm(6, 1000, [](u32) { ++polls; });
    cpu.r[t0] = 1000;
    // The branch goes back two words from its delay slot, to the start. A round is 3 instructions,
    // and jr ra with its delay slot adds the last 2.
    run({addiu(t0, t0, -1), bne(t0, zero, -2), nop, jr(ra), nop});
    EXPECT_EQ(polls, 1);
    EXPECT_EQ(cpu_instructions, 3 * 1000 + 2u);

    sched_arm(6, 1000, [](u32) { cpu_request_soft_reset(); });
    // The loop has no exit of its own, so the exception thrown from a poll is what ends it.
    EXPECT_THROW(run({j(kCode), nop}), SoftReset);
}

TEST_F(Interpreter, DamagedCodeComesToAnEnd) {
    run({addiu(v0, zero, 7)});  // on through 14 MB of zeros, and out of memory
    EXPECT_EQ(cpu.v0(), 7u);
    // JAL sets ra to kCode + 8, the address of the jr ra itself. Nothing is expected of the
    // registers here or after the next call: that both come back is the result.
    run({jal(kCode), nop, jr(ra), nop});  // calls itself, and has lost its return address
    cpu_call(cpu, 0xBFC00000);
}

TEST_F(Interpreter, CodeThatCallsItselfCanBeStopped) {
    // One way through the zeros is 0xE00000 / 4, over 3.6 million instructions, and the nested
    // calls take it one after another. The event has to get through in the midst of that.
    sched_arm(6, 20'000'000, [](u32) { cpu_request_soft_reset(); });
    EXPECT_THROW(run({jal(kCode), nop}), SoftReset);  // each call comes back after 14 MB of zeros
}

TEST_F(Interpreter, SystemCalls) {
    // The number of the system call is in a0. Call 3 answers 1, and the code goes on behind the
    // instruction.
    run({addiu(a0, zero, 3), special(0x0C, 0, 0, 0), jr(ra), nop});
    EXPECT_EQ(cpu.v0(), 1u);
}

TEST_F(Interpreter, UnknownInstructionsAreSkipped) {
    // An unassigned opcode, an unassigned function and BREAK: v0 is set only if execution goes on
    // past them.
    run({0xFC000000, special(0x3F, 0, 0, 0), special(0x0D, 0, 0, 0), addiu(v0, zero, 7), jr(ra), nop});
    EXPECT_EQ(cpu.v0(), 7u);
}

}  // namespace
