#pragma once

#include "libs/alerts/SymbolAlertMgr.h"

class CQOToolTip;

// The marks beside the symbols' names of one window, which show that they have alerts.
class AlertMarks {
public:
    AlertMarks(CWnd& window, CQOToolTip& toolTip)
        : m_window(window)
        , m_toolTip(toolTip)
    {
    }

    bool AreShown() const; // a name leaves room for its mark
    void Place(SymbolAlertMarks marks); // as the window is laid out now
    void Draw(CDC& dc) const;
    void Remove() { Place({}); }

    void OnMouse(CPoint point, bool isClick) const;
    void OnMouseLeave() const;

private:
    CWnd& m_window;
    CQOToolTip& m_toolTip;
    SymbolAlertMarks m_marks;
};
