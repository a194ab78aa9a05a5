/*
 * Lists the odd-lot trades or the trial matches of a symbol, under a title with two mode buttons
 * and, after hours, above a section of its own for the newest trade. The mode is kept in the mode
 * data and picks the tick list, the columns and the checked button, so switching it means a
 * restart. ReadRows sets m_hasBottomSection, which steers the rectangles, the measuring and the
 * drawing; these therefore depend on a read having come first.
 */
#include "panes/tick/tables/TickTSOddWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/chart/TickChartOptions.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/tables/TradeCells.h"
#include "panes/tick/TickModeData.h"
#include "ui/table/StripControls.h"
#include "ui/table/TradeStatusMark.h"
#include "util/Values.h"

using namespace market;

namespace {

// ON_COMMAND_RANGE takes the two ids as a range, so no other command may get an id between them.
constexpr UINT TradesButtonId = 1101, TrialsButtonId = 1102;
constexpr UINT TradesTextId = 65121, TrialsTextId = 65136, TitleTextId = 65137, AfterHoursTextId = 65140;
constexpr UINT LotsTextId = 39176;
constexpr int AfterHoursFlag = 1 << 6;

CString InsertDigitSeparators(CString text)
{
    int end = text.Find('.') < 0 ? text.GetLength() : text.Find('.');
    // Works from the right, so that an insertion does not shift the places still to come.
    // "1234567.5" has its point at 7: commas go in at 4 and then at 1, giving "1,234,567.5". For
    // "-123" place 1 has a sign before it, which ends the loop without a comma.
    for (int place = end - 3; place > 0 && std::isdigit(static_cast<unsigned char>(text[place - 1])); place -= 3)
        text.Insert(place, ",");
    return text;
}

ValueCell GetTitle(const CStockKey& key)
{
    CString id;
    key.GetID(id);
    return LabelCell(FormatSymbolTitle(id, {}, TRUE) + " " + GetString(TitleTextId), table_color::Title, DT_LEFT);
}

}

IMPLEMENT_DYNCREATE(CTickTSOddWnd, CTickTable)

BEGIN_MESSAGE_MAP(CTickTSOddWnd, CTickTable)
ON_COMMAND_RANGE(TradesButtonId, TrialsButtonId, OnModeButton)
END_MESSAGE_MAP()

CTickTSOddWnd::CTickTSOddWnd()
{
    m_controlTextColor = table_color::Label;
}

bool CTickTSOddWnd::CreateControls()
{
    // WS_GROUP on the first button alone puts both into one group, where checking one
    // automatically clears the other.
    return CTickTable::CreateControls()
        && CreateButton(m_tradesButton, TradesButtonId, WS_GROUP | BS_AUTORADIOBUTTON, TradesTextId)
        && CreateButton(m_trialsButton, TrialsButtonId, BS_AUTORADIOBUTTON, TrialsTextId);
}

void CTickTSOddWnd::OnModeButton(UINT id)
{
    if (!GetShownKey())
        return;
    if (bool showsTrials = id == TrialsButtonId; showsTrials != ShowsTrials()) {
        // Must come before the mode changes: GetTickListKind reads the mode, and afterwards it
        // would name the new list and leave the old one subscribed.
        Unsubscribe(GetTickListKind());
        GetModeData()->SetOddTSSimulate(showsTrials);
        NotifyPageChanged();
        Restart(Start::Reloaded);
    }
    ReturnFocus();
}

bool CTickTSOddWnd::ShowsTrials() const
{
    return GetModeData()->GetOddTSSimulate();
}

int CTickTSOddWnd::GetTickListKind() const
{
    return ShowsTrials() ? SetOddLotTrialMatches : SetOddLotTrades;
}

CTickRowsWnd::Notice CTickTSOddWnd::GetNotice(CStockKey& key)
{
    if (!HasOddLotSession(&key))
        return { FormatText(GetString(texts::PageNotSupported), GetTickChildTitle(ChildOddTrades)) };
    // The base asks for the notice again on data, login and paint events, so it gives way to the
    // rows once the state leaves trading time.
    if (CExchAuthUtil::IsTWClose(key.GetExchID(), key.GetField(FieldEntitlement))
        && CExchAuthUtil::IsInTradingTime(key.GetField(FieldState)))
        return { GetTickChildTitle(ChildOddTrades) + GetString(texts::AfterClose) };
    return {};
}

// ---- The list -----------------------------------------------------------------------------------------------------

std::vector<TableColumn> CTickTSOddWnd::GetColumns(CStockKey& key)
{
    constexpr UINT DifferenceTitleId = 40050, SharesTitleId = 37588, TrialSharesTitleId = 65139, TotalTitleId = 65138;
    auto columns = MakeTradeColumns({ FieldTime, FieldBid, FieldAsk, FieldPrice }, key.GetSymbolType());
    columns.push_back(MakeColumn(FieldBasis, DifferenceTitleId));
    columns.push_back(MakeColumn(FieldLastVolume, ShowsTrials() ? TrialSharesTitleId : SharesTitleId));
    if (!ShowsTrials())
        columns.push_back(MakeColumn(FieldVolume, TotalTitleId));
    return columns;
}

CTickTable::Looks CTickTSOddWnd::GetLooks(CStockKey&)
{
    return { .titleGap = GetMetrics().GetTextHeight() / 3 };
}

CTickTable::Rows CTickTSOddWnd::ReadRows(CStockKey& key, bool fromStart)
{
    if (fromStart)
        m_rows = TimedRows(GetTickListKind());
    m_rows.TakeNew(key);
    int count = m_rows.GetCount();
    int flags = count == 0 ? 0 : key.GetTickField(GetTickListKind(), m_rows.At(count - 1).index, FieldOddLotFlags);
    // Only the newest trade is tested. If 12 rows were read and the last has the flag, the table
    // gets 11 and row 11 is drawn in the bottom section; trial matches stay in the table.
    m_hasBottomSection = !ShowsTrials() && (flags & AfterHoursFlag) != 0;
    // The last element is the count while there is a bottom section and 0 otherwise, so the
    // section's coming, going or getting another trade counts as a change, like a change in the
    // three fields.
    std::array surroundings { key.GetField(FieldOddLotState), key.GetField(FieldOddLotDeferral),
        key.GetField(FieldAfterHoursVolume), m_hasBottomSection ? count : 0 };
    return { count - (m_hasBottomSection ? 1 : 0), std::exchange(m_surroundings, surroundings) != surroundings };
}

ValueCell CTickTSOddWnd::GetCell(CStockKey& key, int row, int field)
{
    auto cell = GetTradeCell(key, m_rows.At(row), m_rows.At(row), field, GetLimits());
    if (field == FieldLastVolume || field == FieldVolume)
        cell.text = InsertDigitSeparators(cell.text);
    else if (field == FieldBasis)
        key.GetPriceChangeString(key.GetTickField(GetTickListKind(), m_rows.At(row).index, field), cell.text);
    return cell;
}

// ---- Around it ----------------------------------------------------------------------------------------------------

CRect CTickTSOddWnd::GetTitleRect() const
{
    auto title = GetInnerRect();
    title.bottom = std::min(title.top + GetMetrics().GetTextHeight(), title.bottom);
    return title;
}

CRect CTickTSOddWnd::GetBottomRect() const
{
    auto bottom = GetInnerRect();
    // A text height of 15 gives 2 * 20 = 40 pixels. The section appears only if the inner height
    // is at least twice that, 80; otherwise top equals bottom, and the empty rectangle leaves the
    // space to the table.
    int twoLines = 2 * (GetMetrics().GetTextHeight() * 4 / 3);
    bottom.top = bottom.bottom - (m_hasBottomSection && bottom.Height() >= 2 * twoLines ? twoLines : 0);
    return bottom;
}

CRect CTickTSOddWnd::GetTableRect() const
{
    auto table = GetTitleRect();
    table.top = table.bottom + table.Height() / 3;
    table.bottom = std::max(GetBottomRect().top, table.top);
    return table;
}

void CTickTSOddWnd::ArrangeAround(CStockKey& key)
{
    // This row is not in the count that ReadRows returns for the table, so it is measured
    // separately. The flag implies at least one row, which keeps the index from being negative.
    if (m_hasBottomSection)
        MeasureRow(key, m_rows.GetCount() - 1);
    PlaceModeButtons(key);
}

void CTickTSOddWnd::PlaceModeButtons(CStockKey& key)
{
    constexpr int Gap = 20;
    auto metrics = GetMetrics();
    auto title = GetTitleRect();
    int width = metrics.GetWidth(LabelCell(TradesTextId)) + 2 * metrics.GetWidth(LabelCell("國"));
    // The buttons stand at the right unless the title, with three title heights to spare, reaches
    // farther. With a right edge of 500 and a width of 80, left is 300 and the buttons take 300 to
    // 380 and 400 to 480. A long title pushes them right until one no longer fits and is hidden.
    int left
        = std::max(title.right - 2 * (width + Gap), title.left + metrics.GetWidth(GetTitle(key)) + 3 * title.Height());
    for (auto* button : { &m_tradesButton, &m_trialsButton }) {
        if (auto* font = GetFontRef(FontText)->GetFont(); button->GetFont() != font)
            button->SetFont(font);
        if (bool isChosen = (button == &m_trialsButton) == ShowsTrials(); (button->GetCheck() != 0) != isChosen)
            button->SetCheck(isChosen);
        bool fits = left + width <= title.right && title.Height() >= metrics.GetTextHeight();
        PlaceControl(*button, fits ? CRect(left, title.top, left + width, title.bottom) : CRect());
        left += width + Gap;
    }
}

void CTickTSOddWnd::DrawContent(CDC* dc, CStockKey& key)
{
    if (dc->RectVisible(GetTitleRect()))
        DrawTitle(dc, key);
    CTickTable::DrawContent(dc, key);
    if (!GetBottomRect().IsRectEmpty())
        DrawBottomSection(dc, key);
}

void CTickTSOddWnd::DrawTitle(CDC* dc, CStockKey& key)
{
    constexpr int Gap = 3;
    auto painter = GetPainter(dc);
    auto area = GetTitleRect();
    auto title = GetTitle(key);
    painter.Draw(title, area);
    area.left += painter.GetWidth(title) + Gap;
    PaintTradeStatusMark(dc, &area, &key, GetColorSet());
}

void CTickTSOddWnd::DrawBottomSection(CDC* dc, CStockKey& key)
{
    auto area = GetBottomRect();
    int line = GetMetrics().GetTextHeight();
    // With a line of 15 the trade's row takes 5 to 20 below the section's top, the separators lie
    // at 2 and 22, and the volume text fills 25 to 40, the whole height that GetBottomRect
    // reserves.
    CRect row(area.left, area.top + line / 3, area.right, area.top + line / 3 + line);
    {
        auto smaller = GetPainter(dc, true);
        DrawRow(smaller, key, m_rows.GetCount() - 1, row);
    }
    auto painter = GetPainter(dc);
    for (int y : { area.top + line / 6, row.bottom + line / 6 })
        painter.Fill({ area.left, y, area.right, y + 1 }, table_color::Separator);

    // A negative volume is shown as 0.
    int lots = std::max(key.GetField(FieldAfterHoursVolume), 0), middle = area.CenterPoint().x;
    area.top = row.bottom + line / 3;
    painter.Draw(
        LabelCell(AfterHoursTextId, table_color::Label, DT_CENTER), { area.left, area.top, middle, area.bottom });
    painter.Draw(LabelCell(FormatText("%d(%s)", lots, GetString(LotsTextId)), table_color::Label, DT_CENTER),
        { middle, area.top, area.right, area.bottom });
}
