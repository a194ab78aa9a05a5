/*
 * Shows a row for each price of the day, with its waiting orders and its volume, and passes prices
 * to the trade pane. LoadRows starts a fresh PriceAnalysis and TakeChange feeds it with each tick.
 * Arrange sets the view, measures the visible rows and divides the width; drawing and mouse
 * handling then rely on those rectangles. A click is looked up among the prices recorded by the
 * drawing, and the double click sends what the first click found.
 */
#include "panes/tick/tables/PVHAnalysisWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TableColors.h"
#include "shell/IMainFrame.h"

#include <cmath>

using namespace market;

IMPLEMENT_DYNCREATE(CPVHAnalysisWnd, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CPVHAnalysisWnd, CTickRowsWnd)
ON_COMMAND(AutoCenterId, OnAutoCenter)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr UINT AnalysisScrollBarId = 7606, FirstBidLabelId = 62941, FirstAskLabelId = 62946;
constexpr int AutoPicture = 8;
constexpr int BuySide = 26555, SellSide = 26556; // as the trade pane knows them
constexpr int LeastGap = 2, NarrowestBar = 40, WidestBar = 100;

// Only TypeGeneralStock can lack the column: it needs a level count of -1 or DepthLevels, and a
// NoDepthAttribute other than 1.
bool HasOrderColumn(const CStockKey& key)
{
    constexpr int DepthAttribute = 8, NoDepthAttribute = 15;
    int levels = GetSymbolAttrV1(DepthAttribute, &key);
    return key.GetSymbolType() != TypeGeneralStock
        || (GetSymbolAttrV1(NoDepthAttribute, &key) != 1 && (levels == -1 || levels == DepthLevels));
}

ValueCell LevelLabel(int level)
{
    // Level 1 is the first bid label and -3 the third ask label, 62948. Level 0 has no label and
    // must not be passed.
    auto place = static_cast<UINT>(std::abs(level) - 1);
    return LabelCell((level > 0 ? FirstBidLabelId : FirstAskLabelId) + place, level > 0 ? ColorUp : ColorDown, DT_LEFT);
}

}

CPVHAnalysisWnd::CPVHAnalysisWnd()
    : CTickRowsWnd(AnalysisScrollBarId, RowView::Fixed)
{
}

bool CPVHAnalysisWnd::CreateControls()
{
    return CreateToolButton(m_autoButton, AutoCenterId, AutoPicture, texts::Automatic);
}

bool CPVHAnalysisWnd::IsSymbolSupported()
{
    return GetStockKey()
        && IsTypeAmong(GetStockKey()->GetSymbolType(), TypeStock, TypeFutures, TypeOption, TypeEmergingStock,
            TypeForeignIndexFutures, TypeGeneralStock, TypeCurrency, TypeGeneralFutures, TypeRanking, TypeBond);
}

void CPVHAnalysisWnd::LoadRows(CStockKey& key, Start start)
{
    // A reload of the same symbol keeps the first click, so a double click under way still works.
    // With another symbol the old prices would be wrong.
    if (start == Start::NewSymbol)
        m_pressed.reset(), m_prices.Forget();
    Subscribe(SetTrades);
    // Starts again from the first trade. Without this the reloaded trades would be added to the
    // old sums.
    m_analysis = {};
    m_analysis.Update(key);
    m_limits = PriceLimits::Of(key);
    m_showsOrders = HasOrderColumn(key);
}

void CPVHAnalysisWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // PriceAnalysis only moves forward through the trades and can't take one back, so a changed
    // list means counting anew.
    if (notify.AsTickListChange() && notify.ChangesAnySet({ SetTrades }))
        return Restart(Start::Corrected);
    if (!notify.AsTick())
        return;
    auto limits = PriceLimits::Of(key);
    // Stores the new limits and compares the old ones with them in one step.
    bool hasNewLimits = std::exchange(m_limits, limits) != limits;
    // Update stands first so that it runs even when the limits have changed; the other way round
    // its trades would wait for a later tick.
    if (m_analysis.Update(key) || hasNewLimits)
        Rearrange();
}

void CPVHAnalysisWnd::OnAutoCenter()
{
    m_keepsPriceInView = !m_keepsPriceInView;
    Rearrange();
}

// ---- Cells --------------------------------------------------------------------------------------------------------

ValueCell CPVHAnalysisWnd::GetTitle(int column)
{
    // In the order of Column. The 0 belongs to Bar, which has no title and is answered before the
    // lookup.
    constexpr UINT TitleIds[ColumnCount] = { 62951, 62952, 62953, 0, 62957, 62954, 62955 };
    return column == Bar ? ValueCell() : LabelCell(TitleIds[column], table_color::Label, DT_CENTER);
}

ValueCell CPVHAnalysisWnd::GetCell(CStockKey& key, const tagPVHData& row, int column) const
{
    switch (column) {
    case Price: {
        auto cell = PriceCell(key, row.price, m_limits);
        // A box takes precedence over the colour of the current price. ListPrices reads both the
        // box and the colour to choose the order side, so a change of colours here can change what
        // is sent.
        if (cell.boxColor == NoColor && row.price == key.GetField(FieldPrice))
            cell.color = table_color::CurrentPrice;
        cell.align = DT_LEFT;
        return cell;
    }
    case Orders:
        return VolumeCell(key, row.orderVolume, FieldLastVolume);
    case Volume:
        return VolumeCell(key, row.volume, FieldLastVolume);
    case Share:
        // Without any volume the share is 0, which the conditional turns into a double as the
        // format needs. 250 of 1000 gives "25.0%".
        return { FormatText(
            "%.1f%%", m_analysis.GetTotalVolume() > 0 ? row.volume * 100 / m_analysis.GetTotalVolume() : 0) };
    case Trades:
        return { FormatText("%d", row.trades) };
    case Average: {
        // A price with orders but no trades has an average of 0. A volume of 7 in 2 trades is 3.5,
        // shown as such for TypeEmergingStock and rounded to 4 for the others.
        double average = row.trades ? row.volume / row.trades : 0;
        return VolumeCell(
            key, key.GetSymbolType() == TypeEmergingStock ? average : std::round(average), FieldLastVolume);
    }
    default:
        return {};
    }
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CPVHAnalysisWnd::Arrange(CStockKey& key)
{
    constexpr int Padding = 2;
    auto metrics = GetMetrics();
    auto strip = GetInnerRect();
    strip.left = strip.right - ControlSize;
    m_table = GetInnerRect();
    m_table.right = strip.left - Padding;
    m_headerHeight = metrics.GetTextHeight() + Padding;
    m_rowHeight = metrics.GetLineHeight() + Padding;

    // The row count and page size come first, since centering and the visible slots depend on
    // them. With a table 218 high, a header of 18 and rows of 20, a page has 10 rows.
    m_view.SetRowCount(static_cast<int>(m_analysis.GetRows().size()));
    m_view.SetPageRows((m_table.Height() - m_headerHeight) / m_rowHeight);
    // Applies at each arrangement until the user scrolls, which clears the flag; the button shows
    // its state.
    if (m_keepsPriceInView)
        m_view.CenterOn(m_analysis.FindRow(key.GetField(FieldPrice)));
    m_autoButton.SetCheck(m_keepsPriceInView);
    PlaceStrip(strip, { &m_autoButton });
    // Measuring needs the final scroll position, because it looks at the visible rows only, and
    // the layout needs the measured widths.
    MeasureRows(key);
    LayoutColumns();
}

void CPVHAnalysisWnd::MeasureRows(CStockKey& key)
{
    auto metrics = GetMetrics();
    // One label and half of its width as a gap, just as DrawPrice places it: a label of 20 needs
    // 30.
    int labelRoom = m_showsOrders ? metrics.GetWidth(LevelLabel(1)) * 3 / 2 : 0;
    for (int column = 0; int& width : m_widths) {
        width = metrics.GetWidth(GetTitle(column));
        for (int slot = 0; slot < m_view.GetSlotCount(); ++slot)
            width = std::max(
                width, metrics.GetWidth(GetCell(key, RowAt(slot), column)) + (column == Price ? labelRoom : 0));
        ++column;
    }
}

// The columns that matter most get their room first.
void CPVHAnalysisWnd::LayoutColumns()
{
    int rest = m_table.Width(), admitted = 0;
    bool isFull = false;
    // Goes by importance, not by position. Once a wanted column doesn't fit, the later ones are
    // dropped too, even narrower ones; a hidden Orders column doesn't count as such a failure.
    for (auto column : { Price, Orders, Volume, Share, Bar, Average, Trades }) {
        int& width = m_widths[column];
        // The bar takes what is left, between 40 and 100. It comes before Average and Trades, so
        // those get only what remains after it.
        if (column == Bar)
            width = std::clamp(rest - LeastGap, NarrowestBar, WidestBar);
        bool isWanted = column != Orders || m_showsOrders;
        isFull = isFull || (isWanted && rest < width + LeastGap);
        if (isFull || !isWanted) {
            width = 0;
            continue;
        }
        rest -= width + LeastGap;
        ++admitted;
    }
    // Shares the unused width among the gaps: 20 left over for 5 columns makes each gap 2 + 4 = 6,
    // with 3 before the first. The lower bound of 1 avoids a division by zero when nothing fits.
    int gap = LeastGap + rest / std::max(admitted, 1), left = m_table.left + gap / 2;
    // Now in screen order; a column without room takes no gap either.
    for (std::size_t column = 0; column < ColumnCount; ++column) {
        m_lefts[column] = left;
        left += m_widths[column] > 0 ? m_widths[column] + gap : 0;
    }
}

CRect CPVHAnalysisWnd::GetCellRect(int column, int slot) const
{
    return { CPoint(m_lefts[column], m_table.top + (slot < 0 ? 0 : m_headerHeight + slot * m_rowHeight)),
        CSize(m_widths[column], slot < 0 ? m_headerHeight : m_rowHeight) };
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CPVHAnalysisWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    for (int column = 0; column < ColumnCount; ++column)
        painter.Draw(GetTitle(column), GetCellRect(column, -1));
    double largest = 0;
    // Counts from the top of the list down to the last visible row, including rows scrolled off
    // above. The scale of the bars can therefore change with scrolling.
    for (auto& row :
        std::span(m_analysis.GetRows()).first(static_cast<std::size_t>(m_view.RowAt(m_view.GetSlotCount()))))
        largest = std::max(largest, row.volume);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        DrawPrice(painter, key, slot);
        DrawBar(painter, slot, largest);
        for (int column : { Orders, Volume, Share, Trades, Average })
            painter.Draw(GetCell(key, RowAt(slot), column), GetCellRect(column, slot));
    }
    // OnLButtonDown searches what is recorded here, so it has to describe the rows just drawn.
    m_prices.Show(ListPrices(key), GetComingTime(*this));
}

void CPVHAnalysisWnd::DrawPrice(CellPainter& painter, CStockKey& key, int slot) const
{
    auto price = GetCell(key, RowAt(slot), Price);
    auto rect = GetCellRect(Price, slot);
    painter.Draw(price, rect);
    if (RowAt(slot).level == 0 || !m_showsOrders)
        return;
    auto label = LevelLabel(RowAt(slot).level);
    rect.left += painter.GetWidth(price) + painter.GetWidth(label) / 2;
    painter.Draw(label, rect);
}

void CPVHAnalysisWnd::DrawBar(CellPainter& painter, int slot, double largest) const
{
    constexpr double VisibleShare = 0.0005; // from here on it reads more than "0.0%"
    auto& row = RowAt(slot);
    auto bar = GetCellRect(Bar, slot);
    // Past this point the row has volume and was counted in the largest, so the division below
    // can't be by zero.
    if (bar.IsRectEmpty() || row.volume <= 0)
        return;
    bar.DeflateRect(0, m_rowHeight / 5);
    // Taken before the loop, which moves the edges of the bar.
    double scale = bar.Width() / largest;
    int least = row.volume >= VisibleShare * m_analysis.GetTotalVolume() ? 1 : 0;
    const std::pair<double, int> parts[]
        = { { row.inner, ColorDown }, { row.neutral, table_color::NeutralBar }, { row.outer, ColorUp } };
    for (auto [volume, color] : parts) {
        // Each part with volume gets an extra pixel if the row's share is visible, so that small
        // parts don't vanish: 300 of a largest 1000 in a width of 100 gives 31. The next part
        // starts where this one ends.
        bar.right = bar.left + (volume > 0 ? static_cast<int>(volume * scale) + least : 0);
        painter.Fill(bar, color);
        bar.left = bar.right;
    }
}

// ---- To the trade pane --------------------------------------------------------------------------------------------

std::vector<CPVHAnalysisWnd::PriceToOrder> CPVHAnalysisWnd::ListPrices(CStockKey& key) const
{
    std::vector<PriceToOrder> prices;
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto& row = RowAt(slot);
        // Market orders have no price to send; the sign is dropped because PriceAnalysis stores
        // those of the asks as negative.
        if (std::abs(row.price) == MarketOrderPrice)
            continue;
        auto cell = GetCell(key, row, Price);
        auto place = GetCellRect(Price, slot);
        // Only the text of the price reacts, not the level label. In a column without room the
        // rectangle is empty and no point hits it.
        place.right = std::min(place.right, place.left + GetMetrics().GetWidth(cell));
        // A boxed price has no side of its own and the colour decides for the rest. A waiting
        // order at the price overrides both: a bid level buys, an ask level sells.
        int side = cell.boxColor != NoColor ? 0 : cell.color == ColorDown ? SellSide : BuySide;
        if (row.level != 0)
            side = row.level > 0 ? BuySide : SellSide;
        // The price is read back from the displayed text, so it follows the format of PriceCell.
        prices.push_back({ std::atof(cell.text), side, place });
    }
    return prices;
}

std::optional<CPVHAnalysisWnd::PriceToOrder> CPVHAnalysisWnd::FindPriceAt(
    const std::vector<PriceToOrder>& prices, CPoint point)
{
    auto found = std::ranges::find_if(prices, [&](auto& price) { return price.place.PtInRect(point) != FALSE; });
    // Returns a copy, which stays valid when the list is replaced between the two clicks.
    return found == prices.end() ? std::nullopt : std::optional(*found);
}

bool CPVHAnalysisWnd::SendPrice(const PriceToOrder& chosen, bool onlyAsks)
{
    auto* frame = GetMainFrameOf(this);
    return frame && frame->SendPriceToTradePane(GetShownKey(), chosen.price, chosen.side, onlyAsks);
}

void CPVHAnalysisWnd::OnLButtonDown(UINT flags, CPoint point)
{
    // Windows sends this for the first click and a separate message for the second. The rows may
    // move in between, so the price is kept now; a click elsewhere clears it.
    m_pressed = GetShownKey() ? FindPriceAt(m_prices.GetSeen(), point) : std::nullopt;
    CTickRowsWnd::OnLButtonDown(flags, point);
}

void CPVHAnalysisWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    WindowGuard guard(this);
    // Emptied on use, so one first click sends at most once. The guard is asked after the sending,
    // before this window is touched again.
    if (auto pressed = std::exchange(m_pressed, {}))
        SendPrice(*pressed, false);
    if (guard)
        CTickRowsWnd::OnLButtonDblClk(flags, point);
}

BOOL CPVHAnalysisWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    // Over a child window such as the button there is no price to offer.
    auto* key = window == this ? GetShownKey() : nullptr;
    auto price = key ? FindPriceAt(ListPrices(*key), point) : std::nullopt;
    // A true result ends the message, so the base class doesn't choose the cursor over a price the
    // frame has accepted.
    return (price && SendPrice(*price, true)) || CTickRowsWnd::OnSetCursor(window, hitTest, message);
}
