#pragma once

#include "trade/customers/ItemStore.h"
#include "trade/customers/Palette.h"
#include "ui/grid/StreamGrid.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"

#include <array>

class CFontRef;
class CModeData;

// The bar or pane around a fill-report grid.
class IFillReportOwner {
public:
    virtual const CModeData* GetFillSettings() const = 0; // for the fonts; null: nothing is drawn
    virtual void QueryAccount(const CMatchReportShowItem& item) = 0; // the user wants to see more of the customer

protected:
    ~IFillReportOwner() = default;
};

// The widths in that room. The last columns give way first, 0 for one that is left out; the first three stay.
using FillColumnWidths = std::array<int, FillColumnCount>;
FillColumnWidths FitFillColumns(const FillColumnWidths& least, int room);

// The newest orders and fills of the followed customers, a row each.
class CMatchReportGrid : public CStreamGrid<std::optional<CMatchReportShowItem>> {
public:
    explicit CMatchReportGrid(IFillReportOwner& owner)
        : m_owner(owner)
    {
    }

    BOOL CreateGrid(CWnd* parent, UINT id);
    void AddMessageLines(const CMsgSymbol& message);
    void RemoveItems(const CString& channel, const CString& account);
    void Clear();
    void UpdateLook(); // other fonts or colors
    void Scroll(int code, int thumbPosition = 0);
    bool HandleKey(UINT key); // false: it isn't for a table

    void RecalcLayout() override;
    int GetTextHeight() const override;

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;

private:
    const CMatchReportShowItem* FindItem(int row) const { return m_items.GetItem(m_view.GetPosition() + row); }
    std::optional<CMatchReportShowItem> GetItem(int row) const override;
    CFontRef* GetFont(int kind) const;
    FillColumnWidths MeasureColumns() const;
    void ShowItems();
    std::optional<CMatchReportShowItem> HitItem(CPoint point) const; // whose first cell is there
    int HitQuery(CPoint point) const; // the row whose query text is there, or -1
    void SetHotRow(int row);

    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { SetHotRow(-1); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

    IFillReportOwner& m_owner;
    CMatchReportItemStore m_items;
    RowView m_view { RowView::Growing };
    CRowScrollBar m_scrollBar;
    int m_hotRow = -1;
    std::optional<CMatchReportShowItem> m_pressed;
};
