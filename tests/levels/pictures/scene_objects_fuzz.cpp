// Damaged models and textures.
#include "levels/pictures/scene_objects.h"
#include "tests/levels/builder/small_level.h"
#include "tests/levels/pictures/sample_model.h"

#include <fuzzer/FuzzedDataProvider.h>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    // Built once, since packing and reading a level for every input would be slow.
    static const LevelView sound = builder_read_level(with_huts(bind_write(donor_files())));
    static LevelView view = sound;
    FuzzedDataProvider input(data, size);
    for (const char* name : {"MDL.BND", "TIM.BND"}) {
        const std::size_t file = builder_find_entry(sound.files, name);
        // Each run starts again from the sound bytes, so damage done by an earlier input cannot
        // leak in and a crash can be repeated from its input alone.
        std::vector<u8>& bytes = view.files[file].data = sound.files[file].data;
        for (u32 changes = input.ConsumeIntegralInRange(0, 8); changes; --changes)
            bytes[input.ConsumeIntegralInRange<std::size_t>(0, bytes.size() - 1)] = input.ConsumeIntegral<u8>();
        bytes.resize(bytes.size() - input.ConsumeIntegralInRange<std::size_t>(0, 3));
    }
    try {
        // Reading a texel also tries the textures that were accepted. A Fail is a proper refusal;
        // anything else that goes wrong counts as a finding.
        for (const SceneTriangle& triangle : scene_read_objects(view).triangles)
            if (triangle.texture) triangle.texture->at(triangle.texels[0][0], triangle.texels[0][1]);
    } catch (const Fail&) {
    }
    return 0;
}
