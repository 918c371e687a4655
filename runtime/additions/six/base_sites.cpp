#include "additions/six/six_players.h"
#include "additions/six/teams.h"
#include "game_hooks.h"

Ptr<BaseSiteList> six_place_bases(Ptr<BaseSiteList> sites) {
    if (six_is_played()) six_choose_sides();  // their houses get these colours
    return sites;
}
