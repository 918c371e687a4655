// The numbered files of the disc, a function for each subject. Together they are what the game can load.
#pragma once
#include "game_disc/disc.h"
#include "levels/bind.h"

using FileBytes = DiscBuilder::Bytes;

void add_fonts(GameFiles& files);
void add_texts(GameFiles& files);
void add_menus(GameFiles& files);
void add_menu_pictures(GameFiles& files);
void add_journey_scene(GameFiles& files);
void add_journey_pictures(GameFiles& files);
void add_journey_models(GameFiles& files);
void add_journey_texts(GameFiles& files);
void add_journey_pages(GameFiles& files);
void add_sounds(GameFiles& files);
void add_pictures(GameFiles& files);  // that every battle has
void add_display(GameFiles& files);
void add_levels(GameFiles& files);
void add_lessons(GameFiles& files);
void add_units(GameFiles& files);
void add_weapons(GameFiles& files);
void add_vehicles(GameFiles& files);
void add_decisions(GameFiles& files);
void add_potato(GameFiles& files);

// Archives that several subjects fill. A member has a place there, or comes last.
enum SharedFile : u32 { kBattlePictures = 0, kBattleData = 452, kBattleNumbers = 454 };
void put_member(GameFiles& files, u32 archive, std::size_t place, PackageFile member);
void add_member(GameFiles& files, u32 archive, PackageFile member);
