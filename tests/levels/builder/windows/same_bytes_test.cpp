#include "tests/levels/builder/same_bytes_test.cpp"
