#include "libs/program/Unasked.h"

#include "platform/dlg/msgbox.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/loop.h"
#include "platform/win/modal.h"

#include <memory>
#include <optional>

namespace {

// null: none is left.
CWnd* FindFrameBut(HWND gone)
{
    struct Search {
        HWND gone;
        CWnd* found = nullptr;
    } search { gone };
    auto look = [](HWND window, LPARAM parameter) -> BOOL {
        auto& search = *reinterpret_cast<Search*>(parameter);
        auto* top = CWnd::FromHandle(window);
        bool isFrame = top->IsWindowVisible() && !top->GetOwner() && !(top->GetExStyle() & WS_EX_NOACTIVATE);
        if (isFrame && window != search.gone)
            search.found = top;
        return !search.found;
    };
    EnumThreadWindows(GetCurrentThreadId(), look, reinterpret_cast<LPARAM>(&search));
    return search.found;
}

CWnd* FindFrameFor(CWnd* asking)
{
    auto* window = asking ? asking : GetDefaultDialogOwner();
    auto* frame = window ? window->GetTopLevelOwner() : nullptr;
    if (frame && frame->IsWindowVisible())
        return frame;
    auto* other = FindFrameBut(nullptr); // the user works with another program
    return other ? other : frame;
}

void ShowBeside(CWnd& dialog)
{
    dialog.ModifyStyleEx(0, WS_EX_KEEPSCLEAR); // no notice hides it, nor the next one of these
    GiveWay(dialog);
    dialog.ShowWindow(SW_SHOWNOACTIVATE);
}

CString GetTitle(const CString& caption)
{
    CString title = caption;
    if (title.IsEmpty())
        title.LoadString(AFX_IDS_APP_TITLE);
    return title;
}

struct Question {
    CString text, title;
    UINT style;
    std::function<void(int button)> onAnswer;
    bool goesWithFrame = false; // with whoever waits for the answer
};

void Show(const Question& question, CWnd* frame)
{
    auto onAnswer = [question, home = frame->GetSafeHwnd()](int button) {
        auto* next = button || question.goesWithFrame ? nullptr : FindFrameBut(home);
        if (next)
            Show(question, next);
        else if (question.onAnswer)
            question.onAnswer(button);
    };
    ShowBeside(*CreateMessageBox(frame, question.text, question.title, question.style, std::move(onAnswer)));
}

}

void ShowUnasked(CDialog& dialog, CWnd* owner)
{
    if (dialog.Create(dialog.GetTemplateId(), FindFrameFor(owner)))
        ShowBeside(dialog);
}

void ShowUnasked(
    CWnd* owner, const CString& text, UINT style, std::function<void(int button)> onAnswer, const CString& caption)
{
    constexpr UINT Buttons = 0xF;
    bool isQuestion = (style & Buttons) != MB_OK;
    Show({ text, GetTitle(caption), style, std::move(onAnswer), isQuestion }, FindFrameFor(owner));
}

int AskUnasked(CWnd* owner, const CString& text, UINT style, const CString& caption)
{
    auto answer = std::make_shared<std::optional<int>>();
    Show({ text, GetTitle(caption), style, [answer](int button) { *answer = button; }, true }, FindFrameFor(owner));
    while (!*answer && PumpMessage()) { }
    return answer->value_or(0);
}
