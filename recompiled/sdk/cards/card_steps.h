// What the memory-card manager and the steps of its requests share.
#pragma once
#include "sdk/cards/card_kernel.h"
#include "sdk/cards/card_manager.h"

constexpr u32 kPorts = 2;

struct McrdState {
    Ram<s32> request, result, done;
    Ram<u32> accepted;  // a bit for each card
    Ram<u32> card;
    Ram<s32> file;  // -1: none is open
    Ram<s32> offset, size;
    Ram<u32> buffer;
    Ram<u8> path[32];
    Ram<u32> callback;
    Ram<u32> unsettled[kPorts];  // nobody knows yet which card is in the port
    Ram<u32> blanks[kPorts];     // since the port's last probe
    Ram<u32> saved_callback;
};
static_assert(sizeof(McrdState) == 92);
inline constexpr Ptr<McrdState> mcrd{0x80013F20};

constexpr u32 card_bit(u32 card) { return 1u << (card & 31); }
s32 sdk_mcrd_result_code(s32 report);  // the CardResult for a CardReport

// The step that each request begins with, and goes on with in every vertical blank until it answers true.
bool sdk_mcrd_check_step(CpuState&, Ptr<CardTask>);
bool sdk_mcrd_read_step(CpuState&, Ptr<CardTask>);
bool sdk_mcrd_write_step(CpuState&, Ptr<CardTask>);
