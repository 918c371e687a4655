// Archives of any files, with any of their fields changed; and any bytes at all.
#include "tests/levels/package_builder.h"

#include <fuzzer/FuzzedDataProvider.h>

// Success and an error text must exclude each other: a failure without a reason is as wrong as a
// success with one.
static void read(const std::vector<u8>& archive) {
    std::vector<PackageFile> files;
    std::string error;
    if (package_zip_read_all(archive, files, error) != error.empty()) std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    read({data, data + size});
    FuzzedDataProvider input(data, size);
    std::vector<ZipMember> files(input.ConsumeIntegralInRange(0, 3));
    for (ZipMember& file : files) {
        file.name = input.ConsumeRandomLengthString(8);
        file.data.resize(input.ConsumeIntegral<u8>());
        // Method 8 is deflate, and the packed bytes are arbitrary, so data and packed form seldom
        // agree.
        if (input.ConsumeBool()) file.method = 8;
        file.packed = input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>());
    }
    std::vector<u8> archive = make_zip(files, input.ConsumeRandomLengthString(30));
    read(archive);
    // Every round uses up at least the byte it writes, so the loop ends. The position runs from 0
    // to the last byte.
    while (input.remaining_bytes())
        archive[input.ConsumeIntegralInRange<std::size_t>(1, archive.size()) - 1] = input.ConsumeIntegral<u8>();
    read(archive);
    return 0;
}
