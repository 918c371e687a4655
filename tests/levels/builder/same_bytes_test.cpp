// Machines that play online compare the levels that each has built, whatever compiler made its program.
#include "levels/builder/extra_maps.h"
#include "levels/package.h"
#include "tests/levels/builder/small_level.h"

TEST(ExtraMaps, TheSameBytesOnEveryBuild) {
    const std::vector<u8> donor = bind_write(donor_files());
    for (const auto& [map, hash] : {std::pair(0, u64(5418518774390311565)), {1, 6658719188341426812}}) {
        std::vector<u8> level;
        std::string error;
        EXPECT_TRUE(builder_build_level(kExtraMaps[map].design, donor, read_test_entry, level, error)) << error;
        EXPECT_EQ(package_hash_bytes(level), hash) << kExtraMaps[map].name;
    }
}
