/*
 * Moves the settings of a quote pane between CQuoteModeData and dialog controls: Show fills the
 * controls, Write reads them back. Control ids that differ between dialogs come in through the
 * constructors, the others are constants here. The table group also keeps its controls consistent:
 * the choice of sorting is open only while sub-titles are possible and ticked.
 */
#include "panes/quote/settings/QuoteGroups.h"

#include "panes/quote/QuoteModeData.h"

namespace {

// The same in the sheet and in the wizard.
constexpr CColumnSetGroup::Ids ColumnSetIds { .sets = 1275, .create = 1102, .edit = 1103, .preview = 1123 };
constexpr CSecondsGroup::Ids RotationIds { .check = 1202, .seconds = 1122 };
constexpr int RowsBox = 1124, ColumnsBox = 1125;
constexpr int SortWholeButton = 1178, SortSectionsButton = 1179;
constexpr int TitleBox = 1199, BackgroundCueBox = 1207;

// Throws std::bad_cast for settings of another kind of pane, so a group placed on a wrong page
// fails at once.
CQuoteModeData& AsQuote(CModeData& settings)
{
    return dynamic_cast<CQuoteModeData&>(settings);
}

}

void CQuoteListGroup::Show(CModeData& settings)
{
    CSymbolListGroup::Show(settings);
    Check(m_ids.lockSymbol, settings.GetLockSymbol());
    Check(m_ids.lockGroup, AsQuote(settings).GetLockGroup());
}

void CQuoteListGroup::Write(CModeData& settings)
{
    CSymbolListGroup::Write(settings);
    AsQuote(settings).SetLockSymbol(IsChecked(m_ids.lockSymbol));
    AsQuote(settings).SetLockGroup(IsChecked(m_ids.lockGroup));
}

CQuoteTableGroup::CQuoteTableGroup(CModePropertyPage& page, Ids ids)
    : CControlGroup(page)
    , m_ids(ids)
    , m_columnSet(page, ColumnSetIds)
    , m_rows(page, RowsBox, 1, CQuoteModeData::MostGrids)
    , m_columns(page, ColumnsBox, 1, CQuoteModeData::MostGrids)
{
}

void CQuoteTableGroup::Show(CModeData& settings)
{
    auto& quote = AsQuote(settings);
    m_rows.SetValue(quote.GetRow());
    m_columns.SetValue(quote.GetColumn());
    Check(m_ids.header, quote.GetShowHeader());
    Check(m_ids.upDownSigns, quote.GetShowUpDownSymbol());
    Check(m_ids.priceSigns, quote.GetShowSuttle());
    Check(m_ids.hideCursor, quote.ShowCursor);
    Check(m_ids.subTitles, quote.GetShowSubTitle());
    // Two buttons stand for one flag, so Show sets them as opposites and Write reads only the
    // second.
    Check(SortWholeButton, !quote.GetPartialSort());
    Check(SortSectionsButton, quote.GetPartialSort());

    auto listType = quote.GetListID(TRUE)->GetType();
    // Sub-titles need a default or user list that has at least one. The answer is remembered
    // because OnControl runs later, without the settings at hand.
    m_hasSubTitles = quote.GetSubTitleCnt() > 0 && (listType == ListDefault || listType == ListUser);
    Enable(m_ids.subTitles, m_hasSubTitles);
    // Comes last, since it reads both the tick and m_hasSubTitles set above.
    EnableSortScope();
}

void CQuoteTableGroup::Write(CModeData& settings)
{
    auto& quote = AsQuote(settings);
    // Compared before the new id is stored; afterwards the two would be equal and the old widths
    // would stay.
    if (quote.GetTitleListID() != m_columnSet.GetSetID())
        quote.GetColumnWidths().clear(); // they were those of other columns
    quote.SetTitleListID(m_columnSet.GetSetID());
    quote.SetRow(m_rows.GetValue());
    quote.SetColumn(m_columns.GetValue());
    quote.SetShowHeader(IsChecked(m_ids.header));
    quote.SetShowUpDownSymbol(IsChecked(m_ids.upDownSigns));
    quote.SetShowSuttle(IsChecked(m_ids.priceSigns));
    quote.ShowCursor = IsChecked(m_ids.hideCursor);
    quote.SetShowSubTitle(IsChecked(m_ids.subTitles));
    quote.SetPartialSort(IsChecked(SortSectionsButton));
}

void CQuoteTableGroup::OnControl(int id, int)
{
    if (id == m_ids.subTitles)
        EnableSortScope();
}

void CQuoteTableGroup::EnableSortScope()
{
    for (auto id : { SortWholeButton, SortSectionsButton })
        Enable(id, m_hasSubTitles && IsChecked(m_ids.subTitles));
}

CQuoteLookGroup::CQuoteLookGroup(CModePropertyPage& page, CFontGroup::Ids fontIds)
    : CControlGroup(page)
    , m_font(page, fontIds)
    , m_rotation(page, RotationIds)
{
}

void CQuoteLookGroup::Show(CModeData& settings)
{
    auto& quote = AsQuote(settings);
    Check(TitleBox, quote.GetShowTitle());
    Check(BackgroundCueBox, quote.GetBkCue());
    m_rotation.SetOn(quote.GetCycleMode());
    m_rotation.SetValue(quote.GetCycleTime());
}

void CQuoteLookGroup::Write(CModeData& settings)
{
    auto& quote = AsQuote(settings);
    quote.SetShowTitle(IsChecked(TitleBox));
    quote.SetBkCue(IsChecked(BackgroundCueBox));
    quote.SetCycleMode(m_rotation.IsOn());
    // With rotation off the stored time is left alone, so turning it on again brings back the
    // earlier seconds.
    if (m_rotation.IsOn())
        quote.SetCycleTime(m_rotation.GetValue());
}
