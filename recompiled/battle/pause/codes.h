// Button codes: with all four shoulder buttons held, each other button adds a letter. What they switch on for a whole
// match stands in match_settings->flags.
#pragma once
#include "battle/units/unit.h"

struct PauseMenu;

void codes_step(const PauseMenu&);

// Lets the blocks of what the unit's team builds fall into place, or those of its mega form. Null: nothing.
void finish_building_item(CpuState&, Ptr<Unit> unit, bool is_mega);
