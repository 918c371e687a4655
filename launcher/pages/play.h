// The Play page: who is playing, what is new, the saves.
#pragma once

void play_refresh();  // every 1.5 seconds: gamepads come and go, the game writes saves
