// What units do when the match is over.
#pragma once
#include "battle/units/unit.h"

// Winners cheer, the others sulk, and the cameras go there.
void eng_unit_match_end_update(CpuState&, Ptr<Unit> unit);
