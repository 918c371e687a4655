// Game code calls functions by their address: of the libraries and of the resident layer every one is registered.
#include "tests/recompiled/game_fixture.h"

namespace {

struct Registry : GameFixture {};

TEST_F(Registry, EveryFunctionOfTheLibrariesAndTheResidentLayerIsThere) {
    constexpr u32 kInMain = 387, kInSys = 168;
    const auto count = [](const CodeImage& image) {
        u32 functions = 0;
        for (u32 address = image.start; address < image.end; address += 4) functions += cpu_lookup(address) != nullptr;
        return functions;
    };
    EXPECT_EQ(count(code_images[kMain]), kInMain);
    EXPECT_EQ(count(code_images[kSys]), kInSys);
}

}  // namespace
