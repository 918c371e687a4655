#include "console/ram.h"

EmulatedRam memory;  // not inline: the linker would put its zeros into the program file
