// The log: vorngommels.log beside the program, or the file that VG_LOG names. A line begins with the word of the
// component that speaks and a colon, and carries its own line end. Any thread may write.
#pragma once
#include <string>
#include <string_view>

#ifdef __MINGW32__
#define VG_PRINTF(text, arguments) __attribute__((format(gnu_printf, text, arguments)))
#else
#define VG_PRINTF(text, arguments) __attribute__((format(printf, text, arguments)))
#endif

void log_printf(const char* format, ...) VG_PRINTF(1, 2);

// Writes the message only the first time its key is seen. For what a game may do thousands of times a second.
void log_once(std::string_view key, const char* format, ...) VG_PRINTF(2, 3);

// For a one-shot run beside a running game, whose log stays whole: called before the first line.
void log_set_path(std::string path);

// A run that nobody watches (VG_HIDDEN): no message box, window, sound or presence.
bool platform_is_hidden_run();

// Tells the user why the program cannot go on, and ends it with exit code 1.
[[noreturn]] void platform_fatal(const char* format, ...) VG_PRINTF(1, 2);

// What platform_fatal does before it ends the process: a save of the last moment still reaches the disk.
inline void (*platform_before_fatal)() = nullptr;
