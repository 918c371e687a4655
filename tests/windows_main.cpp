// Windows tests end as the game does: at once. Threads of sound, pads and presence still run, and a program that takes
// itself apart under them may crash after its last test.
#include "host/platform.h"

#include <gtest/gtest.h>

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    platform_exit_process(RUN_ALL_TESTS());
}
