// The lantern: a cube that the geometry coprocessor turns, projects and lights.
#include "console.h"

// The assembler knows nothing of the coprocessor's timing: two idle steps follow every value that goes in or out.
#define GTE_CONTROL(reg, value) asm volatile("ctc2 %0, $" #reg "\n nop\n nop" : : "r"(value))
// The register number becomes part of the instruction text, so it has to be a literal. This macro
// and GTE_READ use the data registers, while GTE_CONTROL reaches the control registers.
#define GTE_WRITE(reg, value) asm volatile("mtc2 %0, $" #reg "\n nop\n nop" : : "r"(value))
#define GTE_READ(reg, value) asm volatile("mfc2 %0, $" #reg "\n nop\n nop" : "=r"(value))
#define GTE_RUN(command) asm volatile("nop\n nop\n .word %0" : : "i"(0x4A000000 | (command)))
enum { kProject = 0x180001, kClip = 0x1400006, kLight1 = 0x108041B };

typedef s32 Matrix[3][3];  // 4096 is 1.0

// With 4096 as 1.0, each sum of products is shifted back by 12. The result has to be a third
// matrix, as its entries are written while a and b are still being read.
static void multiply(const Matrix a, const Matrix b, Matrix result) {
    for (int i = 0; i < 3; i++)
        for (int j = 0; j < 3; j++) result[i][j] = (a[i][0] * b[0][j] + a[i][1] * b[1][j] + a[i][2] * b[2][j]) >> 12;
}

static u32 halves(s32 low, s32 high) { return (low & 0xFFFF) | (u32)high << 16; }

// The nine entries go in row by row, two to a register with the earlier one in the low half, and
// the ninth alone.
static void set_rotation(const Matrix m) {
    GTE_CONTROL(0, halves(m[0][0], m[0][1]));
    GTE_CONTROL(1, halves(m[0][2], m[1][0]));
    GTE_CONTROL(2, halves(m[1][1], m[1][2]));
    GTE_CONTROL(3, halves(m[2][0], m[2][1]));
    GTE_CONTROL(4, m[2][2]);
}
static void set_lights(const Matrix directions, u32 flash) {
    GTE_CONTROL(8, halves(directions[0][0], directions[0][1]));
    GTE_CONTROL(9, halves(directions[0][2], directions[1][0]));
    GTE_CONTROL(10, halves(directions[1][1], directions[1][2]));
    GTE_CONTROL(11, halves(directions[2][0], directions[2][1]));
    GTE_CONTROL(12, directions[2][2]);
    // What shines from inside the paper, and the colours of moon and fire from outside.
    GTE_CONTROL(13, 0x700 + (flash & 0xFF) * 16);
    GTE_CONTROL(14, 0x580 + (flash >> 8 & 0xFF) * 16);
    GTE_CONTROL(15, 0x400 + (flash >> 16 & 0xFF) * 16);
    GTE_CONTROL(16, halves(0x0900, 0x1400));  // red of moon, fire
    GTE_CONTROL(17, halves(0, 0x0B00));       // green of moon
    GTE_CONTROL(18, halves(0x0D00, 0));
    GTE_CONTROL(19, halves(0x1100, 0x0500));  // blue of moon, fire
    GTE_CONTROL(20, 0);
}

void lamp_draw(s32 x, s32 y, s32 size, s32 angle, u32 flash) {
    static const s16 kCorner[8][3] = {{-1, -1, -1}, {1, -1, -1}, {-1, 1, -1}, {1, 1, -1},
                                      {-1, -1, 1},  {1, -1, 1},  {-1, 1, 1},  {1, 1, 1}};
    static const u8 kFace[6][4] = {{0, 1, 2, 3}, {5, 4, 7, 6}, {4, 0, 6, 2}, {1, 5, 3, 7}, {4, 5, 0, 1}, {2, 3, 6, 7}};
    static const s16 kNormal[6][3] = {{0, 0, -1}, {0, 0, 1}, {-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}};
    static const Matrix kLights = {{-2400, -2400, -2300}, {3000, 2600, -1100}, {0, 0, 0}};

    const s32 tilt = 420 + sine(angle * 2) / 16;
    const s32 sx = sine(tilt), cx = cosine(tilt), sy = sine(angle), cy = cosine(angle);
    const Matrix turn = {{cy, 0, sy}, {0, 4096, 0}, {-sy, 0, cy}}, lean = {{4096, 0, 0}, {0, cx, -sx}, {0, sx, cx}};
    Matrix rotation, lights;
    multiply(lean, turn, rotation);
    // Turning the light directions once lets the face normals stay in the cube's own axes, so
    // kNormal needs no rotation for each face.
    multiply(kLights, rotation, lights);
    set_rotation(rotation);
    set_lights(lights, flash);
    GTE_CONTROL(5, 0);
    GTE_CONTROL(6, 0);
    // The cube's distance equals the projection distance set below, so at the depth of its centre
    // one unit comes out as one pixel.
    GTE_CONTROL(7, 1024);
    GTE_CONTROL(24, x << 16);
    GTE_CONTROL(25, y << 16);
    GTE_CONTROL(26, 1024);

    u32 screen[8];
    for (int i = 0; i < 8; i++) {
        GTE_WRITE(0, halves(kCorner[i][0] * size, kCorner[i][1] * size));
        GTE_WRITE(1, kCorner[i][2] * size);
        GTE_RUN(kProject);
        GTE_READ(14, screen[i]);
    }
    for (int i = 0; i < 6; i++) {
        s32 area;
        // Three writes to register 15 push the corners through the screen queue, and kClip then
        // gives their signed area. Each row of kFace therefore lists its first three corners in
        // the same turning sense, in the order that draw_corners expects.
        for (int corner = 0; corner < 3; corner++) GTE_WRITE(15, screen[kFace[i][corner]]);
        GTE_RUN(kClip);
        GTE_READ(24, area);
        if (area <= 0) continue;  // looks away

        u32 colour;
        GTE_WRITE(0, halves(kNormal[i][0] * 4095, kNormal[i][1] * 4095));
        GTE_WRITE(1, kNormal[i][2] * 4095);
        GTE_WRITE(6, 0x707880);
        GTE_RUN(kLight1);
        GTE_READ(22, colour);

        Spot corner[4];
        for (int c = 0; c < 4; c++) {
            const u32 spot = screen[kFace[i][c]];
            // The casts restore the sign of spots left of the screen or above it.
            corner[c] = (Spot){(s16)spot, (s16)(spot >> 16)};
        }
        // The top byte is cleared because draw_corners puts its GPU command there.
        draw_corners(&kLantern, kPaper, kSolid, corner, colour & 0xFFFFFF);
    }
}
