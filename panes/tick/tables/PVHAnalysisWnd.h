#pragma once

#include "panes/tick/tables/PriceAnalysis.h"
#include "panes/tick/tables/TickRowsWnd.h"

// For each price of the day the waiting orders, the volume and its sides. A double click hands a price to the trade
// pane.
class CPVHAnalysisWnd : public CTickRowsWnd {
public:
    DECLARE_DYNCREATE(CPVHAnalysisWnd)

    static constexpr UINT AutoCenterId = 8987;

    CPVHAnalysisWnd();
    bool IsSymbolSupported() override;

protected:
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    bool NeedsLiveData() const override { return true; }
    void OnUserScrolled(bool hasMoved) override { m_keepsPriceInView = m_keepsPriceInView && !hasMoved; }
    bool CreateControls() override;

private:
    enum Column { Price, Orders, Volume, Bar, Share, Trades, Average, ColumnCount };

    struct Offer { // to the trade pane
        CString symbol;
        double price = 0;
        int side = 0;
        bool operator==(const Offer&) const = default;
    };

    static ValueCell GetTitle(int column);
    const tagPVHData& RowAt(int slot) const { return m_analysis.GetRows()[m_view.RowAt(slot)]; }
    ValueCell GetCell(CStockKey& key, const tagPVHData& row, int column) const;
    void MeasureRows(CStockKey& key);
    void LayoutColumns();
    CRect GetCellRect(int column, int slot) const; // slot -1: the title; empty when the column has no room
    void DrawPrice(CellPainter& painter, CStockKey& key, int slot) const;
    void DrawBar(CellPainter& painter, int slot, double largest) const;
    std::optional<Offer> FindOfferAt(CPoint point) const;
    bool SendPriceAt(CPoint point, bool onlyAsks);

    void OnAutoCenter();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    PriceAnalysis m_analysis;
    PriceLimits m_limits;
    bool m_showsOrders = true;
    bool m_keepsPriceInView = true;
    CRect m_table;
    int m_headerHeight = 0, m_rowHeight = 1;
    std::array<int, ColumnCount> m_widths {}, m_lefts {}; // 0 wide: no room
    CQOTwoStateBtn m_autoButton;
    std::optional<Offer> m_pressed; // a double click is for it alone: the rows follow the market

    DECLARE_MESSAGE_MAP()
};
