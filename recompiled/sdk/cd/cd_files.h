// Files on the disc, found by path: "\FOLDER\NAME.BIN;1". Letter case counts, and six folders may lie between.
#pragma once
#include "sdk/cd/cd_commands.h"

struct CdFileRecord {
    CdPosition position;
    Ram<u32> size;
    Ram<u8> name[16];
};
static_assert(sizeof(CdFileRecord) == 24);

// Null: there is no such file, or the disc cannot be read. The result itself lasts until another folder is searched.
Ptr<CdFileRecord> sdk_cd_search_file(CpuState&, Ptr<CdFileRecord> found, Text path);
