#pragma once

#include "platform/afx.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"

class CFontRef;

// Both faces of the pane around the ticker.
struct MarqueeFonts {
    CFontRef* text = nullptr;
    CFontRef* digits = nullptr;

    CFontRef* Get(int kind) const { return kind == FontText ? text : digits; }
};

struct MarqueeCanvas {
    CDC& dc;
    const CColorSet& colors;
    MarqueeFonts fonts;
};

struct MarqueeCell {
    CString text;
    int font = FontText;
    int part = 0; // what the pointer finds here; 0: nothing
    int color = ColorPlain; // a number of the color set
    CRect rect; // from the item's corner
};

// One piece of news on a ticker: a row of texts. Kinds fill m_cells, and replace what a cell of theirs does otherwise.
class CMarqueeItem {
public:
    virtual ~CMarqueeItem() = default;

    void Measure(CDC& dc, const MarqueeFonts& fonts);
    int GetWidth() const; // with the gap before it
    int GetHeight() const;
    int HitTest(CPoint point) const; // a cell's part, or 0
    CRect GetPartRect(int part) const;

    void Draw(const MarqueeCanvas& canvas, CPoint corner, int hotPart) const;
    // Offered as a tip over that part; empty: none.
    virtual CString GetToolTipText(int part) const { return {}; }

protected:
    struct Gaps {
        int leading = 50;
        int between = 5;
    };
    explicit CMarqueeItem(Gaps gaps)
        : m_gaps(gaps)
    {
    }

    virtual CSize MeasureCell(CDC& dc, CFontRef& font, const MarqueeCell& cell) const;
    virtual void DrawCell(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place) const;
    // The line under what a click would open, from the item's corner; empty: none.
    virtual CRect GetHotLine(int part) const;
    static void DrawCellText(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place, COLORREF color);

    std::vector<MarqueeCell> m_cells;

private:
    Gaps m_gaps;
};
