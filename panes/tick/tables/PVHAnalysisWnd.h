#pragma once

#include "panes/tick/tables/PriceAnalysis.h"
#include "panes/tick/tables/TickRowsWnd.h"
#include "platform/win/seen.h"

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
    void OnUserScrolled(bool hasMoved) override
    {
        m_keepsPriceInView = m_keepsPriceInView && !hasMoved;
        if (hasMoved)
            m_prices.Forget();
    }
    bool CreateControls() override;

private:
    enum Column { Price, Orders, Volume, Bar, Share, Trades, Average, ColumnCount };

    static ValueCell GetTitle(int column);
    const tagPVHData& RowAt(int slot) const { return m_analysis.GetRows()[m_view.RowAt(slot)]; }
    ValueCell GetCell(CStockKey& key, const tagPVHData& row, int column) const;
    void MeasureRows(CStockKey& key);
    void LayoutColumns();
    CRect GetCellRect(int column, int slot) const; // slot -1: the title; empty when the column has no room
    void DrawPrice(CellPainter& painter, CStockKey& key, int slot) const;
    void DrawBar(CellPainter& painter, int slot, double largest) const;
    struct PriceToOrder {
        double price;
        int side;
        CRect place;

        bool operator==(const PriceToOrder&) const = default;
    };
    std::vector<PriceToOrder> ListPrices(CStockKey& key) const; // of the rows in sight
    static std::optional<PriceToOrder> FindPriceAt(const std::vector<PriceToOrder>& prices, CPoint point);
    bool SendPrice(const PriceToOrder& chosen, bool onlyAsks);

    void OnAutoCenter();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    SeenValue<std::vector<PriceToOrder>> m_prices; // the rows follow the last one
    std::optional<PriceToOrder> m_pressed; // by the first click of two
    PriceAnalysis m_analysis;
    PriceLimits m_limits;
    bool m_showsOrders = true;
    bool m_keepsPriceInView = true;
    CRect m_table;
    int m_headerHeight = 0, m_rowHeight = 1;
    std::array<int, ColumnCount> m_widths {}, m_lefts {}; // 0 wide: no room
    CQOTwoStateBtn m_autoButton;

    DECLARE_MESSAGE_MAP()
};
