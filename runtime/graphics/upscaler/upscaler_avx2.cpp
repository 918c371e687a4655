// Built for processors with AVX2 and FMA. Nothing shared may be instantiated here: the linker might give it to all.
#include "graphics/upscaler/upscaler_kernel.h"

#include <immintrin.h>

namespace {
struct Avx2 {
    using Vector = __m256;
    static Vector multiply_add(f32 a, Vector b, Vector c) { return _mm256_fmadd_ps(_mm256_set1_ps(a), b, c); }
};
}  // namespace

void ai_conv_row_avx2(const AiLayer& layer, const f32* above, std::size_t row, f32* out, int width) {
    conv_row<Avx2, 6, 3, 1>(layer, above, row, out, width);
}
