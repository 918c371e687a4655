// Levels built from damaged donors.
#include "levels/builder/extra_maps.h"
#include "levels/builder/level_view.h"
#include "tests/levels/builder/small_level.h"

#include <fuzzer/FuzzedDataProvider.h>

namespace {

void damage(FuzzedDataProvider& input, std::vector<PackageFile>& files) {
    std::vector<u8>& file = files[input.ConsumeIntegralInRange<std::size_t>(0, files.size() - 1)].data;
    if (file.size() < 4) return;
    if (input.ConsumeIntegral<u8>() == 0) return file.resize(input.ConsumeIntegralInRange<std::size_t>(0, file.size()));
    const std::size_t at = input.ConsumeIntegralInRange<std::size_t>(0, file.size() - 4);
    const u32 value = input.ConsumeIntegral<u32>();
    std::memcpy(&file[at], &value, sizeof value);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    static const std::vector<PackageFile> sound_donor = donor_files();
    static const std::vector<PackageFile> sound_import = [] {
        std::vector<u8> entry;
        read_test_entry(251, entry);
        return bind_read(entry, "");
    }();
    FuzzedDataProvider input(data, size);
    std::vector<PackageFile> donor = sound_donor, import = sound_import;
    while (input.remaining_bytes()) damage(input, input.ConsumeBool() ? donor : import);

    std::vector<u8> level;
    std::string error;
    const auto read_entry = [&](u32, std::vector<u8>& out) { return out = bind_write(import), true; };
    builder_build_level(kExtraMaps[1].design, bind_write(donor), read_entry, level, error);
    try {
        builder_read_level(bind_write(donor));
    } catch (const Fail&) {
    }
    return 0;
}
