// What units do when the match is over.
#pragma once
#include "eng/units/unit.h"

// Winners cheer, the others sulk, and the cameras go there.
void eng_unit_special_phase_step(CpuState&, Ptr<Unit> unit);
