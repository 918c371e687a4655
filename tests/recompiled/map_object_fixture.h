// A battle with map objects: their numbers as the disc has them, their models, and room for 18 of them.
#pragma once
#include "battle/level/map.h"
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/types.h"
#include "battle/models/models.h"
#include "battle/models/poses.h"
#include "game_disc/files/model.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

struct MapObjectFixture : UnitFixture {
    const Ptr<MapObjectTable> table = make<MapObjectTable>();

    MapObjectFixture() {
        match_settings->players = 1;
        match_settings->level = 1;
        eng_model_index_create(kCategoryMapObject, 84);
        for (MapObjectTypeData& data : table->types) {
            data.kind = kKindCar;
            data.weapon = data.second_weapon = data.other_weapon = -1;
            data.strength = 100;
            data.burning_point = 100;
        }
    }

    // Its nodes are boxes with a half of 50, each with a name and a place.
    using Node = std::pair<const char*, Corner>;
    void give_model(u32 id, std::initializer_list<Node> nodes) {
        ModelMaker maker("MODEL");
        for (const auto& [name, place] : nodes) maker.node(name, "NONE", place).box({-50, -50, -50}, {50, 50, 50}, {});
        const std::vector<u8> file = maker.file();
        const Ptr<ModelFile> copy{make<Ram<u32>>(u32(file.size() + 3) / 4).address};
        std::memcpy(memory.at(copy.address), file.data(), file.size());
        model_numbers[kCategoryMapObject][id] = u16(eng_model_register(eng_model_build(cpu, copy, 0, 0)));
    }

    // The level's map names them.
    void build_types(std::initializer_list<u16> ids) {
        *map_object_spawns = make<MapObjectSpawn>(u32(ids.size()));
        *map_object_spawn_count = u32(ids.size());
        for (u32 i = 0; i < ids.size(); ++i) (*map_object_spawns)[i].id = ids.begin()[i];
        game_map_object_types_build(table);
        for (const u16 id : ids) game_map_object_type(id)->is_loaded = 1;
        game_map_object_types_measure(cpu);
    }
};
