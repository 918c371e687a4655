// The nutcracker as tall as a house that three kings ride on: a toy soldier whose head comes off.
#pragma once
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"

void kings_nutcracker(ModelMaker& model);
PackageFile kings_nutcracker_paint();
FileBytes kings_nutcracker_motions();
