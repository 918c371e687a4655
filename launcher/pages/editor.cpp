#include "launcher/pages/editor.h"
#include "launcher/pages/page.h"

static void draw() {}

const Page editor_page{.name = "Editor", .icon = Icon::pencil, .draw = draw};

void editor_after_start() {}
void editor_shutdown() {}
