#include "game_hooks.h"

bool six_has_added_bases() { return false; }
void six_add_scenery(Ptr<LevelMapData>) {}
Ptr<MapPlacement> six_added_placement(u32) { return {}; }
void six_settle_scenery() {}
void six_base_scenery(u32, Ptr<Scenery>&, Ptr<Scenery>&) {}
