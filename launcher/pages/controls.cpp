#include "launcher/pages/controls.h"

void controls_tab() {}
void play_controls_card(float, float) {}
bool controls_capture_key(int) { return false; }
void controls_cancel_capture() {}
