// The pads, asked byte by byte. A multitap answers for four pads at once, when the transfer before has asked it to.
#include "console.h"

enum { kData = 0x1F801040, kState = 0x1F801044, kMode = 0x1F801048, kControl = 0x1F80104A, kBaud = 0x1F80104E };
enum { kReceived = 2, kAcknowledged = 0x200, kSelect = 0x1003, kSecondPort = 0x2000, kTapId = 0x80 };

Pad pads[kPlayers];

// True when the pad wants to go on.
static int exchange(u8 byte, u8* answer) {
    IO8(kData) = byte;
    while (!(IO32(kState) & kReceived)) {
    }
    *answer = IO8(kData);
    for (int patience = 0; patience < 150; patience++)
        if (IO32(kState) & kAcknowledged) {
            IO16(kControl) |= 0x10;
            return 1;
        }
    return 0;
}

// Fills 8 bytes a pad: identifier, 0x5A, buttons, sticks. Returns how many pads the port has room for.
static int read_port(int port, u8 answers[4][8]) {
    memset(answers, 0xFF, 32);
    IO16(kControl) = 0;
    IO16(kMode) = 0x0D;
    IO16(kBaud) = 0x88;
    IO16(kControl) = kSelect | (port ? kSecondPort : 0);
    for (volatile int settle = 0; settle < 20; settle++) {
    }

    u8 id, ready;
    int slots = 1;
    if (exchange(0x01, &ready) && exchange(0x42, &id) && exchange(0x01, &ready)) {
        const int tap = id == kTapId;
        u8* bytes = answers[0];
        if (tap) {
            slots = 4;
        } else {
            *bytes++ = id;
            *bytes++ = ready;
        }
        const int count = tap ? 32 : (id & 15) * 2;
        for (int i = 0; i < count && i < 32; i++)
            if (!exchange(tap && i % 8 == 0 ? 0x42 : 0, &bytes[i])) break;
    }
    IO16(kControl) = 0;
    return slots;
}

static void pad_set(Pad* pad, const u8 answer[8]) {
    const u32 held = answer[0] == 0xFF ? 0 : (u16) ~(answer[2] | answer[3] << 8);
    pad->connected = answer[0] != 0xFF;
    pad->pressed = held & ~pad->held;
    pad->held = held;
    const int sticks = answer[0] == 0x73;
    pad->x = sticks ? answer[6] - 128 : 0;
    pad->y = sticks ? answer[7] - 128 : 0;
}

void pads_read(void) {
    int player = 0;
    status.pads = 0;
    for (int port = 0; port < 2; port++) {
        u8 answers[4][8];
        const int slots = read_port(port, answers);
        for (int slot = 0; slot < slots && player < kPlayers; slot++, player++) {
            pad_set(&pads[player], answers[slot]);
            status.pads |= pads[player].connected << player;
        }
    }
    while (player < kPlayers) memset(&pads[player++], 0, sizeof(Pad));
}
