#pragma once

#include "platform/ctl/tooltip.h"
#include "platform/win/control.h"

// The tips of one window, its controls and areas. It watches the mouse by itself; an owner may relay messages as well.
class CQOToolTip : public CToolTipCtrl, private MessageObserver {
public:
    DECLARE_DYNCREATE(CQOToolTip)

    ~CQOToolTip() override;

    using CToolTipCtrl::Create;
    BOOL Create(CWnd* parent, int flag);

    // Adding a control again replaces its text.
    BOOL AddWindowTool(CWnd* control, const char* text);
    // An area in client coordinates; the id is the owner's.
    BOOL AddRectTool(CWnd* window, const char* text, const RECT* rect, UINT id);
    // All areas of the window; its controls keep theirs.
    void ClearAllToolTip(CWnd* window);

private:
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    void Watch(HWND window);

    struct Area {
        HWND window;
        UINT id;
    };
    std::vector<Area> m_areas;
    std::vector<HWND> m_watched;
};
