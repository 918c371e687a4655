#include "sys/saving.h"

#include "console/cards/cards_writer.h"
#include "main/start_up_data.h"
#include "sdk/callbacks.h"
#include "sys/frames.h"
#include "sys/match_settings.h"
#include "sys/message_screen.h"
#include "sys/save_dialogs.h"
#include "tests/recompiled/game_fixture.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <unistd.h>
#include <vector>

namespace {

using Image = std::vector<u8>;

constexpr Ptr<Ram<u8>> saved_data{game_options.address};
constexpr u32 kTextTable = 0x8004E000, kTexts = 0x80300000;

std::vector<Image> written;  // the card after each blank that has changed it
void note_card() {
    if (written.back() != card_state(0).image) written.push_back(card_state(0).image);
}

void spoil_card() { card_state(0).image[kCardBlockSize + 300] ^= 1; }

// Who answers the questions about the card: messages shown, and answers to those that ask.
struct Player {
    std::string messages;
    std::vector<s32> answers;
    void (*acts)(u32 message);  // with the card
} player;

s32 answer(u32 text, u32 choices, u32 count, bool, s32 suggested) {
    constexpr u32 kMakeFile = 30;
    const u32 message = (text - kTexts) / 16;
    EXPECT_EQ(suggested, message == kMakeFile) << message;  // yes, where there is nothing to lose
    player.messages += std::to_string(message) + ' ';
    EXPECT_TRUE(count == 0 || (choices >= kTextTable + 4 * 45 && choices + 4 * count <= kTextTable + 4 * 50))
        << message;
    if (player.acts) player.acts(message);
    if (count == 0 || player.answers.empty()) return 0;
    const s32 next = player.answers.front();
    player.answers.erase(player.answers.begin());
    return next;
}

const TranslatedFunctions functions(kMain, {
    {0x80016A00, translated<note_card>},
    {0x80016A10, translated<answer>},
    {0x80016A20, translated<spoil_card>},
});

struct Saving : GameFixture {
    const std::string root = testing::TempDir() + "saving_" + std::to_string(getpid());

    Saving() {
        card_init(root, root);
        program_heap->start = 0x0011BFD4;
        program_heap->size = 0x10000;
        sys_heap_init();
        lay_save_data();
        words(0x80046B14, {kTextTable});
        for (u32 i = 0; i < 126; ++i) words(kTextTable + 4 * i, {kTexts + 16 * i});
        player = {};
        sdk_callbacks_start(cpu);
        sdk_mcrd_start(cpu);
    }
    ~Saving() override {
        EXPECT_EQ(*heap_free, 0x10000u);
        card_writer_finish();
        card_install_image(0, {});
        std::filesystem::remove_all(root);
    }

    // Four states that have some sectors in common, others not.
    static u8 byte_of(u32 i, u32 state) { return u8(i * 7 + 50 * (state & (1 + i / 128 % 3))); }
    static void set_state(u32 state) {
        for (u32 i = 0; i < sizeof(SaveImage); ++i) saved_data[i] = byte_of(i, state);
    }
    static int state() {
        for (u32 state = 0; state < 4; ++state) {
            u32 i = 0;
            while (i < sizeof(SaveImage) && saved_data[i] == byte_of(i, state)) ++i;
            if (i == sizeof(SaveImage)) return int(state);
        }
        return -1;
    }

    void create() { EXPECT_EQ(sdk_mcrd_create_file(cpu, 0, *save_name, 1), kCardOk); }
    s32 save(bool is_new = false, SaveMode mode = kSaveEverything) {
        return sys_card_image_exchange(cpu, true, is_new, mode);
    }
    s32 load() { return sys_card_image_exchange(cpu, false, false, kSaveEverything); }

    // The card as it is when a save is stopped after each of its sectors.
    std::vector<Image> stops_of_save(u32 to_state, bool is_new) {
        written = {card_state(0).image};
        sdk_set_vsync_callback_at(cpu, 2, address_of<note_card>());
        set_state(to_state);
        EXPECT_EQ(save(is_new), kCardOk);
        sdk_set_vsync_callback_at(cpu, 2, 0);
        std::vector<Image> stops;
        Image card = written.front();
        for (const Image& next : written)
            for (u32 at = 0; at < kCardSize; at += kCardFrameSize) {
                if (std::equal(&card[at], &card[at] + kCardFrameSize, &next[at])) continue;
                std::copy_n(&next[at], kCardFrameSize, &card[at]);
                stops.push_back(card);
            }
        return stops;
    }
    int state_on(const Image& card) {
        card_state(0).image = card;
        set_state(0);
        saved_data[0] = 0xEE;
        const s32 result = load();
        return result == kCardOk ? state() : result == kNoSuchFile && saved_data[0] == 0xEE ? 100 : -2;
    }
    s32 ask(u32 dialog, bool is_named = false) { return call_at<s32>(cpu, dialog, address_of<answer>(), is_named); }
};

// Also when the save before it was stopped as well. 100: there is none yet.
TEST_F(Saving, AStoppedSaveIsTheOldOneOrTheNew) {
    create();
    const std::vector<Image> first = stops_of_save(1, true);
    ASSERT_GT(first.size(), 60u);
    for (const Image& card : first) {
        const int state = state_on(card);
        ASSERT_TRUE(state == (&card == &first.back() ? 1 : 100) || (state == 1 && &card + 1 == &first.back()));
    }
    for (const u32 to_state : {2, 3}) {
        card_state(0).image = first.back();
        const std::vector<Image> second = stops_of_save(to_state, false);
        ASSERT_GT(second.size(), 30u);
        int before = 1;
        for (std::size_t i = 0; i < second.size(); ++i) {
            const int state = state_on(second[i]);
            ASSERT_TRUE(state == before || (before == 1 && state == int(to_state))) << i;
            before = state;
            if (i % 5) continue;
            card_state(0).image = second[i];
            for (const Image& card : stops_of_save(0, false)) {
                const int later = state_on(card);
                ASSERT_TRUE(later == before || later == 0) << i << ": " << later;
                before = later;
            }
            before = state;
        }
        EXPECT_EQ(before, int(to_state));
    }
}

TEST_F(Saving, TheCardKeepsWhoIsNotPlaying) {
    const auto level = [](u32 player) -> Ram<u32>& { return sys_player_record(player)->levels[0]; };
    create();
    match_settings->player = 1;
    for (u32 i = 0; i < 3; ++i) level(i) = 10 + i;
    EXPECT_EQ(save(true, kSaveNewPlayer), kCardOk);
    match_settings->flags = 5;
    EXPECT_EQ(load(), kCardOk);
    EXPECT_EQ(level(0), 0u);
    EXPECT_EQ(level(1), 11u);
    EXPECT_EQ(match_settings->player, 0u);
    EXPECT_EQ(match_settings->flags, 0u);

    match_settings->player = 2;
    for (u32 i = 0; i < 3; ++i) level(i) = 20 + i;
    game_options->language = 2;
    EXPECT_EQ(save(false, kSavePlayer), kCardOk);
    game_options->language = 0;
    EXPECT_EQ(load(), kCardOk);
    EXPECT_EQ(level(1), 11u);
    EXPECT_EQ(level(2), 22u);
    EXPECT_EQ(game_options->language, 2u);

    constexpr u32 kTitle = 0x80200000;
    EXPECT_EQ(sys_card_transfer(cpu, false, kTitle, 0, 256), kCardOk);
    const u8 kBegin[] = {'S', 'C', 0x11, 1, 0x82, 0x75, 0x82, 0x8F, 0x82, 0x92, 0x82, 0x8E, 0x81, 0x40, 0x82, 0x66};
    for (u32 i = 0; i < std::size(kBegin); ++i) EXPECT_EQ((*Ptr<Ram<u8>>{kTitle + i}), kBegin[i]) << i;
    EXPECT_EQ((*Ptr<Ram<u32>>{kTitle + 128}), 1u);  // the icon's words stand in pairs the other way round
    EXPECT_EQ((*Ptr<Ram<u32>>{kTitle + 132}), 0u);
}

TEST_F(Saving, FaultsLeaveTheGameAsItIs) {
    set_state(1);
    EXPECT_EQ(load(), kNoSuchFile);
    EXPECT_EQ(save(), kNoSuchFile);
    create();
    EXPECT_EQ(load(), kNoSuchFile);
    const u32 block = sys_heap_alloc(0x10000 - 1000, kHeapTop, {});
    EXPECT_EQ(load(), kCardFailed);
    EXPECT_EQ(save(), kCardFailed);
    sys_heap_free(block, kHeapTop);
    sdk_set_vsync_callback_at(cpu, 2, address_of<spoil_card>());
    EXPECT_EQ(save(), kCardFailed);
    sdk_set_vsync_callback_at(cpu, 2, 0);
    card_state(0).image.clear();
    EXPECT_EQ(load(), kNoCard);
    EXPECT_EQ(state(), 1);
    sys_card_finish(cpu);
    EXPECT_EQ(sys_card_boot_load(cpu, false), kNoCard);
    EXPECT_EQ(state(), 1);
}

constexpr u32 kLoadDialog = 0x8003A998, kSaveDialog = 0x8003AD3C;

// The console's kernel never finds a card unformatted: the check before the formatting stops it.
void offer_format(u32) { GameFixture::words(0x80038F74, {0x8003AE0C}); }
void take_card_out(u32) { card_state(0).image.clear(); }

TEST_F(Saving, PlayersAreAsked) {
    const struct {
        u32 dialog;
        bool is_named;
        void (*acts)(u32);
        std::vector<s32> answers;
        const char* messages;
        s32 result;
    } cases[] = {
        {kLoadDialog, false, nullptr, {}, "25 39 ", 0},
        {kSaveDialog, false, nullptr, {0}, "25 30 ", 0},
        {kSaveDialog, true, nullptr, {-1, 1}, "25 30 25 30 35 33 40 ", 0},
        {kSaveDialog, false, nullptr, {0}, "25 31 ", 0},
        {kSaveDialog, true, nullptr, {0}, "25 42 ", 0},
        {kSaveDialog, true, nullptr, {1}, "25 42 33 40 ", 0},
        {kSaveDialog, false, nullptr, {1}, "25 31 33 40 ", 0},
        {kLoadDialog, false, nullptr, {0}, "25 38 ", 0},
        {kLoadDialog, false, nullptr, {-1, 1}, "25 38 25 38 27 41 ", 1},
        {kSaveDialog, false, offer_format, {1, 0}, "25 32 25 32 ", 0},
        {kLoadDialog, false, take_card_out, {-1, 1}, "25 26 25 26 ", 2},
        {kSaveDialog, false, take_card_out, {0}, "25 29 ", 0},
    };
    sys_player_record(0)->name[0] = 'A';
    for (const auto& [dialog, is_named, acts, answers, messages, result] : cases) {
        player = {{}, answers, acts};
        const s32 its_result = ask(dialog, is_named);
        EXPECT_EQ(player.messages, messages);
        if (dialog == kLoadDialog) {
            EXPECT_EQ(its_result, result) << messages;
        }
    }
}

// From the game's screens, which lend their letters.
TEST_F(Saving, ScreensSaveAndLoad) {
    replace(address_of<sys_message_menu>(), address_of<answer>());
    words(0x800CF3B0, {0x80200000});
    words(0x800CD820, {0x80200100});
    sys_card_finish(cpu);
    text(sys_player_record(0).address + 26, "ANNA");
    game_options->screen_x = 21;
    player.answers = {1};
    sys_card_save_player(cpu);
    EXPECT_EQ(message_font->get().address, 0x80200100u);
    EXPECT_EQ(letters(*message_heading), "ANNA");

    text(sys_player_record(0).address + 26, "BERT");
    player.answers = {1};
    player.acts = [](u32 message) {
        if (message == 42) {
            EXPECT_EQ(letters(*message_name), "ANNA");
        }
    };
    sys_card_save_player(cpu);
    EXPECT_EQ(player.messages, "25 30 35 33 40 25 42 33 40 ");

    game_options->screen_x = 22;
    player.answers = {1};
    sys_card_save_all(cpu);
    game_options->screen_x = 0;
    player.answers = {1};
    EXPECT_EQ(sys_card_ask_to_load(cpu), kSaveLoaded);
    EXPECT_EQ(message_font->get().address, 0x80200000u);
    EXPECT_EQ(*message_heading, Text{});
    EXPECT_EQ(screen->x, 22);
    sys_card_finish(cpu);
}

TEST_F(Saving, TheCardIsWatched) {
    *last_card_check = kNewCard;
    const auto watch = [&] {
        bool is_changed = false;
        for (int i = 0; i < 30; ++i) {
            is_changed |= sys_card_watch(cpu);
            run_frames(1);
        }
        return is_changed;
    };
    EXPECT_FALSE(watch());
    EXPECT_EQ(*last_card_check, kCardOk);
    const Image card = card_state(0).image;
    card_state(0).image.clear();
    EXPECT_TRUE(watch());
    EXPECT_FALSE(watch());
    card_state(0).image = card;
    EXPECT_TRUE(watch());
}

}  // namespace
