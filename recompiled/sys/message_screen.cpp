#include "sys/message_screen.h"

#include "battle/views/screen_views.h"
#include "sys/bounded_text.h"
#include "sys/frames.h"
#include "sys/ordering_table.h"
#include "sys/pads.h"
#include "sys/save_dialogs.h"
#include "sys/sound/sound_update.h"

namespace {

constexpr Text kHeadingFormat{0x80038F50};
constexpr u32 kColour = 0x808080;

template <std::size_t Room>
Text with_name(const StackLocal<Ram<u8>[Room]>& room, Text format, Text name) {
    constexpr u32 kLongestName = 12;
    const Text text{Ptr<Ram<u8>[Room]>(room).address};
    BoundedText(text, Room).add_formatted(format, name, kLongestName);
    return text;
}

void draw_message(CpuState& cpu, Text message) {
    if (*message_heading) {
        const StackLocal<Ram<u8>[24]> room(cpu);
        const Text heading = with_name(room, kHeadingFormat, *message_heading);
        sys_text_draw(*message_font, 240, 20, heading, 0, 220, true, kColour);
    }
    const StackLocal<Ram<u8>[256]> room(cpu);
    const Text text = with_name(room, message, *message_name);
    sys_text_wrap(*message_font, text, 580);
    sys_text_draw(*message_font, 30, 40, text, 0, 220, false, kColour);
}

void draw_choices(Ptr<Ram<Text>> choices, s32 count, s32 selected) {
    for (s32 i = 0; i < count; ++i) {
        const s16 y = s16(140 + 20 * i);
        const Text choice = choices[u32(i)];
        sys_text_draw(*message_font, 100, y, choice, 0, 256, i == selected, kColour);
        if (i == selected) sys_text_draw(*message_font, 100, y - 2, choice, 0, 256, false, kColour);
    }
}

}  // namespace

s32 sys_message_menu(CpuState& cpu, Text message, Ptr<Ram<Text>> choices, s32 count, bool ignores_card, s32 suggested) {
    cpu_enter(cpu);
    s32 selected = u32(suggested) < u32(count) ? suggested : 0;  // the disc's own code suggests none
    for (s32 frame = 1;; ++frame) {
        sys_snd_update(cpu);
        sys_input_read(cpu);
        sys_ot_clear();
        draw_message(cpu, message);
        draw_choices(choices, count, selected);
        const u16 pressed = game_pads->pressed;
        sys_ot_link(current_frame().list.get() + 1);
        eng_draw_into_whole_frame();
        sys_frame_end(cpu, kShowFrame | kDrawFrame | kClearFrame);

        if (count <= 0) {
            if (frame == 2) return 0;  // both frames show it
            continue;
        }
        if (!ignores_card && sys_card_watch(cpu)) return -1;
        if (pressed & kPadUp && selected > 0) --selected;
        if (pressed & kPadDown && selected < count - 1) ++selected;
        if (pressed & kPadCross) return selected;
    }
}

static const TranslatedFunctions functions(kSys, {
    {0x8003A484, translated<sys_message_menu>},
});
