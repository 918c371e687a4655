// ROT.BIN: what turns, springs and is framed in the scene of the journey.
#include "game_disc/data.h"
#include "menus/drawing.h"
#include "mission_screen/loading.h"
#include "mission_screen/location_models.h"
#include "mission_screen/pictures.h"
#include "mission_screen/pause.h"
#include "mission_screen/scene.h"

namespace {

// Around a cube, which stands on its place.
void lay_frame_of_markers() {
    constexpr s16 kHalfCube = 128;
    Ptr<Point> corner = marker_box;
    for (const s16 x : {-kHalfCube, +kHalfCube})
        for (const s16 y : {-2 * kHalfCube, 0})
            for (const s16 z : {-kHalfCube, +kHalfCube}) {
                corner->set(x, y, z);
                corner = corner + 1;
            }
    frame_minimum->x = frame_minimum->y = INT16_MAX;
    frame_maximum->x = frame_maximum->y = INT16_MIN;
}

// Eight cubes turn while a controller is missing: two rows, the second 1024 lower.
void lay_pause() {
    first_pause_icon->set(-1536, -512, 4096);
    pause_icon_step->set(1024, 0, 0);
}

// Of the spring only some pairs let a place land: whole numbers stop it short with others.
void lay_motion() {
    rot_scene->turn_step = 256;
    *spring_damping = 4;
    *spring_stiffness = 1;
    disc_values(motion_owners, {0, 1, 2, 3, 4, 5});
}

// A won mission shows a peg, or a token of its own: these words, in rising order, mean tokens 2 to 6 and the peg.
void lay_tokens_of_missions() {
    constexpr u32 kFirstToken = 0x800C8E00, kPeg = kFirstToken + 5 * 4;
    constexpr u32 kFirstLevel = 4, kLevels = 27;
    for (u32 i = 0; i < kLevels; ++i) mission_variant_cases[i] = kPeg;
    u32 token = kFirstToken;
    for (const u32 level : {5, 12, 28, 29, 30}) {  // the last three are no missions: all six words must be there
        mission_variant_cases[level - kFirstLevel] = token;
        token += 4;
    }
}

// Beside cross, triangle, square and circle, in each language
void lay_words_of_buttons() {
    for (u32 language = 0; language < 3; ++language) disc_values(hint_offsets + 4 * language, {-16, -8, -16, -12});
}

const DiscData data(kRot, {lay_frame_of_markers, lay_pause, lay_motion, lay_tokens_of_missions, lay_words_of_buttons});

}  // namespace
