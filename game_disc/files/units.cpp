// Kinds of units: what they can do, and what they look like.
#include "game_disc/files/figure.h"
#include "game_disc/files/files.h"
#include "game_disc/files/motions.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/record.h"

#include "battle/units/types.h"

namespace {

struct Kind {
    UnitKindNumber number;
    const char* name;
    u32 wood;  // 0xRRGGBB
    Hat hat;
    u32 strength, speed;  // world units a frame
    s32 weapon;           // -1: its fists
    u32 first_side = 0;   // in whose colours it comes when the game does not choose any
};
constexpr Kind kKinds[] = {
    {kFighter, "SPRIG", 0xE0B078, Hat::kAcorn, 100, 28, kPopgun},
    {kKindOfDeathmatch, "TWIG", 0xB88858, Hat::kStraw, 100, 28, -1},
    {kKindOfLessons, "GUEST", 0x98603C, Hat::kAcorn, 100, 28, -1, 1},
};

const Kind* kind_of(u32 number) {
    for (const Kind& kind : kKinds)
        if (kind.number == number) return &kind;
    return nullptr;
}

void fill(UnitTypeData& stats, const Kind& kind) {
    constexpr u32 kOne = 4096;
    stats.strength = kind.strength;
    stats.walking_speed = kind.speed;
    stats.loaded_speed = kind.speed * 3 / 4;
    stats.heavy_speed = kind.speed / 2;
    stats.jump_speed = u32(-104);
    stats.acceleration = stats.drag = 192;
    stats.turn_rate = 256;
    stats.hit_strength = 10;
    stats.aim_turn = stats.aim_arc = stats.insulation = kOne;
    stats.look_distance = 2048;
    stats.weapon = kind.weapon;
}

FileBytes make_numbers() {
    FileBytes file;
    put_words(file, {kAllKinds});
    for (u32 number = 0; number < kAllKinds; ++number)
        put_record<UnitTypeData>(file, [&](UnitTypeData& stats) {
            stats.weapon = stats.carrier = stats.icon_kind = stats.model_number = -1;
            if (const Kind* kind = kind_of(number)) fill(stats, *kind);
        });
    return file;
}

FileBytes make_kind(const Kind& kind) {
    const std::string name = kind.name;
    std::vector<PackageFile> members = figure_materials();
    members.push_back({name + ".TIM", figure_paint(kind.wood, kind.first_side)});
    members.push_back({name + ".LOD", figure_model(name, name, kind.hat)});
    members.push_back({name + ".PAD", figure_motions()});
    members.push_back({name + "I.ICO", figure_icon(kind.wood)});
    return bind_write(members);
}

}  // namespace

void add_units(GameFiles& files) {
    put_member(files, kBattleNumbers, 1, {"UNITS.BIN", make_numbers()});
    put_member(files, kBattleNumbers, 5, {"MOTIONS.BIN", figure_motion_table()});
    for (const Kind& kind : kKinds) files[(kind.number < 36 ? 503 : 495) + kind.number] = make_kind(kind);
}
