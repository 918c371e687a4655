#include "game_disc/files/screen_pictures.h"

#include "game_disc/files/buttons.h"
#include "game_disc/files/canvas.h"

#include <stdexcept>

// --- Places ------------------------------------------------------------------------------------------------

FileBytes Shelves::place(const Picture& picture) {
    const int width = (picture.width + 3) / 4;
    if (x_ % 64 + width > 64) x_ += 64 - x_ % 64;
    if (x_ + width > right_) begin_shelf(y_ + height_);
    if (y_ % 256 + picture.height > 256) begin_shelf(y_ + 256 - y_ % 256);
    if (y_ + picture.height > bottom_) throw std::runtime_error("the pictures of a screen do not fit");
    const FileBytes tim = picture.tim(x_, y_);
    x_ += width;
    height_ = std::max(height_, picture.height);
    return tim;
}

void Shelves::begin_shelf(int y) {
    x_ = left_;
    y_ = y;
    height_ = 0;
}

PictureArchive::PictureArchive(std::size_t count) {
    const FileBytes dot = Picture(4, 1, {kClear}).tim(988, 127);
    for (std::size_t i = 0; i < count; ++i) put(i, dot);
}

void PictureArchive::put(std::size_t number, FileBytes tim, const std::string& name) {
    members_.resize(std::max(members_.size(), number + 1));
    members_[number] = {name.empty() ? "P" + std::to_string(number) : name, std::move(tim)};
}

// --- Parts -------------------------------------------------------------------------------------------------

Picture button_picture(std::string_view sign, int width, int height) {
    std::vector<u32> colours = {kClear};
    colours.insert(colours.end(), kButtonColours.begin(), kButtonColours.end());
    Picture picture(width, height, colours);
    draw_button(picture, 0, 0, width, height, sign, 1);
    return picture;
}

std::vector<Picture> frame_pieces(double inset, u32 colour) {
    constexpr int kWidth = 16, kHeight = 8;
    constexpr double kEnd = 3 * kHeight, kLine = 2.4;
    Canvas canvas(3 * kWidth, 3 * kHeight);
    const auto ring = [=](double at, double round) { return box(at, at, kEnd - at, kEnd - at, round); };
    const Shape outer = ring(inset, 5), inner = ring(inset + kLine, 3);
    canvas.paint(
        Shape{0, 0, kEnd, kEnd, [=](double x, double y) { return std::max(outer.beyond(x, y), -inner.beyond(x, y)); }},
        colour);
    const Picture frame = canvas.picture();
    constexpr int kPlaces[8][2] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}};
    std::vector<Picture> pieces;
    for (const auto& [column, row] : kPlaces) {
        Picture piece(kWidth, kHeight, frame.palettes[0]);
        piece.paint([&, column = column, row = row](int x, int y) {
            return frame.pixels[std::size_t((row * kHeight + y) * frame.width + column * kWidth + x)];
        });
        pieces.push_back(std::move(piece));
    }
    return pieces;
}
