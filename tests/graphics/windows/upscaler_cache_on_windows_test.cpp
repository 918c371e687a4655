// Times of files, free space and moving over a file are Windows' own.
#include "tests/graphics/upscaler_cache_test.cpp"
