#include "launcher/disc_check.h"

void play_find_disc_image() {}
void play_check_disc_image() {}
void play_pick_disc_file() {}
