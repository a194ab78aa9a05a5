#pragma once

#include "platform/afx.h"

class CColorSet;
class CFontRef;
class CStockKey;

// The quotes of the spot and the futures above an option chain.
class COptionTitleLine {
public:
    enum Place { Nowhere = -1, Spot, Futures };

    struct Fonts {
        CFontRef* text = nullptr;
        CFontRef* digits = nullptr;
    };

    // Spot from the left; the futures in the middle of what is left, or at `futuresLeft`.
    void Arrange(
        CDC& dc, const Fonts& fonts, const CRect& area, CStockKey* spot, CStockKey* futures, int futuresLeft = 0);
    void Draw(CDC& dc, const Fonts& fonts, const CColorSet& colors, CStockKey* spot, CStockKey* futures) const;
    Place HitTest(CPoint point) const; // on a name
    CRect GetNameRect(Place place) const { return place == Nowhere ? CRect() : m_quotes[place].name; }
    void SetHot(CWnd& pane, Place place);

private:
    struct Quote {
        CRect name;
        CRect values[3]; // price, change, change in percent
    };
    static int Measure(CDC& dc, const Fonts& fonts, CStockKey* key);
    static Quote ArrangeQuote(CDC& dc, const Fonts& fonts, CRect area, CStockKey* key);
    void DrawQuote(CDC& dc, const Fonts& fonts, const CColorSet& colors, Place place, CStockKey* key) const;

    Quote m_quotes[2];
    Place m_hot = Nowhere;
};
