/*
 * Draws the orders queued at the best ask and bid in two panels, with lines for nine further price
 * levels below them on request. LoadRows and TakeChange fill each side through Read, which
 * rebuilds its queue from the loaded data and starts a timer for the marks on what changed.
 * Arrange then turns the queues into panels, columns and row counts, and DrawContent relies on
 * these. Beside each other the two sides scroll together by m_view; stacked, the bid side has
 * m_bidView and a bar of its own.
 */
#include "unplaced/level2/TickBAOrderQueueWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/TickModeData.h"
#include "platform/ctl/scrollbar.h"
#include "platform/gdi/guards.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"
#include "unplaced/level2/Level2Pane.h"
#include "util/ProgramLog.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickBAOrderQueueWnd, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CTickBAOrderQueueWnd, CTickRowsWnd)
ON_WM_TIMER()
ON_WM_VSCROLL()
ON_WM_KEYDOWN()
ON_COMMAND(VerticalButtonId, OnToggleVertical)
ON_COMMAND(LevelsButtonId, OnToggleLevels)
END_MESSAGE_MAP()

namespace {

constexpr UINT AskBarId = 28000, BidBarId = 28001;
constexpr UINT AverageTextId = 62625, TradedTextId = 62626;
constexpr UINT BesideTipId = 62631, StackedTipId = 62632, HideTipId = 62633, ShowTipId = 62634;
constexpr int VerticalPicture = 11, LevelsPicture = 12;
// How long changes stay marked after the last fresh data of a side, until OnTimer settles its
// queue.
constexpr int MarkedMs = 1000;
constexpr int FurtherLevels = 9; // after the best
constexpr int CellGap = 10, LevelGap = 30;
constexpr int BoldVolume = 500;

// A view that showed the end goes on showing it.
void FitView(RowView& view, int rows, int pageRows)
{
    // Has to be asked before the new counts are set, since they move the last position. A view
    // whose rows all fitted does not count as being at its end, so a queue that outgrows its page
    // stays at its top.
    bool wasAtEnd = view.NeedScrollBar() && view.GetPosition() == view.GetLastPosition();
    view.SetPageRows(pageRows);
    view.SetRowCount(rows);
    if (wasAtEnd)
        view.ShowNewest();
}

}

// What tells the two sides apart, so that the same code can read and draw both.
struct CTickBAOrderQueueWnd::Kind {
    int set;
    UINT titleId, bestId, levelId;
    int prices, farPrices; // the volumes follow them
    int volumeColor;

    // The prices lie in two blocks of fields: level DepthLevels is the first of farPrices. In
    // either block the volume of a level is found DepthLevels fields after its price.
    int GetPriceField(int level) const // from 0
    {
        return level < DepthLevels ? prices + level : farPrices + level - DepthLevels;
    }
};

const CTickBAOrderQueueWnd::Kind CTickBAOrderQueueWnd::Ask { SetAskQueue, 62621, 62623, 62524, FieldAskPrices,
    FieldFarAskPrices, level2_color::AskVolume };
const CTickBAOrderQueueWnd::Kind CTickBAOrderQueueWnd::Bid { SetBidQueue, 62620, 62622, 62513, FieldBidPrices,
    FieldFarBidPrices, level2_color::BidVolume };

CTickBAOrderQueueWnd::CTickBAOrderQueueWnd()
    : CTickRowsWnd(AskBarId, RowView::Fixed)
{
}

bool CTickBAOrderQueueWnd::CreateControls()
{
    return CreateScrollBar(m_bidBar, BidBarId)
        && CreateToolButton(m_verticalButton, VerticalButtonId, VerticalPicture, BesideTipId)
        && CreateToolButton(m_levelsButton, LevelsButtonId, LevelsPicture, HideTipId);
}

// Without mode data the panels stand beside each other, and ShowsLevels leaves the further levels
// out.
bool CTickBAOrderQueueWnd::IsStacked() const
{
    return GetModeData() && GetModeData()->GetBAVertical();
}

bool CTickBAOrderQueueWnd::ShowsLevels() const
{
    return GetModeData() && GetModeData()->GetBAShow();
}

// ---- Data ---------------------------------------------------------------------------------------------------------

void CTickBAOrderQueueWnd::LoadRows(CStockKey& key, Start start)
{
    for (auto* side : { &m_ask, &m_bid }) {
        Subscribe(side->kind.set);
        // Emptied first, so that Read compares with nothing and cannot keep a queue of the
        // previous load.
        side->data = {};
        side->queue = {};
        Read(*side, key);
    }
    // A correction of the same rows leaves the reader where he was; any other start goes back to
    // the top.
    if (start != Start::Corrected) {
        m_view.ScrollTo(0);
        m_bidView.ScrollTo(0);
    }
}

void CTickBAOrderQueueWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    if (!notify.IsQuote())
        return;
    // A notification may concern one side only; the other keeps its queue, marks and timer.
    for (auto* side : { &m_ask, &m_bid }) {
        if (key.Concerns(notify, { side->kind.set }))
            Read(*side, key);
    }
    Rearrange();
}

void CTickBAOrderQueueWnd::Read(Side& side, CStockKey& key)
{
    CLevel2Data fresh;
    fresh.Load(&key, side.kind.set);
    // Equal data must stop here: a rebuild would lose the present marks, and the timer would start
    // again for nothing.
    if (fresh == side.data)
        return;
    side.data = std::move(fresh);
    // Works on side.data, so the fresh data has to be moved there before.
    side.queue.Rebuild(side.data);
    if (side.data.HasSeveralChanges()) {
        CString price;
        key.GetTickFieldString(side.kind.set, 0, FieldPrice, price);
        WriteProgramLog(LogInformation, "%s", side.data.Describe(price));
    }
    // The set serves as timer id, which gives each side its own timer and lets OnTimer find the
    // side again. Setting a timer that still runs restarts it, so the time counts from the latest
    // change.
    SetTimer(static_cast<UINT_PTR>(side.kind.set), MarkedMs);
}

void CTickBAOrderQueueWnd::OnTimer(UINT_PTR id)
{
    // Windows timers repeat until they are killed; this one is wanted once for each change.
    KillTimer(id);
    auto& side = id == static_cast<UINT_PTR>(m_ask.kind.set) ? m_ask : m_bid;
    side.queue.Settle();
    // Cell width and row count come from the queue's items, so the layout is taken again before
    // the side is painted.
    if (auto* key = GetShownKey())
        Arrange(*key);
    Repaint(&side.panel);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTickBAOrderQueueWnd::OnFontChange()
{
    // Arrange makes the bold font again from the new text font when it finds none.
    m_boldFont.reset();
    Rearrange();
}

void CTickBAOrderQueueWnd::OnModeDataChanged()
{
    Rearrange();
}

// The height of the text plus 6 pixels, with a minimum for each kind of line. Text 20 pixels high
// gives 26, so the three values are 26, 27 and 26.
CTickBAOrderQueueWnd::Heights CTickBAOrderQueueWnd::GetHeights() const
{
    constexpr int Padding = 6;
    int line = GetFontHeight(nullptr, FontText) + Padding;
    return { std::max(line, 21), std::max(line, 27), std::max(line, 22) };
}

// Measures every volume in bold, the wider case, as DrawItem uses bold for large ones. The gap
// keeps the result above zero even for an empty queue, and ArrangeSide divides by it. The bold
// font must exist by now.
int CTickBAOrderQueueWnd::MeasureCell(const Side& side) const
{
    int widest = 0;
    for (auto& item : side.queue.GetItems())
        widest = std::max<int>(widest, m_boldFont->CalcValueSizeCached(nullptr, FormatQueueVolume(item.Vol)).cx);
    return widest + CellGap;
}

// The order matters: the bold font is needed to measure the cells, the cells give the columns, and
// only then can the rows of the queues be counted for the views.
void CTickBAOrderQueueWnd::Arrange(CStockKey&)
{
    if (!m_boldFont) {
        LOGFONT font;
        GetFontRef(FontText)->GetFont()->GetLogFont(&font);
        font.lfWeight = FW_BOLD;
        auto bold = std::make_unique<CFont>();
        bold->CreateFontIndirect(font);
        m_boldFont = std::make_unique<CFontRef>(std::move(bold));
    }
    CRect client;
    GetClientRect(&client);
    auto area = LeaveBottomBand(*this, client), bidPanel = area, askPanel = area;
    bool isStacked = IsStacked();
    // The bid side gets the upper or left half, the ask side the lower or right one. Of 101 pixels
    // the ask side takes 51.
    if (isStacked)
        bidPanel.bottom = askPanel.top = area.top + area.Height() / 2;
    else
        bidPanel.right = askPanel.left = area.left + area.Width() / 2;
    ArrangeSide(m_ask, askPanel);
    ArrangeSide(m_bid, bidPanel);

    int levels = ShowsLevels() ? FurtherLevels : 0, rowHeight = GetHeights().row;
    int askRows = m_ask.GetQueueRows(), bidRows = m_bid.GetQueueRows();
    // Beside each other both sides follow this view, so it counts the longer queue. With 4 ask
    // rows, 7 bid rows and 9 levels it has 16 rows; stacked, it has 13 and the bid view 16. The
    // bid view is otherwise left with no rows, and so needs no bar.
    FitView(m_view, (isStacked ? askRows : std::max(askRows, bidRows)) + levels, m_ask.cells.Height() / rowHeight);
    FitView(m_bidView, isStacked ? bidRows + levels : 0, m_bid.cells.Height() / rowHeight);

    constexpr int ButtonGap = 2;
    CRect button(client.right - ControlSize, client.top, client.right, client.top + ControlSize);
    PlaceControl(m_verticalButton, button);
    button.OffsetRect(0, ControlSize + ButtonGap);
    PlaceControl(m_levelsButton, button);
    ShowButtonStates();
    auto placeBar = [&](CRowScrollBar& bar, const RowView& view, const CRect& panel) {
        CRect strip(panel.right - ControlSize, panel.top + GetHeights().title, panel.right, panel.bottom);
        // By now the rectangle is that of the lower button, so a bar in the corner panel begins
        // below both buttons.
        strip.top = std::max(strip.top, button.bottom + ButtonGap);
        bar.ShowView(view);
        PlaceControl(bar, view.NeedScrollBar() && !IsMainFrameDispMode2(this) ? strip : CRect());
    };
    placeBar(m_scrollBar, m_view, askPanel);
    placeBar(m_bidBar, m_bidView, bidPanel);
}

// The cells are what remains of the panel below the title and the line of the best price, and left
// of the strip for bar and buttons. The limits keep the rectangle from turning inside out in a
// tiny panel.
void CTickBAOrderQueueWnd::ArrangeSide(Side& side, const CRect& panel)
{
    auto heights = GetHeights();
    int indent = GetTextWidthCached(nullptr, FontText, "國");
    side.panel = side.cells = panel;
    side.cells.top = std::min(panel.top + heights.title + heights.best, panel.bottom);
    side.cells.right = std::max(panel.right - ControlSize, panel.left);
    side.cellWidth = MeasureCell(side);
    // With 330 pixels, an indent of 20 and cells of 50 there are 6 columns. A narrow panel can
    // have none, which DrawQueue checks.
    side.columns = std::max(side.cells.Width() - indent, 0) / side.cellWidth;
}

void CTickBAOrderQueueWnd::ShowButtonStates()
{
    m_verticalButton.SetCheck(IsStacked());
    // Pressed means hidden here, the reverse of what ShowsLevels returns.
    m_levelsButton.SetCheck(!ShowsLevels());
    m_toolTip.AddWindowTool(&m_verticalButton, GetString(IsStacked() ? BesideTipId : StackedTipId));
    m_toolTip.AddWindowTool(&m_levelsButton, GetString(ShowsLevels() ? HideTipId : ShowTipId));
}

void CTickBAOrderQueueWnd::OnToggleVertical()
{
    GetModeData()->SetBAVertical(!IsStacked());
    // Positions do not carry over, since the views count other rows in the other arrangement.
    m_view.ScrollTo(0);
    m_bidView.ScrollTo(0);
    NotifyPageChanged();
    Rearrange();
}

void CTickBAOrderQueueWnd::OnToggleLevels()
{
    GetModeData()->SetBAShow(!ShowsLevels());
    NotifyPageChanged();
    Rearrange();
}

// ---- Scrolling ----------------------------------------------------------------------------------------------------

void CTickBAOrderQueueWnd::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    // Only the bid bar is handled here. Everything else, a missing bar included, belongs to m_view
    // and goes to the base class.
    if (!bar || bar->GetSafeHwnd() != m_bidBar.GetSafeHwnd())
        return CTickRowsWnd::OnVScroll(code, position, bar);
    if (m_bidView.Scroll(static_cast<int>(code), m_bidBar.GetThumbPosition(position), m_bidView.GetPageRows() - 1))
        Rearrange();
}

void CTickBAOrderQueueWnd::OnKeyDown(UINT key, UINT, UINT)
{
    CPoint cursor;
    ::GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    // Keys act on the panel under the cursor, but only when stacked, as otherwise one bar moves
    // both sides. The message carries the bar's handle, so OnVScroll treats it as if the bar had
    // sent it.
    auto& bar = IsStacked() && m_bid.panel.PtInRect(cursor) ? m_bidBar : m_scrollBar;
    if (auto code = GetScrollCodeOfKey(key))
        SendMessage(WM_VSCROLL, static_cast<WPARAM>(*code), reinterpret_cast<LPARAM>(bar.GetSafeHwnd()));
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CTickBAOrderQueueWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    DrawFrames(painter);
    // Beside each other the levels of both sides begin below the longer queue, and so stand on the
    // same lines.
    int sharedRows = std::max(m_ask.GetQueueRows(), m_bid.GetQueueRows());
    for (auto* side : { &m_ask, &m_bid }) {
        int position = ViewOf(*side).GetPosition();
        DrawHeader(painter, key, *side);
        if (ShowsLevels()) {
            // Where the levels begin, counted from the first visible row. With 5 queue rows and
            // position 2 they start 3 rows down with the first level; at position 7 the result is
            // -2, so two levels are skipped and the third stands at the top.
            int row = (IsStacked() ? side->GetQueueRows() : sharedRows) - position;
            DrawLevels(painter, key, *side, std::max(-row, 0), side->cells.top + std::max(row, 0) * GetHeights().row);
        }
        DrawQueue(painter, *side, position); // last: its balloons reach beyond their row
    }
}

void CTickBAOrderQueueWnd::DrawFrames(CellPainter& painter)
{
    auto heights = GetHeights();
    auto border = GetColor(level2_color::Border);
    for (auto* side : { &m_ask, &m_bid }) {
        auto& panel = side->panel;
        int line = panel.top + heights.title;
        // The exchange hands out the height of the best line once and the row height from then on.
        // With 21, 27 and 22 for title, best line and row, the lines lie 21, 48, 70 and 92 pixels
        // below the panel's top.
        for (int step = heights.best; line < panel.bottom; line += std::exchange(step, heights.row))
            painter.Fill({ panel.left, line, panel.right, line + 1 }, level2_color::GridLine);
        painter.GetDC()->Draw3dRect(panel, border, border);
    }
}

void CTickBAOrderQueueWnd::DrawHeader(CellPainter& painter, CStockKey& key, const Side& side)
{
    auto heights = GetHeights();
    auto& panel = side.panel;
    CRect title(panel.left + 1, panel.top + 1, panel.right - 1, panel.top + heights.title);
    if (title.bottom > panel.bottom)
        return;
    painter.Fill(title, level2_color::Header);
    painter.Draw({ .text = GetString(side.kind.titleId),
                     .color = level2_color::HeaderText,
                     .align = DT_CENTER,
                     .isDigits = false },
        title);

    CRect cell(panel.left + CellGap / 2, title.bottom + 1, 0, title.bottom + heights.best);
    if (cell.bottom > panel.bottom)
        return;
    int price = side.kind.prices, volume = price + DepthLevels, orders = side.queue.GetOrderCount();
    // INT_MIN stands for a missing volume; that, or a queue without orders, gives 0. The factor
    // 1.0 keeps the decimals: 1000 in 3 orders gives 333.33.
    double average = orders > 0 && key.GetField(volume) != INT_MIN ? 1.0 * key.GetField(volume) / orders : 0;
    ValueCell cells[] = { LabelCell(side.kind.bestId), QuotePriceCell(key, price, PriceLimits::Of(key)),
        QuoteVolumeCell(key, volume, level2_color::Title),
        LabelCell(FormatText("%d", orders) + GetString(texts::OrderCount)),
        LabelCell(FormatText("%.2f", average) + GetString(AverageTextId)) };
    for (auto& each : cells) {
        each.align = DT_LEFT;
        // Colors with a meaning of their own stay; only plain cells take that of the title.
        each.color = each.color == ColorPlain ? level2_color::Title : each.color;
        cell.right = std::min<int>(cell.left + painter.GetWidth(each), side.cells.right);
        painter.Draw(each, cell);
        cell.left = cell.right + CellGap;
    }
}

void CTickBAOrderQueueWnd::DrawQueue(CellPainter& painter, const Side& side, int firstRow)
{
    // The column count is a divisor below.
    if (side.columns == 0)
        return;
    int rowHeight = GetHeights().row, left = side.cells.left + GetTextWidthCached(nullptr, FontText, "國");
    auto& items = side.queue.GetItems();
    std::vector<std::pair<CRect, int>> balloons;
    // Begins with the first cell of the first visible row. With 6 columns and position 2 that is
    // index 12, and index 15 stands in row 0, column 3.
    for (int index = firstRow * side.columns; index < side.queue.GetCellCount(); ++index) {
        int row = index / side.columns - firstRow, column = index % side.columns;
        CRect cell(
            CPoint(left + column * side.cellWidth, side.cells.top + row * rowHeight), CSize(side.cellWidth, rowHeight));
        if (cell.bottom > side.cells.bottom)
            break;
        // Cells beyond the shown count have no item to read, so dots take the first of them and
        // end the queue.
        if (index >= side.queue.GetShownCount()) {
            painter.Draw({ .text = "...", .color = side.kind.volumeColor, .isDigits = false }, cell);
            break;
        }
        auto& item = items[index];
        auto place = DrawItem(painter, side, item, cell);
        // Kept until all cells are drawn, or later cells would paint over the balloons.
        if (item.State == CBAQueueItem::Changed)
            balloons.emplace_back(place, item.Delta);
    }
    for (auto& [place, volume] : balloons)
        DrawBalloon(painter, place, side.cells, volume);
}

// Returns the part of the cell taken up by the text, to which DrawQueue attaches the balloon.
CRect CTickBAOrderQueueWnd::DrawItem(
    CellPainter& painter, const Side& side, const CBAQueueItem& item, const CRect& cell)
{
    ValueCell value { .text = FormatQueueVolume(item.Vol),
        .color = item.State == CBAQueueItem::Traded ? level2_color::Traded : side.kind.volumeColor,
        .isDigits = false };
    // A painter of its own, so that the width below is measured in the font the volume is drawn
    // in.
    CellPainter own(painter.GetDC(), painter.GetColors(),
        item.Vol >= BoldVolume ? CellMetrics(*m_boldFont, *m_boldFont) : GetMetrics());
    CRect behind(std::max<int>(cell.right - own.GetWidth(value) - 2, cell.left), cell.top + 2, cell.right, cell.bottom);
    if (item.State == CBAQueueItem::Added)
        own.Fill(behind, level2_color::AddedBack);
    own.Draw(value, cell);
    // Struck out after the text is drawn, so that the line lies over it.
    if (item.State == CBAQueueItem::Deleted) {
        int middle = behind.CenterPoint().y;
        own.Fill({ behind.left, middle - 1, behind.right, middle + 1 }, level2_color::DeletedLine);
    }
    return behind;
}

// Above the order, but never over the best price; to the left where there is room.
void CTickBAOrderQueueWnd::DrawBalloon(CellPainter& painter, const CRect& order, const CRect& bounds, int volume)
{
    constexpr int Pointer = 4, Padding = 5;
    ValueCell text { .text = GetString(TradedTextId) + FormatQueueVolume(volume),
        .color = level2_color::BalloonText,
        .align = DT_CENTER,
        .isDigits = false };
    int width = painter.GetWidth(text) + 2 * Padding, height = painter.GetTextHeight() + 2;
    // Height, pointer and all must fit between the order and the top of the cells; else the
    // balloon hangs below.
    bool isAbove = order.top - Pointer - height >= bounds.top;
    CPoint tip(order.CenterPoint().x, isAbove ? order.top : order.bottom);
    int near = isAbove ? tip.y - Pointer : tip.y + Pointer, far = isAbove ? near - height : near + height;
    CRect body(tip.x + Pointer - width, std::min(near, far), tip.x + Pointer, std::max(near, far));
    // The body reaches from 4 pixels right of the tip to the left. With the tip at 30 and a width
    // of 60 it would span -26 to 34; past the left bound it is moved by 52 to 26 to 86, so the
    // pointer still meets its edge.
    if (body.left < bounds.left)
        body.OffsetRect(width - 2 * Pointer, 0);

    auto* dc = painter.GetDC();
    CPen pen(PS_SOLID, 1, GetColor(level2_color::BalloonLine));
    CBrush brush(GetColor(level2_color::BalloonBack));
    // Declared after pen and brush and thus ended before them, as GDI objects should not be
    // deleted while selected.
    CContextObjHandler<CPen> outline(dc, &pen);
    CContextObjHandler<CBrush> filling(dc, &brush);
    // Runs from the tip around the body and back to the other side of the pointer; Polygon closes
    // the outline to the tip.
    const POINT corners[] = { { tip.x, tip.y }, { tip.x - Pointer, near }, { body.left, near }, { body.left, far },
        { body.right, far }, { body.right, near }, { tip.x + Pointer, near } };
    dc->Polygon(corners, std::size(corners));
    painter.Draw(text, body);
}

void CTickBAOrderQueueWnd::DrawLevels(CellPainter& painter, CStockKey& key, const Side& side, int firstLevel, int top)
{
    struct Line {
        ValueCell label, price, volume;
    };
    std::array<Line, FurtherLevels> lines;
    int widest = 0;
    auto limits = PriceLimits::Of(key);
    // All levels are measured, even those scrolled out of view, so that the columns keep their
    // width while scrolling.
    for (int level = 0; auto& [label, price, volume] : lines) {
        // One further than the line, because level 0 is the best price and already stands in the
        // header.
        int field = side.kind.GetPriceField(level + 1);
        label = LabelCell(side.kind.levelId + static_cast<UINT>(level++), level2_color::Title, DT_LEFT);
        price = QuotePriceCell(key, field, limits);
        volume = QuoteVolumeCell(key, field + DepthLevels, level2_color::BalloonLine);
        widest = std::max({ widest, painter.GetWidth(label), painter.GetWidth(price), painter.GetWidth(volume) });
    }
    int rowHeight = GetHeights().row, left = side.cells.left + CellGap / 2;
    // The three columns never exceed the cells: a widest text of 60 asks for 90, but 240 free
    // pixels allow only 80.
    int width = std::min<int>((side.cells.right - left) / 3, widest + LevelGap);
    for (int level = firstLevel; level < FurtherLevels && top + rowHeight <= side.cells.bottom; ++level) {
        CRect cell(CPoint(left, top), CSize(width, rowHeight));
        auto& [label, price, volume] = lines[level];
        for (auto* each : { &label, &price, &volume }) {
            painter.Draw(*each, cell);
            cell.OffsetRect(width, 0);
        }
        top += rowHeight;
    }
}
