/*
 * Keeps the texts and numbers of orders of both sides as a snapshot and paints from that. On
 * loading and on each notification the base class deals with the broker queue first; ReadQuote
 * then takes prices and volumes from the key and the orders from that queue. Arrange sets the
 * titles, the strip of the scroll bar and how many levels fit, and DrawContent relies on all
 * three.
 */
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/hk/children/TickBATableHKDataWnd.h"
#include "shell/IMainFrame.h"

using namespace market;

// The best bid and ask of a Hong Kong stock, over the volumes and orders of five levels.
class CTickBidAskWnd : public CTickBATableHKDataWnd {
public:
    DECLARE_DYNCREATE(CTickBidAskWnd)

    CTickBidAskWnd();

protected:
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void OnQueueChange(CStockKey&) override { } // ReadQuote sees whether the numbers of orders are others
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    struct Side {
        CString price;
        std::array<CString, DepthLevels> volumes;
        std::array<int, DepthLevels> orders {};
        bool operator==(const Side&) const = default;
    };
    Side ReadSide(CStockKey& key, int priceField, int volumeField) const;
    bool ReadQuote(CStockKey& key); // true when it has changed
    void DrawSide(CellPainter& painter, BookSide side, CRect title) const;

    // Indexed by BookSide. DrawSide also adds the side to the ids of titles and colors, so the bid
    // must be 0 and the ask 1.
    std::array<Side, 2> m_sides;
    Halves m_titles;
};

IMPLEMENT_DYNCREATE(CTickBidAskWnd, CTickBATableHKDataWnd)

namespace {

constexpr UINT HKBidAskScrollBarId = 9686, FirstTitleId = 42153;
constexpr const char* OrdersSample = "(999)";

}

CTickBidAskWnd::CTickBidAskWnd()
    : CTickBATableHKDataWnd(HKBidAskScrollBarId)
{
    m_view.SetRowCount(DepthLevels);
}

CTickBidAskWnd::Side CTickBidAskWnd::ReadSide(CStockKey& key, int priceField, int volumeField) const
{
    Side side;
    key.GetFieldString(priceField, side.price);
    // The volume field alone decides the side, so the price field passed with it must belong to
    // the same one.
    bool isBid = volumeField == FieldBidVolumes;
    for (int level = 0; auto& text : side.volumes) {
        side.orders[level] = m_queue.GetLevelOrders(level, isBid ? BidSide : AskSide);
        // The level moves on only here, after its orders are stored. The volumes of a side are
        // fields with consecutive numbers.
        int volume = key.GetField(volumeField + level++);
        text = volume == 0 || volume == INT_MIN
            ? MissingCell().text
            : VolumeCell(key, volume, isBid ? FieldDepthBidVolume : FieldDepthAskVolume).text;
    }
    return side;
}

bool CTickBidAskWnd::ReadQuote(CStockKey& key)
{
    std::array sides { ReadSide(key, FieldBidPrices, FieldBidVolumes), ReadSide(key, FieldAskPrices, FieldAskVolumes) };
    // The old snapshot comes back from the exchange and is compared whole, so a change in a single
    // level is enough for true.
    return std::exchange(m_sides, sides) != sides;
}

void CTickBidAskWnd::LoadRows(CStockKey& key, Start start)
{
    // The queue must be parsed before ReadQuote, which takes the orders of each level from it.
    CTickBATableHKDataWnd::LoadRows(key, start);
    ReadQuote(key);
}

void CTickBidAskWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    CTickBATableHKDataWnd::TakeChange(key, notify);
    // The quote is read on every notification, since prices and volumes can change while the queue
    // stays the same.
    if (ReadQuote(key))
        Repaint();
}

void CTickBidAskWnd::Arrange(CStockKey&)
{
    auto metrics = GetMetrics();
    m_titles = GetTitles(metrics.GetTextHeight(), 0);
    auto strip = GetInnerRect();
    // The strip starts below the title and the line of the best price, so its height is the room
    // for the levels. At 70 pixels and digits 16 high, 4 of the 5 fit.
    strip.top = std::min<int>(m_titles.bid.bottom + metrics.GetDigitHeight(), strip.bottom);
    strip.left = strip.right - ControlSize;
    m_view.SetPageRows(strip.Height() / metrics.GetDigitHeight());
    PlaceStrip(strip, {}, m_view.NeedScrollBar() && !IsMainFrameDispMode2(this));
}

void CTickBidAskWnd::DrawContent(CDC* dc, CStockKey&)
{
    auto painter = GetPainter(dc);
    DrawSide(painter, BidSide, m_titles.bid);
    DrawSide(painter, AskSide, m_titles.ask);
}

void CTickBidAskWnd::DrawSide(CellPainter& painter, BookSide side, CRect title) const
{
    auto& quote = m_sides[side];
    painter.Fill(title, hk_color::BidTitle + side);
    painter.Draw(LabelCell(FirstTitleId + side, ColorPlain, DT_CENTER), title);
    CRect line(title.left, title.bottom, title.right, title.bottom + painter.GetDigitHeight());
    painter.Fill(line, hk_color::BidPrice + side);
    painter.Draw({ .text = quote.price, .color = ColorPlain, .align = DT_CENTER }, line);

    // Only the ask half reaches the strip at the right edge. The condition must match the one in
    // Arrange, or the orders would run under the scroll bar. The price above is already drawn and
    // keeps the full width.
    if (side == AskSide && m_view.NeedScrollBar() && !IsMainFrameDispMode2(this))
        line.right -= ControlSize;
    // The widest of all five volumes sets the column, in sight or not, so scrolling doesn't shift
    // it.
    int ordersWidth = painter.GetWidth({ .text = OrdersSample }), volumeWidth = 0;
    for (auto& volume : quote.volumes)
        volumeWidth = std::max(volumeWidth, painter.GetWidth({ .text = volume }));
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        line.OffsetRect(0, line.Height());
        int middle = std::min<int>(line.left + volumeWidth, line.right);
        CRect orders(std::max<int>(line.right - ordersWidth, middle), line.top, line.right, line.bottom);
        auto level = m_view.RowAt(slot);
        painter.Draw({ quote.volumes[level], ColorPlain }, { line.left, line.top, middle, line.bottom });
        bool fits = orders.Width() >= ordersWidth;
        painter.Draw({ fits ? FormatText("%d)", quote.orders[level]) : CString("..."), ColorPlain }, orders);
        // The opening parenthesis is drawn by itself at the left edge, so it stays in place
        // however many digits follow.
        if (fits)
            painter.Draw({ .text = "(", .color = ColorPlain, .align = DT_LEFT }, orders);
    }
}
