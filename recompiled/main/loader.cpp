#include "main/loader.h"

#include "host/log.h"
#include "main/file_reader.h"
#include "sdk/constructors.h"
#include "sdk/text.h"

namespace {

constexpr Text kPathStart{0x80014E8C}, kPathEnd{0x80014E90};
constexpr u32 kTableSize = 512;  // with the module table behind it

void search(CpuState& cpu, Ptr<CdFileRecord> file, Text path) {
    if (sdk_cd_search_file(cpu, file, path)) return;
    platform_fatal("Cannot read %s from the disc", reinterpret_cast<const char*>(path.get()));
}

void load(CpuState& cpu, Text path, u32 to, u32 size) {
    const StackLocal<CdFileRecord> file(cpu);
    search(cpu, file, path);
    main_cd_read_start(cpu, {Ptr<CdFileRecord>(file).address}, to, size);
    cd_reader_wait(cpu);
}

void main_str_to_upper(Text text, u32 limit) {
    for (u32 i = 0; i < limit && text[i]; ++i)
        if (text[i] >= 'a' && text[i] <= 'z') text[i] -= 'a' - 'A';
}

}  // namespace

void main_load_file_table(CpuState& cpu, Text path) { load(cpu, path, file_table.address, kTableSize); }

void main_load_file(CpuState& cpu, GameFile number) {
    cpu_enter(cpu);
    const FileTableEntry& file = file_table[number];
    load(cpu, {(file_table + number).address}, file.start, file.size);
    sdk_run_ctor_table(cpu, file.constructors, file.constructors_end);
}

void main_make_cd_path(Text name, Text path) {
    sdk_strcpy(path, kPathStart);
    sdk_strcat(path, name);
    sdk_strcat(path, kPathEnd);
    main_str_to_upper(path, ~0u);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001A39C, translated<main_load_file>},
    {0x8001A41C, translated<main_load_file_table>},
    {0x8001A470, translated<main_str_to_upper>},
    {0x8001AA20, translated<main_make_cd_path>},
});
