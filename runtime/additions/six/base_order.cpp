#include "game_hooks.h"

void six_base_order(Ptr<BaseOrder>&) {}
