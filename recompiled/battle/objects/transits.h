// Transits: how zones of the ground carry objects elsewhere, frame by frame.
#pragma once
#include "battle/objects/world_object.h"

// Starts a transit when the object enters a zone. True: it did.
bool eng_object_enter_transit(CpuState&, Ptr<HoldingObject> object);
// A frame of the transit that an object is in. Without a zone it is a warp to a place where blocks fall.
void eng_object_transit_update(CpuState&, Ptr<HoldingObject> object);
