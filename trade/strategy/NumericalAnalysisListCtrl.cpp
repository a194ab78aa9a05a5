/*
 * Lists one curve as numbers, a row for each price. The rows are virtual: Show sets only their
 * count and the focused row, and OnPrepareCell writes a cell's text from the analysis data when
 * the report asks for it.
 */
#include "trade/strategy/NumericalAnalysisListCtrl.h"

#include "libs/text/Texts.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"

namespace {

constexpr int PriceColumn = 0, ProfitColumn = 1, FirstGreekColumn = 2, AnalysisColumnCount = 7;

std::vector<ZoltFieldReport> MakeColumns()
{
    std::vector<ZoltFieldReport> columns;
    // Captions count up from ProfitAndLoss: column 1 takes that id, column 2 the next, so the
    // texts must stay consecutive.
    for (int column = 0; column < AnalysisColumnCount; ++column)
        columns.push_back({ .ColumnClass = RUNTIME_CLASS(CQotReportCol),
            .ItemIndex = column,
            .CaptionID = column ? texts::ProfitAndLoss + static_cast<UINT>(column - ProfitColumn) : texts::IndexLevel,
            .Width = 80,
            .Sortable = false,
            .Alignment = AlignRight,
            .ExtraFlag = false });
    return columns;
}

}

BEGIN_MESSAGE_MAP(CNumericalAnalysisListCtrl, CQotReportCtrl)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

BOOL CNumericalAnalysisListCtrl::CreateList(CWnd* parent)
{
    if (!Create(parent))
        return FALSE;
    auto leaves = MakeColumns();
    std::vector<TreeReportHeaderField> tree(1); // the root, the columns before the group, the group, its columns
    // The nodes point into this vector, so it must never reallocate: room for the root, the group
    // and each leaf.
    tree.reserve(2 + leaves.size());
    for (auto& leaf : leaves) {
        if (leaf.ItemIndex == FirstGreekColumn)
            tree.push_back({ { .CaptionID = GreeksText }, &tree[0] });
        // Leaves 0 and 1 hang from the root and lie at 1 and 2. The group then lands at 3, which
        // is 1 + FirstGreekColumn, and the later leaves point there.
        tree.push_back({ leaf, &tree[leaf.ItemIndex < FirstGreekColumn ? 0 : 1 + FirstGreekColumn] });
    }
    SetSingleSelection(TRUE);
    FollowColorSet(*this);
    return CTreeReportHeader::InitTreeReportHeader(this, tree, leaves) && CCustomReportHeader::InitHeader(this, leaves);
}

void CNumericalAnalysisListCtrl::Show(int curve)
{
    auto* chosen = GetFocusedRow();
    // Must be read before m_shownFrom changes: row 20 of a list from 17000 is price 17020, which
    // is row 120 once the list starts at 16900.
    int price = chosen ? m_shownFrom + chosen->GetIndex() : m_data.GetPrice(m_data.GetPointNow());
    m_curve = curve;
    m_shownFrom = m_data.GetPrice(0);
    // One blank record stands for all rows; without points there is none, and nothing gets the
    // focus.
    auto* record = m_data.GetPointCount() ? new CXTPReportRecord : nullptr;
    for (int column = 0; record && column < AnalysisColumnCount; ++column)
        record->AddItem(new CXTPReportRecordItem);
    SetVirtualMode(record, m_data.GetPointCount());
    Populate();
    if (int row = price - m_shownFrom; record && row >= 0 && row < m_data.GetPointCount()) {
        SetFocusedRow(row);
        EnsureVisible(row);
    }
}

LRESULT CNumericalAnalysisListCtrl::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(*this);
    return 0;
}

void CNumericalAnalysisListCtrl::OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    int row = args->row->GetIndex(), column = args->item->GetIndex();
    if (row < 0 || row >= m_data.GetPointCount())
        return;
    // Column 1 gives kind 0 and column 2 kind 1, so the order of CurveValue must match that of the
    // captions.
    auto kind = static_cast<CurveValue>(column - ProfitColumn);
    args->item->SetCaption(column == PriceColumn ? FormatText("%d", m_data.GetPrice(row))
                                                 : FormatText(kind == CurveProfit ? "%.0f" : "%.4f",
                                                       ToDisplayPrecision(m_data.GetValue(m_curve, kind, row))));
}
