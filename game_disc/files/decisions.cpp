// What computer players think: how they rate what they could do, the tasks that it takes, and which of them they choose
// from in which state.
#include "game_disc/files/files.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/record.h"

#include "game/scoring/trees.h"
#include "game/tasks/tasks.h"
#include "game/units/minds.h"

namespace {

// --- Ratings -----------------------------------------------------------------------------------------------

enum Measure : u32 {
    kAlwaysFifty = 9,
    kNearestEnemy = 12,  // distances are squared
    kBlocksInHand = 21,
    kSeat = 22,  // 0: on foot
    kWantedBlock = 26,
    kSinceLastTry = 27,  // milliseconds
    kSinceBoarding = 28,
    kSinceGettingOut = 30,
    kWantedVehicle = 50,
    kDriversSeatIsFree = 51,
    kLooseBlocks = 64,
    kUntilExplosion = 93,  // frames
    kLeastOf = 1001,  // other ratings
    kMostOf
};
enum Rating : u16 {
    kEnemyIsNear,
    kBlockIsAhead,
    kCarriesBlock,
    kBlocksLieAround,
    kHasNoBlock,
    kThereAreBlocks,
    kIsNotTrying,
    kBlockIsNear,
    kTriedLongAgo,
    kAnything,
    kMeetsEnemy,
    kVehicleWaits,
    kRides,
    kMustGetOut,
    kIsOnFoot,
    kVehicleIsNear,
    kVehicleIsFree,
    kHasWalkedLong,
    kIsAboard,
    kIsTiredOfIt,
    kHasRiddenLong,
    kVehicleBurns,
    kRatings
};

struct Point {
    u32 input, score;
};
struct RatingRule {
    Measure measure;
    std::vector<Point> curve;  // straight lines between the points
    std::vector<u16> parts;
};
constexpr u32 square(u32 distance) { return distance * distance; }

// In the order of the ratings. 75 is enough to begin something else, 25 when nothing is being done.
const RatingRule kRules[kRatings] = {
    {kNearestEnemy, {{0, 0}, {1, 100}, {square(2048), 100}, {square(2048) + 1, 0}}, {}},
    {kLeastOf, {}, {kBlockIsNear, kTriedLongAgo}},
    {kBlocksInHand, {{0, 0}, {1, 90}}, {}},
    {kLeastOf, {}, {kHasNoBlock, kThereAreBlocks, kIsNotTrying, kIsOnFoot}},
    {kBlocksInHand, {{0, 80}, {1, 0}}, {}},
    {kLooseBlocks, {{0, 0}, {1, 80}}, {}},
    {kSinceLastTry, {{0, 0}, {400, 0}, {401, 80}}, {}},
    {kWantedBlock, {{0, 0}, {1, 95}, {square(448), 95}, {square(448) + 1, 0}}, {}},
    {kSinceLastTry, {{0, 0}, {1000, 0}, {1001, 95}}, {}},
    {kAlwaysFifty, {}, {}},
    {kLeastOf, {}, {kEnemyIsNear, kIsOnFoot}},
    {kLeastOf, {}, {kVehicleIsNear, kVehicleIsFree, kHasWalkedLong, kHasNoBlock, kIsOnFoot}},
    {kSeat, {{0, 0}, {1, 97}}, {}},
    {kLeastOf, {}, {kIsAboard, kIsTiredOfIt}},
    {kSeat, {{0, 100}, {1, 0}}, {}},
    {kWantedVehicle, {{0, 0}, {1, 85}, {square(4000), 85}, {square(4000) + 1, 0}}, {}},
    {kDriversSeatIsFree, {{0, 0}, {1, 100}}, {}},
    {kSinceGettingOut, {{0, 100}, {1, 0}, {15000, 0}, {15001, 100}}, {}},
    {kSeat, {{0, 0}, {1, 100}}, {}},
    {kMostOf, {}, {kHasRiddenLong, kVehicleBurns}},
    {kSinceBoarding, {{0, 0}, {30000, 0}, {30001, 100}}, {}},
    {kUntilExplosion, {{0, 100}, {60, 100}, {61, 0}}, {}},
};

FileBytes make_ratings() {
    FileBytes lists, nodes, file;
    u32 points = 0, parts = 0;
    for (const RatingRule& rule : kRules) {
        for (const Point& point : rule.curve) put_words(lists, {point.input, point.score});
        for (const u16 part : rule.parts) put_words(lists, {part});
        put_record<ScoringNodeData>(nodes, [&](ScoringNodeData& node) {
            node.id = rule.measure;
            node.count = u32(rule.curve.size() + rule.parts.size());
        });
        points += u32(rule.curve.size());
        parts += u32(rule.parts.size());
    }
    put_words(file, {kRatings, points, parts});
    file.insert(file.end(), lists.begin(), lists.end());
    file.insert(file.end(), nodes.begin(), nodes.end());
    return file;
}

// --- Tasks ---------------------------------------------------------------------------------------------------

// A task's number chooses its class, its id what it does. The game also asks for many of them by itself.
enum TaskNumber : u16 {
    kDoesNothing = 5,
    kTravels = 19,
    kUsesBlock = 2,
    kChoosesBlock = 3,
    kBuilds = 4,
    kChoosesPoint = 6
};
struct SingleTask {
    u16 entry, id, number;
};
constexpr SingleTask kSingleTasks[] = {
    {0, 0, 0},
    {1, 1, kTravels},
    {45, 45, kUsesBlock},
    {46, 46, kUsesBlock},
    {47, 47, kUsesBlock},
    {48, 48, kUsesBlock},
    {55, 55, kChoosesBlock},
    {72, 72, kBuilds},
    {77, 77, 3},
    {92, 92, 92},
    {98, 1, kTravels},
    {102, 102, 102},
    {106, 1, kTravels},
    {107, 107, kTravels},
    {109, 109, 109},
    {122, 122, 204},
    {128, 128, 204},
    {129, 129, 204},
    {134, 134, kTravels},
    {136, 136, 183},
    {183, 183, 183},
    {194, 194, 217},
    {214, 214, 112},
    {215, 215, 208},
    {217, 217, 208},
    {218, 218, 207},
    {219, 219, 209},
    {220, 220, 114},
    {221, 221, 115},
    {226, 226, 226},
    {433, 433, 37},
    {438, 438, 37},
    {492, 492, kChoosesPoint},
    {595, 595, 71},
    {598, 598, 51},
    {613, 613, 12},
    {639, 639, 222},
    {655, 110, kTravels},
    {656, 656, kTravels},
    {657, 657, 41},
};

// What units decide for: single tasks, one after the other.
enum Plan : u16 {
    kAttack = 700,
    kFetchBlock,
    kBringBlock,
    kWalkAround,
    kTakeBlock,
    kBoard,
    kChase,
    kGetOut,
    kTaskEntries
};
const std::vector<u16> kSteps[] = {
    {92, 655, 183, 102},         // choose the nearest enemy, come within reach, turn, fire
    {613, 55, 45},               // choose the nearest free vehicle and the nearest loose block, walk to that
    {72, 46, 134, 226, 77, 47},  // what is built, where, go there, turn, forget the block, put it down
    {613, 492, 134},             // choose the nearest free vehicle and a point, walk there
    {6, 48},                     // note the time, take the block
    {7, 107, 109},               // note the time, walk to the driver's seat, get in
    {92, 220, 433, 194},         // choose the nearest enemy, drive within reach, aim, fire
    {8, 214},                    // note the time, get out
};

FileBytes make_tasks() {
    FileBytes steps, entries, file;
    u32 count = 0;
    for (u16 entry = 0; entry < kTaskEntries; ++entry)
        put_record<TaskEntryData>(entries, [&](TaskEntryData& task) {
            task.id = entry;
            task.number = kDoesNothing;
            for (const SingleTask& single : kSingleTasks)
                if (single.entry == entry) task.id = single.id, task.number = single.number;
            if (entry < kAttack) return;
            task.number = 0;
            for (const u16 step : kSteps[entry - kAttack]) put_words(steps, {step});
            task.child_count = u32(kSteps[entry - kAttack].size());
            count += task.child_count;
        });
    put_words(file, {kTaskEntries, count});
    file.insert(file.end(), steps.begin(), steps.end());
    file.insert(file.end(), entries.begin(), entries.end());
    return file;
}

// --- Choices -------------------------------------------------------------------------------------------------

struct Choice {
    Rating rating;
    Plan plan;
};
constexpr Choice kChoices[] = {{kMustGetOut, kGetOut},
                               {kMeetsEnemy, kAttack},
                               {kRides, kChase},
                               {kVehicleWaits, kBoard},
                               {kBlockIsAhead, kTakeBlock},
                               {kCarriesBlock, kBringBlock},
                               {kBlocksLieAround, kFetchBlock},
                               {kAnything, kWalkAround}};

// The game puts units into these states: at first, thrown off, by crates, after the battle, played by a human, with a
// time bomb, knocked down.
FileBytes make_choices() {
    constexpr u16 kStates = 10, kBattleIsOver = 4, kPlayedByHuman = 5;
    const auto decides = [](u16 state) { return state != kBattleIsOver && state != kPlayedByHuman; };
    FileBytes choices, states, file;
    u32 count = 0;
    for (u16 state = 0; state < kStates; ++state) {
        for (const Choice& choice : kChoices)
            if (decides(state))
                put_record<DecisionChoiceData>(choices, [&](DecisionChoiceData& data) {
                    data.node = choice.rating;
                    data.task = choice.plan;
                    ++count;
                });
        put_record<DecisionRecordData>(states, [&](DecisionRecordData& record) {
            record.id = state;
            record.choice_count = decides(state) ? u32(std::size(kChoices)) : 0;
        });
    }
    put_record<DecisionBankFile>(file, [&](DecisionBankFile& bank) {
        bank.record_count = kStates;
        bank.choice_count = count;
    });
    file.insert(file.end(), choices.begin(), choices.end());
    file.insert(file.end(), states.begin(), states.end());
    return file;
}

}  // namespace

void add_decisions(GameFiles& files) {
    put_member(files, kBattleData, 2, {"RATINGS.BIN", make_ratings()});
    put_member(files, kBattleData, 4, {"TASKS.BIN", make_tasks()});

    constexpr u32 kFirstFile = 457, kBombBattles = 456;
    std::vector<PackageFile> kinds;  // they all think alike
    for (u32 kind = 0; kind < kAllKinds; ++kind)
        kinds.push_back({kind ? "KIND" + std::to_string(kind) + ".BIN" : "STCOMMANDO.BIN", make_choices()});
    const FileBytes file = bind_write(kinds);
    for (u32 level = 0; level < kAllLevels; ++level) files[kFirstFile + level] = file;
    files[kBombBattles] = bind_write(std::vector<PackageFile>(kinds.begin(), kinds.begin() + 2));
}
