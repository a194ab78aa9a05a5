/*
 * Draws the bid/ask table for emerging stocks, bonds and Hong Kong stocks, bids in the left half
 * and asks in the right. Read copies the data out of the key into the view; the row count and Draw
 * then work from that copy, so Read has to come first and again after each change. Drawing cuts
 * lines off the top of a shrinking rectangle, so the heights a view reports must add up to the
 * lines it takes. The functions at the end are the only way to get these views.
 */
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/InOutVolumes.h"
#include "panes/tick/tables/BookView.h"
#include "panes/tick/tables/BrokerData.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/TickChildWnd.h"
#include "ui/table/CellSheet.h"
#include "ui/table/ColumnFit.h"

using namespace market;

namespace {

// Price and volume of the bid, then of the ask: values drawn under these titles must keep this
// order.
constexpr UINT BestQuoteTitleIds[] = { texts::Buy, texts::Bids, texts::Sell, texts::Asks };
constexpr int BrokerMargin = 2;

// Takes that much from the top of the area; empty when it isn't there.
CRect TakeLine(CRect& area, int height)
{
    CRect line(area.left, area.top, area.right, area.top + height);
    // The top moves even when the line doesn't fit, so the lines after it come out empty too. In
    // an area 30 high, the first line of 20 is drawn and the second is empty.
    area.top = line.bottom;
    return line.bottom <= area.bottom ? line : CRect();
}

// Applied to a half again, it gives a quarter.
CRect GetHalf(CRect area, BookSide side)
{
    (side == BidSide ? area.right : area.left) = area.CenterPoint().x;
    return area;
}

CRect Inset(CRect rect)
{
    rect.DeflateRect(BrokerMargin, 0);
    return rect;
}

ValueCell DigitsCell(const CString& text, int color, UINT align)
{
    return { .text = text, .color = color, .align = align };
}

// The left one has its room first.
void DrawPair(CellPainter& painter, const ValueCell& left, const ValueCell& right, CRect line)
{
    painter.Draw(left, line);
    // The right cell gets only what the left one leaves, so the two can't overlap.
    line.left += painter.GetWidth(left) + BrokerMargin;
    painter.Draw(right, line);
}

// A box for each quote, the bids on the left and the asks on the right.
class BrokerBoxesView : public BookView {
public:
    std::vector<int> GetSets() const override { return { SetMakers, SetTrades }; }
    void Read(CStockKey& key, bool) override { m_sides = ReadBrokerRows(key); }
    int GetRowCount() const override
    {
        // The longer side decides, so the shorter one may lack the last rows; Draw skips those.
        return static_cast<int>(std::max(m_sides[BidSide].size(), m_sides[AskSide].size()));
    }

    void Draw(CellPainter& painter, CStockKey& key, const CRect& area, const RowView& view) const override
    {
        DrawHead(painter, key, area);
        auto rest = area;
        // DrawHead works on its own copy of the area, so the rows have to be moved below the head
        // here.
        rest.top += GetHeadHeight(painter);
        for (int slot = 0; slot < view.GetSlotCount(); ++slot) {
            auto line = TakeLine(rest, GetRowHeight(painter));
            int row = view.RowAt(slot);
            for (auto side : { BidSide, AskSide }) {
                if (row >= std::ssize(m_sides[side]))
                    continue;
                auto box = GetHalf(line, side);
                // Colors alternate like a chessboard: row 0 has 0 for the bid and 1 for the ask,
                // row 1 the reverse. They follow the row, not the slot, so a box keeps its color
                // while scrolling.
                painter.FillFramed(
                    box, table_color::Band + (row + side) % 2, table_color::BandFrame + (row + side) % 2);
                DrawBox(painter, key, m_sides[side][row], Inset(box));
            }
        }
    }

protected:
    virtual void DrawHead(CellPainter& painter, CStockKey& key, CRect area) const = 0;
    virtual void DrawBox(CellPainter& painter, CStockKey& key, const CTickBrokerData& quote, CRect box) const = 0;

    std::array<std::vector<CTickBrokerData>, 2> m_sides;
};

// Of an emerging stock.
class MarketMakerView : public BrokerBoxesView {
public:
    explicit MarketMakerView(bool hasSidesLine)
        : m_hasSidesLine(hasSidesLine)
    {
    }

    void Read(CStockKey& key, bool fromStart) override
    {
        BrokerBoxesView::Read(key, fromStart);
        // Bars from before have to go before new ones are built, or a fresh start would add to
        // them.
        if (fromStart)
            m_minutes.Reset();
        m_minutes.BuildMinuteBars(key);
    }
    int GetHeadHeight(const CellMetrics& metrics) const override
    {
        // The same three lines that DrawHead takes: sides when wanted, titles, values.
        return (m_hasSidesLine ? metrics.GetLineHeight() : 0) + metrics.GetTextHeight() + metrics.GetDigitHeight();
    }
    int GetRowHeight(const CellMetrics& metrics) const override
    {
        // The lines of DrawBox: name and volume, the first extra, the second extra.
        return metrics.GetLineHeight() + metrics.GetTextHeight() + metrics.GetDigitHeight();
    }

private:
    void DrawHead(CellPainter& painter, CStockKey& key, CRect area) const override
    {
        // Taking the line also moves the area down, so the titles begin below it.
        if (m_hasSidesLine)
            DrawInnerOuterLine(painter, key, TakeLine(area, painter.GetLineHeight()));
        auto limits = PriceLimits::Of(key);
        const ValueCell values[]
            = { PriceCell(key, key.GetField(FieldBidPrices), limits), BestVolume(key, FieldBidVolumes),
                  PriceCell(key, key.GetField(FieldAskPrices), limits), BestVolume(key, FieldAskVolumes) };
        ColumnFit columns(std::ssize(values));
        // Each column is as wide as the wider of its title and its value, before the room left
        // over is shared out.
        for (int column = 0; column < columns.GetCount(); ++column)
            columns.Widen(column,
                std::max(painter.GetWidth(LabelCell(BestQuoteTitleIds[column])), painter.GetWidth(values[column])));
        columns.SpreadEvenly(area.left, area.right);
        // The titles are taken first and so stand above the values.
        auto titles = TakeLine(area, painter.GetTextHeight()), line = TakeLine(area, painter.GetDigitHeight());
        for (int column = 0; column < columns.GetCount(); ++column) {
            painter.Draw(LabelCell(BestQuoteTitleIds[column]), columns.GetCell(column, titles.top, titles.bottom));
            painter.Draw(values[column], columns.GetCell(column, line.top, line.bottom));
        }
    }

    static ValueCell BestVolume(CStockKey& key, int field)
    {
        constexpr int DepthAttribute = 8;
        CString text;
        // A missing field and a symbol without this attribute both show the mark for a missing
        // value, not a volume of 0.
        if (GetSymbolAttrV1(DepthAttribute, &key) == 0 || key.GetFieldString(field, text) == INT_MIN)
            return MissingCell();
        return VolumeCell(key, std::atof(text), field);
    }

    void DrawInnerOuterLine(CellPainter& painter, CStockKey& key, CRect line) const
    {
        CellSheet sheet(painter, line);
        PlaceInOutRow(sheet, key, m_minutes.GetRecentInOut(), line.top);
        sheet.Draw(painter);
    }

    void DrawBox(CellPainter& painter, CStockKey& key, const CTickBrokerData& quote, CRect box) const override
    {
        // The wide form of a maker has four cells, and the volume is the last. A bond dealer has
        // only three, so this view must not be given one.
        auto texts = quote.FormatCells(true, key);
        auto name = LabelCell(texts[0], ColorPlain, DT_LEFT), volume = DigitsCell(texts[3], ColorPlain, DT_RIGHT);
        auto first = TakeLine(box, painter.GetLineHeight());
        painter.Draw(name, first);
        // The volume is left out when it would run into the name: 70 and 40 don't fit into 100.
        if (painter.GetWidth(name) + painter.GetWidth(volume) <= first.Width())
            painter.Draw(volume, first);
        painter.Draw(LabelCell(texts[1], ColorPlain, DT_LEFT), TakeLine(box, painter.GetTextHeight()));
        painter.Draw(DigitsCell(texts[2], ColorPlain, DT_LEFT), box);
    }

    bool m_hasSidesLine;
    MinuteBars m_minutes;
};

// Of a bond.
class DealerView : public BrokerBoxesView {
public:
    int GetHeadHeight(const CellMetrics& metrics) const override { return metrics.GetLineHeight(); }
    int GetRowHeight(const CellMetrics& metrics) const override
    {
        // The margin of 2 is the pixel that DrawBox takes off above and below.
        return metrics.GetTextHeight() + metrics.GetDigitHeight() + BrokerMargin;
    }

private:
    void DrawHead(CellPainter& painter, CStockKey&, CRect area) const override
    {
        auto line = TakeLine(area, painter.GetLineHeight());
        for (auto side : { BidSide, AskSide }) {
            double total = 0;
            // Adds up all quotes of the side, also those scrolled out of view.
            for (auto& quote : m_sides[side])
                total += quote.value;
            auto title = GetString(texts::Dealer) + "/" + GetString(side == BidSide ? texts::Buy : texts::Sell);
            DrawPair(painter, LabelCell(title, table_color::DealerSummary, DT_LEFT),
                { FormatText("%.0f", total), table_color::DealerSummary }, Inset(GetHalf(line, side)));
        }
    }

    void DrawBox(CellPainter& painter, CStockKey& key, const CTickBrokerData& quote, CRect box) const override
    {
        auto texts = quote.FormatCells(true, key);
        // The price is drawn from the number, so that the day's limits can color it; the text that
        // FormatCells made of it isn't used.
        auto price = PriceCell(key, quote.price, PriceLimits::Of(key));
        price.align = DT_LEFT;
        box.DeflateRect(0, 1);
        painter.Draw(LabelCell(texts[0], ColorPlain, DT_LEFT), TakeLine(box, painter.GetTextHeight()));
        DrawPair(painter, price, { texts[1], ColorPlain }, box);
    }
};

// Of a Hong Kong stock: each level has a line for its price, one of titles, and one for each broker.
class BrokerQueueView : public BookView {
public:
    // The same set that Parse reads by default; the two have to agree, or the table would wait for
    // data it never asked for.
    std::vector<int> GetSets() const override { return { CStockKey::ModifyHKTickID(SetMakers) }; }
    int GetRowCount() const override { return m_levelEnds.empty() ? 0 : m_levelEnds.back(); }
    int GetHeadHeight(const CellMetrics& metrics) const override { return metrics.GetTextHeight(); }
    int GetRowHeight(const CellMetrics& metrics) const override { return metrics.GetLineHeight(); }

    void Read(CStockKey& key, bool) override
    {
        // A failed parse leaves the queue empty, and so the table has no rows.
        m_queue.Parse(key);
        m_levelEnds.clear();
        auto levels = std::max(std::ssize(m_queue.GetEntries(BidSide)), std::ssize(m_queue.GetEntries(AskSide)));
        for (int level = 0; level < levels; ++level) {
            int brokers = std::max(m_queue.GetBrokerCount(level, BidSide), m_queue.GetBrokerCount(level, AskSide));
            // Both sides share the lines of a level, so the one with more brokers sets its length.
            // Levels of at most 3 and 2 brokers take 5 and 4 lines and end at 5 and 9.
            m_levelEnds.push_back(GetRowCount() + FirstBrokerLine + brokers);
        }
    }

    void Draw(CellPainter& painter, CStockKey& key, const CRect& area, const RowView& view) const override
    {
        auto rest = area;
        auto title = TakeLine(rest, painter.GetTextHeight());
        // The four titles stand over the quarters in which DrawLine puts numbers and names.
        title.right = title.left + title.Width() / 4;
        for (UINT id : BestQuoteTitleIds) {
            painter.Draw(LabelCell(id, ColorPlain, DT_LEFT), Inset(title));
            title.OffsetRect(title.Width(), 0);
        }
        for (int slot = 0; slot < view.GetSlotCount(); ++slot) {
            auto rect = TakeLine(rest, painter.GetLineHeight());
            // The first end beyond the row belongs to its level. With ends 5 and 9, row 4 is the
            // last line of level 0 and row 5 the price line of level 1. A row beyond the last end
            // would have no level, so the slots must stay within GetRowCount.
            auto end = std::ranges::upper_bound(m_levelEnds, view.RowAt(slot));
            Line line { static_cast<int>(end - m_levelEnds.begin()),
                view.RowAt(slot) - (end == m_levelEnds.begin() ? 0 : end[-1]), view.RowAt(slot) + 1 == *end };
            for (auto side : { BidSide, AskSide }) {
                // One side may have fewer levels, and DrawLine takes the entry without checking.
                if (line.level < std::ssize(m_queue.GetEntries(side)))
                    DrawLine(painter, key, line, side, GetHalf(rect, side));
            }
        }
    }

private:
    static constexpr int TitleLine = 1, FirstBrokerLine = 2;

    struct Line {
        int level, place;
        bool isLast;
    };

    void DrawLine(CellPainter& painter, CStockKey& key, Line line, BookSide side, const CRect& rect) const
    {
        constexpr UINT NumberTitleId = 47359, NameTitleId = 47360;
        auto left = Inset(GetHalf(rect, BidSide)), right = Inset(GetHalf(rect, AskSide));
        // The price line has no box; the box begins with the titles below it.
        if (line.place < TitleLine) {
            auto& level = m_queue.GetEntries(side)[line.level];
            auto price = PriceCell(key, level.price, PriceLimits::Of(key));
            price.align = DT_LEFT;
            return painter.Draw(price, Inset(rect));
        }
        auto inside = rect;
        // The sides always show a pixel of frame, the top only at the titles and the bottom only
        // on the last line, so the separate lines of a level join into one box.
        inside.DeflateRect(1, line.place == TitleLine, 1, line.isLast);
        painter.Fill(rect, table_color::BandFrame + (line.level + side) % 2);
        painter.Fill(inside, table_color::Band + (line.level + side) % 2);
        if (line.place == TitleLine) {
            painter.Draw(LabelCell(NumberTitleId, ColorPlain, DT_LEFT), left);
            painter.Draw(LabelCell(NameTitleId, ColorPlain, DT_LEFT), right);
        } else if (int broker = m_queue.GetBrokerId(line.level, side, line.place - FirstBrokerLine);
            broker != INT_MIN) {
            painter.Draw(DigitsCell(FormatBrokerNumber(broker), ColorPlain, DT_LEFT), left);
            painter.Draw(LabelCell(GetBrokerName(broker), ColorPlain, DT_LEFT), right);
        }
    }

    CTickHKBrokerData m_queue;
    std::vector<int> m_levelEnds; // the line after each level's last
};

}

std::unique_ptr<BookView> MakeMarketMakerView(bool isAlone)
{
    // Without a quote panel beside it, the view shows the line of sides itself.
    return std::make_unique<MarketMakerView>(isAlone);
}

std::unique_ptr<BookView> MakeDealerView()
{
    return std::make_unique<DealerView>();
}

std::unique_ptr<BookView> MakeBrokerQueueView()
{
    return std::make_unique<BrokerQueueView>();
}
