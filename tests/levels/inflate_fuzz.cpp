// Any bytes as a DEFLATE stream, unpacked to a size that the first two tell.
#include "levels/inflate.h"

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    if (size < 2) return 0;
    std::vector<u8> out;
    package_inflate_buffer({data + 2, size - 2}, out, data[0] | data[1] << 8);
    return 0;
}
