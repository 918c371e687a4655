// The memory-card manager. It runs from sdk_mcrd_start to sdk_mcrd_stop.
//
// A check, a read and a write are requests: they go on by themselves, a step in each vertical blank, while the caller
// polls, waits with sdk_mcrd_sync or is called back. There is one at a time. The rest waits for the card itself.
#pragma once
#include "console/calls.h"

enum CardResult : s32 {
    kCardOk = 0,
    kNoCard = 1,
    kCardFailed = 2,
    kNewCard = 3,  // at its first check; it is accepted now
    kCardUnformatted = 4,
    kNoSuchFile = 5,
    kFileExists = 6,
    kNoFreeBlocks = 7,
    kOtherReport = 0x8000  // and the card's report
};
enum CardRequest : s32 { kNoRequest = 0, kCheckRequest = 2, kReadRequest = 5, kWriteRequest = 6 };

void sdk_mcrd_start(CpuState&);
void sdk_mcrd_stop(CpuState&);            // after the request that is under way
u32 sdk_mcrd_set_callback(u32 callback);  // void(CardRequest, CardResult); gives the old one

// They answer false while another request is under way.
bool sdk_mcrd_check_card(CpuState&, u32 card);
bool sdk_mcrd_read_data(CpuState&, u32 to, s32 offset, s32 size);  // of the open file, in sectors of 128 bytes
bool sdk_mcrd_write_data(CpuState&, u32 from, s32 offset, s32 size);

// Mode 0 waits for the request. 1: it has ended, 0: it goes on, -1: there was none, and nothing is stored.
s32 sdk_mcrd_sync(CpuState&, u32 mode, Ptr<Ram<s32>> request, Ptr<Ram<s32>> result);

// A CardResult, or -1 when the manager is busy or has a file open.
s32 sdk_mcrd_open(CpuState&, u32 card, Text name, u32 flags);  // 1 to read, 2 to write
void sdk_mcrd_close(CpuState&);
s32 sdk_mcrd_create_file(CpuState&, u32 card, Text name, u32 blocks);
s32 sdk_mcrd_format(CpuState&, u32 card);
