#include "host/platform.h"
#include "startup/startup.h"

int main(int argc, char** argv) { platform_exit_process(startup_run(platform_arguments(argc, argv))); }
