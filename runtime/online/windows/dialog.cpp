/*
 * Shows the window for hosting or joining an online game, and message boxes for questions and
 * warnings, with plain Win32 calls. Constructing a DialogWindow makes the window and its controls;
 * its run then takes messages until the window procedure has stored a decision in the file-wide
 * answer. The fields are read after run and before the destructor, because their contents live in
 * the window. As the answer is shared, this works for one dialog at a time.
 */
#include "online/dialog.h"

#include "host/windows/dll.h"
#include "host/windows/wide.h"
#include "host/windows/window.h"

namespace {

constexpr wchar_t kClass[] = L"VGOnlineDialog", kTitle[] = L"Vorn Gommels online";

// While windows take messages here, the game goes on as it does while its window's menu is open.
class GameGoesOn {
public:
    GameGoesOn() { SendMessageW(platform_window_handle(), WM_ENTERMENULOOP, 0, 0); }
    ~GameGoesOn() { SendMessageW(platform_window_handle(), WM_EXITMENULOOP, 0, 0); }
};

enum class Answer { none, start, cancel };
// The window procedure has no object to write to, so its result lands here.
Answer answer;

// A sent WM_CLOSE is handled inside GetMessageW, which then goes on waiting; the posted WM_NULL
// makes it return, so that the loop in run looks at the answer.
void give(HWND window, Answer given) {
    answer = given;
    PostMessageW(window, WM_NULL, 0, 0);  // who waits for messages does not see those that were sent
}

LRESULT CALLBACK handle_message(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message == WM_CLOSE) give(window, Answer::cancel);
    // WM_CLOSE stops here, since DefWindowProcW would destroy the window, which is the
    // destructor's task.
    if (message != WM_COMMAND) return message == WM_CLOSE ? 0 : DefWindowProcW(window, message, wparam, lparam);
    // This window class does not answer DM_GETDEFID, so IsDialogMessageW reports Enter as IDOK.
    // Escape arrives as IDCANCEL, the same number that the Cancel button has.
    switch (LOWORD(wparam)) {
        case kDialogStart:
        case IDOK:  // the Enter key
            give(window, Answer::start);
            break;
        case IDCANCEL: give(window, Answer::cancel); break;
        case kDialogHost:
        case kDialogJoin:
            EnableWindow(GetDlgItem(window, kDialogAddress), IsDlgButtonChecked(window, kDialogJoin));
            break;
    }
    return 0;
}

// Sizes are those of a 96-DPI screen.
class DialogWindow {
public:
    explicit DialogWindow(const DialogWish& at_first) {
        const HDC screen = GetDC(nullptr);
        const int system_dpi = GetDeviceCaps(screen, LOGPIXELSY);
        ReleaseDC(nullptr, screen);
        // Looked up at run time because older Windows lacks the function; the system's DPI then
        // has to do.
        const auto dpi_of = dll_function<UINT WINAPI(HWND)>(GetModuleHandleW(L"user32.dll"), "GetDpiForWindow");
        dpi_ = dpi_of && owner_ ? int(dpi_of(owner_)) : system_dpi;
        font_ = message_font(system_dpi);
        // The answer of an earlier dialog would otherwise end run at once.
        answer = Answer::none;
        create();
        add_controls(at_first);
    }
    ~DialogWindow() {
        // The window goes first, as its controls still use the font.
        DestroyWindow(window_);
        DeleteObject(font_);
    }
    DialogWindow(const DialogWindow&) = delete;

    bool run() {
        const GameGoesOn game_goes_on;
        // Disabling the owner is what makes this window modal.
        EnableWindow(owner_, FALSE);
        // GetMessageW gives 0 for WM_QUIT and -1 for an error; both leave the answer at none,
        // which counts as not started.
        for (MSG message; answer == Answer::none && GetMessageW(&message, nullptr, 0, 0) > 0;) {
            // Tab, arrow keys, Enter and Escape are dealt with in here, and such a message must
            // not be dispatched again.
            if (IsDialogMessageW(window_, &message)) continue;
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
        // Enabled before the dialog is destroyed, or Windows might activate another program's
        // window instead.
        EnableWindow(owner_, TRUE);
        SetForegroundWindow(owner_);
        return answer == Answer::start;
    }
    DialogWish wish() const {
        return {IsDlgButtonChecked(window_, kDialogHost) != 0, text(kDialogAddress, 255), text(kDialogPort, 15)};
    }

private:
    // At 144 DPI a size of 470 becomes 705.
    int scaled(int size) const { return MulDiv(size, dpi_, 96); }

    HFONT message_font(int system_dpi) const {
        NONCLIENTMETRICSW metrics{};
        metrics.cbSize = sizeof metrics;
        SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        // The metrics are for the system's DPI: a height of -12 at 96 becomes -18 on a screen of
        // 144.
        metrics.lfMessageFont.lfHeight = MulDiv(metrics.lfMessageFont.lfHeight, dpi_, system_dpi);
        return CreateFontIndirectW(&metrics.lfMessageFont);
    }

    void create() {
        WNDCLASSEXW kind{};
        kind.cbSize = sizeof kind;
        kind.lpfnWndProc = handle_message;
        kind.hInstance = GetModuleHandleW(nullptr);
        kind.lpszClassName = kClass;
        kind.hCursor = LoadCursorW(nullptr, MAKEINTRESOURCEW(32512));  // the arrow
        kind.hbrBackground = GetSysColorBrush(COLOR_3DFACE);
        // Later calls fail because the class is still registered, and the window is made from that
        // one.
        RegisterClassExW(&kind);  // the first time

        RECT around;
        // Without an owner the window is centred in the work area.
        if (!owner_ || !GetWindowRect(owner_, &around)) SystemParametersInfoW(SPI_GETWORKAREA, 0, &around, 0);
        const int width = scaled(470), height = scaled(300);
        window_ = CreateWindowExW(WS_EX_TOPMOST | WS_EX_DLGMODALFRAME, kClass, L"Play online",
                                  WS_POPUP | WS_CAPTION | WS_SYSMENU, (around.left + around.right - width) / 2,
                                  (around.top + around.bottom - height) / 2, width, height, owner_, nullptr,
                                  kind.hInstance, nullptr);
    }

    // The last two numbers of `place` are width and height, not the right and bottom edges.
    HWND add(const wchar_t* kind, const std::string& text, DWORD style, RECT place, int id = 0) {
        const DWORD edge = kind == std::wstring_view(L"EDIT") ? WS_EX_CLIENTEDGE : 0;
        const HWND control = CreateWindowExW(
            edge, kind, wide(text).c_str(), WS_CHILD | WS_VISIBLE | style, scaled(place.left), scaled(place.top),
            scaled(place.right), scaled(place.bottom), window_, reinterpret_cast<HMENU>(INT_PTR(id)), nullptr, nullptr);
        SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(font_), TRUE);
        return control;
    }

    void add_controls(const DialogWish& at_first) {
        constexpr DWORD kChoice = BS_AUTORADIOBUTTON | WS_TABSTOP;
        // WS_GROUP here and on the address label encloses the two radio buttons, so that checking
        // one clears the other.
        const HWND host =
            add(L"BUTTON", "Host a game (you are player 1)", kChoice | WS_GROUP, {16, 14, 420, 22}, kDialogHost);
        add(L"BUTTON", "Join a game (you are player 2 to 6)", kChoice, {16, 40, 420, 22}, kDialogJoin);
        add(L"STATIC", "Host address:", WS_GROUP, {36, 74, 100, 20});
        const HWND address =
            add(L"EDIT", at_first.address, WS_TABSTOP | ES_AUTOHSCROLL, {140, 70, 296, 24}, kDialogAddress);
        add(L"STATIC", "Port (UDP):", 0, {36, 106, 100, 20});
        add(L"EDIT", at_first.port, WS_TABSTOP | ES_NUMBER, {140, 102, 80, 24}, kDialogPort);
        add(L"STATIC",
            "The waiting room opens in the game; the host starts once 2 to 6 players are in. Everyone needs the same "
            "disc image and the same version of this port. The host's router port is opened automatically when it "
            "supports UPnP; otherwise forward the UDP port to the host's PC.",
            0, {16, 136, 420, 70});
        add(L"BUTTON", "Start", BS_DEFPUSHBUTTON | WS_TABSTOP, {236, 216, 96, 30}, kDialogStart);
        add(L"BUTTON", "Cancel", WS_TABSTOP, {340, 216, 96, 30}, IDCANCEL);

        CheckRadioButton(window_, kDialogHost, kDialogJoin, at_first.hosts ? kDialogHost : kDialogJoin);
        // CheckRadioButton sends no click, so the window procedure has not set this yet.
        EnableWindow(address, !at_first.hosts);
        ShowWindow(window_, SW_SHOW);
        SetForegroundWindow(window_);
        SetFocus(at_first.hosts ? host : address);
    }

    std::string text(int id, int most) const {
        // One more for the closing zero, which the returned length leaves out: "7845" comes back
        // as 4.
        std::wstring text(std::size_t(most) + 1, L'\0');
        text.resize(GetDlgItemTextW(window_, id, text.data(), most + 1));
        return utf8(text);
    }

    // Initialised before the constructor's body, which needs it for the DPI and the position.
    const HWND owner_ = platform_window_handle();
    int dpi_;
    HFONT font_;
    HWND window_;
};

}  // namespace

std::optional<DialogWish> dialog_play_online(const DialogWish& at_first) {
    DialogWindow dialog(at_first);
    if (!dialog.run()) return {};
    return dialog.wish();
}

bool dialog_ask(const std::string& question) {
    const GameGoesOn game_goes_on;
    return MessageBoxW(platform_window_handle(), wide(question).c_str(), kTitle, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void dialog_warn(const std::string& text) {
    const GameGoesOn game_goes_on;
    // No owner, so this box does not disable the game's window.
    MessageBoxW(nullptr, wide(text).c_str(), kTitle, MB_OK | MB_ICONWARNING);
}
