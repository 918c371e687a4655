#include "graphics/upscaler/upscaler_kernel.h"

#include <emmintrin.h>

namespace {
struct Sse2 {
    using Vector = __m128;
    static Vector multiply_add(f32 a, Vector b, Vector c) { return _mm_set1_ps(a) * b + c; }
};
}  // namespace

void ai_conv_row_sse2(const AiLayer& layer, const f32* above, std::size_t row, f32* out, int width) {
    conv_row<Sse2, 3, 1>(layer, above, row, out, width);
}
