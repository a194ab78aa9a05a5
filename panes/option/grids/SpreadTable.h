#pragma once

#include "panes/option/grids/OptSpreadQuoteGrid.h"
#include "panes/option/grids/SpreadBar.h"

// The vertical spreads of a month: the table, and the choice of the strategy in the pane's title line. The pane has it
// while COptionModeData::ShowType is LayoutSpreads.
class COptSpreadTable {
public:
    explicit COptSpreadTable(IOptionPane& pane);

    bool Create(); // the windows, as children of the pane
    COptSpreadQuoteGrid& GetGrid() { return m_grid; }

    // The pane fills this box, which stands in the table's header. A choice comes to the pane as CBN_SELCHANGE.
    CQOCustomizeComboBox& GetMonthBox() { return m_grid.GetMonthBox(); }

    // ---- Places
    void TakeRoom(CRect& titleLine); // for the choices, at its right end
    void Place(const CRect& table) { m_grid.MoveWindow(&table); }

    // ---- What the pane tells it
    void ApplyLooks(); // fonts or colors are new
    void Rebuild(); // from a new page
    void ShowRows(); // after that, and when it has scrolled: subscribes the contracts of the rows on the screen, and
                     // computes them
    void OnQuote(const CString& contract);
    void OnServerTime(); // ends the marks of changed cells
    void ClearCells(); // until new quotes are there
    void FitColumns() { m_grid.FitColumns(); }

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }

private:
    void Compute(SpreadRow& row, bool marksChanges);

    IOptionPane& m_pane;
    std::vector<SpreadRow> m_rows;
    COptSpreadQuoteGrid m_grid;
    CSpreadBar m_bar;
};
