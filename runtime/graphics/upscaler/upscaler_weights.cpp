#include "graphics/upscaler/upscaler_weights.h"

// The assembler takes the file as it is, whatever its size.
#ifdef _WIN32
#define READ_ONLY ".section .rdata$weights,\"dr\"\n"
#else
#define READ_ONLY ".section .rodata.weights,\"a\"\n"
#endif
asm(READ_ONLY
    ".balign 16\n"
    ".globl ai_stored_weights\n"
    "ai_stored_weights: .incbin \"" VG_WEIGHTS
    "\", 0, 2 * 621424\n"  // an error when there are fewer
    ".text\n");
