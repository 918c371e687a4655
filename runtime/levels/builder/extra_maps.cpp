#include "levels/builder/extra_maps.h"

// Both maps keep open ground for two more bases, which battles of five and six teams put in fixed places, and no tree
// stands there. Around the four of their own there is room for any donor's house and flag pole.
const ExtraMap kExtraMaps[2] = {
    {"Rava Vivuz", R"(
# Art, models and bases come from the map Quarry, rocks and pines from The Running Lamb.
#
# Two streams cross the map and meet at a hill with flowers. Crates drop on the hill and on the fords, where the sand
# tracks from the bases lead. The rocks in two of the corners are lookouts; a tunnel joins them.
map:
################################
#.......111111.~~.1111111111111#
#........1TP1.~~~.1PT1T1k2oo1P1#
#.f...........~~..............1#
#.ff..........~~..............1#
#..f..........~~~...........f..#
#..............~~..........ff..#
#11............~~...........f..#
#1T.....BssssssYYssssssB......1#
#1P.....s......~~......s.....P1#
#1T.....s..g...~~......s..g..T1#
#11.....s......~~~.....s.....11#
#.......s.......~~.....s.......#
#.......s......~~~.....s.......#
#..~~~..s.....FFFF.....s..~~~..#
#~~~~~~~Z~~~~~FxxF~~~~~Z~~~.~~~#
#~~~.~~~Z~~~~~FxxF~~~~~Z~~~~~~~#
#..~~~..s.....FFFF.....s..~~~..#
#.......s.....~~~......s.......#
#.......s.....~~.......s.......#
#11.....s.....~~~......s.....11#
#1T..g..s......~~...g..s.....T1#
#1P.....s......~~......s.....P1#
#1......BssssssYYssssssB.....T1#
#..f...........~~............11#
#..ff..........~~..............#
#..f...........~~~..........f..#
#1..............~~..........ff.#
#1..............~~...........f.#
#1P1oo2k1T1TP1.~~~.1PT1........#
#1111111111111.~~.111111.......#
################################
)"},

    {"The Great Flood", R"(
# Art, models and bases come from the map Quarry, rocks and pines from The Running Lamb.
#
# Six islands around a hill, and fords between them. The water lies still, so that the level stays within the size of
# Quarry: each cell that moves takes room.
map:
################################
####=========.......=========###
##pp=========.......======rpp=##
#=rp=========.......=======pr==#
#============.......===========#
#============.......===========#
#==.......====.....===.......==#
#=.........====n=====.........=#
#=..f......====n=====......f..=#
#=..ff.....====nn====.....ff..=#
#=....BssssnnnnYYnnnnssssB....=#
#=....s....=====n====....s....=#
#=....s.g..=====n====..g.s....=#
#=....s....==.1111.==....s....=#
#==...s...===122221===...s...==#
#=rp==Znnnnnn12xx21nnnnnnZ==pr=#
#=rp==Znnnnnn12xx21nnnnnnZ==pr=#
#==...s...===122221===...s...==#
#=....s....==.1111.==....s....=#
#=....s.g..====n=====..g.s....=#
#=....s....====n=====....s....=#
#=....BssssnnnnYYnnnnssssB....=#
#=..ff.....====nn====.....ff..=#
#=..f......=====n====......f..=#
#=.........=====n====.........=#
#==.......===.....====.......==#
#===========.......============#
#===========.......============#
#==rp=======.......=========pr=#
##=ppr======.......=========pp##
###=========.......=========####
################################
)"},
};
