/*
 * Fits the column widths in the pane's settings to the texts, or stores a width that the user
 * chose. Measuring takes the titles, fonts and rows from the pane, and the fitting methods tell
 * the pane only if a width really changed. OnTimer does the automatic fitting as long as the flag
 * in the settings is on: FitAll(true) turns it on, SetWidth turns it off. Window, pane and feed
 * are held by reference and have to outlive this object.
 */
#include "panes/quote/QuoteColumnWidths.h"

#include "libs/controls/FontRef.h"
#include "libs/symbols/Title.h"
#include "panes/quote/QuoteColumnMeter.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteTablePane.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColumns.h"
#include "ui/quote/QuoteDataBuf.h"

namespace {

constexpr UINT FitTickMs = 3000;
constexpr int TicksPerFit = 3; // columns that shift all the time are hard to read

}

CQuoteColumnWidths::CQuoteColumnWidths(CWnd& window, IQuoteTablePane& pane, const CQuoteFeed& feed)
    : m_window(window)
    , m_pane(pane)
    , m_feed(feed)
{
}

// ---- Measuring

bool CQuoteColumnWidths::CanMeasure() const
{
    // GetMeter and MeasureColumn use the titles and fonts unchecked, so FitAll, FitTexts and
    // FitColumn ask this first.
    auto content = m_pane.GetGridContent();
    return content.titles && content.textFont && content.digitFont;
}

// The meter refers to `dc` and the pane's fonts, so it must not outlive them.
QuoteColumnMeter CQuoteColumnWidths::GetMeter(CDC& dc) const
{
    auto content = m_pane.GetGridContent();
    return {
        [font = content.textFont, &dc](const CString& text) { return font->CalcTextSize(&dc, text).cx; },
        [font = content.digitFont, &dc](const CString& text) { return font->CalcValueSizeCached(&dc, text).cx; },
        { content.showsUpDownSymbol, content.showsPriceMarker },
    };
}

int CQuoteColumnWidths::MeasureScreenCells(const QuoteColumnMeter& meter, int field) const
{
    auto* buffer = m_pane.GetGridContent().buffer;
    int width = 0, colorId = 0;
    CString text;
    // The first source that applies decides for a row: the bare code of a symbol the feed doesn't
    // know, then the buffered cell, then, for the message column, the signal's message.
    for (auto& row : m_pane.GetScreenRows()) {
        if (row.IsSymbol() && IsSymbolLabelField(field) && !m_feed.FindKey(row.code))
            width = std::max(width, meter.MeasureCell(field, row.code)); // all that is known of it
        else if (auto* cell = buffer->FindCell(row.listIndex, field))
            width = std::max(width, meter.MeasureCell(field, cell->text));
        else if (field == FieldMessage && row.IsSymbol() && m_pane.GetSignalMessage(row.code, text, colorId))
            width = std::max(width, meter.MeasureCell(field, text));
    }
    return width;
}

int CQuoteColumnWidths::MeasureColumn(const QuoteColumnMeter& meter, int column, const FieldTexts* longestTexts) const
{
    auto content = m_pane.GetGridContent();
    // The index just behind the titles is the message column, which belongs to no title level.
    if (column == content.titles->GetCount())
        return std::max(meter.MeasureTitle(FieldMessage, {}, content.sortField == FieldMessage),
            MeasureScreenCells(meter, FieldMessage));
    int width = 0;
    // A column shows another field at each level but has one width, so the widest level decides
    // and switching levels needs no new fit.
    for (int level = content.titles->GetLevelCount() - 1; level >= 0; --level) {
        auto field = content.titles->GetFieldID(level, column);
        char title[CQOTitleMgr::FieldNameSize];
        content.titles->GetFieldName(level, column, title);
        // Among codes and names the longest is not always the widest.
        auto measuresRows = !longestTexts || IsSymbolLabelField(field);
        auto cells = measuresRows ? MeasureScreenCells(meter, field) : 0;
        // A field missing from the longest texts counts with its title alone.
        if (!measuresRows && longestTexts->contains(field))
            cells = meter.MeasureCell(field, longestTexts->at(field));
        // The cursor mark shares the first column with the text, so its width is added, not
        // compared.
        auto cursorMark = column == 0 ? meter.MeasureText(field, m_pane.GetCursorMarkText()) : 0;
        width = std::max(
            width, std::max(meter.MeasureTitle(field, title, field == content.sortField), cells) + cursorMark);
    }
    return width;
}

std::vector<UINT> CQuoteColumnWidths::MeasureColumns(const FieldTexts* longestTexts) const
{
    CClientDC dc(&m_window);
    auto meter = GetMeter(dc);
    std::vector<UINT> widths;
    for (int column = 0,
             count
        = m_pane.GetGridContent().titles->GetCount() + (m_pane.GetQuoteModeData()->GetShowMessageField() ? 1 : 0);
        column < count; ++column)
        widths.push_back(static_cast<UINT>(MeasureColumn(meter, column, longestTexts)));
    return widths;
}

// ---- Widths that follow the texts

void CQuoteColumnWidths::FitAll(bool mayNarrow)
{
    if (!CanMeasure())
        return;
    auto* settings = m_pane.GetQuoteModeData();
    // GrowColumnWidths can only widen, so the old widths have to go before a column can shrink.
    if (mayNarrow) { // none is the user's any more
        settings->GetColumnWidths().clear();
        settings->SetAutoColumnWidth(1);
        EnableTimer(true);
    }
    if (GrowColumnWidths(settings->GetColumnWidths(), MeasureColumns()))
        m_pane.OnColumnWidthsChanged();
}

void CQuoteColumnWidths::FitTexts(const FieldTexts& longestTexts)
{
    if (CanMeasure() && GrowColumnWidths(m_pane.GetQuoteModeData()->GetColumnWidths(), MeasureColumns(&longestTexts)))
        m_pane.OnColumnWidthsChanged();
}

bool CQuoteColumnWidths::AreMissing() const
{
    auto& widths = m_pane.GetQuoteModeData()->GetColumnWidths();
    // A width of 0 stands for a column that was never measured.
    return widths.empty() || std::ranges::count(widths, 0u) > 0;
}

void CQuoteColumnWidths::FitMissing()
{
    if (!CanMeasure() || !AreMissing())
        return;
    auto& widths = m_pane.GetQuoteModeData()->GetColumnWidths();
    // Without a first width there is nothing to preserve, and all columns start anew with
    // automatic fitting on. For {80, 0, 60} the gap is filled and the others are kept or widened.
    FitAll(widths.empty() || widths.front() == 0);
}

bool CQuoteColumnWidths::FitsRebuiltRows() const
{
    auto* settings = m_pane.GetQuoteModeData();
    // The settings are tested first because AreMissing dereferences them.
    return settings && settings->IsAutoColumnWidth() && !AreMissing();
}

void CQuoteColumnWidths::EnableTimer(bool isEnabled)
{
    if (isEnabled)
        m_window.SetTimer(TimerId, FitTickMs, nullptr);
    else
        m_window.KillTimer(TimerId);
}

void CQuoteColumnWidths::OnTimer(CQuoteSortState& textState)
{
    // The order of the tests matters: only ticks with automatic widths and changed texts are
    // counted. The first of them fits at once, then every third, so under constant change fits are
    // 9 seconds apart. A skipped tick leaves the changed flag set, and the change is picked up
    // later.
    if (!m_pane.GetQuoteModeData()->IsAutoColumnWidth() || !textState.IsChanged() || m_timerTicks++ % TicksPerFit != 0)
        return;
    // A nonzero state calls for measuring the rows on screen; otherwise the collected longest
    // texts are enough.
    if (textState.GetState())
        FitAll(false);
    else
        FitTexts(textState.GetTexts());
    textState.SetState(0);
    textState.SetChanged(0);
}

// ---- Widths that the user asks for

bool CQuoteColumnWidths::FitColumn(int column)
{
    if (!CanMeasure())
        return false;
    CClientDC dc(&m_window);
    return SetWidth(column, MeasureColumn(GetMeter(dc), column));
}

bool CQuoteColumnWidths::SetWidth(int column, int width)
{
    auto* settings = m_pane.GetQuoteModeData();
    if (!settings)
        return false;
    // Otherwise the next timed fit could widen the column again. FitColumn comes through here too,
    // so it also ends automatic fitting for the whole table.
    settings->SetAutoColumnWidth(0);
    settings->SetGridAlign(CQuoteModeData::AlignFromFirst); // the dragged border stays under the mouse
    settings->SetColumnWidth(column, std::max(width, GridColumns::MinimumWidth), FALSE);
    m_pane.OnColumnWidthsChanged();
    return true;
}
