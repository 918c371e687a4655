// Unpacking the same streams as zlib does, which packed them.
#include "levels/inflate.h"

#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <fstream>
#include <iterator>
#include <zlib.h>

namespace {

using Data = std::vector<u8>;

// Loaded, not linked: the program itself has no use for it.
template <class Function>
Function* from_zlib(const char* name) {
    static void* const library = dlopen("libz.so.1", RTLD_NOW);
    return reinterpret_cast<Function*>(dlsym(library, name));
}
#define ZLIB(function) from_zlib<decltype(function)>(#function)

Data pack(const Data& data) {
    uLongf size = uLongf(data.size() + data.size() / 100 + 100);
    Data packed(size);
    ZLIB(compress2)(packed.data(), &size, data.data(), uLong(data.size()), 9);
    return {packed.begin() + 2, packed.begin() + size - 4};  // without zlib's header and checksum
}

bool zlib_inflate(const Data& packed, Data& out) {
    static const auto init = ZLIB(inflateInit2_);
    static const auto inflate_all = ZLIB(inflate);
    static const auto end = ZLIB(inflateEnd);
    z_stream stream{};
    init(&stream, -15, ZLIB_VERSION, sizeof stream);
    stream.next_in = const_cast<u8*>(packed.data()), stream.avail_in = u32(packed.size());
    stream.next_out = out.data(), stream.avail_out = u32(out.size());
    const int result = inflate_all(&stream, Z_FINISH);
    end(&stream);
    return result == Z_STREAM_END && stream.avail_out == 0;
}

// What packages hold: machine data with its tables, rows of a picture, text; and small files.
Data program() {
    std::ifstream file("/proc/self/exe", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
Data picture() {
    Data rows;
    u32 noise = 1;
    for (u32 y = 0; y < 1024; ++y)
        for (u32 x = 0; x < 4096; ++x) {
            noise = noise * 1664525 + 1013904223;
            rows.push_back(x % 4 == 3 ? 0 : u8((x ^ y) / 64 * 3 + (noise >> 30)));
        }
    return rows;
}
Data text() {
    Data text;
    for (u32 i = 0; text.size() < 1 << 20; i = i * 69069 + 5) {
        const std::string line =
            "{\"zone\": [" + std::to_string(i >> 20) + ", " + std::to_string(i >> 27) + "], \"rate\": 30}\n";
        text.insert(text.end(), line.begin(), line.end());
    }
    return text;
}
Data small() {
    Data data = text();
    data.resize(3000);
    return data;
}

template <Data (*make)(), bool own>
void inflate_data(benchmark::State& state) {
    const Data data = make(), packed = pack(data);
    Data out(data.size());
    for (auto _ : state)
        if (!(own ? package_inflate(packed, out) : zlib_inflate(packed, out))) state.SkipWithError("damaged");
    if (out != data) state.SkipWithError("another result");
    state.SetBytesProcessed(s64(state.iterations()) * s64(data.size()));
}

#define BOTH(data)                                               \
    BENCHMARK(inflate_data<data, true>)->Name(#data "/package"); \
    BENCHMARK(inflate_data<data, false>)->Name(#data "/zlib")
BOTH(program);
BOTH(picture);
BOTH(text);
BOTH(small);

}  // namespace
