// The names of the program's own functions, read from the table that the linker leaves in the .exe. Windows itself
// looks for a PDB file, which this compiler does not write.
#pragma once
#include "host/types.h"

#include <string>

// "cpu_poll(CpuState&)+0x1C"; empty when the address lies in no function of the program.
std::string symbol_at(const void* address);
