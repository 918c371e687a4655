#include "launcher/pages/settings.h"
#include "launcher/pages/page.h"

static void draw() {}

const Page settings_page{.name = "Settings", .icon = Icon::settings, .draw = draw};
