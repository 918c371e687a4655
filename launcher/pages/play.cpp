#include "launcher/pages/play.h"

#include "launcher/pages/page.h"

static void draw() {}

const Page play_page{.name = "Play", .icon = Icon::play, .draw = draw};

void play_refresh() {}
