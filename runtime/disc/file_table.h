// The game's own table of where its files lie, and files that lie elsewhere for a while.
#pragma once
#include "console/ram.h"

enum class DatEntry : u32 {};  // a member of GOMMELS.DAT, and the game's number of that file

struct FileRow {
    Ram<u32> first_sector, size;  // sectors count from the start of GOMMELS.DAT
};
inline FileRow& file_row(DatEntry file) { return Ptr<FileRow>{0x80043B60}[u32(file)]; }

class MovedFile {
public:
    MovedFile(DatEntry file, u32 first_sector, u32 size)
        : file_(file), own_sector_(file_row(file).first_sector), own_size_(file_row(file).size) {
        put(first_sector, size);
    }
    void put_back() const { put(own_sector_, own_size_); }
    DatEntry file() const { return file_; }

private:
    DatEntry file_;
    u32 own_sector_, own_size_;

    void put(u32 first_sector, u32 size) const {
        file_row(file_).first_sector = first_sector;
        file_row(file_).size = size;
    }
};
