// The drive: files, CD-DA tracks and XA sound. Commands are few and short, so the game waits for their answers.
#include "console.h"

enum { kIndex = 0x1F801800, kCommand = 0x1F801801, kParameter = 0x1F801802, kRequest = 0x1F801803 };
enum {
    kGetstat = 1,
    kSetloc = 2,
    kPlay = 3,
    kReadN = 6,
    kPause = 9,
    kSetfilter = 0x0D,
    kSetmode = 0x0E,
    kReadS = 0x1B
};
enum { kDataReady = 1, kComplete = 2, kAnswer = 3, kEnd = 4, kError = 5 };
enum {
    kPlaySound = 0x01,
    kStopAtEnd = 0x02,
    kFilter = 0x08,
    kWholeSector = 0x20,
    kXaSound = 0x40,
    kDoubleSpeed = 0x80
};
enum { kSector = 2048, kPatience = 4000000, kMostTries = 20 };

static int playing_track;

static u32 to_bcd(u32 number) { return number / 10 << 4 | number % 10; }

// What the drive has to say: kDataReady to kError, or 0.
static int interrupt(void) {
    IO8(kIndex) = 1;
    return IO8(kRequest) & 7;
}
static void acknowledge(void) {
    IO8(kIndex) = 1;
    IO8(kRequest) = 0x1F;
}
static int wait_interrupt(void) {
    int code = interrupt();
    for (int patience = kPatience; !code && patience; patience--) code = IO8(kRequest) & 7;
    return code ? code : kError;
}

static int command(int number, int parameters, u32 p0, u32 p1, u32 p2) {
    const u32 parameter[3] = {p0, p1, p2};
    acknowledge();
    IO8(kIndex) = 0;
    for (int i = 0; i < parameters; i++) IO8(kParameter) = parameter[i];
    IO8(kCommand) = number;
    int code;
    while ((code = wait_interrupt()) == kDataReady || code == kEnd) acknowledge();  // of the command before
    acknowledge();
    return code == kAnswer;
}

// Minute, second and frame, as the drive counts from two seconds before the first sector.
static u32 time_of(u32 sector) {
    sector += 150;
    return to_bcd(sector / 4500) | to_bcd(sector / 75 % 60) << 8 | to_bcd(sector % 75) << 16;
}

static int seek(u32 sector) {
    const u32 time = time_of(sector);
    return command(kSetloc, 3, time & 255, time >> 8 & 255, time >> 16);
}

static void pause(void) {
    if (!command(kPause, 0, 0, 0, 0)) return;
    wait_interrupt();
    acknowledge();
}

// --- Files --------------------------------------------------------------------------------------
static void fetch(volatile void* to, u32 words) {
    dma_start(kDmaCd, to, 1 << 16 | words, kDmaFromCd);
    dma_wait(kDmaCd);
}

// A scratched disc, or a lid that somebody opens: the next sector may not come, or be another one. Its head tells.
static int take_sector(u32 sector, u32 size, u8* to) {
    static volatile u32 head[3];
    if (wait_interrupt() != kDataReady) return 0;
    IO8(kIndex) = 0;
    IO8(kRequest) = 0;
    IO8(kRequest) = 0x80;
    while (!(IO8(kIndex) & 0x40)) {
    }
    fetch(head, 3);
    fetch(to, size / 4);
    acknowledge();
    return (head[0] & 0xFFFFFF) == time_of(sector);
}

static int read(u32 sector, u32 size, u8* to) {  // whole words
    for (int tries = 0; size && tries < kMostTries; tries++) {
        command(kGetstat, 0, 0, 0, 0);  // after it the drive no longer minds that its lid was open
        if (!command(kSetmode, 1, kDoubleSpeed | kWholeSector, 0, 0) || !seek(sector) || !command(kReadN, 0, 0, 0, 0))
            continue;
        for (u32 part; size; size -= part, to += part, sector++) {
            part = size < kSector ? size : kSector;
            if (!take_sector(sector, part, to)) break;
        }
        pause();
    }
    return !size;
}

typedef struct Extent {
    u32 sector, size;
} Extent;

static u32 unaligned_word(const u8* at) { return at[0] | at[1] << 8 | at[2] << 16 | (u32)at[3] << 24; }

// A directory record: its length, at 2 the first sector, at 10 the size, at 32 the name's length and the name.
static Extent extent_of(const u8* record) { return (Extent){unaligned_word(record + 2), unaligned_word(record + 10)}; }

static int named(const u8* record, const char* name) {
    const u8* text = record + 33;
    const u8* end = text + record[32];
    while (text < end && *name && *text == (u8)*name) text++, name++;
    return !*name && (text == end || *text == ';');
}

static Extent find(Extent folder, const char* name) {
    static u8 sector[kSector] __attribute__((aligned(4)));
    for (u32 at = 0; at < folder.size; at += kSector) {
        if (!read(folder.sector + at / kSector, kSector, sector)) break;
        for (const u8* record = sector; record < sector + kSector && *record; record += *record)
            if (named(record, name)) return extent_of(record);
    }
    return (Extent){0, 0};
}

static Extent root(void) {
    static u8 volume[kSector] __attribute__((aligned(4)));
    return read(16, kSector, volume) ? extent_of(volume + 156) : (Extent){0, 0};
}

u32 disc_read_file(const char* folder, const char* name, void* to, u32 room) {
    const Extent file = find(find(root(), folder), name);
    return file.size <= room && read(file.sector, file.size, to) ? file.size : 0;
}

// --- Sound ----------------------------------------------------------------------------------------
void disc_play_track(int track) {
    playing_track = track;
    command(kSetmode, 1, kPlaySound | kStopAtEnd, 0, 0);
    command(kPlay, 1, to_bcd(track), 0, 0);
}

void disc_play_stream(const char* name, int channel) {
    const Extent file = find(root(), name);
    if (!file.size) return;
    playing_track = 0;
    command(kSetmode, 1, kDoubleSpeed | kXaSound | kFilter, 0, 0);
    command(kSetfilter, 2, 1, channel, 0);
    seek(file.sector);
    command(kReadS, 0, 0, 0, 0);
}

void disc_keep_playing(void) {
    if (interrupt() == kEnd && playing_track) disc_play_track(playing_track);
}

void disc_stop(void) {
    playing_track = 0;
    pause();
}
