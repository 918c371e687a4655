#include "launcher/pages/page.h"

static void draw() {}

const Page online_page{.name = "Online", .icon = Icon::controller, .draw = draw};
