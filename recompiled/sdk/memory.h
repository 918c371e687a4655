// Blocks of memory, byte by byte and word by word.
#pragma once
#include "console/calls.h"

using Bytes = Ptr<Ram<u8>>;

// They return their destination; null when that is null, and the filling ones also when there is nothing to fill.
Bytes sdk_memcpy(Bytes to, Bytes from, s32 size);   // upwards, where the blocks overlap
Bytes sdk_memmove(Bytes to, Bytes from, s32 size);  // right in any case
Bytes sdk_memset(Bytes to, u8 value, s32 size);
Bytes sdk_bzero(Bytes to, s32 size);

Bytes sdk_memchr(Bytes, u8 value, s32 size);  // null: it is not there

using Words = Ptr<Ram<u32>>;
void sdk_copy_words(Words to, Words from, u32 count);
s32 sdk_clear_words(Words, u32 count);  // always -1

void sdk_free(CpuState&, u32 block);  // of the kernel's heap
