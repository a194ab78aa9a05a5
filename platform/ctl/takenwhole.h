#pragma once

#include "platform/ctl/edit.h"

// A click selects the text, so that typing replaces it, also where a key has selected it before; the next one sets the
// caret.
template <class Edit> class TakenWhole : public Edit {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_SETFOCUS || message == WM_SETTEXT || message == EM_SETSEL)
            m_isTaken = false;
        if (message == WM_LBUTTONDOWN)
            m_takesWhole = !m_isTaken || CWnd::GetFocus() != this || CountSelected() < this->GetWindowTextLength();
        auto result = Edit::WindowProc(message, wParam, lParam);
        if (message == WM_LBUTTONUP) {
            bool isTaken = std::exchange(m_takesWhole, false) && !CountSelected(); // he has drawn no other
            if (isTaken)
                this->SetSel(0, -1);
            m_isTaken = isTaken;
        }
        return result;
    }

    int CountSelected() const
    {
        int start = 0, end = 0;
        this->GetSel(start, end);
        return end - start;
    }

    bool m_takesWhole = false, m_isTaken = false; // by the click that goes on, by the last one
};
