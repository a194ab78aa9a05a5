#pragma once

#include "libs/controls/Pictures.h"
#include "panes/tick/SymbolGroups.h"
#include "platform/afx.h"

class CColorSet;
class CFontRef;

// The row below a tick page's title that names the symbol's groups, with a button for a menu of all of them.
class CTickGroupRow {
public:
    explicit CTickGroupRow(CWnd& page)
        : m_page(page)
    {
    }

    void ApplyColors(const CColorSet& colors);
    void BuildGroupInfo(const CStockKey* key);

    static int GetGroupRowHeight(int lineHeight); // with its frame and margins
    void LayoutGroupRow(CDC& dc, CFontRef& font, const CRect& place); // an empty place hides it
    void DrawGroupRow(CDC& dc, CFontRef& font, const CColorSet& colors) const;

    bool Holds(CPoint point) const; // on a group or the button
    void TrackHover(std::optional<CPoint> point);
    CString OnClick(CPoint point) const; // the address of the group that the user has chosen; empty for none

private:
    int FindItem(CPoint point) const;
    CRect GetButtonRect() const;
    CString ShowGroupMenu() const;

    CWnd& m_page;
    Picture m_icon, m_hotIcon;
    std::vector<SymbolGroup> m_groupItems;
    std::vector<CRect> m_itemRects;
    CRect m_groupRect;
    int m_hot = -1;
    bool m_isButtonHot = false;
};
