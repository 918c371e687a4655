#include "tests/levels/builder/small_level.h"

#include "levels/builder/level_view.h"

namespace {

constexpr char kSmall[] =
    "B...111...B\n"
    ".y..1x1..z.\n"
    "B...111...B\n";

TEST(Builder, ALevelOfAFewLines) {
    const std::vector<u8> level = small_level(kSmall);
    EXPECT_NO_THROW(level_check(level));
    EXPECT_NO_THROW(level_check(bind_write(donor_files())));
}

}  // namespace
