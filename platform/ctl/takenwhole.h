#pragma once

#include "platform/base/clock.h"
#include "platform/ctl/edit.h"
#include "platform/win/hand.h"

// A click selects the text, so that typing replaces it, also where a key has selected it before. The next one sets the
// caret, unless the user has pressed something else in between.
template <class Edit> class TakenWhole : public Edit {
public:
    void TakeWhole() // as by a click
    {
        this->SetSel(0, -1);
        m_takenAt = GetSteadyTime();
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_SETFOCUS || message == WM_SETTEXT || message == EM_SETSEL)
            m_takenAt = 0;
        if (message == WM_LBUTTONDOWN)
            m_takesWhole = !m_takenAt || !IsFirstPressSince(m_takenAt) || CWnd::GetFocus() != this
                || CountSelected() < this->GetWindowTextLength();
        auto result = Edit::WindowProc(message, wParam, lParam);
        if (message == WM_LBUTTONUP) {
            bool isTaken = std::exchange(m_takesWhole, false) && !CountSelected(); // he has drawn no other
            isTaken ? TakeWhole() : void(m_takenAt = 0);
        }
        return result;
    }

    int CountSelected() const
    {
        int start = 0, end = 0;
        this->GetSel(start, end);
        return end - start;
    }

    bool m_takesWhole = false; // by the click that goes on
    std::int64_t m_takenAt = 0; // by the last one
};
