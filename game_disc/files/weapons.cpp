// Weapons, and what they shoot with.
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"
#include "game_disc/files/motions.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/record.h"

#include "game/map_objects/types.h"
#include "game/weapons/types.h"

namespace {

constexpr Texels kAll{0, 0, 31, 31};
constexpr u16 kNoFile = 0xFFFF;

// --- Numbers -----------------------------------------------------------------------------------------------

void fill_popgun(WeaponTypeData& type) {
    type.file = 0;
    type.ammunition = 100;
    type.cost = 1;
    type.delay = 8;
    type.reload_time = 20;
    type.load = 10;
    type.reach = 1536;
    type.shot_speed = 96;
    type.shot_kind = kCork;
    type.range = 1536;
    type.elevation = type.arc = type.turn = 512;
    type.target_kinds = 0x30 | 3;  // units, map objects, scenery
    type.shots = 1;
    type.worth = 10;
    type.second_worth = 10;
}

FileBytes make_weapons() {
    FileBytes file;
    put_words(file, {kAllWeapons});
    for (u32 number = 0; number < kAllWeapons; ++number)
        put_record<WeaponTypeData>(file, [&](WeaponTypeData& type) {
            if (number == kPopgun || number == kWeaponOfDeathmatch) fill_popgun(type);
            if (number != kPopgun) type.file = kNoFile;
        });
    return file;
}

void fill_cork(ShotProfileData& shot) {
    shot.model = 1;
    shot.acceleration = 16;
    shot.weight = 2;
    shot.braking = 64;
    shot.damage = 10;
    shot.fuse = -1;
    shot.radius = 48;
    shot.range = 1536;
    shot.top_speed = 96;
    shot.flags = 1;
}

FileBytes make_shots() {
    FileBytes file;
    put_words(file, {kAllShots});
    for (u32 number = 0; number < kAllShots; ++number)
        put_record<ShotProfileData>(file, [&](ShotProfileData& shot) {
            if (number == kCork) fill_cork(shot);
            shot.next_kind = -1;
        });
    for (u32 number = 0; number < kAllShots; ++number) put_words(file, {0});  // all fly straight on
    return file;
}

// --- Looks: as they lie in the hand, which is the arm's lower end --------------------------------------------

FileBytes make_popgun() {
    const auto wood = [](u32 dark, u32 light) {
        std::vector<u32> colours;
        for (int i = 0; i < 16; ++i) colours.push_back(mix(dark, light, i, 15));
        return Picture(32, 32, colours).paint([](int x, int y) { return 4 + cloud(x, y * 4, 8, 64, 1) / 26; }).tim();
    };
    ModelMaker gun("POPGUN"), cork("CORK");
    // Its nodes are numbered as those of who holds it. It hangs down with the arm.
    for (const char* nothing : {"ON_BODY", "LEG1", "LEG2", "LEG3", "LEG4"}) gun.node(nothing, "GUNWOOD");
    NodeMaker& barrel = gun.node("IN_HAND", "GUNWOOD");
    barrel.frame = kHanging;
    barrel.turned({{60, 34}, {250, 40}, {255, 20}}, 6, kAll, 16).box({-4, 70, -80}, {36, 120, -20}, kAll);
    gun.node("GRIP", "GUNWOOD", {166, -235, 90});
    gun.node("TIP_A", "GUNWOOD", {166, -235, 260});
    cork.node("CORK", "CORKWOOD").turned({{-28, 20}, {28, 28}}, 6, kAll);
    return bind_write(std::vector<PackageFile>{{"GUNWOOD.TIM", wood(0x5A2018, 0xE86848)},
                                               {"CORKWOOD.TIM", wood(0x7A5030, 0xF0D8A8)},
                                               {"POPGUN.LOD", gun.file()},
                                               {"CORK.LOD", cork.file()},
                                               {"GUN07.PAD", figure_weapon_motions()},
                                               {"POPGUNI.ICO", wood(0x5A2018, 0xE86848)}});
}

}  // namespace

void add_weapons(GameFiles& files) {
    put_member(files, kBattleNumbers, 2, {"TOYS.BIN", FileBytes(4 + 84 * sizeof(MapObjectTypeData))});
    put_member(files, kBattleNumbers, 3, {"WEAPONS.BIN", make_weapons()});
    put_member(files, kBattleNumbers, 4, {"SHOTS.BIN", make_shots()});
    constexpr u32 kFiles = 557;
    files[kFiles] = make_popgun();
}
