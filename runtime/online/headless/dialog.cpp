#include "host/hooks.h"

void net_online_dialog() {}
