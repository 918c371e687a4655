// The rules. A moth picks up embers, which follow it and make it slow. At the lantern n embers are worth
// 1 + 2 + ... + n points. A moth that dashes into another makes it drop what it carries.
#include "console.h"

// Runs a whole night and returns when it is over: night_play repeats rounds until one moth holds
// kCrownsToWin crowns. A round places the moths, counts down, flies, picks a winner and shows the
// result. While flying, a frame reads the pads, moves the embers, then lets each moth in turn
// move, gather, deliver and strike, and draws last. moths and embers hold the state of a round,
// while status carries scores, crowns and time. Positions and speeds are in 1/256 pixel, and a
// full turn is 4096.
enum { kLampX = 160, kLampY = 122, kRoundFrames = 40 * 60, kCrownsToWin = 3, kBots = 4 };
// The ninth carried ember looks 9 * 6 = 54 frames back, so kTrail has to exceed that. A power of
// two also keeps the index in step when trail_now wraps.
enum { kEmbers = 40, kGrowing = 14, kMostCarried = 9, kTrail = 64, kTrailStep = 6 };
enum { kDashPause = 70, kStun = 40, kGainShown = 50 };

typedef struct Moth {
    s32 x, y, vx, vy;  // 1/256 pixels
    s32 angle, flap;
    u32 carried, greed;
    u32 dash, stun;  // frames left
    u32 gain, gain_shown;
    Spot trail[kTrail];
} Moth;

typedef struct Ember {
    s32 x, y, vx, vy;
    u32 age;  // 0: none
} Ember;

typedef struct Wish {
    s32 x, y;  // -256 to 256
    int dash;
} Wish;

const u32 kPlayerColour[kPlayers] = {0x40C0FF, 0xFFB850, 0x8868FF, 0x50E890, 0xFF80C0, 0xF0F0E0};
static const char* const kNames[kPlayers] = {"GOLD", "SKY", "ROSE", "LEAF", "VIOLET", "MOON"};

static Moth moths[kPlayers];
static Ember embers[kEmbers];
static u32 trail_now, lamp_flash, lamp_colour;

// The first kBots places are filled in any case, by bots where no player sits; the later ones take
// part only when a player holds them.
static int in_game(int player) { return player < kBots || (status.players >> player & 1); }

// A player whose pad is unplugged stays in the game, and moths_step lets the bot fly the moth
// until the pad is back.
static int steered(int player) { return (status.players >> player & 1) && pads[player].connected; }

static s32 length(s32 x, s32 y) {  // within a few percent
    if (x < 0) x = -x;
    if (y < 0) y = -y;
    // The longer side plus 3/8 of the shorter: 300 and 400 give 400 + 112 = 512, where the true
    // length is 500.
    return x > y ? x + y * 3 / 8 : y + x * 3 / 8;
}
static s32 distance(s32 ax, s32 ay, s32 bx, s32 by) { return length(ax - bx, ay - by) >> 8; }  // pixels

// --- Embers -----------------------------------------------------------------------------------------
static void ember_drop(s32 x, s32 y, s32 vx, s32 vy) {
    // The first free slot is taken. When all kEmbers are in use, the new ember is lost without a
    // sign.
    for (Ember* ember = embers; ember < embers + kEmbers; ember++)
        if (!ember->age) {
            *ember = (Ember){x, y, vx, vy, 1};
            return;
        }
}

static void embers_grow(void) {
    int count = 0;
    for (int i = 0; i < kEmbers; i++) count += embers[i].age != 0;
    if (count >= kGrowing || status.frame % 20) return;
    const s32 x = (20 + random_below(280)) * 256, y = (36 + random_below(160)) * 256;
    if (distance(x, y, kLampX * 256, kLampY * 256) > 50) ember_drop(x, y, 0, 0);
}

static void embers_step(void) {
    for (Ember* ember = embers; ember < embers + kEmbers; ember++) {
        if (!ember->age) continue;
        ember->age++;
        ember->x = clamp(ember->x + ember->vx, 8 * 256, 312 * 256);
        ember->y = clamp(ember->y + ember->vy, 26 * 256, 208 * 256);
        ember->vx -= ember->vx / 16;
        ember->vy -= ember->vy / 16;
    }
}

static void ember_draw(s32 x, s32 y, u32 age) {
    const s32 size = age < 16 ? age : 16;
    draw_glow(x, y, size + sine(age * 60) / 1500, 0x104080);
    draw_piece(&kEmber, kThings, x - 4, y - 4, kNeutral);
}

// --- Moths ---------------------------------------------------------------------------------------------
static void moth_quads(s32 x, s32 y, s32 angle, s32 flap, s32 size, int colours, Blend blend, u32 colour) {
    const s32 c = cosine(angle) * size >> 8, s = sine(angle) * size >> 8;
    // The wings open from 6 pixels to 16 as the beat goes from 0 to 4096; the opposite signs of
    // span mirror the one wing picture.
    const s32 beat = sine(flap), span = 6 + ((beat < 0 ? -beat : beat) * 10 >> 12);
    const struct {
        const Piece* piece;
        s32 left, right;
    } parts[3] = {{&kWing, 0, -span}, {&kWing, 0, span}, {&kBody, -4, 4}};
    for (int i = 0; i < 3; i++) {
        Spot corner[4];
        for (int k = 0; k < 4; k++) {
            // Bit 0 of k picks the right side and bit 1 the lower one, which is the corner order
            // draw_corners wants. Adding 2048 below rounds the shift by 12.
            const s32 across = k & 1 ? parts[i].right : parts[i].left, along = k & 2 ? 10 : -10;
            corner[k].x = x + ((across * c - along * s + 2048) >> 12);
            corner[k].y = y + ((across * s + along * c + 2048) >> 12);
        }
        draw_corners(parts[i].piece, colours, blend, corner, colour);
    }
}

void moth_draw(int player, s32 x, s32 y, s32 angle, s32 flap, s32 size, u32 colour) {
    moth_quads(x, y, angle, flap, size, kMoth + player, kSolid, colour);
}

static void moths_place(void) {
    for (int i = 0; i < kPlayers; i++) {
        const s32 angle = i * 4096 / kPlayers - 512;
        moths[i] = (Moth){.x = (kLampX + (cosine(angle) * 90 >> 12)) * 256,
                          .y = (kLampY + (sine(angle) * 66 >> 12)) * 256,
                          .angle = angle + 1024,
                          .greed = 2 + i % 4};
        // Every entry gets the starting spot, so the trail holds nothing from the round before and
        // trail_now needs no reset.
        for (int k = 0; k < kTrail; k++) moths[i].trail[k] = (Spot){moths[i].x >> 8, moths[i].y >> 8};
        status.scores[i] = 0;
    }
    memset(embers, 0, sizeof embers);
}

static Wish wish_of_pad(const Pad* pad) {
    Wish wish = {pad->x * 2, pad->y * 2, pad->pressed & kCross};
    if (length(wish.x, wish.y) < 60) wish.x = wish.y = 0;
    if (pad->held & kLeft) wish.x = -256;
    if (pad->held & kRight) wish.x = 256;
    if (pad->held & kUp) wish.y = -256;
    if (pad->held & kDown) wish.y = 256;
    return wish;
}

// A bot takes the nearest ember until it has enough, then the lamp. Now and then it chases a rich neighbour.
static Wish wish_of_bot(const Moth* moth) {
    // The lamp is the goal unless an ember replaces it, so a bot flies home when it has its fill,
    // when no ember is left or during the last 240 frames.
    s32 x = kLampX * 256, y = kLampY * 256, nearest = 1000;
    int dash = 0;
    if (moth->carried < moth->greed && status.frames_left > 240)
        for (const Ember* ember = embers; ember < embers + kEmbers; ember++) {
            const s32 away = distance(ember->x, ember->y, moth->x, moth->y);
            if (!ember->age || away >= nearest) continue;
            nearest = away;
            x = ember->x;
            y = ember->y;
        }
    for (int i = 0; i < kPlayers; i++)
        if (&moths[i] != moth && in_game(i) && moths[i].carried > 2 && !moth->dash &&
            distance(moths[i].x, moths[i].y, moth->x, moth->y) < 36 && !random_below(24)) {
            x = moths[i].x;
            y = moths[i].y;
            dash = 1;
        }
    // The 1 avoids a division by zero at the goal. From 100 pixels away on one axis the wish is
    // 25600 / 101 = 253, close to full, and it shrinks over the last few pixels.
    const s32 dx = x - moth->x, dy = y - moth->y, away = length(dx, dy) / 256 + 1;
    return (Wish){dx / away, dy / away, dash};
}

static void moth_move(Moth* moth, Wish wish) {
    // Drag takes a sixteenth of the speed, so an empty moth levels off near 34 * 16 = 544, about
    // two pixels a frame, and one with nine embers near 16 * 16 = 256, one pixel. The cast keeps
    // the sum signed.
    const s32 strength = moth->stun ? 0 : 34 - (s32)moth->carried * 2, norm = length(wish.x, wish.y);
    // Two buttons held for a diagonal give 256, 256 with length 352, which is cut to 186, 186, so
    // flying diagonally brings hardly any extra push.
    if (norm > 256) {
        wish.x = wish.x * 256 / norm;
        wish.y = wish.y * 256 / norm;
    }
    if (wish.dash && !moth->dash && !moth->stun && norm) {
        moth->dash = kDashPause;
        moth->vx += wish.x * 5;
        moth->vy += wish.y * 5;
        sound_play(kSnare, 40, 0x0900);
    }
    moth->vx += (wish.x * strength >> 8) - moth->vx / 16;
    moth->vy += (wish.y * strength >> 8) - moth->vy / 16;
    moth->x = clamp(moth->x + moth->vx, 12 * 256, 308 * 256);
    moth->y = clamp(moth->y + moth->vy, 28 * 256, 206 * 256);
    if (moth->dash) moth->dash--;
    if (moth->stun) moth->stun--;

    // The head follows the flight.
    const s32 speed = length(moth->vx, moth->vy);
    // This is the part of the speed across the head's direction, and its sign says which way to
    // turn. Within an eighth of the speed, about 7 degrees to either side, the head counts as
    // aligned. A step of 110 is just under 10 degrees, less than that whole band, which keeps the
    // head from swinging to and fro.
    const s32 off = (sine(moth->angle) * moth->vy + cosine(moth->angle) * moth->vx) / 4096;
    if (moth->stun) moth->angle += 160;
    else if (speed > 40 && (off > speed / 8 || off < -speed / 8)) moth->angle += off > 0 ? 110 : -110;
    moth->flap += 180 + speed / 3;
    moth->trail[trail_now % kTrail] = (Spot){moth->x >> 8, moth->y >> 8};
}

static void moth_gather(Moth* moth) {
    // Embers of 20 frames or younger cannot be taken, which gives those knocked loose time to
    // scatter.
    for (Ember* ember = embers; ember < embers + kEmbers; ember++)
        if (ember->age > 20 && !moth->stun && moth->carried < kMostCarried &&
            distance(ember->x, ember->y, moth->x, moth->y) < 13) {
            ember->age = 0;
            // The count is raised inside this call, and the sound climbs with it, from 38 to 54.
            sound_play(kHarp, 36 + ++moth->carried * 2, 0x1400);
        }
}

static void moth_deliver(int player) {
    Moth* moth = &moths[player];
    if (!moth->carried || distance(moth->x, moth->y, kLampX * 256, kLampY * 256) > 26) return;
    // The sum of 1 to n: four embers at once give 4 * 5 / 2 = 10 points, while four single trips
    // bring 4.
    moth->gain = moth->carried * (moth->carried + 1) / 2;
    moth->gain_shown = kGainShown;
    status.scores[player] += moth->gain;
    lamp_flash = 40;
    lamp_colour = kPlayerColour[player];
    for (u32 i = 0; i < 3; i++) sound_play(kBell, 36 + i * 4 + moth->carried, 0x1000);
    moth->carried = 0;
}

static void moth_strike(const Moth* moth) {
    // moth_move has already taken one off, so a dash strikes from 69 down to 52, for 18 frames.
    if (moth->dash < kDashPause - 18) return;
    for (int i = 0; i < kPlayers; i++) {
        Moth* other = &moths[i];
        // A stunned moth is passed over; as kStun outlasts those 18 frames, one dash cannot hit
        // the same moth twice.
        if (other == moth || !in_game(i) || other->stun) continue;
        if (distance(other->x, other->y, moth->x, moth->y) > 17) continue;
        other->stun = kStun;
        other->vx = moth->vx;
        other->vy = moth->vy;
        sound_play(kDrum, 36, 0x3000);
        for (; other->carried; other->carried--) {
            const s32 angle = random_below(4096);
            ember_drop(other->x, other->y, cosine(angle) >> 3, sine(angle) >> 3);
        }
    }
}

static void moths_step(void) {
    trail_now++;
    for (int i = 0; i < kPlayers; i++) {
        if (!in_game(i)) continue;
        moth_move(&moths[i], steered(i) ? wish_of_pad(&pads[i]) : wish_of_bot(&moths[i]));
        moth_gather(&moths[i]);
        // The moths act in order, so one with a lower number delivers before a later one can
        // strike it in the same frame.
        moth_deliver(i);
        moth_strike(&moths[i]);
        status.x[i] = moths[i].x;
        status.y[i] = moths[i].y;
    }
}

// --- The picture -----------------------------------------------------------------------------------------
static void garden_draw(u32 light) {
    draw_garden(light);
    for (const Moth* moth = moths; moth < moths + kPlayers; moth++) {
        const s32 x = (moth->x >> 8) + 4, y = (moth->y >> 8) + 10;
        if (in_game(moth - moths)) moth_quads(x, y, moth->angle, moth->flap, 230, kShadow, kHalf, kNeutral);
    }
    for (int i = 0; i < kEmbers; i++)
        if (embers[i].age) ember_draw(embers[i].x >> 8, embers[i].y >> 8, embers[i].age);

    const s32 breath = sine(status.frame * 30) / 1024;
    draw_glow(kLampX, kLampY, 96 + breath, 0x184878);
    draw_glow(kLampX, kLampY, 40 + breath, 0x2050A0);
    // As lamp_flash falls from 40 to 1, this ring fades and its radius widens from 50 to 167
    // pixels.
    if (lamp_flash) draw_glow(kLampX, kLampY, 50 + (40 - lamp_flash) * 3, colour_scaled(lamp_colour, lamp_flash * 5));
    lamp_draw(kLampX, kLampY, 13 + lamp_flash / 8, status.frame * 16, colour_scaled(lamp_colour, lamp_flash * 6));

    for (int i = 0; i < kPlayers; i++) {
        if (!in_game(i)) continue;
        const Moth* moth = &moths[i];
        // The farthest ember comes first, so those nearer the moth, and then the moth itself, are
        // painted over it.
        for (u32 k = moth->carried; k > 0; k--) {
            const Spot* at = &moth->trail[(trail_now - k * kTrailStep) % kTrail];
            ember_draw(at->x, at->y, 12 + k);
        }
        const s32 x = moth->x >> 8, y = moth->y >> 8;
        if (moth->dash > kDashPause - 18) draw_glow(x, y, 22, colour_scaled(kPlayerColour[i], 160));
        moth_draw(i, x, y, moth->angle, moth->flap, 256, kNeutral);
    }
    for (int i = 0; i < kPlayers; i++) {
        const s32 x = (moths[i].x >> 8) - 6, y = (moths[i].y >> 8) - 40 + moths[i].gain_shown / 2;
        if (moths[i].gain_shown) draw_number(x, y, kPlayerColour[i], moths[i].gain);
    }
}

static void scores_draw(void) {
    int count = 0, place = 0;
    for (int i = 0; i < kPlayers; i++) count += in_game(i);
    draw_shade(0, 214, kScreenWidth, 26, 0x000000, 0x686868, kSubtract);
    for (int i = 0; i < kPlayers; i++) {
        if (!in_game(i)) continue;
        // Each place is 52 pixels wide: four moths start at 56, 108, 160 and 212, which centres
        // the row on 160.
        const s32 x = 160 + (place++ * 2 - count) * 26;
        moth_draw(i, x + 10, 227, 0, 1024, 170, kNeutral);
        draw_number(x + 22, 218, kPlayerColour[i], status.scores[i]);
        for (u32 crown = 0; crown < status.crowns[i]; crown++)
            draw_piece(&kCrown, kThings, x + 21 + crown * 9, 229, kNeutral);
    }
}

// The pause and the closing scene call draw_finish directly, so these counters stand still there.
static void frame_end(void) {
    if (lamp_flash) lamp_flash--;
    for (int i = 0; i < kPlayers; i++)
        if (moths[i].gain_shown) moths[i].gain_shown--;
    draw_finish();
}

// --- A night ------------------------------------------------------------------------------------------------
static void round_announce(void) {
    static const char* const kCalls[] = {"READY", "STEADY", "FLY!"};
    status.state = kReady;
    for (u32 time = 0; time < 120; time++) {
        pads_read();
        for (int i = 0; i < kPlayers; i++) moths[i].flap += 220;
        if (time % 40 == 0) sound_play(kBell, time < 80 ? 39 : 51, 0x1C00);
        garden_draw((time < 32 ? time * 4 : 128) * 0x010101);
        scores_draw();
        draw_banner(56, kWhite, kCalls[time / 40]);
        frame_end();
    }
}

static int pressed_by_anybody(u32 buttons) {
    u32 pressed = 0;
    pads_read();
    for (int i = 0; i < kPlayers; i++) pressed |= pads[i].pressed;
    return (pressed & buttons) != 0;
}

static void round_pause(void) {
    do {
        garden_draw(0x484848);
        scores_draw();
        draw_banner(56, kWhite, "PAUSE");
        draw_finish();
    } while (!pressed_by_anybody(kStart));
}

static void round_fly(void) {
    status.state = kPlaying;
    for (status.frames_left = kRoundFrames; status.frames_left; status.frames_left--) {
        if (pressed_by_anybody(kStart)) round_pause();
        embers_grow();
        embers_step();
        moths_step();
        // Rounded up, so 2400 frames show 40 and the last frame still shows 1; late begins with
        // 300 frames left.
        const u32 seconds = (status.frames_left + 59) / 60, late = seconds <= 5;
        if (late && status.frames_left % 60 == 0) sound_play(kTick, 50, 0x2000);
        garden_draw(kNeutral);
        scores_draw();
        draw_number(seconds < 10 ? 157 : 153, 8, late ? 0x4060FF : kWhite, seconds);
        frame_end();
    }
}

// The player with the most points; -1 when two have them.
static int round_winner(void) {
    int best = 0, shared = 0;
    for (int i = 1; i < kPlayers; i++) {
        if (status.scores[i] > status.scores[best]) {
            best = i;
            // A tie below the new best no longer matters: 5, 5, 8 has a single winner.
            shared = 0;
        } else {
            shared |= status.scores[i] == status.scores[best];
        }
    }
    return shared ? -1 : best;
}

static void record_keep(int winner, const Pack* pack) {
    // winner is tested first, since -1 may serve neither as a shift nor as an index. A bot's score
    // never becomes the record.
    if (winner < 0 || !(status.players >> winner & 1) || status.scores[winner] <= status.record) return;
    status.record = status.scores[winner];
    status.save_result = card_save_record(status.record, pack);
}

static void round_result(int winner) {
    status.state = kRoundOver;
    for (u32 time = 0; time < 300 && !(time > 60 && pressed_by_anybody(kAnyButton)); time++) {
        garden_draw(0x505050);
        scores_draw();
        if (winner >= 0) {
            draw_glow(160, 78, 60, colour_scaled(kPlayerColour[winner], 150));
            moth_draw(winner, 160, 78, sine(time * 20) / 24, time * 200, 700, kNeutral);
            draw_banner(24, kPlayerColour[winner], kNames[winner]);
        }
        draw_centred(160, 168, kWhite, winner < 0 ? "A SHARED ROUND CROWNS NOBODY" : "WINS THE ROUND");
        frame_end();
    }
}

static void night_result(int winner) {
    status.state = kNightOver;
    disc_play_stream("VORNGOMM.XA", 0);
    for (u32 time = 0; time < 900 && !(time > 90 && pressed_by_anybody(kAnyButton)); time++) {
        const u32 dawn = time < 120 ? time : 120, above = colour_scaled(0x482860, dawn * 2);
        draw_garden((0x60 + dawn / 2) * 0x010101);
        draw_shade(0, 0, kScreenWidth, kScreenHeight, above, colour_scaled(0x184070, dawn * 2), kAdd);
        for (int i = 0; i < 12; i++) {
            const s32 angle = time * 6 + i * 4096 / 12, reach = 70 + sine(time * 15 + i * 900) / 300;
            ember_draw(160 + (cosine(angle) * reach >> 12), 120 + (sine(angle) * reach >> 12), 40 + time + i * 9);
        }
        draw_glow(160, 120, 90, colour_scaled(kPlayerColour[winner], 140));
        moth_draw(winner, 160, 120, sine(time * 16) / 20, time * 160, 1200, kNeutral);
        draw_banner(22, kPlayerColour[winner], kNames[winner]);
        draw_centred(160, 44, kWhite, "RULES THE GARDEN");
        draw_finish();
    }
    disc_stop();
}

void night_play(const Pack* pack) {
    int winner;
    random_stir(status.frame);
    memset(status.crowns, 0, sizeof status.crowns);
    status.round = 0;
    do {
        status.round++;
        moths_place();
        round_announce();
        sound_tune(&kNightTune);
        round_fly();
        sound_tune(0);
        winner = round_winner();
        // A shared round gives no crown and the loop simply plays another, so a night has no fixed
        // length.
        if (winner >= 0) status.crowns[winner]++;
        record_keep(winner, pack);
        round_result(winner);
    } while (winner < 0 || status.crowns[winner] < kCrownsToWin);
    night_result(winner);
}
