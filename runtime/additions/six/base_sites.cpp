#include "game_hooks.h"

Ptr<BaseSiteList> six_place_bases(Ptr<BaseSiteList> sites) { return sites; }
