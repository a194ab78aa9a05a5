/*
 * Plays the main frame and the trade pane for grid tests. It is the grid's parent window, so the
 * notices reach OnNotify, which stores them in the order they come for a test to compare.
 */
#pragma once

#include "libs/quotes/StockKey.h"
#include "platform/afx.h"
#include "shell/tests/PlainFrames.h"
#include "ui/grid/Grid.h"
#include "util/ColorSet.h"

// The least that a grid needs around it. Writes down what its grids notify.
class GridFrame : public CWnd, public PlainMainFrame, public PlainTradeFeature {
public:
    struct Notice {
        WPARAM code;
        INT_PTR first;
        int second;
        bool operator==(const Notice&) const = default;
    };

    explicit GridFrame(CSize size)
    {
        colors.ApplyStyle(0);
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(CPoint(), size), nullptr, 0);
    }
    // Has to happen here: in CWnd's own destructor the overrides of this class are gone.
    ~GridFrame() override { DestroyWindow(); }

    CWnd* GetWnd() override { return this; }
    CColorSet* GetColorSet() override { return &colors; }
    bool IsDispMode2() const override { return isCompact; }
    bool FillTradePaneFromQuote(CStockKey* quote, int field, bool onlyAsks, int, int) override
    {
        // With onlyAsks the pane says whether it would take the field, but trades nothing.
        if (field == tradeField && !onlyAsks) {
            ++trades;
            tradedPrice = quote->GetField(field);
        }
        return field == tradeField;
    }

    CColorSet colors;
    bool isCompact = false;
    int tradeField = 0; // the one that its trade pane takes
    int trades = 0;
    int tradedPrice = 0; // of the last one
    std::vector<Notice> notices;

protected:
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT*) override
    {
        // Other notifications yield null and go on unhandled.
        auto* notify = AsGridNotify(wParam, lParam);
        if (notify)
            notices.push_back({ wParam, notify->first, notify->second });
        return notify != nullptr;
    }
};
