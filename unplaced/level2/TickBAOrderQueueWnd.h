#pragma once

#include "panes/tick/tables/TickRowsWnd.h"
#include "unplaced/level2/Level2Data.h"
#include "unplaced/level2/OrderQueue.h"

// The orders that wait at the best bid and the best ask, one cell for each, and the prices behind them. What the last
// change has done to the queue stays marked for a second.
class CTickBAOrderQueueWnd : public CTickRowsWnd {
public:
    DECLARE_DYNCREATE(CTickBAOrderQueueWnd)

    CTickBAOrderQueueWnd();

    bool IsSymbolSupported() override { return false; } // no page offers it by itself
    void OnFontChange() override;
    void OnModeDataChanged() override;

protected:
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    bool CreateControls() override;

private:
    static constexpr UINT VerticalButtonId = 8987, LevelsButtonId = 8988;

    struct Kind;
    struct Side {
        const Kind& kind;
        CLevel2Data data;
        COrderQueue queue;
        CRect panel;
        CRect cells; // of the queue and the levels
        int cellWidth = 1;
        int columns = 0;

        int GetQueueRows() const { return columns ? (queue.GetCellCount() + columns - 1) / columns : 0; }
    };
    struct Heights {
        int title, best, row;
    };

    static const Kind Ask, Bid;

    bool IsStacked() const;
    bool ShowsLevels() const;
    RowView& ViewOf(const Side& side) { return IsStacked() && &side == &m_bid ? m_bidView : m_view; }
    Heights GetHeights() const;
    int MeasureCell(const Side& side) const;
    void Read(Side& side, CStockKey& key);
    void ArrangeSide(Side& side, const CRect& panel);
    void ShowButtonStates();

    void DrawHeader(CellPainter& painter, CStockKey& key, const Side& side);
    void DrawQueue(CellPainter& painter, const Side& side, int firstRow);
    CRect DrawItem(CellPainter& painter, const Side& side, const CBAQueueItem& item, const CRect& cell); // its place
    void DrawBalloon(CellPainter& painter, const CRect& order, const CRect& bounds, int volume);
    void DrawLevels(CellPainter& painter, CStockKey& key, const Side& side, int firstLevel, int top);
    void DrawFrames(CellPainter& painter);

    void OnToggleVertical();
    void OnToggleLevels();
    void OnTimer(UINT_PTR id);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);

    Side m_ask { Ask }, m_bid { Bid };
    RowView m_bidView; // beside the one of the base, while the panels are stacked
    CRowScrollBar m_bidBar;
    CQOTwoStateBtn m_verticalButton, m_levelsButton;
    std::unique_ptr<CFontRef> m_boldFont;

    DECLARE_MESSAGE_MAP()
};
