// The mission screen's places without its files: where the battle's code was lies that of the mission screen, and the
// tests make missions and models.
#pragma once
#include "mission_screen/loading.h"
#include "mission_screen/location_models.h"
#include "mission_screen/locations.h"
#include "mission_screen/markers.h"
#include "mission_screen/scene.h"
#include "mission_screen/screen.h"
#include "sys/players.h"
#include "tests/recompiled/drawing_fixture.h"

struct MissionFixture : DrawingFixture {
    const Ptr<PlayerRecord> player = sys_player_current();

    MissionFixture() {
        const CodeImage& battle = code_images[kGame];
        std::memset(memory.at(battle.start), 0, battle.end - battle.start);
        disc_data_lay(kRot);
        rot_location_models_pool_init(kMostLocationModels);
        rot_markers_pool_init(kMostMarkers);
        rot_scene->turn_step = 256;
        *spring_damping = 4;
        *spring_stiffness = 1;
        sys_player_record_init(player);
        *missions = make<RotMission>(kLocations * kMissionsOfLocation);
        for (u32 i = 0; i < kLocations; ++i) {
            const Ptr<RotLocation> location = rot_location_construct(rot_locations + i);
            location->number = u16(i);
            location->model_def = make<RotModelDef>();
            location->mission_count = kMissionsOfLocation;
            for (u32 slot = 0; slot < kMissionsOfLocation; ++slot) {
                const Ptr<RotMission> mission = *missions + kMissionsOfLocation * i + slot;
                mission->level = 0xFFFF;
                mission->unlock_bit = -1;
                location->missions[slot] = mission;
            }
        }
        rot_scene->location = rot_locations;
    }

    static RotMission& add_mission(u32 location, u32 slot, RotMissionKind kind = kOrdinaryMission) {
        RotMission& mission = *rot_locations[location].missions[slot];
        mission.kind = kind;
        return mission;
    }
};
