// Threads that nobody waits for. They begin detached: std::thread::detach() comes later, and the library for Windows
// may take a thread that has ended by then for another one that has just begun, which crashes or never runs.
#pragma once
#include <functional>

bool thread_start(std::function<void()> work);  // false: there is none to be had
