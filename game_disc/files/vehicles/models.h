// How each vehicle is built. z runs ahead; nodes tell by their names where seats, wheels and muzzles are.
#pragma once
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"

constexpr Texels kWholeMaterial{0, 0, 31, 31};

// On the ground: wheels.cpp
void matchbox(ModelMaker& model);
void thimble(ModelMaker& model);
void cleaner(ModelMaker& model);
void icing_gun(ModelMaker& model);

// In the air: wings.cpp
void balloon(ModelMaker& model);
void goose(ModelMaker& model);
void wasp(ModelMaker& model);

// On legs: nutcracker.cpp, kings_nutcracker.cpp
void nutcracker(ModelMaker& model);
FileBytes nutcracker_motions();
void kings_nutcracker(ModelMaker& model);
FileBytes kings_nutcracker_motions();

std::vector<PackageFile> vehicle_materials();
FileBytes propeller();
