#pragma once

#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "ui/table/DepthLadder.h"

// The quote of a stock's odd lots: their last trade and trial match, the inner and outer volume, and their book.
class CTickOddQuoteWnd : public CQuoteSheetWnd {
public:
    DECLARE_DYNCREATE(CTickOddQuoteWnd)

    bool DrawUnsupportedNotice(CDC* dc) override;

protected:
    bool IsSupported(CStockKey& key) override;
    bool CanFillTradePane(int field, bool onlyAsks) const override;
    bool PassesSymbolOn() const override { return true; }
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void LayOut(CellSheet& sheet, CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    CRect GetBadgeRect() const; // behind the title

    ValueCell m_title;
    DepthLadder m_ladder;
};
