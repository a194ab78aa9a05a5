#pragma once

#include "platform/afx.h"

#include <functional>
#include <set>

class CXTPControl;

// The exclamation mark in a bar while the quote service warns of something: it flashes, then stays red.
class CWarningMsgStatic : public CWnd {
public:
    DECLARE_DYNAMIC(CWarningMsgStatic)

    static constexpr UINT Id = 6300;
    static constexpr CSize Size { 24, 24 };

    BOOL Create(CWnd* parent, std::function<void()> onClick);
    void SetControl(CXTPControl* control); // of the bar that hosts it, and outlasts it
    void SetWarning(int kind, bool isOn);
    void Hide();

private:
    enum State { Hidden, FirstFlash, SecondFlash, Hovered, Steady };

    void SetState(State state);
    void OnPaint();
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnHover(WPARAM, LPARAM);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);

    CXTPControl* m_control = nullptr;
    std::function<void()> m_onClick;
    State m_state = Hidden;
    std::set<int> m_kinds;
    int m_flashesLeft = 0;

    DECLARE_MESSAGE_MAP()
};
