// What an executable or an overlay wants to have run before its other functions.
#pragma once
#include "console/calls.h"

void sdk_run_ctor_table(CpuState&, Ptr<Ram<u32>> functions, Ptr<Ram<u32>> end);  // zeros are skipped
