/*
 * Runs one frame of a lesson. tuto_frame works out a single MessageBox and hands it to the
 * helpers, so that labels, text and background agree on the same place. After the drawing it lets
 * the script read on, and the outcome decides whether the battle is paused, resumed or left as it
 * is. What lasts between frames lies in the shared lesson and in state_frames, which both blinks
 * the prompt and remembers a pressed cross.
 */
#include "battle/blocks/team_base.h"
#include "battle/drawing/polygons.h"
#include "battle/drawing/small_effects.h"
#include "battle/hud/labels.h"
#include "battle/level/content.h"
#include "battle/match/match.h"
#include "battle/objects/scenery.h"
#include "battle/units/units.h"
#include "lessons/lesson.h"
#include "lessons/script.h"
#include "sdk/drawing/gte.h"
#include "sys/game_text.h"
#include "sys/pads.h"
#include "sys/text_drawing.h"

namespace {

constexpr s32 kLineHeight = 12, kBorder = 16;
constexpr u32 kFontsOwnColour = 0x808080;

// --- The message -------------------------------------------------------------------------------------

// Below the picture's middle while the battle goes on, and in it while it waits.
struct MessageBox {
    static constexpr s32 kLeft = 40, kWidth = 560;
    Text text;  // null: none
    s32 lines = 1;
    s32 top;

    explicit MessageBox(bool is_held) {
        constexpr s32 kBottom = 230;
        const s32 line = lesson->message_line;
        if (line > 0 && u32(line) < *lesson_line_count) text = (*lesson_lines)[u32(line)];
        if (text) lines = 1 + sys_text_wrap(*engine_font, text, kWidth);
        // While the battle runs the lower edge stays put and the box grows upwards: one line
        // starts at 230 - 24 = 206, two lines at 194, and both end at 218.
        top = text && !is_held ? kBottom - kLineHeight * (lines + 1)
                               : (drawn_view->height >> 1) - kLineHeight / 2 * lines;
    }
    s32 height() const { return text ? kLineHeight * lines : 1; }
};

// The player's numbers stand on the message, or at the picture's lower edge.
void place_labels(const MessageBox& box, bool is_held) {
    const s32 wanted = box.text && !is_held ? box.top - kLineHeight : drawn_view->height - 2 * kLineHeight;
    for (u32 i = 0; i < 2; ++i) {
        const Ptr<HudLabel> label = FIELD(first_player(), labels) + i;
        // The shift is the distance still to go, so a label already in place is shifted by 0.
        eng_hud_label_shift(label, 0, s16(wanted - label->icon_y), kLabelIcon | kLabelText);
    }
}

void draw_text(s32 x, s32 y, Text text) {
    sys_text_draw(*engine_font, s16(x), s16(y), text, 0, 256, true, kFontsOwnColour);
}

// Light runs in from the border to the text.
void draw_background(const MessageBox& box) {
    constexpr u32 kLight = 0xFFFFFF, kDark = 0, kSide = kDrawQuad | kDrawShaded | kDrawBlended | kLight;
    constexpr s32 kLeft = MessageBox::kLeft, kRight = kLeft + MessageBox::kWidth;
    const s32 top = box.top, bottom = top + box.height();
    const auto outer = [](s32 x, s32 y, s32 across, s32 along) {
        return packet_pair(x + across * kBorder, y + along * kBorder / 2);
    };
    const u32 inner_corners[] = {packet_pair(kLeft, top), packet_pair(kLeft, bottom), packet_pair(kRight, top),
                                 packet_pair(kRight, bottom)};
    const u32 outer_corners[] = {outer(kLeft, top, -1, -1), outer(kLeft, bottom, -1, 1), outer(kRight, top, 1, -1),
                                 outer(kRight, bottom, 1, 1)};
    // Each pair indexes both corner arrays, so the two must keep the same order.
    constexpr u32 kSides[][2] = {{0, 1}, {0, 2}, {3, 1}, {3, 2}};  // left, top, bottom, right
    for (const auto& [from, to] : kSides)
        frame_draw_first({kSide, outer_corners[from], kLight, outer_corners[to],  //
                          kDark, inner_corners[from], kDark, inner_corners[to]});

    constexpr u32 kShadow = kDrawBox | kDrawBlended;
    frame_draw_first({drawing_mode(kBlendHalf), kShadow, inner_corners[0], packet_pair(box.kWidth, box.height())});
    // Spans the outer corners: 32 wider and 16 higher than the box before it, 592 by 28 for one
    // line. The two overlap behind the text, which darkens that part twice.
    frame_draw_first({drawing_mode(kBlendHalf), kShadow, outer_corners[0],
                      packet_pair(box.kWidth + 2 * kBorder, box.height() + kBorder)});
}

// True once the cross has been pressed and let go.
bool player_has_read() {
    constexpr u32 kPressed = 1024, kDone = 500;
    const GamePad& pad = *game_pads;
    // A press stores 1025, and the answer is then false until a call finds the cross up again.
    // Storing 500 clears that mark, so one release does not answer true twice.
    if (*state_frames > kPressed) {
        if (pad.held & kPadCross) return false;
        *state_frames = kDone;
        return true;
    }
    if (pad.pressed & kPadCross) *state_frames = kPressed + 1;
    return false;
}

// --- The spotlight -----------------------------------------------------------------------------------

struct Spotlight {
    s32 x, y, size;
};

Spotlight spotlight_on_house(Ptr<Unit> unit) {
    const Ptr<TeamBase> base = unit->owner->base;
    // A team without a base, or a base without a building, falls back to the unit itself and the
    // smaller circle of 50.
    const Ptr<Scenery> house = base ? base->building.get() : Ptr<Scenery>{};
    const Ptr<WorldObject> object = house ? Ptr<WorldObject>(house) : Ptr<WorldObject>(unit);
    gte_load_transform(FIELD(drawn_view, camera));
    gte_load_vertex(0, object->shape.centre);
    gte_execute(kGteProject);
    // Both coordinates come in one word, x in the low half: 0x00780140 is x 320, y 120.
    const u32 place = gte_read_data(kGteScreen2);
    return {s32(place & 0xFFFF), s32(place >> 16), house ? 200 : 50};
}

Spotlight wanted_spotlight(Ptr<Unit> unit) {
    const s32 width = drawn_view->width, height = drawn_view->height;
    switch (lesson->spotlight_target) {
        case kLightsStrength: return {560, height - 20, 70};
        case kLightsAmmunition: return {70, height - 20, 70};
        case kLightsRadar: return {134, 57, 84};
        case kLightsTeam: return {570, 20, 50};
        case kLightsHouse: return spotlight_on_house(unit);
        case kLightsLeft: return {25, 115, 100};
        case kLightsRight: return {width - 48, 72, 40};
        // With no target the wanted place is the present one, so the circle fades out where it
        // stands.
        default: return {lesson->spotlight_x, lesson->spotlight_y, 70};
    }
}

// Darkens all around a circle that glides to where the script wants it.
void draw_spotlight(Ptr<Unit> unit) {
    if (!lesson->spotlight_target && !lesson->spotlight_level) return;
    // Goes half the way and rounds down. The level climbs 0, 127, 191, 223 and settles at 254; on
    // the way back 1 becomes 0, which lets the test above end the drawing.
    const auto glide = [](Ram<s32>& now, s32 wanted) { return now = (now + wanted) >> 1; };
    const Spotlight wanted = wanted_spotlight(unit);
    const s32 level = glide(lesson->spotlight_level, lesson->spotlight_target ? 255 : 0);
    const s32 size = glide(lesson->spotlight_size, wanted.size);
    const s32 x = glide(lesson->spotlight_x, wanted.x), y = glide(lesson->spotlight_y, wanted.y);

    const auto grey = [&](s32 most) { return u32(level * most >> 8) * 0x010101; };
    const u32 dark = grey(176), edge = grey(16);
    const auto ring = [&](s32 from, s32 to, u32 first_colour) {
        eng_screen_ring_draw(from, to, first_colour, dark, 0, kBlendSubtract, x, y);
    };
    const s32 outside = size + 30;
    // This ring ramps from edge to dark over 30 pixels, and the others go on out to 800 in plain
    // dark. They meet at shared radii, since subtracting twice in one place would show as a darker
    // band. The largest circle wanted, 200, ends at 230 and so stays within 300.
    ring(size, outside, edge);
    ring(300, outside, dark);
    ring(300, 550, dark);
    ring(800, 550, dark);
}

// Whoever is on the player's side cannot be hurt.
void protect_team(Ptr<Team> team) {
    // Also clears the flag on the other teams' units, so a unit that changes sides is put right in
    // the next frame.
    for (const Ptr<Unit> unit : in_use(unit_pool, first_unit())) {
        if (unit->owner == team) unit->state |= kActorIsProtected;
        else unit->state &= ~kActorIsProtected;
    }
}

}  // namespace

void tuto_frame(CpuState& cpu, bool is_held) {
    cpu_enter(cpu);
    constexpr s32 kPromptX = 420;
    *teams_in_match = 2;
    const Ptr<Unit> unit = first_player()->unit;
    // Without a unit nothing below runs: the countdown stands still and the script does not read
    // on.
    if (!unit || object_category(cpu, unit) != kCategoryUnit) return;
    protect_team(unit->owner);
    if (!is_held && lesson->countdown > 0) lesson->countdown -= 1;

    const MessageBox box(is_held);
    place_labels(box, is_held);
    if (box.text) draw_text(box.kLeft, box.top, box.text);
    bool waits = is_held;
    if (is_held) {
        if (*state_frames & 8) draw_text(kPromptX, box.top + box.height() + kLineHeight, game_text(0));
        waits = !player_has_read();
    }
    if (box.text) draw_background(box);
    draw_spotlight(unit);

    if (!waits) {
        // The drawing is done by now, so a message line set here is first seen in the next frame.
        const ScriptOutcome outcome = lesson_read_on(cpu);
        if (outcome == kLessonIsOver) return;
        waits = outcome == kLessonHoldsBattle;
    }
    // Only a change is acted on. If the script holds a battle that is already held, neither call
    // is made and the sounds do not start up between two messages.
    if (waits && !is_held) tuto_battle_pause();
    if (!waits && is_held) tuto_battle_resume();
}

static const TranslatedFunctions functions(kTuto, {{0x80119FC8, translated<tuto_frame>}});
