#pragma once

#include "panes/tick/tables/TickTable.h"
#include "panes/tick/tables/TradeRows.h"

// The trades or the trial matches of a stock's odd lots. The trade after the close stands apart, below the list.
class CTickTSOddWnd : public CTickTable {
public:
    DECLARE_DYNCREATE(CTickTSOddWnd)

    CTickTSOddWnd();

protected:
    std::vector<int> GetSets(CStockKey&) override { return { GetTickListKind() }; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey& key) override;
    PriceLimits ReadLimits(CStockKey& key) override { return PriceLimits::OfOddLots(key); }
    CRect GetTableRect() const override;
    void ArrangeAround(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    Notice GetNotice(CStockKey& key) override;
    bool CreateControls() override;

private:
    bool ShowsTrials() const;
    int GetTickListKind() const;
    CRect GetTitleRect() const;
    CRect GetBottomRect() const;
    void PlaceModeButtons(CStockKey& key);
    void DrawTitle(CDC* dc, CStockKey& key);
    void DrawBottomSection(CDC* dc, CStockKey& key);
    void OnModeButton(UINT id);

    TimedRows m_rows;
    bool m_hasBottomSection = false;
    std::array<int, 4> m_surroundings {}; // what the title and the bottom section show
    CButton m_tradesButton, m_trialsButton;

    DECLARE_MESSAGE_MAP()
};
