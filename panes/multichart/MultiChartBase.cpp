/*
 * The window with the grid of small charts, which shows one page of a symbol list and can turn the
 * pages by a timer. ShowList fetches the list, ShowCharts builds the charts of the page, and
 * RecalcLayout gives them their places and a common scale. Notifications pass through OnDataNotify
 * to the charts; ShowChanges then repaints single rectangles or lays out everything. The mode data
 * keeps the first row of the page in ScreenStart, and m_view has to agree with it. The charts are
 * replaced whenever the page moves, so an index into them holds only until then.
 */
#include "panes/multichart/MultiChartBase.h"

#include "charts/engine/ChartPainter.h"
#include "libs/controls/FontRef.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/PaneWnd.h"
#include "panes/multichart/MultiChartModeData.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/intraday/TickList.h"
#include "ui/table/StripControls.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CMultiChartBase, CToolPaneBase)

namespace {

constexpr UINT ScrollBarId = 7600, CycleButtonId = 7851;
constexpr UINT_PTR CycleTimer = 7852;
constexpr int TrendPageItem = 51;

}

BEGIN_MESSAGE_MAP(CMultiChartBase, CToolPaneBase)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_VSCROLL()
ON_WM_HSCROLL()
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_COMMAND(CycleButtonId, ToggleCycling)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CMultiChartBase::PreCreateWindow(CREATESTRUCT& create)
{
    // Windows sends double clicks only to classes with CS_DBLCLKS, and OnLButtonDblClk depends on
    // them. The class has no background brush, as Draw fills the ground itself.
    create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CToolPaneBase::PreCreateWindow(create);
}

int CMultiChartBase::OnCreate(const CREATESTRUCT*)
{
    auto* colors = GetColorSetOf(this);
    // The tooltip has to exist before the button that is handed it. The chain stops at the first
    // failure, and -1 then makes the creation of the window fail.
    bool isMade = m_toolTip.Create(this, 0) && m_verticalBar.CreateIn(this, ScrollBarId, colors)
        && m_horizontalBar.CreateIn(this, ScrollBarId, colors, true)
        && CreateRotateButton(m_cycleButton, *this, CycleButtonId, m_toolTip);
    if (!isMade)
        return -1;
    if (colors)
        m_cycleButton.SetBackColor(colors->GetColor(ColorPaneBack));
    // Makes MFC ask OnToolHitTest for the tips over the charts.
    EnableToolTips();
    return 0;
}

void CMultiChartBase::OnDestroy()
{
    m_alerts.Remove();
    CToolPaneBase::OnDestroy();
}

CMultiChartModeData* CMultiChartBase::GetModeData() const
{
    auto* pane = GetHostWnd();
    // Null without a host or if its mode data has another type, so callers check the result before
    // they use it.
    return pane ? dynamic_cast<CMultiChartModeData*>(pane->GetModeData(ModeMultiChart)) : nullptr;
}

MChartLook CMultiChartBase::GetLook() const
{
    auto* settings = GetModeData();
    // Without settings the look is empty and fails IsUsable, which is what the callers test.
    return settings ? MChartLook::Of(*this, *settings) : MChartLook();
}

// ---- The list and its page ----------------------------------------------------------------------------------------

void CMultiChartBase::ShowList(From place)
{
    auto* settings = GetModeData();
    if (!settings || !GetSymbolHub())
        return;
    CString first;
    // The symbol has to be read from the old list, since its row may be another one in the new
    // list.
    if (place == From::SameSymbol && m_list)
        m_list->GetSymbolCodeText(settings->ScreenStart, first);
    m_list = GetSymbolHub()->CreateStockList(settings->GetListID(TRUE));
    // A symbol that has left the list sends the view back to the first row. If no symbol was
    // remembered, ScreenStart stays as it is unless the start was asked for.
    if (int index = -1; !first.IsEmpty() && m_list)
        settings->ScreenStart = m_list->FindSymbol(first, index) ? index : 0;
    else if (place == From::Start)
        settings->ScreenStart = 0;
    ShowCharts();
}

void CMultiChartBase::ShowCharts()
{
    auto* settings = GetModeData();
    if (!settings)
        return;
    // The view needs the number of rows and the page size before it can scroll. The position is
    // read back, so that the settings hold the one the view has really taken.
    m_view.SetRowCount(m_list ? m_list->GetCount() : 0);
    m_view.SetPageRows(settings->GetPageSize());
    m_view.ScrollTo(settings->ScreenStart);
    settings->ScreenStart = m_view.GetPosition();

    // The old ones go last, so that what both pages show isn't read again.
    auto oldCharts = std::exchange(m_charts, {});
    // The mark is opened before the charts are built, because each of them reads its line in the
    // first Update.
    auto oldMark = std::exchange(m_mark, settings->Mark ? OpenStockKey(settings->MarkID) : nullptr);
    if (m_mark)
        m_mark->UpdateTick(market::SetMinutes);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        CString symbol;
        m_list->GetSymbolCodeText(m_view.RowAt(slot), symbol);
        // What the first update reports isn't needed, as RecalcLayout repaints the whole window.
        std::vector<CRect> dirty;
        m_charts.emplace_back(symbol, *settings).Update(m_mark.get(), dirty);
    }
    std::vector<CString> symbols;
    for (auto& chart : m_charts)
        symbols.push_back(chart.GetSymbol());
    m_symbols.Show(std::move(symbols));
    // The index belonged to the former page.
    m_hovered = -1;
    UpdateCycleTimer();
    RecalcLayout();
}

void CMultiChartBase::Clear()
{
    m_charts.clear();
    m_mark.reset();
    m_alerts.Remove();
    m_list.reset();
    // Otherwise the next tick could turn the page of a list that has been let go.
    KillTimer(CycleTimer);
}

// Empties and refills the keys in use, the mark's included, and then builds the charts anew from
// them. The page still begins with the same symbol if the list has kept it.
void CMultiChartBase::ReloadData()
{
    constexpr int QuoteAndSets = 1;
    auto reload = [](CStockKey* key) {
        if (!key)
            return;
        key->ClearBuffer(QuoteAndSets);
        key->UpdateQuote();
        key->UpdateData(QuoteAndSets);
    };
    for (auto& chart : m_charts)
        reload(chart.GetKey());
    reload(m_mark.get());
    ShowList(From::SameSymbol);
}

bool CMultiChartBase::Contains(const CString& symbol) const
{
    return m_list && !symbol.IsEmpty() && m_list->Contains(symbol);
}

void CMultiChartBase::ShowSymbol(const CString& symbol)
{
    int index = -1;
    if (!m_list || !m_list->FindSymbol(symbol, index) || index < 0)
        return;
    // A symbol that is already on the page doesn't move it.
    int slot = m_view.SlotOf(index);
    if (slot >= 0 && slot < m_view.GetSlotCount())
        return;
    // Goes to the start of a whole page: with 6 rows a page, index 17 leads to 17 / 6 * 6 = 12.
    GetModeData()->ScreenStart = index / m_view.GetPageRows() * m_view.GetPageRows();
    ShowCharts();
}

// ---- Data ---------------------------------------------------------------------------------------------------------

bool CMultiChartBase::OnDataNotify(const DataNotify& notify)
{
    using enum CMChartData::Change;
    auto* settings = GetModeData();
    if (!settings)
        return false;
    // The mark goes first, because its line is part of every chart: a change of it concerns them
    // all, even if their own symbols have none.
    auto markChange = m_mark ? CMChartData::TakeNotify(*m_mark, notify) : None;
    bool isMeant = markChange != None, needsLayout = false;
    std::vector<CRect> dirty;
    for (auto& chart : m_charts) {
        auto change = chart.GetKey() ? CMChartData::TakeNotify(*chart.GetKey(), notify) : None;
        if (change == None && markChange == None)
            continue;
        if (change == Restart || markChange == Restart) {
            // The new chart has no rectangles yet, hence the layout. It is built from the symbol
            // alone and takes the mark's minutes again in the Update below.
            chart = CMChartData(chart.GetSymbol(), *settings);
            needsLayout = true;
        }
        // The operator doesn't short-circuit, so each chart is updated even when the layout is
        // already due.
        needsLayout |= chart.Update(m_mark.get(), dirty);
        isMeant = true;
    }
    if (isMeant)
        ShowChanges(dirty, needsLayout);
    return isMeant;
}

// One scale for the whole grid makes the charts comparable: with largest changes of 80, 150 and
// 230 all of them reach to 300, which is 3%.
int CMultiChartBase::CalcScale() const
{
    double largest = 0;
    for (auto& chart : m_charts)
        largest = std::max(largest, chart.GetLargestChange());
    return CalcScaleTop(largest);
}

TitleRoom CMultiChartBase::CalcTitleRoom(const MChartLook& look) const
{
    auto room = TitleRoom::All;
    // Works by the order of the enumerators: the greatest value is the one that shows the least,
    // so the most crowded chart decides.
    for (auto& chart : m_charts)
        room = std::max(room, chart.GetTitleRoom(look));
    return room;
}

void CMultiChartBase::ShowChanges(const std::vector<CRect>& dirty, bool needsLayout)
{
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    // The charts have their new data by now; just the painting is left out.
    if (auto* pane = GetHostWnd(); pane && pane->PutOffRepaint())
        return;
    // The scale and the room in the titles are shared, so a change in one chart moves the content
    // of all others. Otherwise the rectangles that were collected are enough.
    if (needsLayout || CalcScale() != m_scaleTop || CalcTitleRoom(look) != m_titleRoom)
        return RecalcLayout();
    for (auto& rect : dirty)
        InvalidateRect(rect, FALSE);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

bool CMultiChartBase::IsHorizontal() const
{
    auto* settings = GetModeData();
    // With a single row the charts stand side by side, and the pages move sideways.
    return settings && settings->Row == 1;
}

// What it leaves to the charts.
CRect CMultiChartBase::LayOutScrollBar()
{
    constexpr int Thickness = CFlatScrollbar::Thickness;
    CRect rest, bar, button;
    GetClientRect(rest);
    bool isHorizontal = IsHorizontal();
    // The cycling button takes the corner at the lower right and the bar ends before it. Just one
    // edge of the rest gives way, the one along which the bar lies.
    if (m_view.NeedScrollBar() && !IsMainFrameDispMode2(this)) {
        button = { rest.right - Thickness, rest.bottom - Thickness, rest.right, rest.bottom };
        bar = isHorizontal ? CRect(rest.left, button.top, button.left, rest.bottom)
                           : CRect(button.left, rest.top, rest.right, button.top);
        (isHorizontal ? rest.bottom : rest.right) -= Thickness;
    }
    // One bar at most gets a place; the other is handed an empty rectangle.
    PlaceControl(m_horizontalBar, isHorizontal ? bar : CRect());
    PlaceControl(m_verticalBar, isHorizontal ? CRect() : bar);
    PlaceControl(m_cycleButton, button);
    (isHorizontal ? m_horizontalBar : m_verticalBar).ShowView(m_view);
    return rest;
}

// Its charts are plainer than one that has a window for itself, and bear larger letters.
void CMultiChartBase::FitFont(CMultiChartModeData& settings) const
{
    CRect client;
    GetClientRect(client);
    int columns = std::max(settings.Col, 1), rows = std::max(settings.Row, 1);
    // Pretends that a cell is 5/3 of its size: 900 pixels with 3 columns count as 500 for each
    // instead of 300. The counts are at least 1 here, so the division holds for unset values too.
    settings.FitFontTo({ client.Width() * 5 / 3 / columns, client.Height() * 5 / 3 / rows });
}

// The steps build on each other: the font decides the measures, the scale decides the width of the
// labels, and that decides where the grid begins. Everything is repainted at the end.
void CMultiChartBase::RecalcLayout()
{
    auto* settings = GetModeData();
    // Sizes can arrive before OnCreate has made the controls.
    if (!settings || !m_verticalBar.GetSafeHwnd())
        return;
    FitFont(*settings);
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    auto rest = LayOutScrollBar();
    rest.DeflateRect(1, 1);
    m_scaleTop = CalcScale();
    auto measure = [&](const CString& text) { return look.labels->CalcTextSizeCached(nullptr, text).cx; };
    // Measured with the minus sign, which makes the lower label the widest, and with half a digit
    // as a margin.
    int labelsWidth = measure(FormatText("-%d%%", m_scaleTop / 100)) + measure("0") / 2;
    // Each cell already leaves half a time label free at its left, so only the remainder is taken.
    // Labels of 31 and a time of 30 pixels move the grid by 31 - 15 = 16.
    rest.left += std::max(labelsWidth - measure("00:00") / 2, 0);
    m_grid = { rest, settings->Col, settings->Row };
    LayOutCharts(look);
    // The room can be measured only after the names have their places. If it differs from before,
    // a second pass is needed, because the row for the quote pushes the lines down.
    if (auto room = CalcTitleRoom(look); std::exchange(m_titleRoom, room) != room)
        LayOutCharts(look);
    Invalidate(FALSE);
}

void CMultiChartBase::LayOutCharts(const MChartLook& look)
{
    constexpr int LabelGap = 2;
    auto* settings = GetModeData();
    SymbolAlertMarks marks;
    for (int index = 0; auto& chart : m_charts) {
        CMChartData::Place place { m_grid.GetCellRect(index), {}, m_scaleTop, m_alerts.AreShown(),
            m_titleRoom != TitleRoom::All };
        // Only the first column has labels. They end two pixels left of the plot, whose edge
        // MChartAreas::Calc puts at 1 plus half the time label.
        if (index++ % m_grid.columns == 0)
            place.labelsRight
                = place.bounds.left + 1 + look.labels->CalcTextSizeCached(nullptr, "00:00").cx / 2 - LabelGap;
        chart.LayOut(look, *settings, place);
        if (!chart.GetAlertRect().IsRectEmpty())
            marks.push_back({ chart.GetSymbol(), chart.GetAlertRect() });
    }
    // The marks are handed over together, so those of the former layout don't stay behind.
    m_alerts.Place(std::move(marks));
}

void CMultiChartBase::OnSize(UINT type, int width, int height)
{
    // A minimized window has no size worth a layout; the last one is kept.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        RecalcLayout();
}

void CMultiChartBase::OnColorsChanged()
{
    auto* colors = GetColorSetOf(this);
    m_verticalBar.SetColors(colors);
    m_horizontalBar.SetColors(colors);
    if (colors)
        m_cycleButton.SetBackColor(colors->GetColor(ColorPaneBack));
    RecalcLayout();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CMultiChartBase::OnPaint()
{
    constexpr int SlowMs = 10;
    // The clock is read only if the log is wanted; without a start the time counts as 0 and
    // nothing is written.
    auto start = AppValues().IsLogPerformance() ? std::optional(GetSteadyTime()) : std::nullopt;
    PaintInPieces(*this, [this](CDC& dc, const CRect& clip) { Draw(dc, clip); }, [](CDC&) {});
    if (int ms = start ? static_cast<int>((GetSteadyTime() - *start) / 1000) : 0; ms > SlowMs)
        WriteProgramLog(LogInformation, "MChart fnOnDraw Draw %d Charts ([%d]millisecs)!", GetAreaCount(), ms);
}

void CMultiChartBase::Draw(CDC& dc, const CRect& clip)
{
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    dc.FillSolidRect(clip, look.colors->GetColor(ColorPaneBack));
    for (int index = 0; auto& chart : m_charts) {
        auto reach = chart.GetBounds();
        // The percent labels of the first column stand left of the cell, outside its bounds.
        // Without the wider reach, a clip that touches only them would leave them blank.
        reach.left = index % m_grid.columns == 0 ? 0 : reach.left; // its labels
        if (!(reach & clip).IsRectEmpty())
            chart.Draw(dc, look, m_titleRoom, index == m_hovered);
        ++index;
    }
    // Comes last, so that the marks lie over the titles.
    m_alerts.Draw(dc);
}

CPoint CMultiChartBase::GetOrigin(const CWnd& child) const
{
    CPoint origin;
    // Maps the child's own corner into this window. The cast is needed only because MFC takes a
    // pointer that isn't const.
    child.MapWindowPoints(const_cast<CMultiChartBase*>(this), &origin, 1);
    return origin;
}

// Paints the whole window into a given context, controls included, since these are windows of
// their own and Draw doesn't cover them.
void CMultiChartBase::DrawTo(CDC& dc)
{
    CRect client;
    GetClientRect(client);
    Draw(dc, client);
    auto print = [&](auto& control) {
        if (!(control.GetStyle() & WS_VISIBLE))
            return;
        CPoint place = GetOrigin(control), origin = dc.GetWindowOrg();
        // A control draws from its own 0, 0. For one at x = 300 the origin becomes -300, which
        // shifts its output to 300; afterwards the old origin is restored for the next one.
        dc.SetWindowOrg(origin.x - place.x, origin.y - place.y);
        control.Printing(&dc);
        dc.SetWindowOrg(origin.x, origin.y);
    };
    print(m_verticalBar);
    print(m_horizontalBar);
    print(m_cycleButton);
}

// ---- Paging -------------------------------------------------------------------------------------------------------

bool CMultiChartBase::Scroll(int code, int thumb, bool wraps)
{
    auto* settings = GetModeData();
    if (!settings || !m_view.NeedScrollBar())
        return false;
    bool isAtEnd = m_view.GetPosition() == m_view.GetLastPosition();
    // Only a page down at the last position wraps to the first row; anything else is left to the
    // view. False means that nothing moved, and the charts aren't read again.
    bool hasMoved = code == SB_PAGEDOWN && wraps && isAtEnd ? m_view.ScrollTo(0)
                                                            : m_view.Scroll(code, thumb, m_view.GetPageRows());
    if (!hasMoved)
        return false;
    settings->ScreenStart = m_view.GetPosition();
    ShowCharts();
    return true;
}

// For moves by hand, in contrast to those of the timer, which call Scroll directly: only these
// settle the symbols and mark the document as modified.
void CMultiChartBase::ScrollByUser(int code, int thumb, bool wraps)
{
    if (!Scroll(code, thumb, wraps))
        return;
    m_symbols.Settle();
    GetHostWnd()->MarkDocModified(ViewChange);
}

void CMultiChartBase::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    auto* settings = GetModeData();
    // Paging beyond the end returns to the start only while the pages cycle.
    ScrollByUser(static_cast<int>(code), m_verticalBar.GetThumbPosition(position), settings && settings->CycleMode);
}

void CMultiChartBase::OnHScroll(UINT code, UINT position, CScrollBar*)
{
    auto* settings = GetModeData();
    // The horizontal codes have the same numbers as the vertical ones, so Scroll takes both. The
    // two for the ends are turned into single steps here.
    int step = code == SB_LEFT ? SB_LINELEFT : code == SB_RIGHT ? SB_LINERIGHT : static_cast<int>(code);
    ScrollByUser(step, m_horizontalBar.GetThumbPosition(position), settings && settings->CycleMode);
}

bool CMultiChartBase::ScrollByKey(UINT key)
{
    bool isSingleFile = m_grid.rows == 1 || m_grid.columns == 1;
    // In a single row or column the arrows to the side do the same as up and down.
    if (isSingleFile && (key == VK_LEFT || key == VK_RIGHT))
        key = key == VK_LEFT ? VK_UP : VK_DOWN;
    auto code = GetScrollCodeOfKey(key);
    if (!code || !m_view.NeedScrollBar())
        return false;
    ScrollByUser(*code, 0, false);
    // The key counts as used even at the end of the list, where nothing moves.
    return true;
}

void CMultiChartBase::UpdateCycleTimer()
{
    auto* settings = GetModeData();
    if (!settings)
        return;
    m_cycleButton.SetCheck(settings->CycleMode);
    // Setting a timer that already runs starts it afresh. As ShowCharts comes through here, a page
    // stays for the full time even if it was just turned by hand.
    if (settings->CycleMode)
        SetTimer(CycleTimer, static_cast<UINT>(settings->CycleTime) * 1000);
    else
        KillTimer(CycleTimer);
}

void CMultiChartBase::ToggleCycling()
{
    auto* settings = GetModeData();
    if (!settings)
        return;
    settings->CycleMode = !settings->CycleMode;
    UpdateCycleTimer();
    GetHostWnd()->MarkDocModified(ContentChange);
    // The click has put the focus on the button, and the pane takes it back for the keys.
    GetHostWnd()->SetFocus();
}

void CMultiChartBase::OnTimer(UINT_PTR id)
{
    auto* pane = GetHostWnd();
    // A page isn't turned while the mouse is captured or the checker has references. The timer
    // runs on, so the next tick tries again.
    bool isBusy = CSingleDBChecker::RefCount() > 0 || GetCapture() != nullptr;
    if (id == CycleTimer && pane->IsShown() && !isBusy && pane->IsInActivePage() && pane->IsInActiveView())
        Scroll(SB_PAGEDOWN, 0, true);
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

int CMultiChartBase::HitTestName(CPoint point) const
{
    // Just the names react to the mouse, not the plots. The result is -1 between them.
    auto found
        = std::ranges::find_if(m_charts, [&](auto& chart) { return chart.GetNameRect().PtInRect(point) != FALSE; });
    return found == m_charts.end() ? -1 : static_cast<int>(found - m_charts.begin());
}

void CMultiChartBase::SetHovered(int chart)
{
    int old = std::exchange(m_hovered, chart);
    if (old == chart)
        return;
    // Either index may be -1, and the old one may lie beyond the present charts, so both are
    // checked before the names are repainted.
    for (int changed : { old, chart }) {
        if (changed >= 0 && changed < GetAreaCount())
            InvalidateRect(m_charts[changed].GetNameRect(), FALSE);
    }
}

void CMultiChartBase::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&leave);
    m_alerts.OnMouse(point, false);
    SetHovered(HitTestName(point));
    DispatchMouseMove(flags, point);
}

void CMultiChartBase::OnMouseLeave()
{
    m_alerts.OnMouseLeave();
    SetHovered(-1);
}

CStockKey* CMultiChartBase::GetHoveredSymbol(CPoint& menuPlace) const
{
    CPoint pointer;
    GetCursorPos(&pointer);
    ScreenToClient(&pointer);
    int index = FindMeant(HitTestName(pointer));
    if (index < 0)
        return nullptr;
    auto& chart = m_charts[index];
    // The menu opens at the lower left corner of the name, in screen coordinates.
    menuPlace = { chart.GetNameRect().left, chart.GetNameRect().bottom };
    ClientToScreen(&menuPlace);
    return chart.GetKey();
}

// Turns the chart under the mouse into the one the user means when the page has just changed. If
// slot 2 was seen with another symbol than it has now, the seen one is looked for on the new page;
// -1 says that it is no longer there.
int CMultiChartBase::FindMeant(int chart) const
{
    auto& seen = m_symbols.GetSeen();
    if (chart < 0 || chart >= std::ssize(seen) || seen[chart] == m_charts[chart].GetSymbol())
        return chart;
    auto found = std::ranges::find(m_charts, seen[chart], &CMChartData::GetSymbol);
    return found == m_charts.end() ? -1 : static_cast<int>(found - m_charts.begin());
}

void CMultiChartBase::OnLButtonDown(UINT flags, CPoint point)
{
    auto* pane = GetHostWnd();
    pane->SetFocus();
    m_alerts.OnMouse(point, true);
    int index = FindMeant(HitTestName(point));
    // Kept for OnLButtonDblClk, which compares it with the symbol of the second click. A press
    // beside the names clears it.
    m_pressedSymbol = index < 0 ? CString() : m_charts[index].GetSymbol();
    if (index < 0)
        return CToolPaneBase::OnLButtonDown(flags, point);
    if (auto* key = m_charts[index].GetKey())
        pane->SyncSymbolToPage(key, m_list.get());
}

void CMultiChartBase::OnLButtonDblClk(UINT, CPoint point)
{
    int index = FindMeant(HitTestName(point));
    auto* key = index < 0 ? nullptr : m_charts[index].GetKey();
    // If the page turned between the two clicks, the second may hit another symbol, and then
    // nothing is opened.
    if (key && m_charts[index].GetSymbol() == m_pressedSymbol)
        GetHostWnd()->OpenUrlItem(TrendPageItem, CPaneWnd::BuildSymbolSyncText(key, m_list.get(), true));
}

BOOL CMultiChartBase::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = LoadCursor(IDC_ARROW);
    bool isOfPage = GetHostWnd() && GetHostWnd()->GetPageCursor(&cursor);
    // The page's cursor takes precedence. The arrow is set only if the base class hasn't set one
    // of its own.
    if (isOfPage || !CToolPaneBase::OnSetCursor(window, hitTest, message))
        ::SetCursor(cursor);
    return TRUE;
}

// The tip follows the mouse along a line.
INT_PTR CMultiChartBase::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr int Step = 3, Charts = 100, Places = 10000;
    auto markName = m_mark && GetModeData() ? FormatSymbolTitle(GetModeData()->MarkID) : CString();
    for (int index = 1; auto& chart : m_charts) {
        bool isOnBadge = chart.GetBadgeRect().PtInRect(point);
        auto text = isOnBadge ? chart.GetStateText() : chart.GetLineNames(point, markName);
        if (!text.IsEmpty()) {
            // MFC shows a new tip when the id changes, so the id contains the place in steps of 3
            // pixels. In the first chart the point 31, 62 gives 20 * 100 + 10 = 2010 and the id
            // 12010. A badge keeps one id, and its tip stays put.
            int place = isOnBadge ? 0 : (point.y / Step * Charts + point.x / Step) % Places;
            INT_PTR id = index * Places + place;
            CRect around(point.x - 1, point.y - 1, point.x + 2, point.y + 2);
            CXTPToolTipContext::FillInToolInfo(info, this, isOnBadge ? chart.GetBadgeRect() : around, id, text);
            return id;
        }
        ++index;
    }
    return CToolPaneBase::OnToolHitTest(point, info);
}

// ---- For the status bar -------------------------------------------------------------------------------------------

std::optional<AreaInfo> CMultiChartBase::GetAreaInfo(int area) const
{
    if (area < 0 || area >= GetAreaCount())
        return {};
    auto& chart = m_charts[area];
    // An area without a key or a plot has no info, and PixelToLogic relies on this check before it
    // uses the key.
    return chart.GetKey() && !chart.GetPlotRect().IsRectEmpty() ? std::optional(AreaInfo { chart.GetPlotRect() })
                                                                : std::nullopt;
}

std::optional<LogicPoint> CMultiChartBase::PixelToLogic(int area, CPoint point) const
{
    if (!GetAreaInfo(area))
        return {};
    auto& chart = m_charts[area];
    chart.GetKey()->UpdateTick(market::SetTrades); // nobody else here needs them
    TickList trades(*chart.GetKey(), chart.GetAxis());
    // The nearest trade in time is taken, wherever the mouse is vertically. Without trades there
    // is no result.
    auto trade = trades.FindNearestToX(chart.GetPlotRect(), point.x);
    if (!trade)
        return {};
    LogicPoint logic { .BarIndex = *trade, .Time = trades.GetTime(*trade) };
    // The height is read as a change in percent, not as a price, because that is the scale of the
    // grid.
    logic.Value = chart.YToPercent(point.y);
    return logic;
}

CString CMultiChartBase::GetSymbolInfoText(int area, const LogicPoint& point) const
{
    // Expects an area and a point that PixelToLogic has accepted: neither the index nor the key is
    // checked again. BarIndex counts trades on the same axis, so the list built here has to match
    // the one used there.
    auto& chart = m_charts[area];
    return TickList(*chart.GetKey(), chart.GetAxis()).DescribeTrade(point.BarIndex);
}
