/*
 * Gives the bar tests a window with command bars and a fixture that acts on it as a user would.
 * Commands and the texts of combo boxes end up in one log, which a test takes out and compares as
 * a whole. The fixture opens the site in its constructor, so the bars exist before a test begins,
 * and AddBar pumps messages so that a new bar is laid out before it is clicked.
 */
#pragma once

#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/toolkit.h"
#include "platform/win/menu.h"

#include <gtest/gtest.h>

// A window that carries bars and writes down what they tell it.
class BarSite : public CWnd, public CXTPCommandBarsSiteBase {
public:
    BOOL Open(CSize size = { 700, 300 })
    {
        auto* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
        if (!CreateEx(0, name, "Bars", WS_OVERLAPPEDWINDOW, 100, 100, size.cx, size.cy, nullptr, nullptr))
            return FALSE;
        // The bars come after the site's own window, and the client must have a window before it
        // is handed to them.
        InitCommandBars(this);
        client.Create(name, "", WS_CHILD | WS_VISIBLE, CRect(), this, 0xE900);
        GetCommandBars()->SetClientWindow(&client);
        ShowWindow(SW_SHOW);
        return TRUE;
    }

    // The log since the last call, a blank between two entries.
    CString Take() { return std::exchange(m_log, CString()); }
    // 30 and then 7004 read "30 7004"; the first entry gets no blank.
    void Log(const CString& text) { m_log += (m_log.IsEmpty() ? "" : " ") + text; }

    CWnd client;
    std::function<void(XTPCREATECONTROL&)> onCreateControl;
    std::function<void(CXTPPopupBar*)> onPopup;
    // What OnNotify gives back as the result of XTP_NOTIFY_EXECUTE.
    bool takesNotification = false;
    int updates = 0;

protected:
    BOOL PreTranslateMessage(MSG* message) override
    {
        // The bars see a message first, and one they have taken doesn't go on to CWnd.
        return GetCommandBars()->PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
    }

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        Log(CString(FormatText("%d", LOWORD(wParam))));
        return CWnd::OnCommand(wParam, lParam);
    }

    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        // Until the code is checked only `hdr` may be read, since other notifications have nothing
        // but that in common.
        auto* notification = reinterpret_cast<const NMXTPCONTROL*>(lParam);
        if (notification->hdr.code != XTP_NOTIFY_EXECUTE)
            return CWnd::OnNotify(wParam, lParam, result);
        // The quotes make an empty text visible in the log, as ''.
        if (auto* combo = DYNAMIC_DOWNCAST(CXTPControlComboBox, notification->control))
            Log("'" + combo->GetEditText() + "'");
        *result = takesNotification;
        return TRUE;
    }

    LRESULT OnCreateControl(WPARAM, LPARAM lParam)
    {
        if (onCreateControl)
            onCreateControl(*reinterpret_cast<XTPCREATECONTROL*>(lParam));
        return 0;
    }
    LRESULT OnPopup(WPARAM, LPARAM lParam)
    {
        if (onPopup)
            onPopup(reinterpret_cast<CXTPPopupBar*>(lParam));
        return 0;
    }
    // 90 to 99: grey, checked by the last digit.
    void OnUpdate(CCmdUI* state)
    {
        ++updates;
        state->Enable(FALSE);
        // 93 leaves 1 and is checked, 94 leaves 0 and isn't.
        state->SetCheck(state->m_nID % 2);
    }
    DECLARE_MESSAGE_MAP()

private:
    CString m_log;
};

class BarTest : public testing::Test {
protected:
    BarTest() { site.Open(); }
    ~BarTest() override
    {
        // A test may have destroyed the window itself.
        if (site.GetSafeHwnd())
            site.DestroyWindow();
    }

    CXTPCommandBars& Bars() { return *site.GetCommandBars(); }
    CXTPToolBar* AddBar(UINT id, std::vector<UINT> commands)
    {
        auto* bar = Bars().Add(CString(FormatText("Bar %d", id)), xtpBarTop, RUNTIME_CLASS(CXTPToolBar), id);
        bar->SetButtons(commands.data(), static_cast<int>(commands.size()));
        for (auto* control : *bar->GetControls())
            control->SetCaption(CString(FormatText("Cmd%d", control->GetID())));
        app.Pump();
        return bar;
    }
    // The pop-up window that opened last.
    static CXTPPopupBar* FindPopup()
    {
        CXTPPopupBar* found = nullptr;
        EnumThreadWindows(
            GetCurrentThreadId(),
            [](HWND window, LPARAM result) {
                // FromHandlePermanent knows only windows that have a C++ object already and makes
                // no temporary one; the cast turns its null into null.
                auto* popup = DYNAMIC_DOWNCAST(CXTPPopupBar, CWnd::FromHandlePermanent(window));
                if (!popup || !popup->IsWindowVisible())
                    return TRUE;
                *reinterpret_cast<CXTPPopupBar**>(result) = popup;
                // Ends the enumeration, so the first visible pop-up wins.
                return FALSE;
            },
            reinterpret_cast<LPARAM>(&found));
        return found;
    }
    void ClickControl(CXTPCommandBar* bar, UINT id)
    {
        user.Click(*bar, bar->GetControls()->FindControl(id)->GetRect().CenterPoint());
    }

    // The site is declared last and so goes first, while the application still exists.
    TestApp app;
    TestUser user { app };
    BarSite site;
};
