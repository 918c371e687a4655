#include "game_hooks.h"

Ptr<DropZoneList> six_drop_zones(Ptr<DropZoneList> zones) { return zones; }
void six_drop_rows(u32&, u32&, Ptr<BlockDropRow>&) {}
