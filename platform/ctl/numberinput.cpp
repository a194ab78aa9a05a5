#include "platform/ctl/numberinput.h"

#include "platform/ctl/edit.h"
#include "platform/ctl/tooltip.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/text/number.h"
#include "platform/text/time.h"

namespace {

constexpr UINT_PTR LookTimer = 9;
constexpr UINT LookMs = 200;
constexpr DWORD ComplaintMs = 5000;

// Stands below the field for a while, or until the user goes elsewhere.
class FieldTip : public CToolTipCtrl {
public:
    void Show(HWND field, const CString& text)
    {
        Hide();
        m_field = field;
        m_shownAt = GetTickCount();
        if (!Create(nullptr, TTS_ALWAYSTIP | TTS_NOPREFIX))
            return;
        CRect place;
        ::GetWindowRect(field, &place);
        TOOLINFO tool { .uFlags = TTF_TRACK, .hwnd = field, .uId = 1, .lpszText = const_cast<char*>(text.GetString()) };
        SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
        SendMessage(TTM_TRACKPOSITION, 0, MAKELPARAM(place.left, place.bottom + 2));
        SendMessage(TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
        SetTimer(LookTimer, LookMs);
    }
    void Hide()
    {
        if (m_hWnd)
            DestroyWindow();
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_TIMER || wParam != LookTimer)
            return CToolTipCtrl::WindowProc(message, wParam, lParam);
        if (::GetFocus() != m_field || GetTickCount() - m_shownAt > ComplaintMs)
            Hide();
        return 0;
    }

    HWND m_field = nullptr;
    DWORD m_shownAt = 0;
};

FieldTip& TheFieldTip()
{
    // Never destroyed: its window goes with the others.
    thread_local auto* tip = new FieldTip;
    return *tip;
}

}

void TakeNumber(
    CWnd& field, CString& input, const std::function<bool(const CString& whole)>& accepts, const CString& complaint)
{
    TheFieldTip().Hide();
    bool isKey = MbLen(input) <= 2;
    input = ToPlainNumber(input);
    int start = 0, end = 0;
    field.SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    CString old;
    field.GetWindowText(old);
    CString whole = old.Left(start) + input + old.Mid(end);
    auto limit = static_cast<int>(field.SendMessage(EM_GETLIMITTEXT));
    // A number that is cut is another number.
    bool isTooLong = MbLen(whole) > limit;
    if (input.IsEmpty() || (!isTooLong && accepts(whole)))
        return;
    input.Empty();
    if (!isKey)
        TheFieldTip().Show(field.m_hWnd, isTooLong ? CString(FormatText(dialog_text::Length, limit)) : complaint);
}
