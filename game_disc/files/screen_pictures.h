// What the pictures of menus are put together from, and where they go: places in video memory, archives by number,
// buttons, frames.
#pragma once
#include "game_disc/files/files.h"
#include "game_disc/files/lettering.h"
#include "game_disc/files/picture.h"

// A part of the video memory, filled row by row. It counts in units of four pixels, and a picture stays within a page:
// 64 units wide, 256 lines high.
class Shelves {
public:
    Shelves(int left, int top, int right, int bottom)
        : left_(left), right_(right), bottom_(bottom), x_(left), y_(top) {}

    FileBytes place(const Picture&);

private:
    int left_, right_, bottom_, x_, y_, height_ = 0;

    void begin_shelf(int y);
};

// Pictures by their numbers in an archive. What nobody looks at is a dot.
class PictureArchive {
public:
    explicit PictureArchive(std::size_t count);

    void put(std::size_t number, FileBytes tim, const std::string& name = "");  // the name is for those who look for it
    void add(const std::string& name, FileBytes tim) { members_.push_back({name, std::move(tim)}); }
    FileBytes file() const { return bind_write(members_); }

private:
    std::vector<PackageFile> members_;
};

Picture button_picture(std::string_view sign, int width, int height);
inline Picture button_picture(ButtonSign sign, int width, int height) {
    const char letter = sign;
    return button_picture({&letter, 1}, width, height);
}

// A frame in eight pieces of 16 x 8, clockwise from the upper left corner. It runs so far from their outer edges.
std::vector<Picture> frame_pieces(double inset, u32 colour = 0xFFD070);
