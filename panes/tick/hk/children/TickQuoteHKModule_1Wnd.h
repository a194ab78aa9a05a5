/*
 * Declares a table of label and value lines that keeps its rows between changes, so that it can
 * tell which of them differ.
 */
#pragma once

#include "panes/tick/hk/children/HKQuoteRows.h"
#include "panes/tick/hk/children/HKTable.h"
#include "panes/tick/tables/TickRowsWnd.h"

// The figures of a Hong Kong stock, one below the other.
class CTickQuoteHKModule_1Wnd : public HKTable<CTickRowsWnd> {
public:
    DECLARE_DYNCREATE(CTickQuoteHKModule_1Wnd)

    CTickQuoteHKModule_1Wnd();

protected:
    bool IsSupported(CStockKey&) override { return true; } // it stands beside the tabs
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    // Goes by m_area and m_lineHeight as the last Arrange left them. Slot 0 is the top line in
    // view, whichever row has been scrolled to it.
    CRect GetLine(int slot) const;
    void DrawValue(CellPainter& painter, CStockKey& key, int row, CRect rect) const;

    std::vector<HKQuoteRow> m_rows;
    CRect m_area;
    int m_lineHeight = 1;
    int m_labelWidth = 0;
};
