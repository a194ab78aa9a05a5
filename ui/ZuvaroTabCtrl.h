#pragma once

#include "libs/controls/TabCtrl.h"
#include "libs/controls/ToolTip.h"

#include <span>

// Which tabs of a strip show.
struct TabRun {
    int first = 0;
    int count = 0; // the last of them may be cut

    bool operator==(const TabRun&) const = default;
};

// The run that holds the selected tab, moved from `first` only when it must. Each width comes with its separator.
TabRun FitTabRun(std::span<const int> widths, int room, int first, int selected);

// The tabs of panes: slanted, in the colors of the window's color set.
class CZuvaroTabCtrl : public CQOTabCtrl {
public:
    DECLARE_DYNCREATE(CZuvaroTabCtrl)

    void SetTabFont(CFont* font, BOOL redraw); // its face, at the usual height
    void SetTabFontSize(int pixels, BOOL redraw); // the buttons follow

    void RecalcTabLayout() override;
    int GetButtonAreaWidth() override;
    int HitTestTab(CPoint point, RECT& tab) override;
    void DrawTabList(CDC* dc, CRect rect) override;
    void GetToolTipText(int index, CString& text) override;

protected:
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()

private:
    void ReplaceTabFont(LOGFONT font, int pixels, BOOL redraw);
    void AddButtonTips();
    CRect GetBodyRect(int index, const CRect& list) const;
    int HitTestSeparator(int index, const CRect& separator, CPoint point) const;
    void DrawTabText(CDC& dc, int index, CRect body);

    CQOToolTip m_buttonTips;
};
