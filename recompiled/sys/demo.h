// The battle that plays by itself while nobody does.
#pragma once
#include "console/calls.h"

u32 sys_demo_loop(CpuState&);
