// The scene's light, and what the engine knows of its models.
#include "game_disc/data.h"
#include "battle/models/matrices.h"
#include "battle/models/poses.h"

namespace {

void lay_lights() {
    sun_colour->set(2900, 2750, 2450);
    sun_direction->set(1638, -3277, 1843);  // toward the sun
    background_light->set(1900, 1950, 2150);
    eng_light_set(0, sun_direction, sun_colour);  // the mission screen takes it as it is
}

void lay_model_data() { disc_words(0x800BC230, {model_handles.address}); }

const DiscData data(kEng, {lay_lights, lay_model_data});

}  // namespace
