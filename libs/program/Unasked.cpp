#include "libs/program/Unasked.h"

#include "platform/dlg/msgbox.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/loop.h"
#include "platform/win/modal.h"

#include <memory>
#include <optional>

namespace {

std::vector<HWND> theBoxes, theQuestions;
std::vector<HWND> theWaiting; // until the program is seen again

CWnd* FindFrameFor(CWnd* asking)
{
    auto* window = asking ? asking : GetDefaultDialogOwner();
    auto* frame = window ? window->GetTopLevelOwner() : nullptr;
    if (frame && frame->IsWindowVisible())
        return frame;
    // The user works with another program, or in a window that stands beside the frames, as ladders do.
    std::vector<CWnd*> frames;
    auto addFrame = [](HWND window, LPARAM list) -> BOOL {
        auto* top = CWnd::FromHandle(window);
        if (top->IsWindowVisible() && !top->GetOwner() && !(top->GetExStyle() & WS_EX_NOACTIVATE))
            reinterpret_cast<std::vector<CWnd*>*>(list)->push_back(top);
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), addFrame, reinterpret_cast<LPARAM>(&frames));
    auto getCommonArea = [place = CXTPWindowRect(window)](CWnd* other) {
        CRect common;
        common.IntersectRect(place, CXTPWindowRect(other));
        return common.Width() * common.Height();
    };
    auto nearest = std::ranges::max_element(frames, {}, getCommonArea);
    return nearest == frames.end() ? AfxGetMainWnd() : *nearest; // it stays when the last frame goes
}

// Where it can't but touch a pinned window, that one doesn't hide it. Nor does the dialog that it comes from, which the
// window manager may raise.
void KeepInSight(CWnd& dialog, const CWnd* origin = nullptr)
{
    auto others = ListKeptClear(&dialog);
    if (origin)
        others.push_back(CXTPWindowRect(origin));
    GiveWay(dialog, others);
    CXTPWindowRect place(&dialog);
    if (std::ranges::any_of(others, [&](auto& other) { return CRect().IntersectRect(place, other); }))
        dialog.SetWindowPos(&CWnd::wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void ShowBeside(CWnd& dialog, const CWnd* origin = nullptr)
{
    dialog.ModifyStyleEx(0, WS_EX_KEEPSCLEAR); // no notice hides it, nor the next one of these
    if (AreNoticesHidden())
        return theWaiting.push_back(dialog.m_hWnd);
    KeepInSight(dialog, origin);
    dialog.ShowWindow(SW_SHOWNOACTIVATE);
}

void KeepUntilRead(CWnd& dialog)
{
    std::erase_if(theBoxes, [&](HWND box) { return !IsWindow(box) || box == dialog.m_hWnd; });
    theBoxes.push_back(dialog.m_hWnd);
}

CWnd& ShowBox(
    CWnd* owner, const CString& text, UINT style, std::function<void(int button)> onAnswer, const CString& caption)
{
    CString title = caption;
    if (title.IsEmpty())
        title.LoadString(AFX_IDS_APP_TITLE);
    auto* frame = FindFrameFor(owner);
    auto* origin = owner ? owner->GetTopLevelParent() : nullptr;
    auto& box = *CreateMessageBox(frame, text, title, style, std::move(onAnswer));
    ShowBeside(box, origin != frame ? origin : nullptr);
    return box;
}

}

void ShowUnasked(CDialog& dialog, CWnd* owner)
{
    if (!dialog.GetSafeHwnd() && !dialog.Create(dialog.GetTemplateId(), FindFrameFor(owner)))
        return;
    if (!dialog.IsWindowVisible())
        ShowBeside(dialog);
    KeepUntilRead(dialog);
}

HWND ShowUnasked(
    CWnd* owner, const CString& text, UINT style, std::function<void(int button)> onAnswer, const CString& caption)
{
    auto& box = ShowBox(owner, text, style, std::move(onAnswer), caption);
    KeepUntilRead(box);
    return box.m_hWnd;
}

int AskUnasked(CWnd* owner, const CString& text, UINT style, const CString& caption)
{
    auto answer = std::make_shared<std::optional<int>>();
    HWND question = ShowBox(owner, text, style, [answer](int button) { *answer = button; }, caption).m_hWnd;
    theQuestions.push_back(question);
    while (!*answer && !IsDialogHeldUp() && PumpMessage()) { }
    std::erase(theQuestions, question);
    if (!*answer)
        DestroyWindow(question);
    return answer->value_or(0);
}

void RevealUnasked(HWND box, bool isRevealed)
{
    std::erase(theWaiting, box);
    if (!isRevealed)
        ::ShowWindow(box, SW_HIDE);
    else if (!::IsWindowVisible(box))
        ShowBeside(*CWnd::FromHandle(box));
}

void RevealWaiting()
{
    for (auto box : std::exchange(theWaiting, {})) {
        if (!IsWindow(box))
            continue;
        auto& dialog = *CWnd::FromHandle(box);
        SetDialogOwner(dialog, *FindFrameFor(&dialog)); // there was none to be seen when it came
        ShowBeside(dialog);
    }
}

bool EndUnaskedWaits()
{
    return std::ranges::count_if(std::vector(theQuestions), DestroyWindow) > 0;
}

void UncoverOrderForms()
{
    for (auto* boxes : { &theBoxes, &theQuestions }) {
        for (auto box : *boxes) {
            if (IsWindow(box) && IsWindowVisible(box))
                KeepInSight(*CWnd::FromHandle(box));
        }
    }
}

void MoveUnasked(const CWnd& frame)
{
    auto* next = FindFrameFor(nullptr);
    for (auto box : theBoxes) {
        auto* dialog = IsWindow(box) ? CWnd::FromHandle(box) : nullptr;
        if (!next || !dialog || dialog->GetTopLevelOwner() != &frame)
            continue;
        bool isShown = dialog->IsWindowVisible(); // else its client has left, and may come back
        dialog->ShowWindow(SW_HIDE); // the window manager only asks for the owner of a new one
        SetDialogOwner(*dialog, *next);
        if (isShown)
            ShowBeside(*dialog);
    }
}
