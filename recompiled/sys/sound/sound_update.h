// Once a frame: sounds start, follow the camera, and end.
#pragma once
#include "console/calls.h"

void sys_snd_update(CpuState&);
void sys_snd_volumes_update(CpuState&);  // the volumes of all, and the slots that have become free
void sounds_follow_camera();             // each sound as loud on each side as it is heard from there
