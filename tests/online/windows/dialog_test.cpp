// The real windows, and another thread that does what a player would.
#include "online/dialog.h"

#include "host/hooks.h"
#include "host/settings.h"
#include "online/online.h"
#include "tests/online/free_port.h"

#include <gtest/gtest.h>

#include <thread>

#include <windows.h>

namespace {

HWND wait_for(const wchar_t* kind, const wchar_t* title) {
    HWND window;
    while (!(window = FindWindowW(kind, title)) || !IsWindowVisible(window)) Sleep(10);
    return window;
}
HWND wait_for_dialog() { return wait_for(L"VGOnlineDialog", L"Play online"); }
HWND wait_for_box() { return wait_for(L"#32770", L"Vorn Gommels online"); }

struct OnlineDialog : testing::Test {
    const Settings before = settings;
    OnlineDialog() {
        settings.match_server = settings.online_address = "";
        settings.online_port = 17845;
        SetEnvironmentVariableW(L"VG_GATEWAY", L"-");
    }
    ~OnlineDialog() override {
        net_shutdown();
        settings = before;
    }
    static void press_f9(const std::function<void()>& player) {
        std::thread thread(player);
        net_online_dialog();
        thread.join();
    }
};

}  // namespace

TEST_F(OnlineDialog, ARefusalIsShownOnce) {
    press_f9([] {
        const HWND dialog = wait_for_dialog(), address = GetDlgItem(dialog, kDialogAddress);
        EXPECT_FALSE(IsWindowEnabled(address));
        SendDlgItemMessageW(dialog, kDialogJoin, BM_CLICK, 0, 0);
        EXPECT_TRUE(IsWindowEnabled(address));
        SetDlgItemTextW(dialog, kDialogPort, L"70000");
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
        SendMessageW(wait_for_box(), WM_COMMAND, IDOK, 0);
    });
    EXPECT_EQ(net_get_room_status().stage, RoomStage::none);
    EXPECT_EQ(settings.online_port, 17845);
}

TEST_F(OnlineDialog, OpensARoomAndAsksBeforeItIsLeft) {
    press_f9([] { SendMessageW(wait_for_dialog(), WM_COMMAND, IDCANCEL, 0); });
    EXPECT_EQ(net_get_room_status().stage, RoomStage::none);
    const int port = free_port();
    press_f9([port] {
        const HWND dialog = wait_for_dialog();
        SetDlgItemTextW(dialog, kDialogPort, std::to_wstring(port).c_str());
        SendMessageW(dialog, WM_COMMAND, kDialogStart, 0);
    });
    ASSERT_TRUE(net_get_room_status().host);
    EXPECT_EQ(settings.online_port, port);
    press_f9([] { SendMessageW(wait_for_box(), WM_COMMAND, IDNO, 0); });
    EXPECT_NE(net_get_room_status().stage, RoomStage::leaving);
    press_f9([] { SendMessageW(wait_for_box(), WM_COMMAND, IDYES, 0); });
    EXPECT_EQ(net_get_room_status().stage, RoomStage::leaving);
}
