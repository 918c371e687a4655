#include "launcher/pages/controls.h"

void controls_tab() {}
bool controls_capture_key(int) { return false; }
void controls_cancel_capture() {}
