// The record of the garden, a save of one block on the first memory card.
#include "console.h"

enum { kFrame = 128, kRead = 1, kWrite = 2, kCreate = 0x200, kOneBlock = 1 << 16 };

static const char kName[] = "bu00:BASLUS-09931MOTHLAMP";

typedef struct Save {
    // What the console's own card screen shows: a title in its wide letters, and a picture.
    u8 mark[2], picture_kind, blocks;
    u8 title[92];
    u16 icon_colours[16];
    u8 icon[16][8];
    u32 magic, record;
    u8 rest[kFrame - 8];
} Save;
_Static_assert(sizeof(Save) == 3 * kFrame, "cards take whole frames");

static void cards_start(void) {
    static int started;
    if (started++) return;
    kernel_cards_init(0);
    kernel_cards_start();
    kernel_cards_library();
}

static int transfer(u32 flags, int (*move)(int, void*, u32), Save* save) {
    const int file = kernel_open(kName, flags);
    if (file < 0) return 0;
    const int moved = move(file, save, sizeof *save);
    kernel_close(file);
    return moved == sizeof *save;
}
static int write_from(int file, void* save, u32 size) { return kernel_write(file, save, size); }

u32 card_load_record(void) {
    static Save save;
    cards_start();
    return transfer(kRead, kernel_read, &save) && save.magic == kStatusMagic ? save.record : 0;
}

int card_save_record(u32 record, const Pack* pack) {
    static Save save;
    memset(&save, 0, sizeof save);
    save = (Save){.mark = {'S', 'C'}, .picture_kind = 0x11, .blocks = 1, .magic = kStatusMagic, .record = record};
    const char* letter = "MOTHLAMP";
    for (int i = 0; letter[i]; i++) {
        save.title[2 * i] = 0x82;
        save.title[2 * i + 1] = 0x60 + letter[i] - 'A';
    }
    memcpy(save.icon_colours, pack->icon_colours, sizeof save.icon_colours);
    memcpy(save.icon, pack->icon, sizeof save.icon);

    const int file = kernel_open(kName, kCreate | kOneBlock);  // fails when there is one already
    if (file >= 0) kernel_close(file);
    return transfer(kWrite, write_from, &save) ? kSaved : kSaveFailed;
}
