// The party of an online game, as the rest of the additions see it.
#pragma once

bool party_asks_to_leave();  // TRIANGLE does, on this machine now; else it is the set-up's
