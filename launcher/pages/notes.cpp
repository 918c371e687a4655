#include "launcher/pages/notes.h"
#include "launcher/pages/page.h"

static void draw() {}

const Page notes_page{.name = "Patch notes", .icon = Icon::document, .draw = draw};

void notes_load() {}
void notes_from_the_start() {}
