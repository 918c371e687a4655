#include "host/shader_cache.h"

#include "host/environment.h"
#include "host/log.h"
#include "host/windows/dll.h"
#include "host/windows/sha256.h"

#include <windows.h>
#include <d3dcompiler.h>

static const char* why_not(const ShaderCache* table, const std::string& source) {
    if (environment("VG_SHADER_SOURCE") == "1") return "VG_SHADER_SOURCE=1";
    if (!table) return "none in this build";
    const std::string digest = sha256_hex({reinterpret_cast<const u8*>(source.data()), source.size()});
    if (digest.empty()) return "no SHA-256";
    return digest == table->digest ? nullptr : "made from other HLSL";
}

const ShaderCache* platform_shader_cache(const ShaderCache* table, const std::string& source, const char* label) {
    if (const char* reason = why_not(table, source)) {
        log_printf("shaders: compiling the %s shaders (precompiled ones: %s)\n", label, reason);
        return nullptr;
    }
    log_printf("shaders: %s shaders precompiled\n", label);
    return table;
}

static std::vector<u8> compile(const std::string& source, const char* entry, const char* profile) {
    const HMODULE library = LoadLibraryExW(L"d3dcompiler_47.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
    const auto compiler = dll_function<std::remove_pointer_t<pD3DCompile>>(library, "D3DCompile");
    ID3DBlob *code = nullptr, *errors = nullptr;
    if (!compiler || FAILED(compiler(source.data(), source.size(), nullptr, nullptr, nullptr, entry, profile,
                                     D3DCOMPILE_OPTIMIZATION_LEVEL3, 0, &code, &errors)))
        platform_fatal("shader compile failed (%s): %s", entry,
                       errors ? static_cast<const char*>(errors->GetBufferPointer()) : "?");
    if (errors) errors->Release();
    const u8* bytes = static_cast<const u8*>(code->GetBufferPointer());
    std::vector<u8> result(bytes, bytes + code->GetBufferSize());
    code->Release();
    return result;
}

std::vector<u8> platform_compile_shader(const ShaderCache* table, const std::string& source, const char* entry,
                                        const char* profile, const std::string& defines) {
    if (table) {
        for (const ShaderCache::Row& row : table->rows)
            if (std::string_view(row.entry) == entry && std::string_view(row.profile) == profile &&
                row.defines == defines)
                return {row.code.begin(), row.code.end()};
        log_printf("shaders: %s (%s) not precompiled, compiling it\n", entry, profile);
    }
    return compile(defines + source, entry, profile);
}
