// Whole pictures on the screen, from numbered files, without the engine.
#pragma once
#include "console/calls.h"

enum PictureEnd : u32 {
    kPictureSkipped = 0,  // cross was pressed
    kPictureTimeOver = 2,
    kPictureLeft = 8  // triangle and cross were held
};
PictureEnd sys_show_picture(CpuState&, s16 file, s32 blanks, bool stays);  // it stays: no button ends it

void sys_show_level_picture(CpuState&);   // of the level that loads
void sys_show_loading_screen(CpuState&);  // one of sixteen, into the mode that is set
void show_loading(CpuState&);             // in its own mode, with a bar that moves
