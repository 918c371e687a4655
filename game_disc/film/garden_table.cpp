// The films that play on the garden table: the one that opens the game, and the one that ends the journey.
#include "game_disc/film/score.h"
#include "game_disc/film/stage.h"
#include "game_disc/files/garden.h"
#include "tools/sound/waves.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// --- The set ---------------------------------------------------------------------------------------------------------

constexpr int kShooter = 3, kTarget = 4;  // the popgun is in the hands of the one who stands in front

struct GardenSet {
    Canvas lit{kStageWidth, kStageHeight, 1}, night = lit;  // with the lanterns, and without
    std::vector<FilmPeg> people;

    GardenSet();
    // `lantern` tells how bright each of the seven is.
    template <class Lantern>
    void darken(Canvas&, const FilmView&, const Lantern& lantern) const;
};

GardenSet::GardenSet() {
    paint_garden(lit);
    for (const Person& person : kPeople)
        people.emplace_back(kStageWidth * person.x, kStageHeight * person.y, person.height, person.coat, *person.look);

    // The moon and the stars stay; the table is hardly seen.
    const auto darkened = [&](double x, double y, int left) {
        return mix(0x0A1028, lit.colour(int(x), int(y)), left, 256);
    };
    night.paint(box(-2, -2, kStageWidth + 2, kStageHeight + 2), [&](double x, double y) {
        return darkened(x, y, int(230 - 150 * smooth(y / kStageHeight * 3 - 0.8)));
    });
    for (int i = 0; i < kHungLanterns; ++i) {
        const Spot lantern = garden_lantern(night, i);
        night.paint(oval(lantern.x, lantern.y, kLanternSize * 0.8, kLanternSize * 0.9),
                    [&](double x, double y) { return darkened(x, y, 70); });
    }
}

template <class Lantern>
void GardenSet::darken(Canvas& stage, const FilmView& view, const Lantern& lantern) const {
    const auto light_at = [&](double x) {  // of 256
        const double at = x / kStageWidth * kHungLanterns - 0.5;
        const int left = int(at + 1) - 1;
        const auto of = [&](int number) -> double { return lantern(std::clamp(number, 0, kHungLanterns - 1)); };
        return int(256 * (of(left) + (of(left + 1) - of(left)) * smooth(at - left)));
    };
    stage.paint(box(view.x - 1, view.y - 1, view.x + view.width + 1, view.y + view.height() + 1),
                [&](double x, double y) {
                    const int column = int(x), row = int(y);
                    return mix(night.colour(column, row), stage.colour(column, row), light_at(x), 256);
                });
}

// --- The opening -----------------------------------------------------------------------------------------------------

constexpr int kLampGoesOut = 10, kLanternsGoOn = 18, kPegsLand = 54, kPopgunFires = 90, kCorkHits = 92,
              kLettersLand = 108, kPegsCheer = 128,
              kOpeningStandsStill = 132;  // and is the first picture that the game shows
constexpr int kLanternPace = 4, kPegPace = 6, kLetterPace = 2;
constexpr FilmView kOpeningViews[] = {{0, 0, 84, 320},     {14, 0, 84, 320},    {44, 320, 60, 320},
                                      {62, 120, 168, 416}, {84, 120, 168, 416}, {90, 230, 210, 340},
                                      {98, 230, 210, 340}, {112, 0, 0, 640}};
constexpr Spot kMuzzle = {kStageWidth * kHeldPopgun.x + kHeldPopgun.length / 2, kStageHeight* kHeldPopgun.y};

class Opening {
public:
    Opening();
    MdecEncoder::Pixels frame(int number) const;

private:
    GardenSet set_;
    Canvas end_{kStageWidth, kStageHeight, 1}, title_ = end_, popgun_ = end_;
    std::vector<Shape> letters_;  // where they are in the title

    void add_people(Canvas&, int number) const;
    void add_title(Canvas&, int number) const;
};

// They flare up first.
double flaring_lantern(int age) {
    constexpr double kFlare[] = {0.5, 1.25, 1.12, 1.04};
    return age < 0 ? 0 : age < 4 ? kFlare[age] : 1;
}

// Two jumps from the side, and later a cheer. Who is hit by a cork reels.
Placing peg_in_opening(int number, const FilmPeg& peg, int frame) {
    const int age = frame - kPegsLand - kPegPace * number;
    Placing pose = jumps_in(peg.foot, age, peg.foot.x < kStageWidth / 2);
    if (age < 0) return pose;
    const int cheer = frame - kPegsCheer + kJump + number % 2;
    if (cheer >= 0 && cheer < kJump) pose.up = jump(double(cheer) / kJump, 22 + 8 * (number % 3));
    constexpr int kReels = 26;
    const int hit = frame - kCorkHits;
    if (number == kTarget && hit >= 0 && hit < kReels) {
        const double left = 1 - double(hit) / kReels;
        pose.turn = 0.22 * left * left * tone(hit / 10.0);
    }
    return landed(pose, cheer - kJump);
}

// It knocks at the neighbour of who has shot it, and flies on.
void paint_cork(Canvas& stage, int age) {
    constexpr int kFlight = kCorkHits - kPopgunFires, kGone = 16;
    if (age < 0 || age >= kGone) return;
    if (age < 3) stage.light(kMuzzle.x + 8, kMuzzle.y, 26 - 6 * age, 0xB0A080);
    const double after = age - kFlight;
    const double x = kMuzzle.x + (after < 0 ? 8 + 22 * age : 46 + 5 * after);
    const double y = kMuzzle.y - (after < 0 ? 0 : 24 * after - 1.3 * after * after);
    const double size = after < 0 ? 5 : 5 - 0.25 * after;
    stage.paint(box(x - size, y - size * 0.7, x + size, y + size * 0.7, 2), 0xF0D8A8);
}

std::vector<Shape> letters_of_title(const Canvas& canvas) {
    const auto width = [&](std::string_view text) { return canvas.text_width(text, kTitlePen); };
    const double start = (kStageWidth - width(kTitle)) / 2, space = kTitlePen.gap / 2.0;
    std::vector<Shape> letters;
    for (std::size_t i = 0; i < kTitle.size(); ++i) {
        const double end = start + width(kTitle.substr(0, i + 1)), left = end - width(kTitle.substr(i, 1));
        letters.push_back(box(left - space, 26, end + space, 134));
    }
    return letters;
}

Opening::Opening() {
    paint_popgun(popgun_, kStageWidth * kHeldPopgun.x, kStageHeight * kHeldPopgun.y, kHeldPopgun.length);
    write_title(title_);
    letters_ = letters_of_title(title_);
    end_.copy(set_.lit, 0, 0);
    paint_people(end_);
    write_title(end_);
    write_subtitle(end_);
}

MdecEncoder::Pixels Opening::frame(int number) const {
    const FilmView view = film_view(kOpeningViews, number);
    if (number >= kOpeningStandsStill) return film_pixels(end_, view);
    Canvas stage = set_.lit;
    if (number < kLanternsGoOn + kLanternPace * kHungLanterns)
        set_.darken(stage, view, [=](int i) { return flaring_lantern(number - kLanternsGoOn - kLanternPace * i); });
    if (number < kLampGoesOut) {
        const Spot window = garden_window(stage);
        paint_window(stage, window, 0xFFE08C);
        stage.light(window.x, window.y, 46, 0x705020);
    }
    add_people(stage, number);
    paint_cork(stage, number - kPopgunFires);
    add_title(stage, number);
    return film_pixels(stage, view);
}

// One letter after the other falls into its place.
void Opening::add_title(Canvas& stage, int number) const {
    constexpr int kFall = 5, kWritten = kPegsCheer - 9;
    int age = number - kLettersLand;
    for (const Shape& letter : letters_) {
        if (age < -kFall) return;
        const Placing falling{{(letter.left + letter.right) / 2, 130}, 0, age < 0 ? 6.0 * age * age : 0};
        stage.lay(title_, letter, landed(falling, age));
        age -= kLetterPace;
    }
    if (number > kWritten) write_subtitle(stage, std::min(4 * std::size_t(number - kWritten), kSubtitle.size()));
}

void Opening::add_people(Canvas& stage, int number) const {
    for (int i = 0; i < int(set_.people.size()); ++i) {
        const FilmPeg& peg = set_.people[std::size_t(i)];
        Placing pose = peg_in_opening(i, peg, number);
        peg.show(stage, pose);
        if (i != kShooter || std::abs(pose.right) > kStageWidth) continue;
        const int fired = number - kPopgunFires;
        if (fired >= 0 && fired < 4) pose.right -= 8 - 2 * fired;
        stage.lay(popgun_, box(kMuzzle.x - kHeldPopgun.length - 2, kMuzzle.y - 12, kMuzzle.x + 4, kMuzzle.y + 24),
                  pose);
    }
}

DiscBuilder::Samples opening_sound(int frames) {
    FilmScore score(frames);
    score.play(FilmScore::kBox, kLanternsGoOn, "37acfhj", kLanternPace);
    score.play(FilmScore::kBass, kLanternsGoOn, "308", 3 * kLanternPace);
    score.play(FilmScore::kPegs, kPegsLand, "mjkhj", kPegPace);
    score.play(FilmScore::kBass, kPegsLand, "338a3", kPegPace);
    score.play(FilmScore::kDrums, kPegsLand, "kkkkk", kPegPace);
    score.play(FilmScore::kPegs, kCorkHits, "qomkj", 2);
    score.play(FilmScore::kPegs, kLettersLand, "acefhjk", kLetterPace);
    score.play(FilmScore::kBass, kLettersLand, "a", 1);
    score.play(FilmScore::kDrums, kLettersLand, "ttttttt", kLetterPace);
    score.play(FilmScore::kBox, kPegsCheer, "mjf", 6);
    score.play(FilmScore::kHarp, kPegsCheer, "3afjm", 2);
    score.play(FilmScore::kBass, kPegsCheer, "3", 1);
    score.play(FilmScore::kDrums, kPegsCheer, "k", 1);
    score.crickets({0, 8, 16, 26});
    score.strike(kLampGoesOut, 50, 1800, 900, 0.3, 0.4);
    score.strike(kPopgunFires, 9, 900, 160, 0.12, 0.8);
    score.strike(kCorkHits, 12, 500, 380, 0.1, 0.5);
    return score.samples();
}

// --- The journey's end -----------------------------------------------------------------------------------------------

constexpr int kCrownLands = 16, kAllCheer = 24, kLanternsGoOut = 48, kLastLine = 78, kLastStandsStill = 90;
constexpr std::string_view kWonTable = "The table is ours.";
constexpr FilmView kLastViews[] = {{0, 210, 170, 300}, {20, 210, 170, 300}, {44, 0, 0, 640}};

class LastFilm {
public:
    LastFilm();
    MdecEncoder::Pixels frame(int number) const;

private:
    GardenSet set_;
    Canvas crown_{kStageWidth, kStageHeight, 1};
    Spot head_;

    void add_people(Canvas&, int number) const;
};

constexpr double kCrown = 17;  // half as wide

LastFilm::LastFilm() {
    const FilmPeg& king = set_.people[kShooter];
    head_ = {king.foot.x, king.foot.y - king.height * 0.97};
    const auto gold = [&](double x, double y) {
        return mix(mix(0xFFF4A8, 0xE08818, int(y - head_.y + 18), 22), 0x6A3808, int(std::abs(x - head_.x)), 44);
    };
    crown_.paint(box(head_.x - kCrown, head_.y - 7, head_.x + kCrown, head_.y + 2, 2), gold);
    for (const double at : {-1.0, 0.0, 1.0}) {
        const double x = head_.x + at * (kCrown - 5);
        crown_.paint(convex({{x, head_.y - 18}, {x + 6, head_.y - 5}, {x - 6, head_.y - 5}}), gold);
        crown_.paint(circle(x, head_.y - 18, 2.4), 0xD82838);
    }
}

// Everybody but the new king, whom it surprises, jumps for joy; then they stand and look.
void LastFilm::add_people(Canvas& stage, int number) const {
    constexpr int kJumps = 3;
    for (int i = 0; i < int(set_.people.size()); ++i) {
        const FilmPeg& peg = set_.people[std::size_t(i)];
        Placing pose{peg.foot};
        const int cheer = number - kAllCheer - i;
        if (cheer >= 0 && cheer < kJump * kJumps) pose.up = jump(cheer % kJump / double(kJump), 20 + 6 * (i % 3));
        if (i == kShooter) pose = landed(pose, number - kCrownLands);
        else pose = landed(pose, cheer - kJump * kJumps);
        peg.show(stage, pose);
        if (i != kShooter) continue;
        const int left = kCrownLands - number;
        if (left > 0) pose.up += 1.4 * left * left, pose.turn = left / 24.0;
        Placing worn = pose;
        if (left > 0) worn.foot = {head_.x, head_.y - 6};  // it turns around itself
        stage.lay(crown_, box(head_.x - kCrown - 3, head_.y - 22, head_.x + kCrown + 3, head_.y + 4), worn);
    }
}

MdecEncoder::Pixels LastFilm::frame(int number) const {
    number = std::min(number, kLastStandsStill);
    const FilmView view = film_view(kLastViews, number);
    Canvas stage = set_.lit;
    add_people(stage, number);
    // From both ends to the middle, where a last one goes on burning
    set_.darken(stage, view, [=](int i) {
        const int from_end = std::min(i, kHungLanterns - 1 - i),
                  age = number - kLanternsGoOut - 2 * kLanternPace * from_end;
        return from_end == kHungLanterns / 2 || age < 0 ? 1.0 : std::max(1 - age / 5.0, 0.0);
    });
    const std::size_t letters = std::size_t(std::clamp(2 * (number - kLastLine), 0, int(kWonTable.size())));
    constexpr LetterPen kPen{.height = 30, .stroke = 4.6, .gap = 4};
    stage.write(kWonTable.substr(0, letters), kPen, (kStageWidth - stage.text_width(kWonTable, kPen)) / 2, 70, 0xFFF4C8,
                0xE89030);
    return film_pixels(stage, view);
}

DiscBuilder::Samples last_sound(int frames) {
    FilmScore score(frames);
    score.strike(2, 3, 1400, 500, 0.02, 0.25);
    score.play(FilmScore::kPegs, kCrownLands, "jq", 2);
    score.strike(kCrownLands, 12, 700, 420, 0.1, 0.6);
    score.play(FilmScore::kHarp, kAllCheer, "37afj7aehm", 2);
    score.play(FilmScore::kBox, kAllCheer, "jmjmoq", 4);
    score.play(FilmScore::kBass, kAllCheer, "38a3", 6);
    score.play(FilmScore::kDrums, kAllCheer, "kskskk", 4);
    score.play(FilmScore::kBox, kLanternsGoOut, "mjhf", 2 * kLanternPace);
    score.play(FilmScore::kBass, kLanternsGoOut, "8a3", 2 * kLanternPace);
    score.play(FilmScore::kHarp, kLastLine, "3afj", 2);
    score.crickets({kLanternsGoOut + 14, kLastLine, kLastLine + 12});
    return score.samples();
}

}  // namespace

Film opening_film(int frames) { return told_by<Opening>(opening_sound(frames)); }
Film last_film(int frames) { return told_by<LastFilm>(last_sound(frames)); }
