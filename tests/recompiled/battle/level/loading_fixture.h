// What a battle loads from its disc: a test puts files on one, and the engine finds them as at the start of a match.
#pragma once
#include "battle/models/models.h"
#include "battle/models/poses.h"
#include "battle/objects/pools.h"
#include "game_disc/files/model.h"
#include "game_disc/files/picture.h"
#include "levels/bind.h"
#include "sys/files.h"
#include "tests/recompiled/game_disc.h"
#include "tests/recompiled/screen_fixture.h"

struct LoadingFixture : ScreenFixture {
    using Bytes = std::vector<u8>;
    GameDisc disc;

    void insert() {
        disc.insert();
        disc_data_lay(kEng);
        disc_data_lay(kGame);
        eng_pool_arena_create(12000);
        eng_model_handles_init();
        sys_file_init(cpu, {0x80038F90});
    }

    static Bytes archive(const std::vector<PackageFile>& files) { return bind_write(files); }
    static Bytes picture(int size = 32) { return Picture(size, size, {0x808080}).tim(); }
    static Bytes model(const std::string& name, const std::string& texture = "PLANKS") {
        ModelMaker maker(name);
        maker.node("BODY", texture).box({-100, -200, -100}, {100, 0, 100}, {0, 0, 31, 31});
        return maker.file();
    }
    static std::string name_of(Ptr<ModelSet> model) { return model ? letters({model.address}) : ""; }
};
