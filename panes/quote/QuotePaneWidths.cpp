/*
 * Works out how wide each column must be for its title and texts, and passes the widths on to the
 * grids. Widths live in the settings: a measuring pass yields one number per column,
 * GrowColumnWidths merges these into the stored list, and only when it reports a change does
 * ShowColumnWidths copy them to the grids and lay out the pane again. Automatic fitting runs from
 * a timer and after rows are rebuilt, until the user sets a width by hand. CanMeasureColumns has
 * to hold before anything is measured.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/qoTitle/Title.h"
#include "libs/qoUI/FontRef.h"
#include "panes/quote/QuoteColumnMeter.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"

namespace {

constexpr UINT FitTickMs = 3000;
constexpr int TicksPerFit = 3; // columns that shift all the time are hard to read

}

// ---- Measuring

bool CQuotePaneWnd::CanMeasureColumns() const
{
    return GetQuoteModeData() && m_titles && m_textFont && m_digitFont;
}

// The meter's functions hold dc by reference, so it must not outlive the device context. Settings
// and both fonts are used without a test here, which is why callers ask CanMeasureColumns first.
QuoteColumnMeter CQuotePaneWnd::GetColumnMeter(CDC& dc) const
{
    auto* settings = GetQuoteModeData();
    return {
        [this, &dc](const CString& text) { return m_textFont->CalcTextSize(&dc, text).cx; },
        [this, &dc](const CString& text) { return m_digitFont->CalcValueSizeCached(&dc, text).cx; },
        { settings->GetShowUpDownSymbol() != 0, settings->GetShowSuttle() != 0 },
    };
}

int CQuotePaneWnd::MeasureScreenCells(const QuoteColumnMeter& meter, int field)
{
    int width = 0, colorId = 0;
    CString text;
    // Each row is measured by the first case that fits: the bare code while the feed has no key
    // for the symbol, then the buffered cell, then the signal message.
    for (auto& row : GetScreenRows()) {
        if (row.IsSymbol() && IsSymbolLabelField(field) && !m_feed.FindKey(row.code))
            width = std::max(width, meter.MeasureCell(field, row.code)); // all that is known of it
        else if (auto* cell = m_buffer.FindCell(row.listIndex, field))
            width = std::max(width, meter.MeasureCell(field, cell->text));
        else if (field == FieldMessage && row.IsSymbol() && GetSignalMessage(row.code, text, colorId))
            width = std::max(width, meter.MeasureCell(field, text));
    }
    return width;
}

int CQuotePaneWnd::MeasureColumn(const QuoteColumnMeter& meter, int column, const FieldTexts* longestTexts)
{
    // The column just past the last title is the message column. It has no title entry, so it is
    // measured apart from the title levels.
    if (column == m_titles->GetCount())
        return std::max(
            meter.MeasureTitle(FieldMessage, {}, m_sortField == FieldMessage), MeasureScreenCells(meter, FieldMessage));
    int width = 0;
    // All title levels share one column, so the widest level decides. If one level needs 40 for
    // its title and 55 for its cells, and the cursor mark takes 10, it asks for 65; another level
    // that needs 58 changes nothing.
    for (int level = m_titles->GetLevelCount() - 1; level >= 0; --level) {
        auto field = m_titles->GetFieldID(level, column);
        char title[CQOTitleMgr::FieldNameSize];
        m_titles->GetFieldName(level, column, title);
        // Among codes and names the longest is not always the widest.
        auto measuresRows = !longestTexts || IsSymbolLabelField(field);
        auto cells = measuresRows ? MeasureScreenCells(meter, field) : 0;
        if (!measuresRows && longestTexts->contains(field))
            cells = meter.MeasureCell(field, longestTexts->at(field));
        auto cursorMark = column == 0 ? meter.MeasureText(field, GetCursorMarkText()) : 0;
        width = std::max(width, std::max(meter.MeasureTitle(field, title, field == m_sortField), cells) + cursorMark);
    }
    return width;
}

std::vector<UINT> CQuotePaneWnd::MeasureColumns(const FieldTexts* longestTexts)
{
    CClientDC dc(this);
    auto meter = GetColumnMeter(dc);
    std::vector<UINT> widths;
    // With 8 titles and the message field shown, the columns run from 0 to 8 and 9 widths result.
    for (int column = 0, count = m_titles->GetCount() + (GetQuoteModeData()->GetShowMessageField() ? 1 : 0);
        column < count; ++column)
        widths.push_back(static_cast<UINT>(MeasureColumn(meter, column, longestTexts)));
    return widths;
}

void CQuotePaneWnd::ShowColumnWidths()
{
    for (auto& grid : m_grids) {
        for (int column = 0; auto width : GetQuoteModeData()->GetColumnWidths())
            grid->SetColumnWidth(column++, static_cast<int>(width));
        grid->SetAlign(CQuoteModeData::AlignFromFirst);
        grid->SetFirstScrollColumn(GetQuoteModeData()->GetFirstCol());
    }
    RelayoutAfterWidthChange();
}

// ---- Widths that follow the texts

void CQuotePaneWnd::AutoGrowColumns(bool mayNarrow)
{
    if (!CanMeasureColumns())
        return;
    auto* settings = GetQuoteModeData();
    settings->SetGridAlign(CQuoteModeData::AlignFromFirst);
    // Clearing the stored widths first lets columns become narrower, since the new widths are then
    // not merged with the old ones.
    if (mayNarrow)
        settings->GetColumnWidths().clear();
    if (GrowColumnWidths(settings->GetColumnWidths(), MeasureColumns()))
        ShowColumnWidths();
}

void CQuotePaneWnd::FitColumnsFromTexts(const FieldTexts& longestTexts)
{
    if (CanMeasureColumns() && GrowColumnWidths(GetQuoteModeData()->GetColumnWidths(), MeasureColumns(&longestTexts)))
        ShowColumnWidths();
}

bool CQuotePaneWnd::AreColumnWidthsMissing() const
{
    auto& widths = GetQuoteModeData()->GetColumnWidths();
    return widths.empty() || std::ranges::count(widths, 0u) > 0;
}

void CQuotePaneWnd::FitMissingColumns()
{
    if (!CanMeasureColumns() || !AreColumnWidthsMissing())
        return;
    // An empty list or a zero first width also turns on automatic fitting and its timer. A zero in
    // a later column gets only the single fit below.
    if (auto* settings = GetQuoteModeData();
        settings->GetColumnWidths().empty() || settings->GetColumnWidths().front() == 0) {
        settings->SetAutoColumnWidth(1);
        EnableFitTimer(true);
    }
    AutoGrowColumns(false);
}

bool CQuotePaneWnd::FitsRebuiltRows() const
{
    auto* settings = GetQuoteModeData();
    // Missing widths are excluded because FitMissingColumns deals with them.
    return settings && (m_fitsOnRebuild || settings->IsAutoColumnWidth()) && !AreColumnWidthsMissing();
}

void CQuotePaneWnd::EnableFitTimer(bool isEnabled)
{
    if (isEnabled)
        SetTimer(FitTimer, FitTickMs, nullptr);
    else
        KillTimer(FitTimer);
}

void CQuotePaneWnd::OnFitTimer()
{
    // The order of the tests matters: the tick is counted only when texts have changed. Counts 0,
    // 3 and 6 pass and those between return, so steady changes lead to a fit every 3 * 3000 ms = 9
    // seconds.
    if (!GetQuoteModeData()->IsAutoColumnWidth() || !m_textState.IsChanged() || m_fitTicks++ % TicksPerFit != 0)
        return;
    // A nonzero state measures the rows on screen; otherwise the collected longest texts are
    // enough.
    if (m_textState.GetState())
        AutoGrowColumns(false);
    else
        FitColumnsFromTexts(m_textState.GetTexts());
    m_textState.SetState(0);
    m_textState.SetChanged(0);
}

// ---- Widths that the user asks for

void CQuotePaneWnd::OnAutoColumnWidth()
{
    // Stays set until SetUserColumnWidth clears it, so rebuilt rows are fitted even with the
    // automatic setting off.
    m_fitsOnRebuild = true;
    AutoGrowColumns(true);
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::FitColumnToContent(int column)
{
    if (!CanMeasureColumns() || !GetColumnField(column))
        return;
    CClientDC dc(this);
    SetUserColumnWidth(column, MeasureColumn(GetColumnMeter(dc), column));
}

void CQuotePaneWnd::SetUserColumnWidth(int column, int width)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    // Both switches go off together. With either left on, FitsRebuiltRows could still answer true,
    // and the automatic setting would also let OnFitTimer change the width the user has just
    // chosen.
    m_fitsOnRebuild = false;
    settings->SetAutoColumnWidth(0);
    settings->SetColumnWidth(column, std::max(width, GridColumns::MinimumWidth), FALSE);
    ShowColumnWidths();
    MarkPageChanged(ContentChange);
}
