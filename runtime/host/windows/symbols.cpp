#include "host/windows/symbols.h"

#include "host/files.h"
#include "host/platform.h"

#include <windows.h>
#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

struct Function {
    u32 at;  // from the program's start in memory
    std::string name;
};

class SymbolFile {
    std::FILE* file_ = files_open(platform_program_path(), "rb");

public:
    ~SymbolFile() {
        if (file_) std::fclose(file_);
    }
    template <class T>
    std::vector<T> read(u64 offset, std::size_t count) {
        std::vector<T> out(count);
        if (!file_ || std::fseek(file_, long(offset), SEEK_SET) != 0 ||
            std::fread(out.data(), sizeof(T), count, file_) != count)
            out.clear();
        return out;
    }
    std::string rest(u64 offset) {
        std::string out;
        if (!file_ || std::fseek(file_, long(offset), SEEK_SET) != 0) return out;
        char part[65536];
        for (std::size_t got; (got = std::fread(part, 1, sizeof part, file_)) > 0;) out.append(part, got);
        return out;
    }
};

std::string name_of(const IMAGE_SYMBOL& symbol, const std::string& long_names) {
    const char* short_name = reinterpret_cast<const char*>(symbol.N.ShortName);
    if (symbol.N.Name.Short) return {short_name, strnlen(short_name, sizeof symbol.N.ShortName)};
    return symbol.N.Name.Long < long_names.size() ? long_names.c_str() + symbol.N.Name.Long : "";
}

std::vector<Function> read_functions() {
    const auto* image = reinterpret_cast<const u8*>(GetModuleHandleW(nullptr));
    const auto* headers =
        reinterpret_cast<const IMAGE_NT_HEADERS*>(image + reinterpret_cast<const IMAGE_DOS_HEADER*>(image)->e_lfanew);
    const IMAGE_SECTION_HEADER* sections = IMAGE_FIRST_SECTION(headers);
    const u64 table = headers->FileHeader.PointerToSymbolTable, count = headers->FileHeader.NumberOfSymbols;

    SymbolFile file;
    const auto symbols = file.read<IMAGE_SYMBOL>(table, count);
    const std::string long_names = file.rest(table + count * sizeof(IMAGE_SYMBOL));
    std::vector<Function> functions;
    for (std::size_t i = 0; i < symbols.size(); i += 1 + symbols[i].NumberOfAuxSymbols) {
        const IMAGE_SYMBOL& symbol = symbols[i];
        if (ISFCN(symbol.Type) && symbol.SectionNumber > 0 &&
            symbol.SectionNumber <= headers->FileHeader.NumberOfSections)
            functions.push_back(
                {sections[symbol.SectionNumber - 1].VirtualAddress + symbol.Value, name_of(symbol, long_names)});
    }
    std::ranges::sort(functions, {}, &Function::at);
    return functions;
}

std::string demangled(const std::string& name) {
    char* readable = abi::__cxa_demangle(name.c_str(), nullptr, nullptr, nullptr);
    const std::string result = readable ? readable : name;
    std::free(readable);
    return result;
}

}  // namespace

std::string symbol_at(const void* address) {
    static const std::vector<Function> functions = read_functions();
    HMODULE module = nullptr;
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                       static_cast<LPCWSTR>(address), &module);
    if (module != GetModuleHandleW(nullptr)) return {};
    const u32 at = u32(static_cast<const u8*>(address) - reinterpret_cast<const u8*>(module));
    const auto after = std::ranges::upper_bound(functions, at, {}, &Function::at);
    if (after == functions.begin()) return {};
    char offset[20];
    std::snprintf(offset, sizeof offset, "+0x%X", at - after[-1].at);
    return demangled(after[-1].name) + offset;
}
