#pragma once
#include <windows.h>

// A function that this Windows may lack; null then, and for a missing library.
template <class Function>
Function* dll_function(HMODULE library, const char* name) {
    return library ? reinterpret_cast<Function*>(reinterpret_cast<void*>(GetProcAddress(library, name))) : nullptr;
}
