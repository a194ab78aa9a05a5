#pragma once

#include "platform/ctl/tooltip.h"

// The tips of one window, its controls and areas. The owner relays mouse messages from PreTranslateMessage.
class CQOToolTip : public CToolTipCtrl {
public:
    DECLARE_DYNCREATE(CQOToolTip)

    using CToolTipCtrl::Create;
    BOOL Create(CWnd* parent, int flag);

    // Adding a control again replaces its text.
    BOOL AddWindowTool(CWnd* control, const char* text);
    // An area in client coordinates; the id is the owner's.
    BOOL AddRectTool(CWnd* window, const char* text, const RECT* rect, UINT id);
    // All areas of the window; its controls keep theirs.
    void ClearAllToolTip(CWnd* window, int count = 0);

private:
    struct Area {
        HWND window;
        UINT id;
    };
    std::vector<Area> m_areas;
};
