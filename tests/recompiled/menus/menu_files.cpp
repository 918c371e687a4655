#include "tests/recompiled/menus/menu_files.h"

#include "game_disc/files/picture.h"
#include "levels/bind.h"

static std::vector<u8> text_file(std::string_view text) { return {text.begin(), text.end()}; }

GameFiles make_menu_files(const std::vector<u8>& font, const std::vector<u8>& glyphs) {
    GameFiles files;
    const std::vector<u8> picture = Picture(8, 8, {0x808080}).tim(704);
    const auto pictures = [&](u32 count) {
        std::vector<PackageFile> members;
        for (u32 i = 0; i < count; ++i) members.push_back({"P" + std::to_string(i), picture});
        return bind_write(members);
    };
    for (const u32 number : {396, 398, 400}) {
        files[number] = glyphs;
        files[number + 1] = font;
    }
    files[387] = pictures(22);
    files[388] = pictures(42);
    files[389] = pictures(35);
    files[390] = pictures(8);
    files[391] = pictures(180);
    files[392] = bind_write(std::vector<PackageFile>{{"TOYS", {0, 0, 0, 0, 7, 0}}});
    files[393] = std::vector<u8>(4);
    files[404] = text_file("1A long text\r\n");
    files[9] = text_file("One\nTwo\n");
    files[2] = std::vector<u8>(4 + 4 * 46);
    files[2][2] = 46;
    files[406] = bind_write(std::vector<PackageFile>{{"up", picture}, {"back", picture}});
    files[406 + 33] = bind_write(std::vector<PackageFile>{
        {"TEXT", text_file("The map\nhas a page")}, {"BACKGROUND", picture}, {"PICTURE", picture}});
    return files;
}
