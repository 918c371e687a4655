// The game's save: the options and the three players, in a file of one block on the first memory card.
//
// The file holds them three times over. They are written one after the other, so that two or one are whole at any time,
// and who reads it can tell which.
#pragma once
#include "sdk/cards/card_manager.h"
#include "sys/heap.h"
#include "sys/options.h"
#include "sys/players.h"

struct SaveImage {
    GameOptions options;
    PlayerRecord players[kPlayers];
};
static_assert(sizeof(SaveImage) == 2512);
struct SaveCopy {
    SaveImage image;
    Ram<u8> unused[48];
};

enum SaveMode : u32 {
    kSaveEverything,
    kSaveNewPlayer,  // only the current one; the others begin anew
    kSavePlayer      // the current one, beside those on the card
};

// They give a CardResult, or -1 while the manager has a file open. The game's data change only with a whole save.
s32 sys_card_image_exchange(CpuState&, bool writes, bool is_new_file, SaveMode);
s32 sys_card_transfer(CpuState&, bool writes, u32 memory, s32 offset, s32 size);  // in sectors of 128 bytes
s32 sys_card_boot_load(CpuState&, bool writes);

// --- The card, for whoever talks with the player about it ------------------------------------------

constexpr s32 kSaveCopies = 256;  // where they begin in the file
inline constexpr Ptr<Ram<Text>> save_name{0x80042EBC};
inline constexpr Ptr<Ram<s32>> last_card_check{0x80046B24};

s32 card_finish_request(CpuState&);  // waits for it; without one the card has failed
s32 card_check(CpuState&);
void sys_card_finish(CpuState&);  // after sdk_mcrd_start

// Memory from the heap's top while it lives.
class WorkBuffer {
    const u32 address_;

public:
    explicit WorkBuffer(u32 size) : address_(sys_heap_alloc(size, kHeapTop, {})) {}
    ~WorkBuffer() {
        if (address_) sys_heap_free(address_, kHeapTop);
    }
    WorkBuffer(const WorkBuffer&) = delete;
    u32 address() const { return address_; }  // 0: there was no room
};
