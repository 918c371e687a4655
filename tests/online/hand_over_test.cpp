#include "online/hand_over.h"

#include "console/cards/cards.h"
#include "console/cards/cards_image.h"
#include "console/hooks.h"
#include "host/files.h"
#include "host/hooks.h"
#include "host/present.h"

#include <gtest/gtest.h>

#include <cstdlib>

struct HandOver : testing::Test {
    const Settings before = settings;
    const std::string saves = testing::TempDir() + "hand_over_saves";
    std::vector<u8> empty_card, other_card;

    HandOver() {
        setenv("VG_CARD_DIR", saves.c_str(), 1);
        card_setup_folders();
        card_format_image(empty_card);
        other_card = empty_card;
        other_card.back() = 7;
        settings.cpu_cycles_per_instruction = 1.5;
        settings.multitap = settings.analog_stick = false;
    }
    ~HandOver() override {
        hand_over_end();
        unsetenv("VG_CARD_DIR");
        std::filesystem::remove_all(saves);
        settings = before;
    }

    SessionPlan plan(int me, int players) {
        SessionPlan plan;
        plan.me = me;
        plan.players = players;
        plan.console = {.cycles_per_instruction = 2, .widescreen = false, .multitap = false, .analog_stick = true};
        plan.cards = {empty_card, other_card};
        return plan;
    }
};

TEST_F(HandOver, AllPlayWithTheHostsSettings) {
    const ConsoleSettings own = console_settings();
    SessionPlan four = plan(1, 4), six = plan(1, 6);
    EXPECT_TRUE(hand_over_begin(four));
    EXPECT_EQ(console_settings(), (ConsoleSettings{2, false, true, true}));
    EXPECT_EQ(settings.cpu_cycles_per_instruction, 1.5) << "the player's own are as they were";
    hand_over_begin(six);
    EXPECT_EQ(console_settings().cycles_per_instruction, 1) << "with six players whatever the host has";
    hand_over_end();
    EXPECT_EQ(console_settings(), own);
}

TEST_F(HandOver, AllPlayWithTheHostsCards) {
    SessionPlan guest = plan(1, 2);
    hand_over_begin(guest);
    EXPECT_EQ(card_state(0).image, empty_card);
    EXPECT_EQ(card_state(1).image, other_card);
    EXPECT_TRUE(card_state(0).save_folder.empty()) << "nothing of them gets into this player's saves";
    notice_post(kHostsCardsNotice, 60);
    const u32 before = notice_draw(1280, 720)->height;
    hand_over_end();
    const OverlayPiece* notices = notice_draw(1280, 720);
    EXPECT_TRUE(!notices || notices->height < before) << "the player is still told that they are the host's";
    EXPECT_FALSE(card_images_installed());
    EXPECT_EQ(card_state(1).image, empty_card);
}

TEST_F(HandOver, AHostKeepsItsCardsUnlessTheyChanged) {
    SessionPlan host = plan(0, 2);
    card_state(0).image[63 * kCardFrameSize] ^= 1;  // the game has tried whether it can write
    hand_over_begin(host);
    EXPECT_EQ(card_state(0).image, empty_card);
    EXPECT_FALSE(card_state(0).save_folder.empty());
    EXPECT_EQ(card_state(1).image, other_card) << "saved to in the waiting room: it is what the guests were given";

    card_state(0) = {};  // its slot is empty, and the guests have a formatted card there
    SessionPlan empty = plan(0, 2);
    hand_over_begin(empty);
    EXPECT_EQ(card_state(0).image, empty_card);
}
