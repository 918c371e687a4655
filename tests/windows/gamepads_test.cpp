#include "host/gamepads.h"
#include "host/pads.h"
#include "tests/windows/windows_test.h"

#include <SDL3/SDL.h>

namespace {

struct VirtualPad {
    SDL_JoystickID id;
    SDL_Joystick* joystick;
    u16 low_rumble = 0;

    explicit VirtualPad(u16 product) {
        SDL_VirtualJoystickDesc description;
        SDL_INIT_INTERFACE(&description);
        description.type = SDL_JOYSTICK_TYPE_GAMEPAD;
        description.vendor_id = 0x1234;
        description.product_id = product;
        description.naxes = SDL_GAMEPAD_AXIS_COUNT;
        description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
        description.name = "Test pad";
        description.userdata = this;
        description.Rumble = [](void* self, Uint16 low, Uint16) {
            return static_cast<VirtualPad*>(self)->low_rumble = low, true;
        };
        id = SDL_AttachVirtualJoystick(&description);
        joystick = SDL_OpenJoystick(id);
        move(SDL_GAMEPAD_AXIS_LEFT_TRIGGER, -32768);
        move(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, -32768);
    }
    ~VirtualPad() {
        SDL_CloseJoystick(joystick);
        SDL_DetachVirtualJoystick(id);
    }
    void press(int button, bool down) { SDL_SetJoystickVirtualButton(joystick, button, down); }
    void move(int axis, int value) { SDL_SetJoystickVirtualAxis(joystick, axis, s16(value)); }
};

GamepadKind poll() {
    for (PadPortState& port : pad_ports) port = {false, 0, 128, 128, 128, 128, port.small_motor, port.large_motor};
    return gamepad_poll(0);
}

TEST(Gamepads, APlayerKeepsTheirPlace) {
    need_window();
    poll();
    new_log();
    auto first = std::make_unique<VirtualPad>(1);
    VirtualPad second(2);
    EXPECT_EQ(poll(), GamepadKind::none);
    EXPECT_TRUE(pad_ports[0].connected && pad_ports[1].connected);

    first.reset();
    poll();
    EXPECT_FALSE(pad_ports[0].connected);
    EXPECT_TRUE(pad_ports[1].connected);
    first = std::make_unique<VirtualPad>(1);
    first->press(SDL_GAMEPAD_BUTTON_SOUTH, true);
    EXPECT_EQ(poll(), GamepadKind::other);
    EXPECT_EQ(pad_ports[0].buttons, kPadCross);
    EXPECT_EQ(new_log(),
              "gamepad: connected Test pad (player 1)\ngamepad: connected Test pad (player 2)\n"
              "gamepad: player 1 disconnected\ngamepad: connected Test pad (player 1)\n");
}

TEST(Gamepads, SticksTriggersAndMotors) {
    need_window();
    VirtualPad pad(3);
    poll();
    const struct {
        int axis, value;
        bool analog_stick;
        u16 buttons;
    } cases[] = {
        {SDL_GAMEPAD_AXIS_LEFTX, 12000, false, 0},         {SDL_GAMEPAD_AXIS_LEFTX, 12001, false, kPadRight},
        {SDL_GAMEPAD_AXIS_LEFTX, 13000, true, 0},          {SDL_GAMEPAD_AXIS_LEFTY, -13000, false, kPadUp},
        {SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, -16768, true, 0}, {SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, -16764, true, kPadR2},
    };
    for (const auto& held : cases) {
        settings.analog_stick = held.analog_stick;
        pad.move(held.axis, held.value);
        poll();
        EXPECT_EQ(pad_ports[0].buttons, held.buttons) << held.axis << " at " << held.value;
        pad.move(held.axis, held.axis == SDL_GAMEPAD_AXIS_RIGHT_TRIGGER ? -32768 : 0);
    }
    pad.move(SDL_GAMEPAD_AXIS_RIGHTY, 32767);
    poll();
    EXPECT_EQ(pad_ports[0].right_y, 255);
    EXPECT_EQ(pad_ports[0].right_x, 128);

    pad_ports[0].large_motor = 200;
    poll();
    EXPECT_EQ(pad.low_rumble, 200 * 257);
    settings.vibration = false;
    poll();
    EXPECT_EQ(pad.low_rumble, 0);
    settings.vibration = true;
    pad_ports[0].large_motor = 0;
}

}  // namespace
