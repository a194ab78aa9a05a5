#pragma once

#include "panes/tick/tables/TickRowsWnd.h"
#include "ui/table/ColumnFit.h"

struct TableColumn {
    int field = 0;
    ValueCell title;
};

// A list that grows at its newest end, under a line of titles. It holds no rows: it asks its kind for the cells in
// sight, and a new row scrolls the pixels. Rows are numbered from the oldest.
class CTickTable : public CTickRowsWnd {
public:
    DECLARE_DYNAMIC(CTickTable)

    void OnFontChange() override;
    void OnScroll(int tickIndex) override;

protected:
    static constexpr UINT OrderButtonId = 39464;

    struct Looks {
        ColumnFit::Gaps gaps;
        int padding = 0; // added to the height of titles and rows
        int titleGap = 0; // below the titles
        bool hasOrderButton = false; // else the oldest row is at the top
        bool shrinksColumns = false; // to what is in sight; else they only grow
        bool fillsWidth = false; // from edge to edge
        bool keepsScrollBar = false; // on a full screen too
        CString markProbe; // room is kept for such a mark even while none is in sight
    };

    struct Rows {
        int count = 0;
        bool hasOlderChanged = false; // not only new ones at the end
    };

    explicit CTickTable(UINT scrollBarId = 7600);

    virtual std::vector<int> GetSets(CStockKey& key) = 0; // to subscribe
    virtual std::vector<TableColumn> GetColumns(CStockKey& key) = 0;
    // At each change of the symbol's quote; it looks only at records that it hasn't seen.
    virtual Rows ReadRows(CStockKey& key, bool fromStart) = 0;
    virtual ValueCell GetCell(CStockKey& key, int row, int field) = 0;

    virtual Looks GetLooks(CStockKey& key) { return {}; }
    virtual CString GetMark(CStockKey& key, int row) { return {}; } // behind the price
    virtual int FindRowOfTick(CStockKey& key, int tickIndex) { return -1; } // of market::SetTrades; -1 stays
    virtual PriceLimits ReadLimits(CStockKey& key) { return PriceLimits::Of(key); }
    virtual bool IsLatestAtTop() const; // the page's setting
    virtual void SetLatestAtTop(bool isAtTop);

    virtual CRect GetTableRect() const { return GetInnerRect(); } // titles, rows and scroll bar; empty: no list
    virtual void ArrangeAround(CStockKey& key) { }
    virtual void DrawHeader(CellPainter& painter, CStockKey& key, const CRect& header);
    virtual void DrawRowBackground(CellPainter& painter, CStockKey& key, int row, const CRect& line) { }

    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    bool CreateControls() override;

    void MeasureRow(CStockKey& key, int row);
    void DrawRow(CellPainter& painter, CStockKey& key, int row, const CRect& line);
    const ColumnFit& GetPlacedColumns() const { return m_placed; }
    const PriceLimits& GetLimits() const { return m_limits; }

private:
    void TakeRows(CStockKey& key);
    void Place(CStockKey& key, int firstNewRow);
    void PlaceRows(CStockKey& key, int firstNewRow);
    bool IsTooWide() const;
    void BeginFontAnew(int steps);
    void ResetColumnWidths();
    CRect GetCellRect(int column, const CRect& line) const;
    CRect GetSlotRect(int slot) const;
    void ApplyLatestAtTop();
    void OnToggleOrder();

    std::vector<int> m_sets;
    std::vector<TableColumn> m_columns;
    Looks m_looks;
    PriceLimits m_limits;
    ColumnFit m_widths, m_placed; // what the texts need, and where they are
    int m_markWidth = 0;
    CRect m_header, m_body;
    int m_rowHeight = 1;
    int m_fittedWidth = 0; // of the table, when its font was chosen
    CQOTwoStateBtn m_orderButton;

    DECLARE_MESSAGE_MAP()
};
