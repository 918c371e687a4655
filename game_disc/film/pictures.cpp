#include "game_disc/film/pictures.h"

#include "game_disc/files/garden.h"
#include "tools/sound/waves.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

constexpr int kWidth = 640, kHeight = 480;  // of the set

double smooth(double part) {
    const double at = std::clamp(part, 0.0, 1.0);
    return at * at * (3 - 2 * at);
}

// --- The camera ------------------------------------------------------------------------------------------------------

constexpr FilmView kViews[] = {{0, 0, 84, 320},     {14, 0, 84, 320},    {44, 320, 60, 320},  {62, 120, 168, 416},
                               {84, 120, 168, 416}, {90, 230, 210, 340}, {98, 230, 210, 340}, {112, 0, 0, 640}};

FilmView view_at(int frame) {
    const auto next = std::ranges::find_if(kViews, [=](const FilmView& view) { return view.frame > frame; });
    if (next == std::end(kViews)) return *std::prev(next);
    const FilmView &from = *std::prev(next), &to = *next;
    const double part = smooth(double(frame - from.frame) / (to.frame - from.frame));
    const auto between = [=](double a, double b) { return std::round(a + (b - a) * part); };
    return {frame, between(from.x, to.x), between(from.y, to.y), between(from.width, to.width)};
}

// Each pixel is the mean of what it covers.
struct Share {
    int at;
    u32 part;  // of 256
};
std::vector<std::vector<Share>> shares(double start, double length, int shown, int count, int most) {
    const double size = length / shown;
    std::vector<std::vector<Share>> all;
    for (int i = 0; i < count; ++i) {
        const double from = start + i * size, to = from + size;
        auto& covered = all.emplace_back();
        for (int at = int(from); at < to; ++at) {
            const double part = (std::min<double>(at + 1, to) - std::max<double>(at, from)) / size;
            if (part > 0.002) covered.push_back({std::min(at, most - 1), u32(256 * part + 0.5)});
        }
    }
    return all;
}

MdecEncoder::Pixels seen(const Canvas& set, const FilmView& view) {
    const auto columns = shares(view.x, view.width, kFilmWidth, kFilmWidth, kWidth);
    const auto rows = shares(view.y, view.width * kHeight / kWidth, kShownLines, kFilmHeight, kHeight);
    MdecEncoder::Pixels pixels;
    pixels.reserve(kFilmWidth * kFilmHeight);
    for (std::size_t left = 0; left < columns.size(); left += 16)
        for (const auto& row : rows)
            for (std::size_t x = left; x < left + 16; ++x) {
                u32 red = 0, green = 0, blue = 0, whole = 0;
                for (const Share& down : row)
                    for (const Share& across : columns[x]) {
                        const u32 colour = set.colour(across.at, down.at), part = down.part * across.part;
                        red += (colour >> 16) * part;
                        green += (colour >> 8 & 255) * part;
                        blue += (colour & 255) * part;
                        whole += part;
                    }
                pixels.push_back({u8(red / whole), u8(green / whole), u8(blue / whole)});
            }
    return pixels;
}

// --- What moves ------------------------------------------------------------------------------------------------------

// Of seven lanterns, side by side: 0 is dark. They flare up first.
double lantern(int number, int frame) {
    const int age = frame - kLanternsGoOn - kLanternPace * number;
    constexpr double kFlare[] = {0.5, 1.25, 1.12, 1.04};
    return age < 0 ? 0 : age < 4 ? kFlare[age] : 1;
}
int light_at(double x, int frame) {  // of 256
    const double at = x / kWidth * kHungLanterns - 0.5;
    const int left = int(at + 1) - 1;
    const auto of = [=](int number) { return lantern(std::clamp(number, 0, kHungLanterns - 1), frame); };
    return int(256 * (of(left) + (of(left + 1) - of(left)) * smooth(at - left)));
}

// Who lands from a jump gives way, and comes up again.
Placing landed(Placing pose, int age) {
    constexpr double kHigh[] = {0.78, 0.9, 1.06};
    if (age < 0 || age >= int(std::size(kHigh))) return pose;
    pose.high = kHigh[age];
    pose.wide = 2 - pose.high;
    return pose;
}
double jump(double part, double height) { return 4 * part * (1 - part) * height; }

// The popgun is in the hands of the one who stands in front. Its cork knocks at his neighbour and flies on.
constexpr int kShooter = 3, kTarget = 4;
constexpr Spot kMuzzle = {kWidth * kHeldPopgun.x + kHeldPopgun.length / 2, kHeight* kHeldPopgun.y};

// Two jumps from the side, and later a cheer. Who is hit by a cork reels.
Placing peg_at(int number, const Person& person, int frame) {
    constexpr int kJump = 6;
    Placing pose{{kWidth * person.x, kHeight * person.y}};
    const int age = frame - kPegsLand - kPegPace * number;
    if (age < 0) {
        const double left = -double(age) / kJump;  // jumps that are still to come
        pose.right = (person.x < 0.5 ? -1 : 1) * 90 * left;
        pose.up = jump(left - int(left), 56);
        pose.high = 1.05;
        return pose;
    }
    const int cheer = frame - kPegsCheer + kJump + number % 2;
    if (cheer >= 0 && cheer < kJump) pose.up = jump(double(cheer) / kJump, 22 + 8 * (number % 3));
    constexpr int kReels = 26;
    const int hit = frame - kCorkHits;
    if (number == kTarget && hit >= 0 && hit < kReels) {
        const double left = 1 - double(hit) / kReels;
        pose.turn = 0.22 * left * left * tone(hit / 10.0);
    }
    return landed(pose, std::max(age < 3 ? age : -1, cheer - kJump));
}

Shape around(const Person& person) {
    const double x = kWidth * person.x, y = kHeight * person.y, half = person.height * 0.3;
    return box(x - half, y - person.height * 1.1, x + half, y + 2);
}

void paint_cork(Canvas& set, int age) {
    constexpr int kFlight = kCorkHits - kPopgunFires, kGone = 16;
    if (age < 0 || age >= kGone) return;
    if (age < 3) set.light(kMuzzle.x + 8, kMuzzle.y, 26 - 6 * age, 0xB0A080);
    const double after = age - kFlight;
    const double x = kMuzzle.x + (after < 0 ? 8 + 22 * age : 46 + 5 * after);
    const double y = kMuzzle.y - (after < 0 ? 0 : 24 * after - 1.3 * after * after);
    const double size = after < 0 ? 5 : 5 - 0.25 * after;
    set.paint(box(x - size, y - size * 0.7, x + size, y + size * 0.7, 2), 0xF0D8A8);
}

std::vector<Shape> letters_of_title(const Canvas& canvas) {
    const auto width = [&](std::string_view text) { return canvas.text_width(text, kTitlePen); };
    const double start = (kWidth - width(kTitle)) / 2, space = kTitlePen.gap / 2.0;
    std::vector<Shape> letters;
    for (std::size_t i = 0; i < kTitle.size(); ++i) {
        const double end = start + width(kTitle.substr(0, i + 1)), left = end - width(kTitle.substr(i, 1));
        letters.push_back(box(left - space, 26, end + space, 134));
    }
    return letters;
}

}  // namespace

FilmSet::FilmSet() : day_(kWidth, kHeight, 1), night_(day_), end_(day_), title_(day_), popgun_(day_) {
    paint_garden(day_);
    for (const Person& person : kPeople)
        paint_peg_in_the_air(people_.emplace_back(kWidth, kHeight, 1), kWidth * person.x, kHeight * person.y,
                             person.height, person.coat);
    paint_popgun(popgun_, kWidth * kHeldPopgun.x, kHeight * kHeldPopgun.y, kHeldPopgun.length);
    write_title(title_);
    letters_ = letters_of_title(title_);

    end_.copy(day_, 0, 0);
    paint_people(end_);
    write_title(end_);
    write_subtitle(end_);

    // The moon and the stars stay; the table is hardly seen.
    const auto darkened = [&](double x, double y, int left) {
        return mix(0x0A1028, day_.colour(int(x), int(y)), left, 256);
    };
    night_.paint(box(-2, -2, kWidth + 2, kHeight + 2),
                 [&](double x, double y) { return darkened(x, y, int(230 - 150 * smooth(y / kHeight * 3 - 0.8))); });
    for (int i = 0; i < kHungLanterns; ++i) {
        const Spot lantern = garden_lantern(night_, i);
        night_.paint(oval(lantern.x, lantern.y, kLanternSize * 0.8, kLanternSize * 0.9),
                     [&](double x, double y) { return darkened(x, y, 70); });
    }
}

MdecEncoder::Pixels FilmSet::frame(int number) const {
    const FilmView view = view_at(number);
    if (number >= kFilmStandsStill) return seen(end_, view);
    Canvas set = day_;
    add_night(set, view, number);
    add_people(set, number);
    paint_cork(set, number - kPopgunFires);
    add_title(set, number);
    return seen(set, view);
}

void FilmSet::add_night(Canvas& set, const FilmView& view, int number) const {
    if (number >= kLanternsGoOn + kLanternPace * kHungLanterns) return;
    const double height = view.width * kHeight / kWidth * kFilmHeight / kShownLines;
    set.paint(box(view.x - 1, view.y - 1, view.x + view.width + 1, view.y + height + 1), [&](double x, double y) {
        const int column = int(x), row = int(y);
        return mix(night_.colour(column, row), day_.colour(column, row), light_at(x, number), 256);
    });
    if (number >= kLampGoesOut) return;
    const Spot window = garden_window(set);
    paint_window(set, window, 0xFFE08C);
    set.light(window.x, window.y, 46, 0x705020);
}

// One letter after the other falls into its place.
void FilmSet::add_title(Canvas& set, int number) const {
    constexpr int kFall = 5, kWritten = kPegsCheer - 9;
    int age = number - kLettersLand;
    for (const Shape& letter : letters_) {
        if (age < -kFall) return;
        const Placing falling{{(letter.left + letter.right) / 2, 130}, 0, age < 0 ? 6.0 * age * age : 0};
        set.lay(title_, letter, landed(falling, age));
        age -= kLetterPace;
    }
    if (number > kWritten) write_subtitle(set, std::min(4 * std::size_t(number - kWritten), kSubtitle.size()));
}

void FilmSet::add_people(Canvas& set, int number) const {
    for (int i = 0; i < int(people_.size()); ++i) {
        const Person& person = kPeople[i];
        const Placing pose = peg_at(i, person, number);
        if (std::abs(pose.right) > kWidth) continue;
        paint_shadow(set, pose.foot.x + pose.right, pose.foot.y, person.height * (1 - pose.up / 160));
        set.lay(people_[std::size_t(i)], around(person), pose);
        if (i != kShooter) continue;
        Placing held = pose;
        const int fired = number - kPopgunFires;
        if (fired >= 0 && fired < 4) held.right -= 8 - 2 * fired;
        set.lay(popgun_, box(kMuzzle.x - kHeldPopgun.length - 2, kMuzzle.y - 12, kMuzzle.x + 4, kMuzzle.y + 24), held);
    }
}
