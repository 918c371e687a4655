// The console: its registers, its kernel, and the parts of this game that drive one device each.
#pragma once
#include "assets.h"
#include "tunes.h"

typedef uint8_t u8;
typedef uint16_t u16;
typedef uint32_t u32;
typedef int16_t s16;
typedef int32_t s32;

#define IO8(address) (*(volatile u8*)(address))
#define IO16(address) (*(volatile u16*)(address))
#define IO32(address) (*(volatile u32*)(address))

enum {
    kIrqStatus = 0x1F801070,
    kIrqMask = 0x1F801074,
    kDmaControl = 0x1F8010F0,
    kDmaGpu = 0x1F8010A0,
    kDmaCd = 0x1F8010B0,
    kDmaSound = 0x1F8010C0,
};
enum { kDmaToDevice = 0x01000201, kDmaFromCd = 0x11000000, kDmaList = 0x01000401 };

static inline void dma_start(u32 channel, const volatile void* address, u32 blocks, u32 mode) {
    IO32(channel) = (u32)address & 0xFFFFFF;
    IO32(channel + 4) = blocks;
    IO32(channel + 8) = mode;
}
static inline void dma_wait(u32 channel) {
    while (IO32(channel + 8) & 0x01000000) {
    }
}
static inline u32 dma_blocks(u32 bytes) { return bytes / 64 << 16 | 16; }  // 16 words each

// --- Kernel calls (kernel.S) -----------------------------------------------------------------
void* memcpy(void* to, const void* from, u32 size);
void* memset(void* at, int value, u32 size);
u32 kernel_open_event(u32 class, u32 spec, u32 mode, void (*handler)(void));
int kernel_enable_event(u32 event);
int kernel_wait_event(u32 event);
int kernel_open(const char* name, u32 flags);  // below 0: failed
int kernel_read(int file, void* to, u32 size);
int kernel_write(int file, const void* from, u32 size);
int kernel_close(int file);
void kernel_cards_init(int with_pads);
void kernel_cards_start(void);
void kernel_cards_library(void);
typedef struct IrqHandler {
    struct IrqHandler* next;
    void* second;
    int (*first)(void);
    u32 unused;
} IrqHandler;
void kernel_add_irq_handler(int priority, IrqHandler* handler);
void kernel_timer_acknowledge(int timer, int on);
void kernel_interrupts_on(void);

// --- Pictures (draw.c) -------------------------------------------------------------------------
// Things are drawn in the order of the calls, by a list that the GPU fetches when the frame is finished.
typedef struct Spot {
    s32 x, y;
} Spot;
typedef enum Blend { kHalf, kAdd, kSubtract, kQuarter, kSolid } Blend;
enum { kNeutral = 0x808080, kWhite = 0xFFFFFF };  // a texture's own colours; colours are 0xBBGGRR

void draw_start(void);
void draw_load(const Pack* pack);
void draw_finish(void);  // waits for the vertical blank and shows the frame
void draw_garden(u32 colour);
void draw_piece(const Piece* piece, int colours, s32 x, s32 y, u32 colour);
void draw_corners(const Piece* piece, int colours, Blend blend, const Spot corner[4], u32 colour);
void draw_stretched(const Piece* piece, int colours, Blend blend, s32 x, s32 y, s32 width, s32 height, u32 colour);
void draw_glow(s32 x, s32 y, s32 radius, u32 colour);
void draw_shade(s32 x, s32 y, s32 width, s32 height, u32 top, u32 bottom, Blend blend);
void draw_text(s32 x, s32 y, u32 colour, const char* text);
void draw_centred(s32 x, s32 y, u32 colour, const char* text);
void draw_banner(s32 y, u32 colour, const char* text);  // in the middle, in large letters
void draw_number(s32 x, s32 y, u32 colour, u32 number);
u32 colour_scaled(u32 colour, s32 scale);  // 256: as it is

void lamp_draw(s32 x, s32 y, s32 size, s32 angle, u32 flash);  // lamp.c: a lantern through the geometry coprocessor

// --- Pads (pads.c) -------------------------------------------------------------------------------
enum { kStart = 0x0008, kUp = 0x0010, kRight = 0x0020, kDown = 0x0040, kLeft = 0x0080, kCross = 0x4000 };
enum { kAnyButton = 0xF008 };  // but for the directions and the shoulders
typedef struct Pad {
    u32 connected, held, pressed;
    s32 x, y;  // the stick, -128 to 127
} Pad;
extern Pad pads[kPlayers];
void pads_read(void);

// --- Disc (disc.c) ---------------------------------------------------------------------------------
u32 disc_read_file(const char* folder, const char* name, void* to, u32 room);  // the file's size; 0: not read
void disc_play_track(int track);
void disc_play_stream(const char* name, int channel);  // XA sound
void disc_keep_playing(void);                          // once a frame: a track that has ended begins again
void disc_stop(void);

// --- Sound (sound.c) ---------------------------------------------------------------------------------
void sound_load(const Pack* pack);
void sound_tune(const Tune* tune);                      // null: none
void sound_play(int instrument, int note, int volume);  // half tones above A1; volume to 0x3FFF
void sound_tick(void);                                  // once a frame, from the vertical blank

// --- Memory card (card.c) ------------------------------------------------------------------------------
u32 card_load_record(void);
int card_save_record(u32 record, const Pack* pack);  // a SaveResult

// --- The game --------------------------------------------------------------------------------------------
extern GameStatus status;
s32 sine(s32 angle);  // 4096 is a full turn, and 1.0
static inline s32 cosine(s32 angle) { return sine(angle + 1024); }
u32 random_below(u32 limit);
void random_stir(u32 moment);
static inline s32 clamp(s32 value, s32 low, s32 high) { return value < low ? low : value > high ? high : value; }

void night_play(const Pack* pack);  // garden.c: rounds until somebody has three crowns
void moth_draw(int player, s32 x, s32 y, s32 angle, s32 flap, s32 size, u32 colour);
extern const u32 kPlayerColour[kPlayers];
