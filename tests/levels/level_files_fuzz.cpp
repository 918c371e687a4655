// Levels with any words changed, and with any models, textures, places and walls.
#include "levels/level_files.h"
#include "tests/levels/package_builder.h"

#include <fuzzer/FuzzedDataProvider.h>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    static const std::vector<ZipMember> sample = sample_level();
    FuzzedDataProvider input(data, size);
    std::vector<PackageFile> files;
    for (const ZipMember& member : sample) files.push_back({member.name, member.data});
    while (input.remaining_bytes()) {
        std::vector<u8>& file = files[input.ConsumeIntegralInRange<u32>(0, kLevelFiles - 1)].data;
        if (input.ConsumeBool()) {  // more data behind it, perhaps as an archive's only file
            const std::vector<u8> more = input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>());
            if (input.ConsumeBool()) file = package_make_bind({{"A", more}});
            else file.insert(file.end(), more.begin(), more.end());
        } else {
            const std::size_t at = 2 * input.ConsumeIntegralInRange<std::size_t>(0, (file.size() - 4) / 2);
            const u32 value = input.ConsumeIntegral<u32>();
            std::memcpy(&file[at], &value, sizeof value);
        }
    }
    try {
        level_check(package_make_bind(std::move(files)));
    } catch (const Fail&) {
    }
    return 0;
}
