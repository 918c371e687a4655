// How units come into the battle: most fall from the sky, and their players may watch.
#pragma once
#include "battle/units/unit.h"

// Drops from the sky and lands. True: the unit has arrived.
bool eng_unit_arrive(CpuState&, Ptr<Unit> unit);
// Whatever was left of its arrival is over: it obeys, and its team's player sees the own unit again.
void unit_end_arrival(CpuState&, Ptr<Actor> unit);
