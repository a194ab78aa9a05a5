/*
 * Tells whether the user is busy, so that automatic changes can wait. Typing and a drawing tool in
 * hand lapse after ten seconds without a change; a begun order, a captured mouse or an open menu
 * counts for as long as it lasts.
 */
#include "pages/pane/UserAtWork.h"

#include "libs/orders/forms/OrderForm.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolMgr.h"
#include "platform/ctl/edit.h"
#include "platform/text/time.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "shell/IMainFrame.h"

namespace {

// What was only left behind, a caret in a field or a tool in hand, holds nothing up for long.
template <class State> bool HasChangedLately(const State& now)
{
    constexpr DWORD PauseMs = 10'000;
    // Each State type has its own copy of these, so typing and drawing don't disturb each other. A
    // change is dated by the call that notices it.
    static State last;
    static DWORD changedAt = 0;
    if (std::exchange(last, now) != now)
        changedAt = GetTickCount();
    // Unsigned subtraction stays right when the tick count wraps: from 0xFFFFF000 to 0x1000 is
    // 8192 ms.
    return GetTickCount() - changedAt < PauseMs;
}

bool IsBeingTypedInto(CWnd& field)
{
    struct State {
        HWND field = nullptr;
        int length = 0;
        LRESULT selection = 0;
        bool operator==(const State&) const = default;
    };
    return HasChangedLately(State { field.m_hWnd, field.GetWindowTextLength(), field.SendMessage(EM_GETSEL) });
}

// However long he thinks: the next key is meant for that order.
bool IsOrdering(const CWnd* focus)
{
    // The nearest order form around the focus decides; without one the climb ends at a null
    // parent.
    auto* form = dynamic_cast<const COrderForm*>(focus);
    return form ? form->IsOrderBegun() : focus && IsOrdering(focus->GetParent());
}

// With a drawing tool he is on his way to the chart.
bool IsAboutToDraw(const CWnd& part)
{
    struct State {
        int tool = ToolPointer;
        CPoint pointer;
        bool operator==(const State&) const = default;
    };
    auto* frame = GetMainFrameOf(&part);
    auto* tools = frame ? frame->GetToolMgr() : nullptr;
    State now { tools ? tools->GetCurrentToolId() : ToolPointer };
    GetCursorPos(&now.pointer);
    // Without a frame the tool is ToolPointer, so the test stops before it uses the null frame.
    return now.tool != ToolPointer && now.tool != ToolInspector && CXTPWindowRect(frame->GetWnd()).PtInRect(now.pointer)
        && HasChangedLately(now);
}

}

bool IsUserAtWork(const CWnd& part)
{
    auto* focus = CWnd::GetFocus();
    bool isEntering = focus && part.IsChild(focus)
        && (IsOrdering(focus) || (focus->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL && IsBeingTypedInto(*focus)));
    return isEntering || CWnd::GetCapture() || menu_tracker::IsAnyOpen() || IsAboutToDraw(part);
}

bool IsPointedAt(const CWnd& part)
{
    CPoint pointer;
    GetCursorPos(&pointer);
    auto* pointed = CWnd::WindowFromPoint(pointer);
    return pointed == &part || part.IsChild(pointed);
}

bool MayRotateSymbol(const CPaneWnd& pane)
{
    const CWnd* page = pane.GetPageView();
    // Work in a neighbouring pane of the page holds this one up too.
    return !pane.IsBusy() && CSingleDBChecker::RefCount() == 0 && !IsUserAtWork(page ? *page : pane);
}
