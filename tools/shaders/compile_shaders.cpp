// Compiles what a shader file says is to be compiled, and writes the table for the game program.
//     compile_shaders COMPILER.dll NAME.hlsl OUT.cpp
#include "host/windows/dll.h"
#include "host/windows/sha256.h"

#include <windows.h>
#include <d3dcompiler.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

namespace {

// `defines` holds finished #define lines, `code` the compiled bytes, zeros among them.
struct Row {
    std::string entry, profile, defines, code;
};

// Takes the rest of a build line: entry, profile, then defines as NAME=VALUE. Words end at white
// space, so a value can't contain any. A=1 becomes the line "#define A 1".
Row parse_row(const std::string& line) {
    Row row;
    std::istringstream words(line);
    words >> row.entry >> row.profile;
    for (std::string define; words >> define;) {
        const std::size_t equals = define.find('=');
        row.defines += "#define " + define.substr(0, equals) + " " + define.substr(equals + 1) + "\n";
    }
    return row;
}

// The defines go in front of the source, so line numbers in the compiler's messages are higher by
// one for each define. No include handler is given: a shader has to be whole in its one file.
bool compile(pD3DCompile compiler, const std::string& source, const char* path, Row& row) {
    const std::string text = row.defines + source;
    ID3DBlob *code = nullptr, *errors = nullptr;
    const HRESULT result = compiler(text.data(), text.size(), nullptr, nullptr, nullptr, row.entry.c_str(),
                                    row.profile.c_str(), D3DCOMPILE_OPTIMIZATION_LEVEL3, 0, &code, &errors);
    if (FAILED(result)) {
        std::printf("%s: %s (%s): %s\n", path, row.entry.c_str(), row.profile.c_str(),
                    errors ? static_cast<const char*>(errors->GetBufferPointer()) : "?");
        return false;
    }
    // With the size given, since compiled code has zeros that would end a C string.
    row.code.assign(static_cast<const char*>(code->GetBufferPointer()), code->GetBufferSize());
    return true;
}

// Makes a C++ literal. At a line's end the literal is closed and a new one opened on the next
// line; the compiler joins them again, and no single literal grows as long as the source.
std::string quoted(const std::string& text) {
    std::string result = "\"";
    for (const char c : text) {
        if (c == '\n') result += "\\n\"\n\"";
        else if (c == '"' || c == '\\') (result += '\\') += c;
        else result += c;
    }
    return result + "\"";
}

// The byte arrays come first because the rows refer to them by number. `name` becomes part of an
// identifier, so the shader file's name has to be fit for one.
void write_table(std::ostream& out, const std::string& name, const std::string& source, const std::vector<Row>& rows) {
    out << "#include \"host/shader_cache.h\"\n\n";
    for (std::size_t i = 0; i < rows.size(); ++i) {
        out << "static const u8 code_" << i << "[] = {";
        // By way of u8, as a plain char may be signed: the byte 0xFF would come out as -1, which
        // an array of u8 in braces does not take.
        for (const char byte : rows[i].code) out << int(u8(byte)) << ',';
        out << "};\n";
    }
    out << "static const ShaderCache::Row rows[] = {\n";
    for (std::size_t i = 0; i < rows.size(); ++i)
        out << "{" << quoted(rows[i].entry) << ", " << quoted(rows[i].profile) << ", " << quoted(rows[i].defines)
            << ", code_" << i << "},\n";
    out << "};\nconst ShaderCache " << name << "_hlsl{\n"
        << quoted(source) << ",\n"
        << quoted(sha256_hex({reinterpret_cast<const u8*>(source.data()), source.size()})) << ", rows};\n";
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 4) return 2;
    // This search flag needs an absolute path with backslashes. It lets the library find what it
    // depends on in its own folder.
    const HMODULE library = LoadLibraryExW(std::filesystem::absolute(argv[1]).make_preferred().c_str(), nullptr,
                                           LOAD_WITH_ALTERED_SEARCH_PATH);
    const auto compiler = dll_function<std::remove_pointer_t<pD3DCompile>>(library, "D3DCompile");
    if (!compiler) {
        std::printf("%s: there is no D3DCompile\n", argv[1]);
        return 1;
    }
    // Binary, so that the text and its hash in the table are those of the file's exact bytes.
    std::ifstream file(argv[2], std::ios::binary);
    const std::string source{std::istreambuf_iterator<char>(file), {}};

    std::vector<Row> rows;
    std::istringstream lines(source);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("// build: ")) rows.push_back(parse_row(line.substr(10)));
    for (Row& row : rows)
        if (!compile(compiler, source, argv[2], row)) return 1;

    // Opened after all rows have compiled, so a shader with an error leaves the earlier table as
    // it was.
    std::ofstream out(argv[3], std::ios::binary);
    write_table(out, std::filesystem::path(argv[2]).stem().string(), source, rows);
    // Flushed here so that a failed write, or a file that never opened, shows in the exit code.
    return out.flush() ? 0 : 1;
}
