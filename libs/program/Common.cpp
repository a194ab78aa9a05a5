#include "libs/program/Common.h"

#include "platform/dlg/dialog.h"
#include "platform/dlg/msgbox.h"
#include "platform/dlg/sheet.h"
#include "platform/res/edition.h"
#include "platform/text/mbcs.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/modal.h"
#include "platform/win/shown.h"

#include <algorithm>

namespace {

std::vector<HWND>& FilterWindows()
{
    static std::vector<HWND> windows;
    return windows;
}

thread_local CString lastError;

std::vector<HWND> TopLevelWindows()
{
    std::vector<HWND> windows;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&windows));
    return windows;
}

CWnd* FrameOf(CWnd* owner)
{
    auto* window = owner ? owner->GetTopLevelParent() : nullptr;
    while (window && window->GetOwner() && window->GetOwner() != window)
        window = window->GetOwner()->GetTopLevelParent();
    return window;
}

// The frame that owns the dialog and what belongs to it. Filter windows wait only for dialogs of their own.
std::vector<HWND> WindowsToDisable(CWnd* owner)
{
    auto* frame = FrameOf(owner ? owner : GetDefaultDialogOwner());
    auto& filter = FilterWindows();
    std::erase_if(filter, [](HWND window) { return !IsWindow(window); });
    HWND asking = owner && owner->IsWindowVisible() ? owner->GetTopLevelParent()->GetSafeHwnd() : nullptr;
    std::vector<HWND> result;
    for (auto window : TopLevelWindows()) {
        auto* object = CWnd::FromHandle(window);
        auto belongs = frame && object && FrameOf(object) == frame;
        if (belongs && (window == asking || std::ranges::find(filter, window) == filter.end()))
            result.push_back(window);
    }
    return result;
}

// In which windows come back from hiding. What belongs to another, such as a refusal, lies over it only if it comes
// later.
enum class Turn { Unowned, Owned, Active, OwnedByActive };

Turn GetTurn(HWND window, HWND active)
{
    if (window == active)
        return Turn::Active;
    auto* owner = CWnd::FromHandle(window)->GetWindow(GW_OWNER);
    auto turn = owner ? Turn::Owned : Turn::Unowned;
    while (owner && owner->m_hWnd != active)
        owner = owner->GetWindow(GW_OWNER);
    return owner ? Turn::OwnedByActive : turn;
}

template <class Window> int RunWithFilter(Window* window)
{
    ModalChoice choice(WindowsToDisable(window->GetOwner()));
    return static_cast<int>(window->DoModal());
}

}

int qoDoModal(CDialog* dialog)
{
    return RunWithFilter(dialog);
}
int qoDoModal(CPropertySheet* sheet)
{
    return RunWithFilter(sheet);
}
int qoDoModal_PropertySheet(CPropertySheet* sheet)
{
    return RunWithFilter(sheet);
}

void qoSetFilterHwnd(const std::vector<HWND>& windows, int flag)
{
    auto& filter = FilterWindows();
    if (flag == 1)
        filter.clear();
    filter.insert(filter.end(), windows.begin(), windows.end());
}

void qoRemoveFilterHwnd(const std::vector<HWND>& windows)
{
    std::erase_if(FilterWindows(), [&](HWND window) { return std::ranges::find(windows, window) != windows.end(); });
}

void qoSetFilterPopupHwnd(const std::vector<HWND>& windows, int flag)
{
    qoSetFilterHwnd(windows, flag);
}

void qoShowTopWindow(BOOL show, const CWnd* front)
{
    static std::vector<HWND> hidden; // the one that had the keyboard is the last
    if (!show) {
        menu_tracker::CloseAll();
        SetFocus(nullptr); // which closes what has dropped from a field
        auto windows = ListShownWindows();
        hidden.insert(hidden.begin(), windows.begin(), windows.end());
        for (auto window : windows)
            ShowWindow(window, SW_HIDE);
        return;
    }
    std::erase_if(hidden, [](HWND window) { return !IsWindow(window); });
    // The window manager puts each over those before it, late: one that is raised at once doesn't stay there.
    std::ranges::stable_partition(hidden, [=](HWND window) { return !front || window != front->m_hWnd; });
    auto windows = std::exchange(hidden, {});
    auto active = windows.empty() ? nullptr : windows.back();
    std::ranges::stable_sort(windows, {}, [=](HWND window) { return GetTurn(window, active); });
    for (auto window : windows) {
        auto* shown = CWnd::FromHandle(window);
        if (!shown) // it closed as another became active
            continue;
        // Main windows come before other programs only when they get the keyboard, and bring what they own. One that
        // waits for a dialog would hand it on to that, and the next key could send an order.
        auto dialog = FindDialogOver(window);
        bool activates = window == active || (!shown->GetWindow(GW_OWNER) && (!dialog || dialog == active));
        if (shown->IsIconic())
            ShowWindow(window, shown == front ? SW_RESTORE : SW_SHOWNA);
        else
            ShowWindow(window, activates ? SW_SHOW : SW_SHOWNA);
    }
}

int qoShowMessageStr(CWnd* parent, const char* text, UINT style)
{
    constexpr UINT AllIcons = 0xF0;
    if (parent && !parent->m_hWnd) // it went under an earlier question
        parent = nullptr;
    if ((style & AllIcons) == AllIcons)
        style &= ~AllIcons;
    CString caption;
    caption.LoadString(AFX_IDS_APP_TITLE);
    ModalChoice choice(WindowsToDisable(parent));
    return MessageBox(parent, text, caption, style);
}

int qoShowMessageStr(HWND parent, const char* text, UINT style)
{
    return qoShowMessageStr(IsWindow(parent) ? CWnd::FromHandle(parent) : nullptr, text, style);
}

void _qoSetErrCode(UINT textId)
{
    lastError.LoadString(textId);
}
void _qoSetErrException(const std::exception& exception)
{
    lastError = exception.what();
}
void qoResetErrCode()
{
    lastError.Empty();
}

BOOL qoGetErrString(char* buffer, int size)
{
    CopyFixed(buffer, static_cast<std::size_t>(std::max(size, 0)), lastError);
    return !lastError.IsEmpty();
}

int qoShowErrMessage(CWnd* parent)
{
    return lastError.IsEmpty() ? 0 : qoShowMessageStr(parent, lastError, MB_OK | MB_ICONEXCLAMATION);
}

BOOL IsTraditionChinese()
{
    return !HasSimplifiedResources();
}
void SetTraditionChinese(BOOL isOn)
{
    SetSimplifiedResources(!isOn);
}
const char* GetXmlEncoding()
{
    return IsTraditionChinese() ? "big5" : "gb2312";
}
