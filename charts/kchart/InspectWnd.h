#pragma once

#include "pages/pane/ChartGeometry.h"

class CColorSet;
class CFontRef;

// Draws an item's mark at that place, in a line of that height.
void DrawInspectMark(CDC& dc, const CColorSet& colors, const CString& mark, CPoint at, CSize size);

// The values of one bar beside a chart, each level with its area.
class CInspectWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CInspectWnd)

    using Section = std::vector<CInspectItem>;

    void SetFontRef(CFontRef* font) { m_font = font; }
    void SetChartRects(std::vector<CRect> areas); // those shown; their tops and bottoms count
    void SetHasMainChart(bool hasIt) { m_hasMainChart = hasIt; }
    // The bar, the overlays, then one for each sub chart with its title first.
    void SetItems(std::vector<Section> sections);
    void ClearItems() { SetItems({}); }
    void Draw(CDC& dc);

private:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void DrawMainRegion(CDC& dc, CRect room) const;
    void DrawSubRegion(CDC& dc, CRect room, const Section& items) const;
    void DrawItems(CDC& dc, CRect room, std::span<const CInspectItem> items) const;
    void DrawItem(CDC& dc, const CRect& line, const CInspectItem& item) const;
    void DrawCentred(CDC& dc, const CRect& place, const CString& text, COLORREF color) const;
    int GetLineHeight() const;

    CFontRef* m_font = nullptr;
    const CColorSet* m_colors = nullptr;
    std::vector<CRect> m_areas;
    std::vector<Section> m_sections;
    bool m_hasMainChart = true;

    DECLARE_MESSAGE_MAP()
};
