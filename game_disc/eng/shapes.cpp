// Marks in the names of a model's parts that are volumes for collisions.
#include "game_disc/data.h"

namespace {

void lay_shape_data() {
    disc_values<s16>({0x800511E4}, {0, 4096, 0, 0});  // the axis of cylinders
    disc_text({0x800511EC}, "box");
    disc_text({0x800511F4}, "tube");
    disc_text({0x800511FC}, "ball");
}

const DiscData data(kEng, {lay_shape_data});

}  // namespace
