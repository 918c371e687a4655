// The shaders of runtime/shaders/, compiled by the build. NAME.hlsl becomes the table NAME_hlsl; its lines
//     // build: ENTRY PROFILE [DEFINE=VALUE ...]
// say what is compiled. Only the Windows programs have them.
#pragma once
#include "host/types.h"

#include <span>
#include <string>
#include <vector>

struct ShaderCache {
    const char* source;
    const char* digest;  // SHA-256 of the source that the rows were made from, 64 hexadecimal digits
    struct Row {
        const char *entry, *profile;
        const char* defines;  // "#define SAMPLES 4\n"
        std::span<const u8> code;
    };
    std::span<const Row> rows;
};
extern const ShaderCache present_hlsl, gpu_hlsl;

// The table when it may be used for `source`, else null; the log says why.
const ShaderCache* platform_shader_cache(const ShaderCache* table, const std::string& source, const char* label);

// The shader's code from the table (which may be null), else from the system's compiler; fatal when that refuses.
std::vector<u8> platform_compile_shader(const ShaderCache* table, const std::string& source, const char* entry,
                                        const char* profile, const std::string& defines = {});
