// Mothlamp: moths gather embers in a garden at night and carry them to the lantern.
#include "console.h"

__attribute__((section(".status"))) GameStatus status = {.magic = kStatusMagic};
static Pack pack __attribute__((aligned(4)));

int main(void);

__attribute__((section(".start"), noreturn, used)) void start(void) {
    extern u32 zeroed[], zeroed_end[];
    for (volatile u32* word = zeroed; word < zeroed_end; word++) *word = 0;
    main();
    __builtin_unreachable();
}

// A parabola, bent a little towards the circle.
s32 sine(s32 angle) {
    const s32 half = angle & 2047, arc = half * (2048 - half) >> 8;
    const s32 value = arc * (3174 + (arc * 922 >> 12)) >> 12;
    return angle & 2048 ? -value : value;
}

static u32 seed = 20011;
void random_stir(u32 moment) { seed = (seed ^ moment * 0x9E3779B1) | 1; }
u32 random_below(u32 limit) {
    seed ^= seed << 13;
    seed ^= seed >> 17;
    seed ^= seed << 5;
    return (seed >> 8) % limit;
}

static int vertical_blank(void) {
    if (IO32(kIrqStatus) & 1) {
        IO32(kIrqStatus) = ~1u;
        sound_tick();
    }
    return 0;
}

static void console_start(void) {
    static IrqHandler handler = {.first = vertical_blank};
    IO32(kDmaControl) |= 0x00088800;  // GPU, disc, sound
    kernel_timer_acknowledge(3, 0);   // the handler does it, when the kernel's own have run
    kernel_add_irq_handler(3, &handler);
    IO32(kIrqMask) = 1;
    kernel_interrupts_on();
    draw_start();
}

static u32 sum(const void* words, u32 size) {
    u32 result = 0;
    for (const u32* word = words; size >= 4; size -= 4) result += *word++;
    return result;
}

static void load(void) {
    do {  // a scratched disc may need a few tries
        status.file_size = disc_read_file("MOTHLAMP", "GARDEN.PAK", &pack, sizeof pack);
        status.file_sum = sum(&pack, status.file_size);
    } while (status.file_sum != kPackSum);
    draw_load(&pack);
    sound_load(&pack);
    status.record = card_load_record();
}

// --- Title ------------------------------------------------------------------------------------------
static void title_moths(u32 time) {
    for (int i = 0; i < kPlayers; i++) {
        const s32 angle = time * (10 + i) + i * 4096 / kPlayers, reach = 56 + i * 7 + sine(time * 9 + i * 700) / 512;
        const s32 x = 160 + (cosine(angle) * reach >> 12), y = 128 + (sine(angle) * reach * 5 / 8 >> 12);
        moth_draw(i, x, y, angle + 2048, time * 330 + i * 512, 256, kNeutral);
    }
}

static void title_players(void) {
    for (int i = 0; i < kPlayers; i++) {
        const int joined = status.players >> i & 1;
        const s32 x = 160 + (i * 2 - kPlayers + 1) * 22;
        if (joined) draw_glow(x, 206, 24, colour_scaled(kPlayerColour[i], 130));
        moth_draw(i, x, 206, 0, joined ? status.frame * 300 : 900, 256, joined ? kNeutral : 0x403020);
    }
}

static void title_play(void) {
    status.state = kTitle;
    disc_play_track(2);
    for (u32 time = 0, chosen = 0; chosen < 30; time++) {
        pads_read();
        for (int i = 0; i < kPlayers; i++) {
            if (!(pads[i].pressed & kAnyButton) || chosen) continue;
            if (!(status.players >> i & 1)) sound_play(kBell, 39 + i * 2, 0x1800);
            status.players |= 1 << i;
            if (pads[i].pressed & kStart) chosen = 1;
        }
        if (chosen && chosen++ == 1) sound_play(kBell, 48, 0x2800);
        disc_keep_playing();

        const u32 light = time < 32 ? time * 4 : 128 - chosen * 4, pulse = sine(time * 40) / 128;
        draw_garden(light * 0x010101);
        draw_shade(0, 0, kScreenWidth, 120, 0x381408, 0x000000, kAdd);
        draw_glow(160, 128, 130 + pulse / 4, 0x184070);
        draw_glow(160, 128, 70 + pulse / 8, 0x2060A0);
        lamp_draw(160, 128, 26, time * 14, 0);
        title_moths(time);
        draw_stretched(&kGlow, kLight, kAdd, 20, 4, 280, 66, 0x30200C);
        draw_piece(&kLogo, kLogoGold, 60, 18 + sine(time * 24) / 1400, kNeutral);
        if (time & 32) draw_centred(160, 178, kWhite, "PRESS START");
        title_players();
        draw_centred(160, 226, 0xD0B8A0, "GATHER EMBERS. FEED THE LAMP. X: DASH");
        if (status.record) {
            draw_text(232, 4, 0xD0B8A0, "RECORD");
            draw_number(280, 4, 0x60C0FF, status.record);
        }
        draw_finish();
    }
    disc_stop();
}

int main(void) {
    console_start();
    load();
    for (;;) {
        title_play();
        night_play(&pack);
    }
}
