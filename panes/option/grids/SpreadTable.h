#pragma once

#include "panes/option/OptionPane.h"

#include <memory>

// The table of vertical spreads that takes the place of the two grids in LayoutSpreads, with the controls that belong
// to it: the radio buttons of the strategy, the strike gap and the month selector in the grid's header. The pane tells
// it what happens.
class CSpreadTable {
public:
    explicit CSpreadTable(IOptionPane& pane);
    ~CSpreadTable();

    bool CreateControls(CWnd& parent); // all but the grid; hidden
    bool CreateSpreadGrid(); // when the layout is entered
    void DestroySpreadGrid();
    bool HasGrid() const;
    CWnd* GetGridWnd(); // null outside the layout

    // Rows. The pane's page, strike gap or strategy has changed: Build, then Subscribe, then Compute.
    void BuildSpreadRows();
    void SubscribeSpreadLegs(bool visibleOnly);
    void ComputeSpreadRows(bool visibleOnly); // and hands them to the grid, with the pane's scroll position
    int GetRowCount() const;
    int GetFittingRowCount(int height) const;
    void OnSpreadLegQuote(const CString& symbol);
    void ClearSpreadCells();
    void ExpireSpreadMarks();

    // Columns
    void BuildSpreadHeader();
    void RefreshColumns(); // titles and widths
    void FitSpreadColumns();
    void ShiftColumn(bool isRight);
    int GetColumnsWidth() const;
    void GetColumnWidths(std::vector<UINT>& widths) const;

    // The title line: takes its room at the right end of it.
    void LayoutSpreadControls(CRect& title);
    void HideSpreadControls();
    void DrawStrikeGapLabel(CDC* dc);
    void ApplyColors();
    void ApplyFonts();
    void RedrawControls();
    void PaintTo(CDC* dc); // grid and controls, at their places in the pane

    // Strategy and selectors
    void ShowSpreadKind(); // the settings' SpreadQuoteType
    void ReadSpreadKind(); // after a click on a radio button
    void FillStrikeGaps(); // and selects the settings' PriceGapInfo
    void OnSelStrikeGap();
    void FillMonths(const std::vector<CString>& months, int selected);
    int GetSelectedMonth() const;
    void SelectMonth(int index);

private:
    IOptionPane& m_pane;
};
