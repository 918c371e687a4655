// The layer between the memory-card manager and the kernel. The kernel takes a request and reports later, by events,
// how it went; each report goes to both classes, the card's status and its sectors. A card is 0x00 or 0x10: its port.
#pragma once
#include "console/calls.h"

void sdk_card_init(CpuState&, u32 flag);  // at the game's start
void sdk_card_kernel_init(CpuState&);

// --- Requests ------------------------------------------------------------------------------------

void sdk_card_probe(CpuState&, u32 card);    // is it there?
void sdk_card_refresh(CpuState&, u32 card);  // read its directory again
void sdk_card_acknowledge(CpuState&, u32 card);

// --- Reports -------------------------------------------------------------------------------------

enum CardReport : s32 { kCardDone = 0, kCardError = 1, kCardTimeOut = 2, kCardNew = 4 };  // several at once: the sum

u32 sdk_card_open_events(CpuState&);  // always 1
void sdk_card_close_events(CpuState&);
void sdk_card_clear_events(CpuState&);  // before a request: what comes then belongs to it

s32 sdk_card_wait_status_event(CpuState&);  // a CardReport; a card that never reports has timed out
s32 sdk_card_wait_sector_event(CpuState&);
u32 sdk_card_poll_status_events();  // 0: no report yet
u32 sdk_card_poll_sector_events();

// --- Tasks ---------------------------------------------------------------------------------------
// The manager's work goes on step by step, once in a vertical blank. A step answers true when its task is done; one
// that has pushed another task goes on when that is done.

struct CardTask {
    Ram<u32> state;  // 0 at first
    Ram<u32> unused[3];
};
static_assert(sizeof(CardTask) == 16);

void sdk_card_tasks_reset();
bool sdk_card_tasks_idle();
void sdk_card_task_push(CpuState&, u32 step);  // bool(CpuState&, Ptr<CardTask>)
void sdk_card_task_run(CpuState&);
