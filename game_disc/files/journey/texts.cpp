// What stands on the journey's screen: names, results, lessons, notes. Each set is one text whose pieces end with "#";
// all but the first begin with "=".
#include "game_disc/files/files.h"
#include "game_disc/files/journey/journey.h"

#include <map>

namespace {

using Texts = std::map<std::size_t, std::string>;

FileBytes pieces(const Texts& texts) {
    std::string all;
    for (std::size_t i = 0; i <= texts.rbegin()->first; ++i) {
        const auto text = texts.find(i);
        all += (i ? "=" : "") + (text == texts.end() ? std::string() : text->second) + "#";
    }
    FileBytes file(all.begin(), all.end());
    file.push_back(0);
    file.resize((file.size() + 3) / 4 * 4);
    return file;
}

// In the middle of the screen: arrows and buttons are at both sides.
FileBytes centred_pieces(Texts texts) {
    for (auto& [number, text] : texts) text = "_C" + text;
    return pieces(texts);
}

// By level, then places.
FileBytes names() {
    constexpr std::size_t kFirstPlace = 36;
    Texts texts = {{kLessons, "Lessons"},
                   {kFirstPlace, "The garden table"},
                   {kFirstPlace + 1, "The kitchen shelf"},
                   {kFirstPlace + 2, "The lamp"}};
    for (const Mission& mission : kMissions) texts[mission.level] = mission.name;
    return centred_pieces(texts);
}

// What a mission's last battle has said, and what the player's record says of others.
FileBytes results() {
    constexpr std::size_t kFirstMission = 3;
    Texts texts = {{0, "Not won yet"},
                   {1, "Won"},
                   {2, "Won, and more than that"},
                   {20, "Not this time."},
                   {23, "The whole journey is won!"},
                   {24, "The whole journey is won!"}};
    for (std::size_t i = 0; i < std::size(kMissions); ++i) texts[kFirstMission + i] = kMissions[i].won;
    return pieces(texts);
}

FileBytes lessons() {
    const std::string locked = "Not open yet";
    Texts texts = {{0, "Lessons"}, {1, locked}, {2, "Walk, lift, shoot"}, {3, "Build a tower"}, {4, "Ride"}};
    for (std::size_t i = 5; i <= 10; ++i) texts[i] = locked;
    return centred_pieces(texts);
}

FileBytes notes() {
    Texts texts;
    for (std::size_t i = 0; i < std::size(kMissions); ++i) {
        texts[i] = kMissions[i].gain;
        texts[std::size(kMissions) + i] = kMissions[i].mastered;
    }
    return pieces(texts);
}

// The title, then in the order of the icons.
FileBytes captions() {
    return centred_pieces({{0, "Notes"},
                           {1, "Rivals toppled"},
                           {2, "Giants toppled"},
                           {3, "Save the journey"},
                           {4, "Own figures lost"},
                           {5, "Houses broken"},
                           {6, "Crockery and plants broken"}});
}

FileBytes archive(const FileBytes& text, std::size_t member = 0) {
    return bind_write(std::vector<PackageFile>(member + 1, {"TEXTS.TXT", text}));
}

}  // namespace

void add_journey_texts(GameFiles& files) {
    constexpr std::size_t kPlaceOfResults = 5;
    files[759] = archive(names());
    files[760] = archive(results(), kPlaceOfResults);
    files[761] = archive(lessons());
    files[762] = archive(notes());
    files[763] = archive(captions());
}
