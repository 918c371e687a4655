#include "launcher/pages/maps.h"
#include "launcher/pages/page.h"

static void draw() {}

const Page maps_page{.name = "Maps", .icon = Icon::folder, .draw = draw};

void maps_load_pictures() {}
void maps_chooser() {}
bool maps_chooser_open() { return false; }
