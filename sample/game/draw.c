// Pictures: each frame is a list of GPU packets, built while the GPU draws the one before.
#include "console.h"

// Builds each frame as a chain of GPU packets in one of two lists while DMA feeds the other list
// to the GPU. The drawing functions reserve words through packet and fill them in, so later calls
// paint over earlier ones. draw_start sets up the GPU and opens the first list, so it has to come
// before any drawing; draw_finish closes the list, shows the half that is done, sends the new list
// and opens the other one.
enum { kGp0 = 0x1F801810, kGp1 = 0x1F801814, kListWords = 6144, kRoomLeft = 64 };

static u32 lists[2][kListWords];
static u32* next;       // the packet to be written
static u32 drawing_to;  // the half of the frame buffer: 0 or 1
static u32 vblank_event;

static u32 pair(s32 low, s32 high) { return (low & 0xFFFF) | (u32)high << 16; }

// A packet's first word holds its length and the address of the next one. What an overfull list cannot hold is lost.
static u32* packet(u32 words) {
    u32* start = next;
    // A packet that does not fit leaves next where it is, so the following packet or the end mark
    // overwrites it. The caller still writes its words, at most nine here, and kRoomLeft keeps
    // those inside the array.
    if (start + words > lists[drawing_to] + kListWords - kRoomLeft) return start + 1;
    next = start + 1 + words;
    *start = words << 24 | ((u32)next & 0xFFFFFF);
    return start + 1;
}

static void list_start(void) {
    next = lists[drawing_to];
    // The clip area and the drawing offset both start at the chosen half, so callers use screen
    // coordinates that begin at 0 in either half.
    const s32 top = drawing_to ? kScreenHeight : 0;
    u32* p = packet(4);
    p[0] = 0xE3000000 | top << 10;
    p[1] = 0xE4000000 | (top + kScreenHeight - 1) << 10 | (kScreenWidth - 1);
    p[2] = 0xE5000000 | top << 11;
    p[3] = 0xE6000000;
}

void draw_start(void) {
    IO32(kGp1) = 0x00000000;
    IO32(kGp1) = 0x04000002;  // DMA feeds GP0
    IO32(kGp1) = 0x06C60260;
    IO32(kGp1) = 0x07000000 | (16 + kScreenHeight) << 10 | 16;
    IO32(kGp1) = 0x08000001;  // 320 x 240, NTSC
    vblank_event = kernel_open_event(0xF2000003, 2, 0x2000, 0);
    kernel_enable_event(vblank_event);
    list_start();
}

void draw_finish(void) {
    static int shown;
    *next = 0x00FFFFFF;
    // The list sent a frame ago has to be read to its end and drawn before its half may be shown,
    // and its array is the one that list_start soon refills.
    dma_wait(kDmaGpu);
    while (!(IO32(kGp1) & 0x04000000)) {
    }
    kernel_wait_event(vblank_event);
    IO32(kGp1) = 0x05000000 | (drawing_to ? 0 : kScreenHeight) << 10;  // what has just been drawn
    // At the first call neither half has been drawn, so the display stays off until the second.
    if (shown < 2 && ++shown == 2) IO32(kGp1) = 0x03000000;            // the first whole picture
    dma_start(kDmaGpu, lists[drawing_to], 0, kDmaList);
    drawing_to ^= 1;
    list_start();
    status.frame++;
}

static void load_picture(u32 x, u32 y, u32 width, u32 height, const void* pixels) {
    while (!(IO32(kGp1) & 0x04000000)) {
    }
    IO32(kGp0) = 0xA0000000;
    IO32(kGp0) = pair(x, y);
    IO32(kGp0) = pair(width, height);
    dma_start(kDmaGpu, pixels, dma_blocks(width * height * 2), kDmaToDevice);
    dma_wait(kDmaGpu);
}

void draw_load(const Pack* pack) {
    load_picture(kGardenX, kGardenY, kScreenWidth, kScreenHeight, pack->garden);
    load_picture(kSheetX, kSheetY, 64, 256, pack->sheet);
    for (u32 row = 0; row < kColourRows; row += 2)  // a DMA block holds two rows
        load_picture(kColoursX, kColoursY + row, 16, 2, pack->colours[row]);
}

// A scale of 256 keeps the colour and 128 halves it: 0x40C0FF becomes 0x20607F. Red and blue share
// one product, since the empty byte between them takes the fraction of blue; above 256 a channel
// can wrap instead of stopping at 255.
u32 colour_scaled(u32 colour, s32 scale) {
    const u32 red_blue = ((colour & 0xFF00FF) * scale >> 8) & 0xFF00FF;
    return red_blue | (((colour & 0x00FF00) * scale >> 8) & 0x00FF00);
}

static u32 texture_page(u32 x, u32 y, u32 depth, Blend blend) {
    return x / 64 | y / 256 << 4 | (blend & 3) << 5 | depth << 7 | 1 << 9;  // dithered
}
static u32 colour_row(int row) { return (kColoursY + row) << 6 | kColoursX / 16; }

static void draw_rect(u32 page, u32 row, Piece piece, s32 x, s32 y, u32 colour) {
    u32* p = packet(5);
    p[0] = 0xE1000000 | page;
    p[1] = 0x64000000 | colour;
    p[2] = pair(x, y);
    p[3] = pair(piece.u | piece.v << 8, row);
    // A width of 0 stands for 256, which draw_garden uses for its left part.
    p[4] = pair(piece.width ? piece.width : 256, piece.height);
}

void draw_garden(u32 colour) {
    const Piece left = {0, 0, 0, kScreenHeight}, right = {0, 0, kScreenWidth - 256, kScreenHeight};
    draw_rect(texture_page(kGardenX, kGardenY, 2, kHalf), 0, left, 0, 0, colour);
    draw_rect(texture_page(kGardenX + 256, kGardenY, 2, kHalf), 0, right, 256, 0, colour);
}

void draw_piece(const Piece* piece, int colours, s32 x, s32 y, u32 colour) {
    draw_rect(texture_page(kSheetX, kSheetY, 0, kHalf), colour_row(colours), *piece, x, y, colour);
}

// The corners: left and right above, left and right below.
void draw_corners(const Piece* piece, int colours, Blend blend, const Spot corner[4], u32 colour) {
    // u plus width has to stay below 256, or its ninth bit would run into v.
    const u32 right = piece->u + piece->width, below = (piece->v + piece->height) << 8;
    u32* p = packet(9);
    p[0] = (blend == kSolid ? 0x2C000000 : 0x2E000000) | colour;
    p[1] = pair(corner[0].x, corner[0].y);
    p[2] = pair(piece->u | piece->v << 8, colour_row(colours));
    p[3] = pair(corner[1].x, corner[1].y);
    p[4] = pair(right | piece->v << 8, texture_page(kSheetX, kSheetY, 0, blend));
    p[5] = pair(corner[2].x, corner[2].y);
    p[6] = piece->u | below;
    p[7] = pair(corner[3].x, corner[3].y);
    p[8] = right | below;
}

void draw_stretched(const Piece* piece, int colours, Blend blend, s32 x, s32 y, s32 width, s32 height, u32 colour) {
    const Spot corner[4] = {{x, y}, {x + width, y}, {x, y + height}, {x + width, y + height}};
    draw_corners(piece, colours, blend, corner, colour);
}

void draw_glow(s32 x, s32 y, s32 radius, u32 colour) {
    draw_stretched(&kGlow, kLight, kAdd, x - radius, y - radius, 2 * radius, 2 * radius, colour);
}

void draw_shade(s32 x, s32 y, s32 width, s32 height, u32 top, u32 bottom, Blend blend) {
    u32* p = packet(9);
    // An untextured polygon carries no texture page, so this word sets the blend mode ahead of it.
    p[0] = 0xE1000000 | texture_page(kSheetX, kSheetY, 0, blend);
    p[1] = (blend == kSolid ? 0x38000000 : 0x3A000000) | top;
    p[2] = pair(x, y);
    p[3] = top;
    p[4] = pair(x + width, y);
    p[5] = bottom;
    p[6] = pair(x, y + height);
    p[7] = bottom;
    p[8] = pair(x + width, y + height);
}

static Piece glyph(char sign) {
    const u32 place = sign - ' ';
    return (Piece){place % 16 * kFont.width, kFont.v + place / 16 * kFont.height, kFont.width, kFont.height};
}

void draw_text(s32 x, s32 y, u32 colour, const char* text) {
    for (; *text; text++, x += 7) {
        const Piece piece = glyph(*text);
        if (*text != ' ') draw_piece(&piece, kLetters, x, y, colour);
    }
}

void draw_banner(s32 y, u32 colour, const char* text) {
    s32 length = 0;
    while (text[length]) length++;
    // Doubled letters step 14 pixels, so half the text is length * 7 wide: PAUSE starts at 125.
    for (s32 x = 160 - length * 7; *text; text++, x += 14) {
        Piece piece = glyph(*text);
        piece.width--;  // the gap to the next letter
        piece.height--;
        draw_stretched(&piece, kLetters, kSolid, x, y, 2 * piece.width, 2 * piece.height, colour);
    }
}

void draw_centred(s32 x, s32 y, u32 colour, const char* text) {
    s32 length = 0;
    while (text[length]) length++;
    draw_text(x - length * 7 / 2, y, colour, text);
}

void draw_number(s32 x, s32 y, u32 colour, u32 number) {
    char text[11], *p = text + 10;
    *p = 0;
    // Digits come out last first, so they are written backwards from the end; testing after the
    // first one makes 0 print as "0".
    do *--p = '0' + number % 10;
    while (number /= 10);
    draw_text(x, y, colour, p);
}
