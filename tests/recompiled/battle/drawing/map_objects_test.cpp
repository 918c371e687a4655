// Map objects and scenery as they are drawn.
#include "battle/blocks/team_base.h"
#include "battle/drawing/polygons.h"
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/match/match.h"
#include "battle/match/player.h"
#include "battle/objects/motion.h"
#include "battle/objects/scenery.h"
#include "tests/recompiled/drawing_fixture.h"

namespace {

using Numbers = std::vector<u32>;
constexpr u32 kTranslucent = 0x3E;

// Both fixtures below build on this: look() runs the drawer at an address and keeps its answer in
// now_changed until the next look, and middle_of() finds a node in the packets by its palette.
struct DrawnMap : DrawingFixture {
    u32 now_changed = 0;

    std::vector<Packet> look(u32 drawer, Ptr<WorldObject> first) {
        return drawn([&] { now_changed = call_at<u32>(cpu, drawer, first, kAllChanged); });
    }
    // Averages x over the corners of all quads with this palette, measured from the middle of the
    // screen. Words 2, 5, 8 and 11 are corners just in shaded textured quads, which spend three
    // words on each.
    static s32 middle_of(const std::vector<Packet>& list, u32 palette) {
        s32 sum = 0, count = 0;
        for (const Packet packet : list)
            if (packet[3] >> 16 == palette)
                for (const u32 word : {2, 5, 8, 11}) sum += s16(packet[word]) - kWidth / 2, ++count;
        return count ? sum / count : -1000;
    }
};

// One block of memory serves as walker, car, tank and helicopter; tests change its kind and view
// it as another type. The palettes of the ten nodes equal their numbers, so a list of palettes
// tells which nodes were drawn.
struct DrawnMapObjects : DrawnMap {
    const Ptr<Walker> object = make<Walker>();  // as large as any
    const Ptr<MapObjectType> type = make<MapObjectType>();
    const Ptr<ModelPart> part;

    // The comma puts the model into the object before model_part() asks for its part. This relies
    // on object being declared before part, as members are initialised in that order.
    DrawnMapObjects() : part((object->model = make_model(10), model_part(object->model))) {
        *viewing_player = make<MatchPlayer>();
        object->object_flags = kObjectIsDrawn;
        object->position.set(0, 0, 4000);
        object->matrix.set_identity();
        object->vtable = make_object(kCategoryMapObject)->vtable;
        object->map_edge = 1;  // no shadow
        object->type = type;
        // 0 is a valid node number, so -1 has to stand for no node. A test then sets just the
        // nodes it is about.
        for (Ram<s16>* node :
             {type->track_nodes, type->track_nodes + 1, type->wheel_nodes, type->wheel_nodes + 1, type->wheel_nodes + 2,
              type->wheel_nodes + 3, &type->turret_node, &type->other_steered_node})
            *node = -1;
        // Part i stands 100 * i to the side, so a place on the screen tells how far it moved: part
        // 8 is at 800 * kDistance / 4000.
        for (u32 i = 0; i < 12; ++i) {
            object->parts[i].rotation.set_identity();
            object->parts[i].x = s32(100 * i);
        }
    }
    std::vector<Packet> look() { return DrawnMap::look(0x8009796C, object); }
};

TEST_F(DrawnMapObjects, WalkersCarryTheirDriver) {
    object->kind = kKindWalker;
    object->walk.rise_time = -1;
    const Ptr<Unit> driver = make_unit();
    driver->model = make_model(1);
    driver->shown_palette_row = 2;
    object->driver = driver;
    object->parts[0].rotation.rows[0].set(-4096, 0, 0);
    profile->model_number = -1;
    match_settings->variant = 7;
    // Node 9 is left out while rise_time is -1. The driver is 128: palette 0 of his only node,
    // moved by two rows of 64.
    EXPECT_EQ(palettes(look()), (Numbers{0, 1, 2, 3, 4, 5, 6, 7, 8, 128})) << "the arm is down, the driver in blue";
    object->walk.rise_time = 1;
    EXPECT_EQ(palettes(look(), kTranslucent), (Numbers{9}));
    object->walk.rise_time = 0;
    EXPECT_TRUE(palettes(look(), kTranslucent).empty());
    EXPECT_NEAR(middle_of(look(), 8), 800 * kDistance / 4000, 2);
    object->walk.is_striking = 1;
    EXPECT_EQ(palettes(look(), kTranslucent), (Numbers{9})) << "the trail of the blow";
    // Node 9 was drawn translucent, but the command byte must not stay in the model's own node, or
    // it would still be there for the next drawing.
    EXPECT_EQ(part->nodes[9].colour >> 24, 0u);
}

TEST_F(DrawnMapObjects, VehiclesTurnWhatMoves) {
    object->kind = kKindCar;
    type->wheel_nodes[0] = 4;
    type->turret_node = 6;
    const Ptr<Car> car = object.as<Car>();
    car->steering = 512;
    car->recoil.set(200, 0, 0);
    object->shown_palette_row = 1;
    const auto list = look();
    EXPECT_EQ(palettes(list), (Numbers{64, 65, 66, 67, 68, 69, 70, 71, 72, 73}));
    // Parts 6 and 7 start from 600 and 700. With a recoil of 200 they are expected at 560 and 420,
    // so they do not move by the same amount.
    EXPECT_NEAR(middle_of(list, 64 + 6), 560 * kDistance / 4000, 3) << "with the recoil";
    EXPECT_NEAR(middle_of(list, 64 + 7), 420 * kDistance / 4000, 3);
    const auto faces = [&](u32 node) {
        return std::ranges::count_if(list, [=](Packet p) { return p[3] >> 16 == 64 + node; });
    };
    EXPECT_GT(faces(4), 1) << "one sees two sides of a steered wheel";
    // Drawn with palette 68, the node still holds 4. If the row stayed in it, the next drawing
    // would add 64 again.
    EXPECT_EQ(part->nodes[4].palette, 4);

    object->kind = kKindTank;
    const Ptr<Tank> tank = object.as<Tank>();
    type->track_nodes[0] = 2;
    type->track_uvs[0] = 100;
    // The pictures follow 7 - way / 20, wrapped to 0 to 7: 59 / 20 is 2 and gives 5, while -20
    // gives 8 and so 0. Division cuts towards zero, which is why -19 and 19 show the same picture.
    for (const auto& [way, picture] :
         {std::pair(-19, 7), std::pair(19, 7), std::pair(20, 6), std::pair(59, 5), std::pair(-20, 0)}) {
        tank->track_ways[0] = s16(way);
        look();
        EXPECT_EQ(part->nodes[2].uv, 100 + picture) << way;
    }

    object->kind = kKindNone;
    object->shown_palette_row = 0;
    EXPECT_EQ(palettes(look()), (Numbers{0, 1, 2, 4, 6, 7, 8, 9})) << "nobody is in it";

    object->type_number = 10;
    object->kind = kKindHelicopter;
    // Counts the unshaded textured quads, opaque ones (0x2C) first and translucent ones (0x2E)
    // second. The rotor changes from one to the other at a speed of 500.
    const auto with_rotor = [&](s16 speed) {
        object->rotor_speed = u16(speed);
        const auto packets = look();
        return std::pair(palettes(packets, 0x2C).size(), palettes(packets, 0x2E).size());
    };
    EXPECT_EQ(with_rotor(499), std::pair(std::size_t(1), std::size_t(0)));
    EXPECT_EQ(with_rotor(500), std::pair(std::size_t(0), std::size_t(1)));
}

// --- Scenery -----------------------------------------------------------------------------------------

struct DrawnScenery : DrawnMap {
    const Ptr<Scenery> object = make<Scenery>();

    DrawnScenery() {
        object->model = make_model(5);
        object->object_flags = kObjectIsDrawn;
        object->position.set(0, 0, 3000);
        object->matrix.set_identity();
        object->shown_palette_row = 2;
        // Each node allows its palette to be shifted, so it depends on the flags given to look()
        // whether row 2 is applied.
        for (u32 i = 0; i < 5; ++i) model_part(object->model)->nodes[i].shifts_palette = 1;
    }
    std::vector<Packet> look(u32 flags) {
        object->flags = flags;
        return DrawnMap::look(0x80098578, object);
    }
};

TEST_F(DrawnScenery, WearsColoursFliesFlagsAndCarriesCubes) {
    EXPECT_EQ(palettes(look(0)), (Numbers{0, 1, 2, 3, 4}));
    EXPECT_EQ(palettes(look(kSceneryIsBuilding)), (Numbers{128, 129, 130, 131, 132}));
    // Tells the flag's quads by their length: the top byte of word 0 counts the words that follow,
    // and four colours with four corners and no texture make 8.
    const auto flag = [](const std::vector<Packet>& list) {
        return std::ranges::count_if(list, [](Packet p) { return p[0] >> 24 == 8; });
    };
    EXPECT_EQ(flag(look(kSceneryIsFlagPole)), 0) << "it has no base";
    object->base = make<TeamBase>();
    object->base->building = make<Scenery>();
    object->base->building->strength = 100;
    EXPECT_EQ(flag(look(kSceneryIsFlagPole)), 14);
    EXPECT_EQ(model_part(object->model)->nodes[1].palette, 1);

    const auto key = look(kSceneryIsKey);
    EXPECT_EQ(now_changed, u32(kLightsChanged));
    EXPECT_GT(std::ranges::count_if(key, [](Packet p) { return p[2] >> 24 == 0x3A; }), 6) << "a ring";
    const auto cubes = look(kSceneryHasCubes);
    EXPECT_GE(std::ranges::count_if(cubes, [](Packet p) { return p[1] >> 24 == 0x2E; }), 9);
    object->position.z = -4000;
    EXPECT_TRUE(look(0).empty());
}

// The nodes stand 60 apart, so nodes 2, 3 and 4 are at 120, 180 and 240. Node 4 neither turns nor
// slides and has to stay there throughout.
TEST_F(DrawnScenery, TheBaseBuilderOpens) {
    object->turning_nodes[0] = 0;
    object->turning_nodes[1] = 1;
    object->sliding_nodes[0] = 2;
    object->sliding_nodes[1] = 3;
    const auto place = [&](u32 node) { return middle_of(look(kSceneryIsBuilder), node); };
    const auto on_screen = [](s32 x) { return x * kDistance / 3000; };
    EXPECT_NEAR(place(2), on_screen(120), 3);
    EXPECT_NEAR(place(3), on_screen(180), 3);
    // The charge pushes the sliding nodes 200 apart each, to -80 and 380. The beam is an angle
    // with 4096 to a full turn, so 1024 swings node 1 from 60 at the side to x = 0.
    object->charge = 200;
    object->beam = 1024;
    EXPECT_NEAR(place(2), on_screen(120 - 200), 3);
    EXPECT_NEAR(place(3), on_screen(180 + 200), 3);
    EXPECT_NEAR(place(1), 0, 3) << "it stands above the middle now";
    EXPECT_NEAR(place(4), on_screen(240), 3);
    EXPECT_EQ(now_changed, u32(kAllChanged));
}

}  // namespace
