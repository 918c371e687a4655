// What a click is, and what the controls make of it. Text is measured by the headless kit.
#include "launcher/widgets/controls.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

struct WidgetsTest : testing::Test {
    WidgetsTest() {
        ui_input = {};
        ui_set_modal(false);
        ui_set_modal_layer(false);
        ui_close_dropdown();
        ui_end_input_frame();
    }
    // One frame with the pointer there; `page` draws it and says what was clicked.
    template <class Draw>
    static auto frame(float x, float y, bool pressed, bool released, Draw page) {
        ui_input.x = x, ui_input.y = y;
        ui_input.pressed = pressed, ui_input.released = released;
        if (pressed != released) ui_input.held = pressed;
        ui_begin_frame_state(1, false);
        auto result = page();
        ui_draw_dropdown_list();
        ui_end_input_frame();
        return result;
    }
    template <class Draw>
    static auto click(float x, float y, Draw page) {
        frame(x, y, true, false, page);
        return frame(x, y, false, true, page);
    }
};

constexpr UiRect kHere{10, 10, 100, 40};

TEST_F(WidgetsTest, AClickIsAPressAndAReleaseInside) {
    const auto button = [] { return ui_button_filled(1, kHere, "Play"); };
    EXPECT_TRUE(click(20, 20, button));
    EXPECT_TRUE(frame(20, 20, true, true, button)) << "both edges between two frames";

    ui_begin_frame_state(1, false);
    ui_input.pressed = ui_input.released = true;
    EXPECT_TRUE(button());
    EXPECT_TRUE(ui_end_input_frame()) << "what the click changed may be drawn already";

    frame(20, 20, true, false, button);
    EXPECT_FALSE(frame(200, 20, false, true, button)) << "let go outside";
    frame(20, 20, true, false, button);
    frame(200, 20, false, false, button);
    EXPECT_TRUE(frame(20, 20, false, true, button)) << "out and in again";

    EXPECT_FALSE(click(110, 20, button)) << "the right edge is outside";
    EXPECT_FALSE(click(20, 20, [] { return ui_button_filled(1, kHere, "Play", Icon::none, false); })) << "disabled";
}

TEST_F(WidgetsTest, ADoubleClickCountsOnlyForWhatItBeganOn) {
    UiId here = 1;
    const auto page = [&] { return ui_button_filled(here, kHere, "Remove"); };
    const auto second_click = [&] {
        ui_input.double_click = true;
        return click(20, 20, page);
    };
    EXPECT_TRUE(click(20, 20, page));
    EXPECT_TRUE(second_click()) << "an arrow may be clicked fast";
    here = 2;
    EXPECT_FALSE(second_click()) << "what the click brought up";
    EXPECT_TRUE(click(20, 20, page));

    click(300, 300, page);
    EXPECT_FALSE(second_click()) << "it began on nothing";
}

TEST_F(WidgetsTest, OnlyThePromptReactsWhileItIsOpen) {
    ui_set_modal(true);
    const auto button = [] { return ui_button_filled(1, kHere, "Play"); };
    EXPECT_FALSE(click(20, 20, button));
    ui_set_modal_layer(true);
    EXPECT_TRUE(click(20, 20, button));
}

TEST_F(WidgetsTest, AListGivesItsChoiceToTheDropDownThatOpenedIt) {
    const UiOptions options{"low", "middle", "high"};
    int first = 0, second = 0;
    const auto page = [&] {
        const bool a = ui_dropdown(1, kHere, options, first);
        const bool b = ui_dropdown(2, {10, 400, 100, 40}, options, second);
        return a || b;
    };
    const float third_row = kHere.bottom() + 4 + 8 + 2 * 40 + 20;
    click(20, 20, page);
    ASSERT_TRUE(ui_dropdown_open());
    click(20, third_row, page);
    EXPECT_FALSE(ui_dropdown_open());
    EXPECT_TRUE(frame(0, 0, false, false, page));
    EXPECT_EQ(first, 2);
    EXPECT_EQ(second, 0);

    click(20, 20, page);
    click(20, third_row, page);
    EXPECT_FALSE(frame(0, 0, false, false, page)) << "the same again changes nothing";

    click(20, 20, page);
    frame(500, 500, true, false, page);
    EXPECT_FALSE(ui_dropdown_open()) << "a press beside the list closes it";

    click(20, 20, page);
    ui_input.escape = true;
    frame(20, third_row, false, false, page);
    EXPECT_FALSE(ui_dropdown_open());
    EXPECT_EQ(first, 2);
}

TEST_F(WidgetsTest, ALongListScrollsFromTheSelectedRow) {
    UiOptions options(60, "an option");
    int chosen = 30;
    const auto page = [&] { return ui_dropdown(1, kHere, options, chosen); };
    click(20, 20, page);
    click(20, ui_window_height / 2, page);  // the selected row stands in the middle
    frame(0, 0, false, false, page);
    EXPECT_EQ(chosen, 30);
    click(20, 20, page);
    ui_input.wheel = 1;  // two rows up
    frame(20, 300, false, false, page);
    click(20, ui_window_height / 2, page);
    frame(0, 0, false, false, page);
    EXPECT_EQ(chosen, 28);
}

TEST_F(WidgetsTest, SegmentsSwitchAndSliderFollowThePointer) {
    int segment = 0, volume = 100;
    bool on = false;
    const UiOptions options{"off", "on"};
    const float middle = ui_segment_width("on") / 2;
    EXPECT_TRUE(click(500 - middle, 20, [&] { return ui_segmented(3, {0, 0, 500, 40}, options, segment); }));
    EXPECT_EQ(segment, 1);
    EXPECT_TRUE(click(480, 20, [&] { return ui_toggle(4, {0, 0, 500, 40}, on); }));
    EXPECT_TRUE(on);

    const auto slider = [&] { return ui_slider(5, {100, 0, 200, 40}, volume, 0, 200); };
    EXPECT_TRUE(frame(150, 20, true, false, slider));
    EXPECT_EQ(volume, 50);
    frame(900, 300, false, false, slider);
    EXPECT_EQ(volume, 200) << "the drag follows the pointer outside";
    frame(900, 300, false, true, slider);
    frame(120, 20, false, false, slider);
    EXPECT_EQ(volume, 200);
}

TEST_F(WidgetsTest, AnimationsStartAtTheirTargetAndKeepTheFramesComing) {
    ui_begin_frame_state(0.01, false);
    constexpr UiId kMoved = 100000;
    EXPECT_EQ(ui_animate(kMoved, 1, 20), 1);
    EXPECT_FALSE(ui_end_input_frame());
    ui_begin_frame_state(0.01, false);
    EXPECT_NEAR(ui_animate(kMoved, 0, 20), std::exp(-0.2), 1e-4);
    EXPECT_TRUE(ui_end_input_frame());
    ui_begin_frame_state(1, false);
    EXPECT_EQ(ui_animate(kMoved, 0, 20), 0);
    EXPECT_FALSE(ui_end_input_frame());
}

TEST_F(WidgetsTest, IconsFillTheirSquare) {
    for (int i = 1; i < int(Icon::count); ++i) {
        const IconShape& shape = icon_shape(Icon(i));
        EXPECT_FALSE(shape.figures.empty()) << i;
        for (const IconShape::Figure& figure : shape.figures)
            for (const IconShape::Curve& curve : figure.curves) {
                EXPECT_TRUE(curve.end.x >= 1 && curve.end.x <= 23 && curve.end.y >= 1 && curve.end.y <= 23) << i;
            }
    }
}

}  // namespace
