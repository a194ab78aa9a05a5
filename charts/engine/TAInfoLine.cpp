/*
 * Draws a single line about a symbol and one of its bars: badge, name, then frequency, date,
 * prices, volume and change. TellOf copies the bar's facts into a Content, and ItemMaker turns
 * that into items built of separately coloured pieces. Draw puts the symbol first, measures the
 * items, drops the least important until the rest fits, and paints what is left. DrawSymbol also
 * records the rectangles of badge, name and alert mark, so these describe the latest drawing.
 */
#include "charts/engine/TAInfoLine.h"

#include "charts/engine/Axes.h"
#include "charts/engine/BarTexts.h"
#include "charts/engine/Periods.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "ui/grid/QuoteCellMarks.h"
#include "ui/TradingState.h"
#include "util/ColorSet.h"
#include "util/Values.h"

#include <algorithm>
#include <numeric>

namespace {

enum : UINT {
    TextNoDate = 41203,
};
constexpr int ColorUpperLimitBack = 31, ColorLowerLimitBack = 33;
constexpr COLORREF OnLimit = RGB(255, 255, 255);
constexpr int Margin = 4;

// A stretch of the line in one font and color. The font is borrowed from the Look, which must
// outlive the piece.
struct Piece {
    CString text;
    CFontRef* font;
    COLORREF color;
    COLORREF back = CLR_NONE;
    std::optional<PriceMarker> marker = {}; // in place of a text
};

// Pieces that belong together, such as a label and its price: they are kept or dropped as a whole.
// Draw fills in the width.
struct Item {
    int rank = 0; // the lowest stay longest
    std::vector<Piece> pieces;
    int width = 0;
};

// Keeps references to the content and the look, so both must live as long as it does.
class ItemMaker {
public:
    ItemMaker(const TAInfoLine::Content& content, const TAInfoLine::Look& look)
        : m_content(content)
        , m_look(look)
        , m_plain(look.colors.GetColor(ColorPlain))
        , m_reference(content.previousClose)
    {
        // Today's limits and reference price say nothing about other bars.
        if (!content.key || !content.isNewest || !(content.frequency == FreqDay || IsIntraday(content.frequency))
            || content.key->GetField(market::FieldPrice) <= 0)
            return;
        m_upperLimit = content.key->GetField(market::FieldUpLimit);
        m_lowerLimit = content.key->GetField(market::FieldDownLimit);
        // Replaces the previous close as the base for coloring prices, but not for the change,
        // which goes on using content.previousClose.
        if (int reference = content.key->GetField(market::FieldReference); reference > 0)
            m_reference = reference;
    }

    // The order of the list is the order on the line, while the rank decides what goes first when
    // room is short: low, high, open, change, volume, close, date and at last the frequency.
    std::vector<Item> Make() const
    {
        std::vector<Item> items { { 0, { Word(CFrequencyUtility::GetKChartString(m_content.frequency)) } } };
        // Ends here with the text for a missing date. The code below, MakeClose and Price
        // included, relies on both the bar and the key being there.
        if (!m_content.bar || !m_content.key)
            return items.push_back({ 1, { Number(GetString(TextNoDate)) } }), items;
        auto& bar = *m_content.bar;
        bool isTick = CFrequencyUtility::IsTick(m_content.frequency);
        items.push_back({ 1, { Number(FormatBarDate(m_content.frequency, bar.date, bar.time)) } });
        // A tick has a single price, so it is shown once, under another label.
        if (!isTick) {
            items.push_back({ 5, { Word(GetString(texts::Open)), Price(bar.open) } });
            items.push_back({ 6, { Word(GetString(texts::High)), Price(bar.high) } });
            items.push_back({ 7, { Word(GetString(texts::Low)), Price(bar.low) } });
        }
        items.push_back({ 2, MakeClose(GetString(isTick ? texts::Traded : texts::Close), bar.close) });
        items.push_back({ 3, { Word(GetString(texts::Volume)), Word(m_content.volume) } });
        // Change divides by the previous close, so it must not be 0.
        if (m_content.previousClose > 0)
            items.push_back({ 4, { Change(bar.close, m_content.previousClose) } });
        return items;
    }

private:
    // Only the newest close is the price of now, with what that says of itself.
    std::vector<Piece> MakeClose(const CString& label, int close) const
    {
        std::vector<Piece> pieces { Word(label) };
        if (m_content.isNewest) {
            if (auto arrow = ChooseDeferralArrow(*m_content.key); arrow.shape != PriceMarker::None)
                pieces.push_back(Mark(arrow));
        }
        pieces.push_back(Price(close));
        // Added even if its shape is None; it then has no width and takes up just the gap behind
        // it.
        if (m_content.isNewest)
            pieces.push_back(Mark(ChoosePriceMarker(ReadSinglePriceState(*m_content.key, false))));
        pieces.push_back(Word(GetPriceUnitText(*m_content.key)));
        return pieces;
    }
    Piece Mark(const PriceMarker& marker) const { return { {}, &m_look.digits, m_plain, CLR_NONE, marker }; }
    Piece Word(const CString& text) const { return { text, &m_look.text, m_plain }; }
    Piece Number(const CString& text) const { return { text, &m_look.digits, m_plain }; }

    COLORREF Compare(int price, int reference) const
    {
        // A reference of 0 or less counts as unknown and gives the plain color.
        return reference <= 0 || price == reference ? m_plain
                                                    : m_look.colors.GetColor(price > reference ? ColorUp : ColorDown);
    }

    Piece Price(int price) const
    {
        auto piece = Number(FormatPrice(*m_content.key, price));
        piece.color = Compare(price, m_reference);
        // A price at a limit gets white on a filled background, in place of the color that the
        // comparison gave.
        if (price == m_upperLimit || price == m_lowerLimit) {
            piece.color = OnLimit;
            piece.back = m_look.colors.GetColor(price == m_upperLimit ? ColorUpperLimitBack : ColorLowerLimitBack);
        }
        return piece;
    }

    Piece Change(int close, int before) const
    {
        // A fall brings its own minus, so only a rise needs a sign added. From 10000 to 10500 the
        // percentage reads "+5.00%"; the factor 100.0 makes it a floating-point division.
        auto* sign = close > before ? "+" : "";
        auto piece = Number(
            FormatText("%s%s (%s%.2f%%)", sign, FormatPrice(close - before, { 1, m_content.key->GetDecimalPt() }), sign,
                (close - before) * 100.0 / before));
        piece.color = Compare(close, before);
        return piece;
    }

    const TAInfoLine::Content& m_content;
    const TAInfoLine::Look& m_look;
    COLORREF m_plain;
    int m_reference;
    int m_upperLimit = 0;
    int m_lowerLimit = 0;
};

// Used both for fitting the items and for drawing them, so the two agree. A marker is as wide as
// an "s" and 2 pixels more, and one without a shape takes nothing.
int Measure(CDC& dc, const Piece& piece)
{
    if (piece.marker)
        return piece.marker->shape == PriceMarker::None ? 0 : piece.font->CalcValueSizeCached(&dc, "s").cx + 2;
    return piece.font->CalcValueSizeCached(&dc, piece.text).cx;
}

// Centres the piece in the line by its font's height and returns the x behind it. The font and
// text color stay set in the context; Draw restores them at its end.
int DrawPiece(CDC& dc, const Piece& piece, int x, const CRect& line, const CColorSet& colors)
{
    CRect place(CPoint(x, line.top + (line.Height() - piece.font->GetHeight()) / 2),
        CSize(Measure(dc, piece), piece.font->GetHeight()));
    if (piece.back != CLR_NONE)
        dc.FillSolidRect(place, piece.back);
    dc.SelectObject(piece.font->GetFont());
    if (piece.marker) {
        DrawPriceMarker(&dc, place, *piece.marker, colors);
        return place.right;
    }
    dc.SetTextColor(piece.color);
    dc.TextOut(place.left, place.top, piece.text);
    return place.right;
}

}

void TAInfoLine::Content::TellOf(const BarSeries& series, int index)
{
    // An index outside the series leaves the content as it was, so a fresh one stays without a
    // bar.
    if (index < 0 || index >= series.GetCount())
        return;
    bar = series[index];
    previousClose = series.GetReference(index);
    isNewest = index + 1 == series.GetCount();
    volume = BarTexts(series).FormatVolume(bar->volume);
}

void TAInfoLine::Draw(CDC& dc, const CRect& line, const Content& content, const Look& look, bool isNameHot)
{
    // Covers the clip, background mode, fonts and colors that are changed from here on,
    // DrawSymbol's among them.
    int state = dc.SaveDC();
    dc.IntersectClipRect(line);
    dc.SetBkMode(TRANSPARENT);
    int unit = look.digits.ufnGetDigitWidth();
    int x = DrawSymbol(dc, line, content, look, isNameHot) + unit;

    auto items = ItemMaker(content, look).Make();
    int width = 0;
    for (auto& item : items) {
        // Must add up to what the loop at the end advances: half a unit behind each piece and
        // another half behind the item. With a unit of 8, pieces of 20 and 30 take 20 + 4 + 30 + 4
        // + 4 = 62.
        item.width = std::accumulate(item.pieces.begin(), item.pieces.end(), unit / 2,
            [&](int sum, auto& piece) { return sum + Measure(dc, piece) + unit / 2; });
        width += item.width;
    }
    // The last item ends in a unit of blank space, which may hang over the edge. If nothing fits,
    // all items go and the symbol stands alone.
    while (!items.empty() && x + width > line.right + unit) {
        auto least = std::ranges::max_element(items, {}, &Item::rank);
        width -= least->width;
        items.erase(least);
    }
    for (auto& item : items) {
        for (auto& piece : item.pieces)
            x = DrawPiece(dc, piece, x, line, look.colors) + unit / 2;
        x += unit / 2;
    }
    dc.RestoreDC(state);
}

int TAInfoLine::DrawSymbol(CDC& dc, const CRect& line, const Content& content, const Look& look, bool isNameHot)
{
    int height = look.text.GetHeight();
    CPoint at(line.left + Margin, line.top + (line.Height() - height) / 2);
    // Cleared at every drawing, so that no rectangle outlives a badge or mark that is no longer
    // shown.
    m_badge = m_alert = {};
    auto badge = content.key ? GetStateBadge(content.key->GetField(market::FieldState),
                                   content.key->GetField(market::FieldDeferral), &look.colors)
                             : std::nullopt;
    if (badge) {
        m_badge = { at, CSize(height, height) };
        dc.SelectObject(look.text.GetFont());
        CDrawFunc::DrawTextICON(&dc, m_badge, badge->text, badge->textColor, badge->fillColor);
        CDrawFunc::DrawChartBorder(&dc, m_badge, badge->textColor);
        at.x = m_badge.right + Margin;
    }
    int style = look.colors.GetStyleColumn();
    // The title and its color are made anew only if the symbol, the id setting or the color style
    // has changed. Without a key an empty symbol is stored, so a title made for a named symbol
    // doesn't match the next time and is made again, until the key is there.
    if (m_title.symbol != content.symbol || m_title.showsId != content.showsId || m_title.style != style) {
        m_title = { content.key ? content.symbol : CString(), content.showsId, style,
            FormatSymbolTitle(content.symbol, {}, content.showsId), GetSymbolColor(content.symbol, &look.colors) };
    }
    auto color = content.nameColor.value_or(m_title.color);
    Piece name { m_title.text, &look.text, color };
    m_name = { at, CSize(Measure(dc, name), height) };
    // A name that is too long is cut with an ellipsis. The maximum keeps the width from going
    // negative if the badge has already used up the line.
    if (m_name.right > line.right) {
        m_name.right = std::max(m_name.left, line.right);
        dc.SelectObject(look.text.GetFont());
        dc.SetTextColor(color);
        dc.DrawText(name.text, m_name, DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    } else {
        DrawPiece(dc, name, at.x, line, look.colors);
    }
    if (isNameHot)
        dc.FillSolidRect(m_name.left, m_name.bottom, m_name.Width(), 1, color);
    // The room asked for behind the name comes before the alert mark, and before the items if
    // there is no mark.
    int end = m_name.right + content.roomBehindName;
    if (!content.hasAlertMark)
        return end;
    // The mark gets its place only if it fits whole; otherwise m_alert stays empty and the items
    // may start at once. Only the rectangle is set here.
    CRect alert(CPoint(end + Margin, at.y), CSize(height, height));
    if (alert.right > line.right)
        return end;
    m_alert = alert;
    return m_alert.right;
}
