#include "tests/windows/windows_test.h"

namespace {

struct Folder : testing::Environment {
    void SetUp() override {
        set_environment(L"VG_LOG", test_folder() + "log");
        set_environment(L"VG_SHOT_DIR", test_folder() + "shots");
    }
    void TearDown() override {
        std::error_code error;
        std::filesystem::remove_all(path_from_utf8(test_folder()), error);
    }
};
const auto* const folder = testing::AddGlobalTestEnvironment(new Folder);

}  // namespace
