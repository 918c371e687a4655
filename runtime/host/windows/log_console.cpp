// The console window that shows the log beside the game. The launcher has none.
#include "host/input.h"
#include "host/platform.h"

#include <windows.h>

#include <cstdio>

// The player has closed the console. Windows ends the process when this returns, or after some seconds.
static BOOL WINAPI leave_with_console(DWORD) {
    platform_request_quit();
    Sleep(INFINITE);
    return TRUE;
}

void platform_open_console() {
    if (!AllocConsole()) return;
    if (!std::freopen("CONOUT$", "w", stdout)) return void(FreeConsole());
    SetConsoleCtrlHandler(leave_with_console, TRUE);
    // Without selecting by mouse: one click would stop the game at its next line.
    SetConsoleMode(GetStdHandle(STD_INPUT_HANDLE), ENABLE_EXTENDED_FLAGS | ENABLE_PROCESSED_INPUT);
}
