// Large units, which the computer drives. They swallow, toss and smash what is ahead.
#pragma once
#include "battle/units/unit.h"

// Prepares a record of the pool, once.
Ptr<LargeUnit> eng_large_unit_prepare(Ptr<LargeUnit> record);
// Makes a large unit of class 8, which walks on what it meets.
Ptr<LargeUnit> eng_large_walker_ctor(CpuState&, Ptr<LargeUnit> record, bool is_registered);
// Makes one of class 9, which also takes blocks and swallows them.
Ptr<LargeUnit> eng_swallower_ctor(CpuState&, Ptr<LargeUnit> record, bool is_registered);
