// Packages with any manifest, and with files of the right names and any content. The message says what is wrong, or the
// level keeps what the game relies on.
#include "levels/level_files.h"
#include "tests/levels/package_builder.h"

#include <fuzzer/FuzzedDataProvider.h>

static void open(const std::vector<u8>& package) {
    CustomLevel level;
    std::string error;
    if (package_open(package, "fuzz", level, error) != error.empty()) std::abort();
    if (!error.empty()) return;
    if (level.base < 0 || level.base >= kGameMaps || level.battles.size() > 4) std::abort();
    if (level.loading_pixels.size() != std::size_t(level.loading_width) * level.loading_height) std::abort();
    level_check(level.level_bind);
}

static std::string any_manifest(FuzzedDataProvider& input) {
    constexpr const char* kKeys[] = {"format", "id",    "version", "name",  "base",   "made_from",
                                     "modes",  "music", "crates",  "zones", "battles"};
    constexpr const char* kValues[] = {"0",           "1",
                                       "-7",          "1e9",
                                       "2.5",         "\"com1\"",
                                       "\"capture\"", "\"Bombball\"",
                                       "null",        "[",
                                       "]",           ",",
                                       "{\"type\":",  "\"players\":",
                                       "\"rules\":",  "}",
                                       "[1,2]",       "[0,0,0,0,0,0,0,0,0,0]"};
    std::string text;
    for (u32 keys = input.ConsumeIntegralInRange(0, 4); keys; --keys) {
        text += std::string(text.empty() ? "\"" : ", \"") + input.PickValueInArray(kKeys) + "\": ";
        for (u32 values = input.ConsumeIntegralInRange(1, 16); values; --values)
            text += input.PickValueInArray(kValues);
    }
    return text;
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    open({data, data + size});
    FuzzedDataProvider input(data, size);
    std::vector<ZipMember> files = sample_package(any_manifest(input));
    constexpr const char* kNames[] = {"rules/capture.bin", "units/STX.BIN",  "textures/0123456789abcdef.png",
                                      "loading.png",       "music.mp3",      "level/hill.cl2",
                                      "level/hill.tim",    "level/hill.pnd", "level.bind",
                                      "manifest.json"};
    while (input.remaining_bytes()) {
        const std::string name = input.PickValueInArray(kNames);
        std::erase_if(files, [&](const ZipMember& old) { return old.name == name; });
        files.push_back({name, input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>())});
    }
    open(make_zip(files));
    return 0;
}
