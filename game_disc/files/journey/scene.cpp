// Where the journey's places and missions stand, and from where they are seen.
#include "game_disc/files/files.h"
#include "game_disc/files/journey/journey.h"
#include "game_disc/files/record.h"

#include "mission_screen/loading.h"

namespace {

constexpr u16 kPlaces = 8, kSlots = 6;
enum Place : u16 { kTable = 0, kShelf = 1, kLamp = 7 };  // the last one hangs above the ring of the others

// --- The camera ------------------------------------------------------------------------------------------

// It looks back from behind the place in front.
FileBytes views() {
    FileBytes file;
    put_record<RotViewFile>(file, [](RotViewFile& view) {
        view.views[0].position.set(0, -1000, 7650);
        view.views[1].position.set(0, -9704, 3300);
        for (RotCamera& camera : view.views) camera.angles.set(-200, 2048, 0);
    });
    return file;
}

// --- Places ----------------------------------------------------------------------------------------------

// Each has a number for its model, motion, name and colours.
FileBytes table_of_places() {
    FileBytes file;
    put_words(file, {kPlaces << 16});
    for (u16 place = 0; place < kPlaces; ++place)
        put_record<RotModelDefData>(file, [=](RotModelDefData& look) {
            look.number = place == kShelf ? 1 : place == kLamp ? 2 : 0;
        });
    return file;
}

// --- Missions --------------------------------------------------------------------------------------------

constexpr s16 kAlwaysOpen = -1;
struct Marker {
    Place place;
    u16 slot;
    JourneyLevel level;
    s16 award;  // that opens it
    s16 x, z;   // from the middle of the place
    s16 drop;   // from how high it falls
};
constexpr Marker kMarkers[] = {
    {kTable, 0, kLanterns, kAlwaysOpen, 0, 704, 600},         {kTable, 1, kLessons, kAlwaysOpen, -610, -352, 900},
    {kTable, 2, kTwoBeacons, kOpensBeacons, 610, -352, 1200}, {kShelf, 0, kTeaParty, kOpensShelf, 0, 704, 600},
    {kShelf, 1, kThreeMinutes, kOpensShelf, 0, -704, 900},    {kShelf, 2, kTheOven, kOpensShelf, 610, 352, 1200},
    {kShelf, 3, kTheCleaner, kOpensShelf, -610, 352, 900},    {kShelf, 4, kTheGoose, kOpensShelf, 610, -352, 900},
    {kLamp, 0, kUnderTheLamp, kOpensLamp, 0, 704, 600},       {kLamp, 1, kTheKing, kOpensKing, 0, -704, 900},
};

FileBytes table_of_missions() {
    constexpr u16 kNoLevel = 0xFFFF;  // an empty place would count as the first level else
    FileBytes file;
    put_words(file, {kPlaces * kSlots << 16});
    for (u16 number = 0; number < kPlaces * kSlots; ++number)
        put_record<RotMissionData>(file, [=](RotMissionData& mission) {
            mission.level = kNoLevel;
            for (const Marker& marker : kMarkers) {
                if (marker.place * kSlots + marker.slot != number) continue;
                mission.kind = marker.level == kLessons ? kTrainingMission : kOrdinaryMission;
                mission.level = marker.level;
                mission.unlock_bit = marker.award;
                mission.place.set(marker.x, 0, marker.z);
                mission.drop_height = marker.drop;
            }
        });
    return file;
}

}  // namespace

void add_journey_scene(GameFiles& files) {
    files[753] = bind_write(std::vector<PackageFile>{
        {"VIEWS.BIN", views()}, {"PLACES.BIN", table_of_places()}, {"MISSIONS.BIN", table_of_missions()}});
}
