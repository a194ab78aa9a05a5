#pragma once

#include "panes/tick/tables/BillList.h"
#include "panes/tick/tables/RIRBaseWnd.h"

constexpr UINT WM_BILLS_FILTER
    = WM_USER + 0x300; // lParam: const CString*, as BillFilter reads it; also to the module that holds the list
constexpr UINT WM_BILLS_DEALTYPE = WM_USER + 0x401; // wParam

// The trades of the bills market, in boxes.
class CTickTSModuleWnd : public RIRBaseWnd {
public:
    DECLARE_DYNCREATE(CTickTSModuleWnd)

    CString GetModuleParam() const; // "bill types&deal type", for the history of pages

protected:
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    Rows ReadRows(CStockKey& key, bool fromStart) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey& key) override;
    CString GetMark(CStockKey&, int) override { return {}; }
    int FindRowOfTick(CStockKey&, int tickIndex) override { return m_bills.FindRow(tickIndex); }
    void DrawHeader(CellPainter& painter, CStockKey& key, const CRect& header) override;
    void DrawRowBackground(CellPainter& painter, CStockKey& key, int row, const CRect& line) override;

private:
    void DrawBoxes(CellPainter& painter, const CRect& line, int color) const;
    LRESULT OnFilterText(WPARAM, LPARAM text);
    LRESULT OnSetDealType(WPARAM dealType, LPARAM);

    BillFilter m_filter;
    BillList m_bills;

    DECLARE_MESSAGE_MAP()
};
