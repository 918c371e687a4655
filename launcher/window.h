// The one window: what the launcher's shell does in it. Pages need launcher.h instead.
#pragma once

void launcher_run_posted();  // what launcher_post() was given; on the interface thread
void window_wake();          // has it called soon; any thread
