// MIPS code for tests: words by instruction name, and a place to run them.
#pragma once
#include "console/bus.h"

#include <initializer_list>

namespace mips {

// The values go straight into the register fields of an instruction, so they must be the
// hardware's numbers: s1 is 17, and sp has to be set to 29 by hand.
enum Register : u32 { zero, at, v0, v1, a0, a1, a2, a3, t0, t1, t2, t3, t4, t5, t6, t7, s0, s1, sp = 29, fp, ra };

constexpr u32 special(u32 function, u32 rd, u32 rs, u32 rt, u32 shift = 0) {
    return rs << 21 | rt << 16 | rd << 11 | shift << 6 | function;
}
// The mask keeps the sign bits of a negative value out of the register fields: addiu(sp, sp, -8)
// gives 0x27BDFFF8.
constexpr u32 immediate(u32 opcode, u32 rt, u32 rs, s32 value) {
    return opcode << 26 | rs << 21 | rt << 16 | (u32(value) & 0xFFFF);
}

constexpr u32 nop = 0;
constexpr u32 addu(u32 rd, u32 rs, u32 rt) { return special(0x21, rd, rs, rt); }
constexpr u32 addiu(u32 rt, u32 rs, s32 value) { return immediate(0x09, rt, rs, value); }
constexpr u32 lui(u32 rt, u32 value) { return immediate(0x0F, rt, 0, s32(value)); }
constexpr u32 ori(u32 rt, u32 rs, u32 value) { return immediate(0x0D, rt, rs, s32(value)); }
constexpr u32 lw(u32 rt, s32 offset, u32 base) { return immediate(0x23, rt, base, offset); }
constexpr u32 sw(u32 rt, s32 offset, u32 base) { return immediate(0x2B, rt, base, offset); }
// The distance counts from the instruction after the branch, so -1 jumps to the branch itself.
constexpr u32 beq(u32 rs, u32 rt, s32 words) { return immediate(0x04, rt, rs, words); }
constexpr u32 bne(u32 rs, u32 rt, s32 words) { return immediate(0x05, rt, rs, words); }
// Only 26 bits of the word address fit: 0x80010000 gives 0x08004000. The top four address bits
// come from the place of the instruction after the jump.
constexpr u32 j(u32 target) { return 2u << 26 | (target >> 2 & 0x3FFFFFF); }
constexpr u32 jal(u32 target) { return 3u << 26 | (target >> 2 & 0x3FFFFFF); }
constexpr u32 jr(u32 rs) { return special(0x08, 0, rs, 0); }
constexpr u32 jalr(u32 rd, u32 rs) { return special(0x09, rd, rs, 0); }

// Puts code into RAM and gives its address back.
inline u32 place(u32 address, std::initializer_list<u32> words) {
    u32 at = address;
    for (const u32 word : words) bus_write32(at, word), at += 4;
    return address;
}

}  // namespace mips
