#include "sys/save_dialogs.h"

#include "console/image_tables.h"
#include "host/log.h"
#include "sys/game_text.h"
#include "sys/message_screen.h"
#include "sys/saving.h"

namespace {

enum Answer : s32 { kNo = 0, kYes = 1 };  // to questions; anything else: the card was changed

// A text of the game with its answers, which stand together there. Most messages end when the card is changed.
struct Message {
    u8 text, answers, count;
    bool ignores_card = false;
    s32 suggested = kNo;
};
constexpr Message kTesting{25, 45, 0}, kLoading{27, 45, 0}, kSaving{33, 45, 0}, kFormatting{34, 45, 0},
    kCreating{35, 45, 0};
constexpr Message kLoaded{41, 49, 1, true}, kSaved{40, 49, 1, true};
constexpr Message kNothingToLoad{39, 48, 1}, kNoCardToLoad{26, 48, 1}, kNoCardToSave{29, 48, 1}, kCardIsFull{36, 48, 1};

constexpr Message kLoadIt{38, 46, 2, true}, kFormatIt{32, 46, 2}, kReplaceFile{31, 46, 2};
constexpr Message kReplacePlayer{42, 46, 2}, kAddPlayer{43, 46, 2};
constexpr Message kMakeFile{30, 46, 2, false, kYes};  // there is nothing to lose

constexpr Message kLoadFailed{28, 45, 2, true}, kSaveFailed{37, 45, 2, true};
constexpr s32 kGiveUp = 1;

struct Dialog {
    CpuState& cpu;
    u32 menu;  // what shows the messages

    s32 show(const Message& message) const {
        return call_at<s32>(cpu, menu, game_text(message.text), game_text_table->get() + message.answers,
                            u32(message.count), message.ignores_card, message.suggested);
    }
};

constexpr Ptr<Ram<Ptr<FontHandle>>> menu_font{0x800CF3B0}, rot_font{0x800CD820};

// What follows from a CardResult up to 4 is in the game's data: the addresses of the code that served it.
constexpr auto load_steps = case_table<kSys, 0x80038F5C, 5>;
constexpr auto save_steps = case_table<kSys, 0x80038F74, 5>;
enum Step : u32 {
    kLoadFromFile = 0x8003AA5C_case,
    kLoadWithoutCard = 0x8003AB18_case,
    kLoadNothing = 0x8003ABE0_case,
    kSaveAfterFormat = 0x8003AE0C_case,
    kSaveWithoutCard = 0x8003AEC4_case,
    kSaveToFile = 0x8003AEDC_case
};

// A fault counts when it comes twice.
s32 test_card(const Dialog& dialog) {
    dialog.show(kTesting);
    for (s32 previous = kCardOk;;) {
        const s32 card = card_check(dialog.cpu);
        if (card == kCardOk || card == kNewCard || card == previous) return card;
        previous = card;
    }
}

s32 open_save(CpuState& cpu) {
    card_finish_request(cpu);
    return sdk_mcrd_open(cpu, 0, *save_name, 1);
}

// --- Loading: a LoadResult, or that it begins again with whatever card is there now ----------------

constexpr LoadResult kLoadAgain{-1};

LoadResult find_nothing(const Dialog& dialog) {
    dialog.show(kNothingToLoad);
    return kNothingLoaded;
}
LoadResult fail_to_load(const Dialog& dialog) {
    return dialog.show(kLoadFailed) == kGiveUp ? kNothingLoaded : kLoadAgain;
}

LoadResult load(const Dialog& dialog) {
    dialog.show(kLoading);
    switch (sys_card_image_exchange(dialog.cpu, false, false, kSaveEverything)) {
        case kCardOk: dialog.show(kLoaded); return kSaveLoaded;
        case kNoSuchFile: return find_nothing(dialog);
        default: return fail_to_load(dialog);
    }
}

LoadResult load_from_file(const Dialog& dialog) {
    const s32 file = open_save(dialog.cpu);
    sdk_mcrd_close(dialog.cpu);
    if (file == kNoSuchFile) return find_nothing(dialog);
    if (file != kCardOk) return fail_to_load(dialog);
    switch (dialog.show(kLoadIt)) {
        case kNo: return kNothingLoaded;
        case kYes: return load(dialog);
        default: return kLoadAgain;
    }
}

LoadResult load_without_card(const Dialog& dialog) {
    switch (dialog.show(kNoCardToLoad)) {
        case 0: return kNothingLoaded;
        case 1: return kPlayWithoutCard;
        default: return kLoadAgain;
    }
}

LoadResult try_to_load(const Dialog& dialog) {
    const s32 card = test_card(dialog);
    if (u32(card) > kCardUnformatted) return load(dialog);
    switch (const u32 step = load_steps[u32(card)]) {
        case kLoadFromFile: return load_from_file(dialog);
        case kLoadWithoutCard: return load_without_card(dialog);
        default: log_once("load step", "saving: no step to load at %08X\n", step); [[fallthrough]];
        case kLoadNothing: return find_nothing(dialog);
    }
}

LoadResult sys_card_load_dialog(CpuState& cpu, u32 menu) {
    cpu_enter(cpu);
    for (;;)
        if (const LoadResult result = try_to_load({cpu, menu}); result != kLoadAgain) return result;
}

// --- Saving: true when it is over, false when it begins again --------------------------------------

bool save(const Dialog& dialog, bool is_new_file, SaveMode mode) {
    dialog.show(kSaving);
    if (sys_card_image_exchange(dialog.cpu, true, is_new_file, mode) != kCardOk)
        return dialog.show(kSaveFailed) == kGiveUp;
    dialog.show(kSaved);
    return true;
}

bool save_to_new_file(const Dialog& dialog, SaveMode mode) {
    const auto create = [&] { return sdk_mcrd_create_file(dialog.cpu, 0, *save_name, 1); };
    card_finish_request(dialog.cpu);
    dialog.show(kCreating);
    s32 result = create();
    if (result == kNoFreeBlocks) result = create();
    if (result == kNoFreeBlocks) return dialog.show(kCardIsFull) == 0;
    return result == kCardOk && save(dialog, true, mode);
}

bool save_after_format(const Dialog& dialog, SaveMode mode) {
    if (const s32 answer = dialog.show(kFormatIt); answer != kYes) return answer == kNo;
    card_finish_request(dialog.cpu);
    if (card_check(dialog.cpu) != kCardUnformatted) return false;  // another card by now
    dialog.show(kFormatting);
    sdk_mcrd_format(dialog.cpu, 0);
    return card_check(dialog.cpu) == kCardOk && save_to_new_file(dialog, mode);
}

// The question names the player whom the card has in that place.
bool replace_player(const Dialog& dialog) {
    s32 answer;
    {
        const WorkBuffer buffer(sizeof(SaveCopy));
        s32 result = kCardFailed;
        if (buffer.address()) {
            sdk_mcrd_read_data(dialog.cpu, buffer.address(), kSaveCopies, sizeof(SaveCopy));
            result = card_finish_request(dialog.cpu);
        }
        sdk_mcrd_close(dialog.cpu);
        if (result != kCardOk) return dialog.show(kSaveFailed) == kGiveUp;

        const u32 current = sys_player_current().address - game_options.address;  // in an image as in memory
        const Text name{buffer.address() + current + u32(offsetof(PlayerRecord, name))};
        *message_name = name;
        answer = dialog.show(*name ? kReplacePlayer : kAddPlayer);
    }
    return answer == kYes ? save(dialog, false, kSavePlayer) : answer == kNo;
}

bool save_to_file(const Dialog& dialog, SaveMode mode) {
    const s32 file = open_save(dialog.cpu);
    if (file == kCardOk && mode == kSaveNewPlayer) return replace_player(dialog);
    sdk_mcrd_close(dialog.cpu);
    if (file != kCardOk && file != kNoSuchFile) return false;
    const bool is_new = file == kNoSuchFile;
    if (const s32 answer = dialog.show(is_new ? kMakeFile : kReplaceFile); answer != kYes) return answer == kNo;
    return is_new ? save_to_new_file(dialog, mode) : save(dialog, false, mode);
}

bool try_to_save(const Dialog& dialog, SaveMode mode) {
    const s32 card = test_card(dialog);
    if (u32(card) > kCardUnformatted) return save_to_file(dialog, mode);
    switch (const u32 step = save_steps[u32(card)]) {
        case kSaveAfterFormat: return save_after_format(dialog, mode);
        case kSaveWithoutCard: return dialog.show(kNoCardToSave) == 0;
        default: log_once("save step", "saving: no step to save at %08X\n", step); [[fallthrough]];
        case kSaveToFile: return save_to_file(dialog, mode);
    }
}

void sys_card_save(CpuState& cpu, u32 menu, bool is_named) {
    cpu_enter(cpu);
    while (!try_to_save({cpu, menu}, is_named ? kSaveNewPlayer : kSaveEverything)) {
    }
}

// --- From the screens ------------------------------------------------------------------------------

void begin(CpuState& cpu, Ptr<FontHandle> font, Text heading) {
    *message_font = font;
    *message_heading = heading;
    sdk_mcrd_start(cpu);
}

}  // namespace

LoadResult sys_card_ask_to_load(CpuState& cpu) {
    cpu_enter(cpu);
    begin(cpu, *menu_font, {});
    const LoadResult result = sys_card_load_dialog(cpu, address_of<sys_message_menu>());
    if (result != kNothingLoaded) sys_screen_offset_apply();
    return result;
}

void sys_card_save_all(CpuState& cpu) {
    cpu_enter(cpu);
    begin(cpu, *menu_font, {});
    sys_card_save(cpu, address_of<sys_message_menu>(), false);
    sys_card_finish(cpu);
}

void sys_card_save_player(CpuState& cpu) {
    cpu_enter(cpu);
    begin(cpu, *rot_font, FIELD(sys_player_current(), name));
    sys_card_save(cpu, address_of<sys_message_menu>(), true);
    sys_card_finish(cpu);
}

bool sys_card_watch(CpuState& cpu) {
    cpu_enter(cpu);
    const StackLocal<Ram<s32>> request(cpu), result(cpu);
    const s32 state = sdk_mcrd_sync(cpu, 1, request, result);
    if (state < 0) sdk_mcrd_check_card(cpu, 0);
    if (state != 1) return false;
    const s32 before = *last_card_check, now = result->get();
    *last_card_check = now;
    return now != before && !(before == kNewCard && now == kCardOk);
}

static const TranslatedFunctions functions(kSys, {
    {0x8003A87C, translated<sys_card_ask_to_load>},
    {0x8003A8E0, translated<sys_card_watch>},
    {0x8003A998, translated<sys_card_load_dialog>},
    {0x8003AC24, translated<sys_card_save_player>},
    {0x8003ACB4, translated<sys_card_save_all>},
    {0x8003AD3C, translated<sys_card_save>},
});
