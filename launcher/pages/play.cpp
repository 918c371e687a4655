#include "launcher/pages/play.h"

#include "host/files.h"
#include "host/settings.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/pages/controls.h"
#include "launcher/pages/notes.h"
#include "launcher/pages/page.h"
#include "launcher/screenshots.h"
#include "launcher/system.h"

#include <algorithm>
#include <cmath>
#include <ctime>

constexpr UiId kSavesId = 3, kChangesId = 4, kSeatIds = 5;
constexpr float kPageLeft = 288;

// --- Text ----------------------------------------------------------------------------------------------

std::string play_relative_time(s64 then, s64 now) {
    constexpr s64 kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const s64 ago = std::max<s64>(now - then, 0);
    if (ago < 90) return "just now";
    if (ago < 2 * kMinute) return "a minute ago";
    if (ago < kHour) return std::to_string(ago / kMinute) + " minutes ago";
    if (ago < 2 * kHour) return "an hour ago";
    if (ago < kDay) return std::to_string(ago / kHour) + " hours ago";
    if (ago < 2 * kDay) return "yesterday";
    if (ago < 30 * kDay) return std::to_string(ago / kDay) + " days ago";
    const std::time_t time = then;
    const std::tm* day = std::localtime(&time);
    if (!day) return "long ago";
    return "on " + std::to_string(day->tm_mday) + " " + kMonths[day->tm_mon] + " " +
           std::to_string(day->tm_year + 1900);
}

// Ends at a whole word when not all of it fits.
static void draw_clamped_text(std::string text, UiRect rect, TextFormatSlot slot, Colour colour) {
    const auto too_tall = [&](const std::string& what) {
        return ui_text_height(what, slot, rect.width) > rect.height + 1;
    };
    if (too_tall(text)) {
        while (!text.empty() && too_tall(text + "…")) {
            const std::size_t blank = text.rfind(' ');
            text.resize(blank == text.npos ? 0 : blank);
        }
        text += "…";
    }
    ui_draw_wrapped_text(text, rect, slot, colour);
}

// --- The headline --------------------------------------------------------------------------------------

struct Headline {
    const char *title, *subtitle;
};
static Headline headline() {
    if (game_running) return {"Game on!", "Vorn Gommels is up and running. Have fun!"};
    switch (chosen_disc.state) {
        case DiscState::none:
            return {"First, find your disc.", "Pick your Vorn Gommels .cue with Choose disc, down in the corner."};
        case DiscState::other_game:
            return {"Is that the right disc?",
                    "It doesn't look like Vorn Gommels. Pick another disc, or hit Play to try it anyway."};
        case DiscState::missing:
            return {"Can't find your disc.", "The disc image isn't where it used to be. Choose it again down below."};
        case DiscState::track_missing:
            return {"Can't find your disc.", "The .cue is there, but its track file isn't. Keep both in one folder."};
        case DiscState::no_track:
            return {"Can't find your disc.",
                    "The .cue names no track file: it is empty or damaged. Choose another one."};
        case DiscState::known: break;
    }
    if (!chosen_disc.has_additions()) return {"Ready when you are.", kWithoutAdditions};
    return {"Ready when you are.", "Vorn Gommels (PlayStation, 2000), running natively on Windows."};
}

// --- Who is playing ------------------------------------------------------------------------------------

static std::string seats_advice(int controllers, int players) {
    if (settings.multitap && players == 4) return "Four controllers, four players. Go easy on each other.";
    if (settings.multitap) return "Multitap is on, so up to four can play. Plug in controllers to fill the seats.";
    if (controllers == 0) return "The keyboard's ready. Plug a controller in whenever you like.";
    if (controllers == 1)
        return controller_names[0] + " shares player 1 with the keyboard. One more brings in player 2.";
    if (controllers == 2) return "Two controllers, two players. For three or four, turn on Multitap in Settings.";
    return std::to_string(controllers) +
           " controllers, but only two can play. Turn on Multitap in Settings to seat everyone.";
}

static Colour darker(Colour colour, float by) { return ui_lerp_colour(0xFF000000, colour, by); }

static void draw_empty_seat(float x, float y, float width, bool beyond) {
    const Colour colour = faded(kOutline, beyond ? 0.35f : 0.8f);
    const float height = std::floor(1.34f * width), eye_y = y + 0.36f * height;
    ui_stroke_rect({x, y, width, height}, colour, width / 2, 1.5f);
    for (const float side : {-0.19f, 0.19f}) {
        const float eye = x + width * (0.5f + side);
        ui_draw_line(eye - 4, eye_y, eye + 4, eye_y, colour, 1.5f);
    }
}

static void draw_player(float x, float y, float width, Colour colour) {
    const float height = std::floor(1.34f * width), eye_y = y + 0.36f * height;
    for (const float foot : {0.06f, 0.56f})
        ui_fill_rect({x + foot * width, y + height - 6, 0.38f * width, 10}, darker(colour, 0.7f), 5);
    for (const float hand : {x - 2, x + width + 2}) ui_fill_circle(hand, y + 0.62f * height, 0.15f * width, colour);
    ui_fill_rect({x, y, width, height}, colour, width / 2);
    for (const float side : {-0.19f, 0.19f}) {
        const float eye = x + width * (0.5f + side);
        ui_fill_circle(eye, eye_y, 0.14f * width, 0xFFFFFFFF);
        ui_fill_circle(eye + 1.5f, eye_y + 1.5f, 0.065f * width, kSideBar);
    }
}

static void draw_seat(int seat, int players, int seats, int controllers) {
    constexpr Colour kPlayers[] = {kGold, kBlue, kBad, kGood};
    constexpr float kWidth = 42, kTop = 154, kHop = 24;
    const float x = 508 + 58 * float(seat);
    const bool occupied = seat < players, beyond = seat >= seats;
    const float hop = ui_animate(kSeatIds + seat, occupied, 14);  // whoever sits down hops once
    if (occupied) draw_player(x, kTop - kHop * hop * (1 - hop), kWidth, kPlayers[seat]);
    else draw_empty_seat(x, kTop, kWidth, beyond);

    const Colour label = occupied ? kText : faded(kQuietText, beyond ? 0.38f : 0.7f);
    ui_draw_text("P" + std::to_string(seat + 1), {x - 10, 222, 62, 18}, kCaptionText, label, kCentre);
    const auto input = [&](Icon icon, float at) { ui_draw_icon(icon, {at, 240, 18, 18}, kQuietText); };
    if (seat == 0) {
        const float keyboard = x + kWidth / 2 - (controllers > 0 ? 20 : 9);
        input(Icon::keyboard, keyboard);
        if (controllers > 0) input(Icon::controller, keyboard + 22);
    } else if (occupied) input(Icon::controller, x + 12);
}

static void draw_players() {
    constexpr const char* kCounts[] = {"Just you so far", "Two players in", "Three players in", "Full house"};
    const int seats = settings.multitap ? 4 : 2, controllers = int(controller_names.size());
    const int players = std::max(1, std::min(controllers, seats));
    ui_fill_rect({kPageLeft, 128, 464, 152}, kCard, 16);
    ui_draw_text("WHO'S PLAYING", {308, 146, 200, 18}, kCaptionText, kBlue);
    ui_draw_text(kCounts[players - 1], {308, 166, 200, 26}, kLargeLabelText, kText);
    draw_clamped_text(seats_advice(controllers, players), {308, 196, 184, 72}, kSmallText, kQuietText);
    for (int seat = 0; seat < 4; seat++) draw_seat(seat, players, seats, controllers);
}

// --- What is new ---------------------------------------------------------------------------------------

static void draw_changes(float width) {
    std::string caption = "LATEST CHANGES", change = "Nothing to report yet.";
    for (const NoteLine& line : release_notes) {
        if (line.kind == NoteLine::version) {
            const bool number = !line.text.empty() && line.text[0] >= '0' && line.text[0] <= '9';
            caption = number ? "NEW IN " + line.text.substr(0, line.text.find(' ')) : "LATEST CHANGES";
        } else if (line.kind == NoteLine::bullet) {
            change = line.text;
            break;
        }
    }
    const UiRect card{768, 128, width - 480, 152};
    const float inner = card.width - 40;
    ui_fill_rect(card, kCard, 16);
    ui_state_layer(card, kChangesId, kText, 16);
    ui_draw_text(caption, {788, 146, inner, 18}, kCaptionText, kBlue);
    draw_clamped_text(change, {788, 168, inner, 72}, kSmallText, kText);
    ui_draw_text("All patch notes", {788, 246, inner, 20}, kLabelText, kGold);
    if (ui_widget_clicked(kChangesId, card)) launcher_show_page(notes_page);
}

// --- Saves ---------------------------------------------------------------------------------------------

static void draw_saves(float width) {
    const UiRect row{kPageLeft, 292, width, 52};
    ui_fill_rect(row, kCard, 16);
    ui_state_layer(row, kSavesId, kText, 16);
    ui_fill_circle(318, 318, 16, kSelected);
    ui_draw_icon(Icon::save, {302, 302, 32, 32}, kOnSelected);

    const int count = save_info.count;
    const std::string title = count ? std::to_string(count) + (count == 1 ? " save" : " saves") : "No saves yet";
    const std::string serial = chosen_disc.serial.empty() ? "SLUS-09931" : chosen_disc.serial;
    const std::string detail = count ? "Last saved " + play_relative_time(save_info.newest, launcher_unix_now())
                                     : "They'll land in savedata\\" + serial;
    const float title_width = ui_text_width(title, kLargeLabelText);
    ui_draw_text(title, {348, row.y, title_width + 4, row.height}, kLargeLabelText, kText);
    ui_draw_text(detail, {title_width + 362, row.y + 1, width - 224 - title_width, row.height}, kSmallText, kQuietText);
    ui_draw_icon(Icon::folder, {width + 150, row.y, 18, row.height}, kGold);
    ui_draw_text("Open folder", {width + 176, row.y, 100, row.height}, kLabelText, kGold);
    if (!ui_widget_clicked(kSavesId, row)) return;
    files_create_directories(chosen_disc.save_folder);
    launcher_open_folder(chosen_disc.save_folder);
}

// --- The page ------------------------------------------------------------------------------------------

static void draw() {
    const float width = ui_window_width - 248 - 80;
    const Headline text = headline();
    ui_draw_text(text.title, {kPageLeft, 30, width, 56}, kStatusText, kText);
    ui_draw_text(text.subtitle, {kPageLeft, 86, width, 22}, kBodyText, kQuietText);
    draw_players();
    draw_changes(width);
    draw_saves(width);
    play_controls_card(kPageLeft, width);
}

static void take_pictures() {
    const ChosenDisc disc = std::exchange(chosen_disc, sample_disc());
    const std::vector<std::string> controllers = std::exchange(controller_names, {});
    const SaveInfo saves = std::exchange(save_info, {});
    const bool multitap = settings.multitap;
    launcher_shot("play");
    save_info = {3, launcher_unix_now() - 7500};
    controller_names = {"Xbox Wireless Controller"};
    launcher_shot("play_pad1");
    controller_names.insert(controller_names.end(), {"DualSense Wireless Controller", "8BitDo Pro 2"});
    launcher_shot("play_pad3");
    controller_names.push_back("Nintendo Switch Pro Controller");
    settings.multitap = true;
    launcher_shot("play_pad4");
    game_running = true;
    launcher_shot("play_running");
    game_running = false;
    chosen_disc = sample_disc(1);
    launcher_shot("play_europe");

    chosen_disc.state = DiscState::other_game;
    chosen_disc.title = "Not Vorn Gommels";
    chosen_disc.detail = "Other Game.cue · the port needs SLUS-09931 or SCES-05528 or SCES-05517";
    launcher_shot("play_othergame");
    chosen_disc = {};
    launcher_shot("play_nodisc");
    settings.multitap = multitap;
    save_info = saves;
    controller_names = controllers;
    chosen_disc = disc;
}

const Page play_page{.name = "Play", .icon = Icon::play, .draw = draw, .take_pictures = take_pictures};
