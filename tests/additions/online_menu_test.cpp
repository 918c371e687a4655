#include "additions/online_menu/online_menu.h"
#include "additions/online_menu/typing.h"
#include "game_hooks.h"
#include "host/headless/headless.h"
#include "host/hooks.h"
#include "host/input.h"
#include "tests/recompiled/menus/menu_fixture.h"

namespace {

using enum OnlinePage;

struct OnlineMenuRules : testing::Test {
    OnlineMenu menu;
    OnlineSeen seen;

    OnlineMenuRules() { seen.has_server = true; }

    OnlineWish press(u16 buttons) {
        seen.pressed = buttons;
        return menu.step(seen);
    }
    OnlineWish type(const std::string& text) {
        seen.pressed = 0;
        seen.typed = text;
        OnlineWish wish = menu.step(seen);
        seen.typed.clear();
        return wish;
    }
    void choose(int item) {  // of the main page
        menu.open();
        while (item-- > 0) press(kPadDown);
        press(kPadCross);
    }
    const std::string& field() const { return menu.shown().field; }
};

TEST_F(OnlineMenuRules, MainPageHasWhatCanBeDone) {
    menu.open("You left the party");
    press(kPadUp | kPadCross);  // only moves
    EXPECT_EQ(menu.shown().cursor, 4);
    EXPECT_EQ(menu.shown().message, "");
    press(kPadDown);
    EXPECT_EQ(press(kPadCross).start, MenuRequest::quick_match);
    EXPECT_EQ(menu.shown().page, main) << "until there is a room";

    for (const auto& [item, page] : {std::pair(1, room_list), {2, create_room}, {3, join}}) {
        choose(item);
        EXPECT_EQ(menu.shown().page, page);
        press(kPadTriangle);
        EXPECT_EQ(menu.shown().page, main);
        EXPECT_EQ(menu.shown().cursor, item);
    }

    seen.has_server = false;
    menu.open();
    EXPECT_EQ(press(kPadCross).start, MenuRequest::create_room) << "there is no list that could have it";

    seen.is_in_force = true;
    menu.open();
    EXPECT_FALSE(press(kPadCross).leaves_session) << "it asks first";
    EXPECT_EQ(menu.shown().page, leave);
    EXPECT_TRUE(press(kPadCross).leaves_session);
    EXPECT_FALSE(menu.is_open());
}

TEST_F(OnlineMenuRules, PadWritesAnAddressOrACode) {
    seen.last_host = "10.0.0.9";
    choose(3);
    EXPECT_EQ(field(), "10.0.0.9");
    press(kPadUp);
    EXPECT_EQ(field(), "10.0.0.0") << "codes come first, and have no 0";
    while (!field().empty()) press(kPadLeft);
    press(kPadRight);
    EXPECT_EQ(field(), "");
    EXPECT_EQ(press(kPadCross).sound, kSoundGoesBack);
    press(kPadDown);
    EXPECT_EQ(field(), ".");
    press(kPadUp);
    press(kPadRight);
    press(kPadUp);
    EXPECT_EQ(field(), "ab");
    type("\b\bQ_!");
    press(kPadUp);
    EXPECT_EQ(field(), "r");

    const OnlineWish wish = type("-7" + std::string(1, kEnter));
    EXPECT_EQ(wish.start, MenuRequest::join);
    EXPECT_EQ(wish.target, "r-7");
    type(std::string(100, 'x'));
    press(kPadRight);
    EXPECT_EQ(field().size(), kLongestTarget);
    type({kEscape});
    EXPECT_EQ(menu.shown().page, main);

    seen.has_server = false;
    choose(1);
    press(kPadUp);
    EXPECT_EQ(field(), "10.0.0.a");
}

TEST_F(OnlineMenuRules, SelectionStaysWithItsRoom) {
    choose(1);
    EXPECT_FALSE(press(kPadCross).start) << "there is none yet";
    seen.rooms = {RoomList::received, 3, {{"AAAAA", 1}, {"BBBBB", 2}, {"CCCCC", 3}}};
    press(kPadUp);
    EXPECT_EQ(menu.shown().room, "CCCCC");
    seen.rooms.rooms = {{"CCCCC", 4}, {"AAAAA", 1}};
    press(0);
    EXPECT_EQ(menu.shown().cursor, 0);
    const OnlineWish wish = press(kPadCross);
    EXPECT_EQ(wish.start, MenuRequest::join);
    EXPECT_EQ(wish.target, "CCCCC");
    seen.rooms.rooms = {{"DDDDD", 1}, {"AAAAA", 1}};
    press(kPadDown);
    EXPECT_EQ(menu.shown().room, "AAAAA");
    seen.rooms.rooms.clear();
    press(kPadDown);
    EXPECT_EQ(menu.shown().room, "");
}

TEST_F(OnlineMenuRules, OnlyAListMakesARoomPublic) {
    choose(2);
    EXPECT_EQ(press(kPadCross).start, MenuRequest::create_listed_room);
    seen.rooms.state = RoomList::silent;
    EXPECT_EQ(press(kPadDown | kPadCross).start, MenuRequest::create_room);
}

TEST_F(OnlineMenuRules, WaitingRoomIsThereWhileThereIsOne) {
    seen.room.stage = RoomStage::waiting;
    seen.room.can_start = true;
    EXPECT_FALSE(press(kPadCross).starts_game) << "the host does it";
    EXPECT_EQ(menu.shown().page, waiting_room);
    seen.room.host = true;
    const OnlineWish wish = press(kPadL1 | kPadR2 | kPadCross);
    EXPECT_EQ(wish.emotes, (std::vector<int>{1, 4}));
    EXPECT_TRUE(wish.starts_game);

    EXPECT_TRUE(press(kPadTriangle).leaves_room);
    seen.room.stage = RoomStage::leaving;
    EXPECT_FALSE(press(kPadTriangle).leaves_room);
    seen.room.stage = RoomStage::gone;
    EXPECT_TRUE(press(kPadCross).leaves_room);
    seen.room = {};
    press(0);
    EXPECT_EQ(menu.shown().page, main);
}

TEST(Typing, TakesKeysAndPastedWords) {
    const auto paste = [](std::string text) { return [text] { return text; }; };
    EXPECT_EQ(typed_text("a", 'b', false, nullptr), "ab");
    EXPECT_EQ(typed_text("a", 'b', true, nullptr), "a") << "held";
    EXPECT_EQ(typed_text("a", kBackspace, true, nullptr), "a\b");
    EXPECT_EQ(typed_text("a", 0xE4, false, nullptr), "a");
    EXPECT_EQ(typed_text("", 22, false, paste(" \n AB-12:[x] rest")), "AB-12:[x]");
    EXPECT_EQ(typed_text("", 22, false, paste("a,b\xC3\xA4")), "ab");

    const std::string full(32, 'x');
    EXPECT_EQ(typed_text(full, 'b', false, nullptr), full);
    EXPECT_EQ(typed_text(full, 22, false, paste(std::string(200, 'y'))).size(), 96u);

    const auto script = text_script_from_text("120=ab{enter};x;300={bs}{esc}");
    ASSERT_EQ(script.size(), 2u);
    EXPECT_EQ(script[0].frame, 120u);
    EXPECT_EQ(script[0].text, "ab\r");
    EXPECT_EQ(script[1].text, "\b\x1B");
}

using OnlineMenuFrames = MenuWalk;

TEST_F(OnlineMenuFrames, KeysThatHaveTypedPressNothingUntilTheyAreUp) {
    settings.match_server = "";
    for (const u16 buttons : {kPadRight, kPadRight, kPadCross, kPadDown, kPadCross}) press(buttons);
    ASSERT_TRUE(menu_is_typing());

    const auto buttons_with_q = [](bool is_down) {
        headless_keys[std::size_t(settings_key_index("Q"))] = is_down;
        platform_poll_input();
        return pad_ports[0].buttons;
    };
    EXPECT_EQ(buttons_with_q(true), 0);
    menu_text_key(kEscape, false);
    frames(2);
    ASSERT_FALSE(menu_is_typing());
    EXPECT_EQ(buttons_with_q(true), 0);
    EXPECT_EQ(buttons_with_q(false), 0);
    EXPECT_EQ(buttons_with_q(true), kPadTriangle);
    buttons_with_q(false);
}

}  // namespace
