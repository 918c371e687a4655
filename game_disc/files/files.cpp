#include "game_disc/files/files.h"

GameFiles battle_files() {
    GameFiles files;
    for (const auto add : {add_pictures, add_display, add_fonts, add_texts, add_sounds, add_levels, add_lessons,
                           add_units, add_vehicles, add_weapons, add_decisions, add_potato})
        add(files);
    return files;
}

GameFiles game_files() {
    GameFiles files = battle_files();
    for (const auto add : {add_menus, add_menu_pictures, add_journey_scene, add_journey_pictures, add_journey_models,
                           add_journey_texts, add_journey_pages})
        add(files);
    return files;
}

static std::vector<PackageFile> members_of(const GameFiles& files, u32 archive) {
    const auto file = files.find(archive);
    return file == files.end() ? std::vector<PackageFile>{} : bind_read(file->second, "an archive of the disc");
}

void put_member(GameFiles& files, u32 archive, std::size_t place, PackageFile member) {
    std::vector<PackageFile> members = members_of(files, archive);
    members.resize(std::max(members.size(), place + 1));
    members[place] = std::move(member);
    files[archive] = bind_write(members);
}

void add_member(GameFiles& files, u32 archive, PackageFile member) {
    put_member(files, archive, members_of(files, archive).size(), std::move(member));
}
