#include "host/windows/window.h"
#include "tests/windows/windows_test.h"

namespace {

constexpr LPARAM kRepeated = 1 << 30, kWithAlt = 1 << 29;

TEST(Window, FunctionKeysCountOnceAPress) {
    need_window();
    const HWND window = platform_window_handle();
    const Settings before = settings;
    settings.true_color = true;
    SendMessageW(window, WM_KEYDOWN, VK_F8, 0);
    EXPECT_FALSE(settings.true_color);
    SendMessageW(window, WM_KEYDOWN, VK_F8, kRepeated);
    EXPECT_FALSE(settings.true_color);
    settings.frame_rate = 120;
    SendMessageW(window, WM_SYSKEYDOWN, VK_F10, 0);
    EXPECT_EQ(settings.frame_rate, 0) << "Windows sends F10 as a system key";

    SendMessageW(window, WM_SYSKEYDOWN, VK_RETURN, kWithAlt);
    EXPECT_EQ(settings.display, Settings::borderless);
    SendMessageW(window, WM_SYSKEYDOWN, VK_RETURN, kWithAlt);
    EXPECT_EQ(settings.display, Settings::window);
    settings = before;
}

TEST(Window, TheClipboardGivesItsFirst256Characters) {
    need_window();
    const std::wstring text = L"\x00E4" + std::wstring(299, L'x');
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(wchar_t));
    std::copy_n(text.c_str(), text.size() + 1, static_cast<wchar_t*>(GlobalLock(memory)));
    GlobalUnlock(memory);
    ASSERT_TRUE(OpenClipboard(platform_window_handle()));
    EmptyClipboard();
    SetClipboardData(CF_UNICODETEXT, memory);
    CloseClipboard();
    EXPECT_EQ(platform_clipboard_text(), "\xC3\xA4" + std::string(255, 'x'));
}

}  // namespace
