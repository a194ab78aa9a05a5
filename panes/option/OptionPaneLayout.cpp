/*
 * Places, scrolls and paints a pane of calls and puts around a column of strikes. Layout()
 * measures the texts, arranges the rectangles of m_geometry, places the controls and then rebuilds
 * the title and the strike column. Draw() paints from those rectangles, so a change of font,
 * columns or size has to pass through Layout() before it shows. SetupColumns() belongs before
 * Layout(), because the strike width is measured from m_columns when they are the rows. A spread
 * table in m_spreads takes the place of the two grids, and many steps branch on that pointer.
 */
#include "panes/option/OptionPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/Title.h"
#include "pages/pane/UserAtWork.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/ChildPrinting.h"
#include "ui/grid/GridColors.h"

#include <numeric>

namespace {

constexpr UINT CallText = 43401, PutText = 43402, CallSuffix = 43407, PutSuffix = 43408;
constexpr UINT DaysLeftText = 43457, TrialText = 43460;
constexpr int TitleColor = 211, TrialColor = 475;
constexpr int Gap = 8;

CString GetSideName(bool isCall)
{
    return GetString(isCall ? CallText : PutText) + GetString(isCall ? CallSuffix : PutSuffix);
}

}

void COptionPaneWnd::OnSize(UINT type, int width, int height)
{
    CPaneWnd::Default();
    // Leaving here keeps m_geometry as it was, so the splitter is later scaled from the height
    // that was last laid out.
    if (type == SIZE_MINIMIZED || width <= 0 || height <= 0 || !IsInitialized())
        return;
    // The splitter keeps its share of the height.
    if (auto old = m_geometry.client.Height(); m_geometry.splitter >= 0 && old > 0 && old != height)
        m_geometry.splitter = m_geometry.splitter * height / old;
    // The old height had to be read before this call, which overwrites m_geometry.client. A
    // splitter at 300 in a height of 600 goes to 300 * 400 / 600 = 200 when the new height is 400.
    Layout();
    // Fewer or more rows may fit now, so m_top is clamped again. It is not stored, since the user
    // did not scroll.
    ScrollTo(m_top, false);
    // A view centred on the market stays centred at the new size. m_isPositioned has to be lowered
    // first, or CentreOnAtTheMoney() returns at once.
    if (m_isCentred) {
        m_isPositioned = false;
        CentreOnAtTheMoney();
    }
}

// The spread table takes the place of the grids; the panes of single contracts are there when they are wanted.
void COptionPaneWnd::SetLayoutWindows()
{
    auto& settings = *GetOptionData();
    bool isSpread = settings.ShowType == COptionModeData::LayoutSpreads;
    if (!isSpread)
        m_spreads.reset();
    else if (!m_spreads) {
        // A table that fails to be created is dropped again, so a non-null m_spreads stands for
        // one whose Create() succeeded. One that exists already is kept.
        m_spreads = std::make_unique<COptSpreadTable>(static_cast<IOptionPane&>(*this));
        if (!m_spreads->Create())
            m_spreads.reset();
    }
    // The old panes are destroyed before new ones are made; a plain assignment would have both
    // sets alive for a moment.
    m_contracts.reset();
    if (settings.ShowQuote && !isSpread)
        m_contracts = std::make_unique<COptionContracts>(*this, settings);
    // -1 stands for no stored place. OnSize() scales the splitter from 0 upwards and leaves -1
    // alone.
    auto place = settings.GetSeparator();
    m_geometry.splitter = place.IsRectEmpty() ? -1 : place.top;
}

// ---- Columns ----------------------------------------------------------------------------------------------------

void COptionPaneWnd::SetupColumns()
{
    auto& settings = *GetOptionData();
    m_columns.assign(settings.GetTitleIDs().begin(), settings.GetTitleIDs().end());
    if (settings.ShowType == COptionModeData::LayoutBoth && settings.ShowArbitrage)
        m_columns.insert(
            m_columns.end(), { ColumnSyntheticLong, ColumnLongSpread, ColumnSyntheticShort, ColumnShortSpread });
    // A sort cannot outlive its column, and m_table, which does the sorting, is not what is shown
    // with spreads. SetSort() clears the stored sort as well.
    if (m_spreads || std::ranges::count(m_columns, m_sort.field) == 0)
        SetSort({});
    m_feed.SetColumns(m_columns);
    if (m_spreads)
        m_spreads->GetGrid().SetSavedColumns();
    else
        m_table.SetColumns();
}

void COptionPaneWnd::OnFitColumns()
{
    auto* settings = GetOptionData();
    if (!settings || !IsInitialized())
        return;
    if (m_spreads)
        m_spreads->GetGrid().FitColumns();
    // The stored widths are emptied before SetupColumns() sets the columns again. The arrows come
    // last, as they are placed by the grids.
    settings->SetCallGridColWidths({});
    settings->SetPutGridColWidths({});
    SetupColumns();
    PlaceShiftButtons();
    MarkChanged();
}

// ---- Places -----------------------------------------------------------------------------------------------------

int COptionPaneWnd::GetStrikeWidth(CDC& dc)
{
    auto& settings = *GetOptionData();
    auto* font = settings.GetFontRef(FontText);
    auto* digits = settings.GetFontRef(FontDigit);
    if (!font || !digits)
        return 0;
    // Room for a mark on both sides of the text. If the character is 16 wide, that is 2 * (16 + 2)
    // = 36; ArrangeStrikes() gives each mark the same 16 + 2.
    int marks = 2 * (font->CalcTextSizeCached(&dc, "國").cx + 2);
    // The heading is measured with 999 days, so the width does not change from day to day. The
    // group chooser has to fit as well, as it stands in the strike band.
    int width = std::max<int>(font->CalcTextSizeCached(&dc, FormatText(GetString(DaysLeftText).Std(), 999)).cx + Gap,
        m_chooser.GetGroupWidth());
    // The rows are then the titles of the columns. They carry no marks, so no room is added for
    // them.
    if (IsTransposed()) {
        for (auto column : m_columns)
            width = std::max<int>(width, font->CalcTextSizeCached(&dc, GetOptionColumnTitle(column)).cx + Gap);
        return width;
    }
    // A row is named by what sets it apart: by its strike within a month, by its month within a
    // strike.
    for (auto* row : m_page.calls)
        width = std::max<int>(
            width, digits->CalcTextSizeCached(&dc, IsByMonth() ? row->strike : GetMonthText(*row)).cx + marks);
    return width;
}

// Expects m_columns, m_page and m_spreads to be settled, since widths and row count come from
// them. Without data, fonts or initialization it takes the client rectangle and leaves the rest as
// it was.
void COptionPaneWnd::Layout()
{
    auto* settings = GetOptionData();
    auto& place = m_geometry;
    GetClientRect(place.client);
    if (settings && IsInitialized() && settings->FitFontTo(place.client.Size())) {
        SetupColumns();
        ApplyLooks();
    }
    // Asked for after FitFontTo(), so that everything below is measured with the fonts now in
    // force.
    auto* font = settings ? settings->GetFontRef(FontText) : nullptr;
    auto* larger = settings ? settings->GetLargerFontRef(FontDigit) : nullptr;
    if (!font || !larger || !IsInitialized())
        return;
    CClientDC dc(this);
    place.layout = m_spreads ? int(COptionModeData::LayoutSpreads) : settings->ShowType;
    place.hasComputedColumns = std::ranges::any_of(m_columns, IsComputedColumn) && !IsTransposed();
    place.showsContracts = m_contracts != nullptr;
    place.isCompact = IsMainFrameDispMode2(this);
    place.titleHeight = std::max(m_chooser.GetTitleHeight(), larger->GetHeight() + 2) + 2;
    place.bandHeight = std::max(m_chooser.GetBandHeight(), font->GetHeight() + 6);
    place.strikeWidth = GetStrikeWidth(dc);
    // Whether a scroll bar is needed depends on the table's size, which is known after a first
    // arrangement without one. With 30 rows and room for 20, the flag is set and everything is
    // arranged a second time. Spread columns wider than the table need the strip too, even when
    // all the rows fit.
    place.hasScrollBar = false;
    place.Arrange();
    auto& grid = m_spreads ? m_spreads->GetGrid() : m_table.GetShownGrid();
    m_visibleRows = std::max(grid.GetVisibleRowCount(place.table.Height()), 0);
    if (GetRowCount() > m_visibleRows || AreSpreadsCut()) {
        place.hasScrollBar = true;
        place.Arrange();
    }
    // The grids are placed before ArrangeStrikes(), which asks the shown grid for its row
    // rectangles.
    PlaceControls();
    ArrangeTitle();
    ArrangeStrikes();
    UpdateScrollBar();
    // The number of rows out of sight may have changed, and the rotation runs just while there are
    // some.
    StartRotation();
    Invalidate(FALSE);
}

void COptionPaneWnd::PlaceControls()
{
    auto& place = m_geometry;
    m_table.Place(place.calls, place.puts);
    if (m_spreads)
        m_spreads->Place(place.table);
    if (m_contracts)
        m_contracts->Place(place.contracts);
    // When spread columns are cut, the strip is told to spare the height of the grid's header at
    // its top; PlaceShiftButtons() puts the arrows there.
    m_sideControls.PlaceStrip(place.strip, AreSpreadsCut() ? m_spreads->GetGrid().GetHeaderHeight() : 0);
    // The spread table has a month box of its own, so the chooser gets an empty rectangle.
    m_chooser.PlaceGroups(m_spreads ? CRect() : place.strikeBand);
    // A layout of one side gets a chooser in the band of that side, with the shown side named
    // first: put, then call, when puts are shown. For other layouts the rectangle is empty.
    bool showsCalls = place.layout == COptionModeData::LayoutCalls;
    auto side = showsCalls ? place.callBand : place.layout == COptionModeData::LayoutPuts ? place.putBand : CRect();
    m_chooser.PlaceSides(side, GetSideName(showsCalls), GetSideName(!showsCalls));
    PlaceShiftButtons();
}

bool COptionPaneWnd::AreSpreadsCut()
{
    if (!m_spreads)
        return false;
    // Needs an arranged m_geometry.table. Widths of 120, 90 and 90 are cut in a table 280 wide,
    // but not in one of 300.
    auto widths = m_spreads->GetGrid().GetWidths();
    return std::accumulate(widths.begin(), widths.end(), 0) > m_geometry.table.Width();
}

void COptionPaneWnd::PlaceShiftButtons()
{
    if (!AreSpreadsCut())
        return m_sideControls.PlaceArrows(
            m_table.GetGrid(true), m_geometry.callBand, m_table.GetGrid(false), m_geometry.putBand);
    auto& grid = m_spreads->GetGrid();
    CRect place = m_geometry.strip;
    place.bottom = place.top + grid.GetHeaderHeight();
    m_sideControls.PlaceArrows(grid, place);
}

CString COptionPaneWnd::GetTitleSymbol(COptionTitleLine::Place place) const
{
    if (place == COptionTitleLine::Spot)
        return m_feed.GetSpot();
    if (place == COptionTitleLine::Nowhere || m_spreads)
        return {};
    // The futures of the month come first while computed columns are shown. If the feed has none,
    // or there are no such columns, the chosen futures are named.
    return m_geometry.hasComputedColumns && !m_feed.GetMonthFutures().IsEmpty() ? m_feed.GetMonthFutures()
                                                                                : m_feed.GetFutures();
}

void COptionPaneWnd::ArrangeTitle()
{
    auto& settings = *GetOptionData();
    // The line is handed on from step to step and its left edge moves past the trial label, so the
    // order of the steps decides who stands where.
    CClientDC dc(this);
    CRect line = m_geometry.title;
    line.DeflateRect(1, 1, 1, 0);
    m_chooser.PlaceProducts(line);
    line.left += Gap;
    if (m_spreads)
        m_spreads->TakeRoom(line);

    auto* font = settings.GetFontRef(FontText);
    // Draw() takes an empty rectangle as the sign that there is no label, so the one from the last
    // time must go.
    m_trialLabel = {};
    if (IsBeforeMarket()) {
        m_trialLabel = line;
        // The label is cut at the end of the line: 80 wide from 10 it ends at 90, but at 70 if the
        // line ends there.
        m_trialLabel.right
            = std::min<int>(line.left + font->CalcTextSizeCached(&dc, GetString(TrialText)).cx, line.right);
        line.left = m_trialLabel.right + Gap;
    }
    // An empty rectangle is passed when no computed column is shown. If the box that comes back is
    // empty, the title gets 0, otherwise the place one Gap to its right.
    auto futuresBox = m_chooser.PlaceFutures(
        m_geometry.hasComputedColumns ? line : CRect(), std::max(m_geometry.strikes.right, line.CenterPoint().x));
    COptionTitleLine::Fonts fonts { settings.GetLargerFontRef(FontText), settings.GetLargerFontRef(FontDigit) };
    m_title.Arrange(dc, fonts, line, m_feed.FindProductKey(m_feed.GetSpot()),
        m_feed.FindProductKey(GetTitleSymbol(COptionTitleLine::Futures)),
        futuresBox.IsRectEmpty() ? 0 : futuresBox.right + Gap);
}

void COptionPaneWnd::ArrangeStrikes()
{
    auto& settings = *GetOptionData();
    std::vector<COptionStrikeColumn::Line> lines;
    bool isPuts = settings.ShowType == COptionModeData::LayoutPuts;
    auto& grid = m_table.GetShownGrid();
    m_atTheMoney = FindAtTheMoneyStrike();
    // Line i shows row m_top + i. After a resize m_top may still be too large: with 12 rows, m_top
    // 5 and room for 10, seven lines are made here until ScrollTo() sets m_top to 2. Without a
    // page, or with spreads, the list stays empty and clears the column.
    for (int i = 0; GetPage() && !m_spreads && i < m_visibleRows && m_top + i < GetRowCount(); ++i) {
        auto row = grid.GetRowRect(i);
        // The grid counts its rows from its own top, so the top of the table is added.
        COptionStrikeColumn::Line line { .cell = { m_geometry.strikes.left, m_geometry.table.top + row.top,
                                             m_geometry.strikes.right, m_geometry.table.top + row.bottom } };
        auto place = m_top + i;
        if (IsTransposed()) {
            line.text = GetOptionColumnTitle(m_columns[place]);
        } else {
            auto& contract = *m_page.GetSide(!isPuts)[place];
            // With one side shown, a row without a contract there stays nameless. With both, the
            // name stands for the pair. The line is added either way, so that lines and rows keep
            // matching.
            if (settings.ShowType == COptionModeData::LayoutBoth || contract.HasContract())
                line.text = IsByMonth() ? contract.strike : GetMonthText(contract);
            line.isAtTheMoney = !m_atTheMoney.IsEmpty() && contract.strike == m_atTheMoney;
        }
        lines.push_back(std::move(line));
    }
    CClientDC dc(this);
    auto* font = settings.GetFontRef(FontText);
    int markWidth = font ? font->CalcTextSizeCached(&dc, "國").cx + 2 : 0;
    m_strikes.SetLines(std::move(lines), markWidth, !IsTransposed() && !isPuts,
        !IsTransposed() && settings.ShowType != COptionModeData::LayoutCalls);
    // Comes after SetLines(), because the tips take their rectangles from m_strikes.
    ShowTips();
    InvalidateRect(m_geometry.strikes, FALSE);
}

// Each arrow names its contract.
void COptionPaneWnd::ShowTips()
{
    // Rectangles and contracts change with each scroll, so no old tip may stay.
    m_toolTip.ClearAllToolTip(this);
    for (int line = 0; line < m_strikes.GetLineCount(); ++line) {
        for (auto part : { COptionStrikeColumn::CallMark, COptionStrikeColumn::PutMark }) {
            auto* row = GetRowAt({ part, line });
            auto rect = m_strikes.GetRect({ part, line });
            if (!row || !row->HasContract() || rect.IsRectEmpty())
                continue;
            CString name;
            CStockAttr(row->symbol).GetName(name);
            bool isCall = part == COptionStrikeColumn::CallMark;
            // The id carries the line: CmdSelectCall + 3 belongs to the call on the fourth line.
            m_toolTip.AddRectTool(this, name.IsEmpty() ? row->symbol : row->symbol + ", " + name, &rect,
                static_cast<UINT>(line) + (isCall ? CmdSelectCall : CmdSelectPut));
        }
    }
}

// ---- Scrolling --------------------------------------------------------------------------------------------------

void COptionPaneWnd::UpdateScrollBar()
{
    m_sideControls.ShowPosition(GetRowCount(), m_visibleRows, m_top);
    m_sideControls.ShowRotation(GetOptionData()->GetCycleMode());
}

void COptionPaneWnd::StartRotation()
{
    auto* settings = GetOptionData();
    // Setting a timer that already runs replaces it, so each layout starts the interval anew. A
    // cycle of 5 seconds gives 5000 milliseconds.
    if (settings && settings->GetCycleMode() && GetRowCount() > m_visibleRows)
        SetTimer(RotationTimer, static_cast<UINT>(settings->GetCycleSec()) * 1000, nullptr);
    else
        KillTimer(RotationTimer);
}

void COptionPaneWnd::OnTimer(UINT_PTR id)
{
    if (id != RotationTimer)
        return CPaneWnd::Default(), void();
    if (IsPointedAt(*this))
        return; // a click would hit another strike than the user saw
    // The turn is skipped, while the timer runs on and tries again at the next tick.
    if (!GetOptionData() || !GetPage() || IsBusy() || m_isResizingColumn || !m_isShown || !IsInActiveView()
        || GetRowCount() <= m_visibleRows)
        return;
    // Turns by whole pages and returns to the top after the last one. With 25 rows and room for
    // 10, m_top goes 0, 10, 15 and back to 0, as ScrollTo() clamps 20 to 15.
    ScrollTo(m_top + m_visibleRows >= GetRowCount() ? 0 : m_top + m_visibleRows, false);
}

// ---- Painting ---------------------------------------------------------------------------------------------------

void COptionPaneWnd::Draw(CDC* dc)
{
    auto* settings = GetOptionData();
    if (!m_colors || !settings)
        return;
    CRect client;
    GetClientRect(client);
    // Layout() invalidates without erasing, so the whole area must be filled here or old pixels
    // would remain.
    dc->FillSolidRect(client, m_colors->GetColor(ColorPaneBack));
    auto* font = settings->GetFontRef(FontText);
    auto* digits = settings->GetFontRef(FontDigit);
    if (!font || !digits)
        return;
    // The same fonts and products as in ArrangeTitle(), so the text fits the places measured for
    // it.
    m_title.Draw(*dc, { settings->GetLargerFontRef(FontText), settings->GetLargerFontRef(FontDigit) }, *m_colors,
        m_feed.FindProductKey(m_feed.GetSpot()), m_feed.FindProductKey(GetTitleSymbol(COptionTitleLine::Futures)));

    auto drawLabel = [&](const CRect& rect, const CString& text, int color) {
        CContextObjHandler selectedFont(dc, font->GetFont());
        CColorText textColor(dc, m_colors->GetColor(color));
        auto mode = dc->SetBkMode(TRANSPARENT);
        CRect place = rect;
        dc->DrawText(text, place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
        dc->SetBkMode(mode);
    };
    for (bool isCall : { true, false }) {
        auto& band = isCall ? m_geometry.callBand : m_geometry.putBand;
        if (band.IsRectEmpty())
            continue;
        dc->FillSolidRect(band, m_colors->GetColor(ColorHeader));
        // The chooser placed in the band names the side when one is shown, so the fill is enough.
        if (m_geometry.layout != COptionModeData::LayoutBoth)
            continue;
        auto name = GetSideName(isCall);
        auto place = band;
        // If StripWidth were 16, a name wider than 68 in a band of 100 would be centred in the
        // left 84.
        if (font->CalcTextSizeCached(dc, name).cx > band.Width() - 2 * OptionPaneGeometry::StripWidth)
            place.right -= OptionPaneGeometry::StripWidth; // where an arrow stands
        drawLabel(place, name, TitleColor);
    }
    if (GetPage() && !m_geometry.strikes.IsRectEmpty()) {
        auto& grid = m_table.GetShownGrid();
        CRect heading(m_geometry.strikes.left, m_geometry.table.top, m_geometry.strikes.right,
            m_geometry.table.top + grid.GetHeaderHeight());
        dc->FillSolidRect(heading, m_colors->GetColor(ColorHeader));
        // The days left belong to one month. By strike each row has its own month, so the heading
        // stays blank.
        if (IsByMonth())
            drawLabel(heading, FormatText(GetString(DaysLeftText).Std(), m_daysLeft), TitleColor);
    }
    if (!m_trialLabel.IsRectEmpty())
        drawLabel(m_trialLabel, GetString(TrialText), TrialColor);
    m_strikes.Draw(*dc, *m_colors, *digits);
    if (!m_geometry.splitterBar.IsRectEmpty())
        dc->FillSolidRect(m_geometry.splitterBar, m_colors->GetColor(ColorHeader));
    auto frameColor = m_colors->GetColor(ColorPlain);
    for (auto frame : m_geometry.contracts) {
        if (frame.IsRectEmpty())
            continue;
        // frame is a copy, so the line goes around the pane while m_geometry stays as it is.
        frame.InflateRect(1, 1);
        dc->Draw3dRect(frame, frameColor, frameColor);
    }
}

void COptionPaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    // The children are printed last, or the fills of Draw() would cover them.
    PrintChildren(*this, *dc);
}
