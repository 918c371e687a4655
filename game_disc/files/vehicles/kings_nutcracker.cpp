// The nutcracker as tall as a house that three kings ride on: a toy soldier whose head comes off.
#include "game_disc/files/vehicles/models.h"
#include "game_disc/files/vehicles/nutcracker_paint.h"

#include <cmath>
#include <numbers>

using namespace nutcracker_paint;

namespace {

// --- The model -------------------------------------------------------------------------------------------------

// The game knows the first one, which waits for the crew, and lets the first four put down what it has swallowed.
enum Part {
    kHead,
    kJaw,
    kRightArm,
    kLeftArm,
    kTrunk,
    kRightLeg,
    kLeftLeg,
    kKey,
    kFirstSeat,
    kMuzzle = kFirstSeat + 3,
    kParts
};
constexpr Corner kPlaces[kParts] = {{0, -1170, 0}, {0, -1170, 0},     {300, -1110, 0},    {-300, -1110, 0},
                                    {0, -570, 0},  {125, -570, 0},    {-125, -570, 0},    {0, -900, -215},
                                    {0, -1125, 0}, {120, -1125, -60}, {-120, -1125, -60}, {0, -420, 300}};

void add_crown(NodeMaker& head) {
    constexpr int kPoints = 8, kRadius = 225;
    head.ball({0, -440, 0}, 175, 8, 4, kSleeves).turned({{-570, kRadius + 20}, {-390, 205}}, kPoints, kBrass);
    for (int i = 0; i < kPoints; ++i) {
        const double around = 2 * std::numbers::pi * i / kPoints;
        const int x = int(std::lround(std::sin(around) * kRadius)), z = int(std::lround(std::cos(around) * kRadius));
        head.tapered({x - 40, -660, z - 40}, {x + 40, -555, z + 40}, 30, kBrass);
    }
}

void add_leg(NodeMaker& leg) {
    leg.turned({{0, 80}, {340, 75}}, 6, kTrousers)
        .turned({{320, 100}, {510, 90}}, 6, kBoots)
        .tapered({-95, 450, -100}, {95, 570, 220}, 20, kBoots);
}
void add_arm(NodeMaker& arm) {
    arm.turned({{-100, 1}, {-70, 130}, {15, 135}, {15, 70}}, 8, kBrass)
        .turned({{0, 70}, {320, 60}}, 6, kSleeves)
        .turned({{300, 80}, {360, 80}}, 6, kBrass)
        .ball({0, 420, 0}, 70, 6, 4, kTrousers);
}

}  // namespace

void kings_nutcracker(ModelMaker& model) {
    const auto node = [&](const char* name, int part) -> NodeMaker& {
        return model.node(name, "NUTKING", kPlaces[part]);
    };
    NodeMaker& head = node("NECK", kHead);
    head.turned({{-420, 200}, {-100, 215}}, 8, kFace).turned({{-101, 215}, {-100, 1}}, 8, kSleeves);
    head.ball({0, -250, 225}, 45, 6, 3, kNose);
    for (const int side : {-1, 1}) {  // moustache
        const int near = side * 15, far = side * 190;
        head.tapered({std::min(near, far), -190, 170}, {std::max(near, far), -130, 250}, 15, kBoots);
    }
    add_crown(head);
    // All around, because the head turns without it
    node("JAW", kJaw)
        .turned({{-91, 1}, {-90, 175}}, 8, kSleeves)
        .turned({{-100, 205}, {-60, 215}, {10, 195}, {80, 130}}, 8, kBeard);
    add_arm(node("ARM1", kRightArm));
    add_arm(node("ARM2", kLeftArm));
    node("TRUNK", kTrunk).turned({{-590, 190}, {-555, 240}, {-320, 250}, {-90, 210}, {0, 240}, {110, 280}}, 8, kCoat);
    add_leg(node("LEG1", kRightLeg));
    add_leg(node("LEG2", kLeftLeg));
    node("KEY", kKey)
        .box({-20, -20, -150}, {20, 20, 0}, kBrass)
        .turned({{-100, 1}, {-95, 100}, {100, 100}, {100, 1}}, 6, kBrass, 110, -130)
        .turned({{-100, 1}, {-95, 100}, {100, 100}, {100, 1}}, 6, kBrass, -110, -130);
    for (const char* seat : {"PERCH1", "PERCH2", "PERCH3"}) node(seat, kFirstSeat + seat[5] - '1');
    node("FIRSTG", kMuzzle);
}

// --- Motions -----------------------------------------------------------------------------------------------------

// The game knows which frames are what: 0 stands, 1 sits, 1 to 10 rises, 11 to 20 sets off, 21 to 50 walks, and 110 to
// 125 puts down what it has swallowed.
FileBytes kings_nutcracker_motions() {
    constexpr int kFrames = 152, kLow = 465;
    constexpr double kQuarterTurn = 64;
    std::vector<std::vector<Pose>> parts(kParts);
    for (int frame = 0; frame < kFrames; ++frame) {
        const auto progress = [frame](int first, int last) {  // 0 outside of it
            return frame < first || frame > last ? 0.0 : double(frame - first) / (last - first);
        };
        const double turn = 2 * std::numbers::pi;
        const double step =
            std::sin(turn * (progress(11, 20) / 4 + progress(21, 50)) + (frame > 20 && frame < 51) * turn / 4);
        const double sits = frame >= 1 && frame < 10 ? (10 - frame) / 9.0 : 0;
        const double spits = std::sin(turn / 2 * progress(110, 125));
        const double snaps = std::max(std::abs(std::sin(turn * progress(21, 50))), spits * 1.6);
        for (int part = 0; part < kParts; ++part) {
            Pose pose{.place = kPlaces[part]};
            pose.place.y += int(kLow * sits);
            const double side = part == kRightLeg || part == kLeftArm ? step : -step;
            if (part == kRightLeg || part == kLeftLeg) pose.x_turn = -int(20 * side + kQuarterTurn * sits);
            if (part == kRightArm || part == kLeftArm) pose.x_turn = -int(14 * side + 70 * spits);
            if (part == kHead) pose.x_turn = -int(14 * snaps), pose.place.y -= int(90 * snaps);
            if (part == kKey) pose.z_turn = int(128 * progress(21, 50));
            parts[std::size_t(part)].push_back(pose);
        }
    }
    return motion_file(parts);
}
