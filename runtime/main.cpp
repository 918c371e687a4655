#include "host/platform.h"
#include "startup.h"

int main(int argc, char** argv) { return startup_run(platform_arguments(argc, argv)); }
