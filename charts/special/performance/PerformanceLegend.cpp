/*
 * Arranges the entries of a legend in rows and draws them. LayOut runs the entries through
 * LegendRows, which moves from left to right and fills in the rectangles of each one. If the rows
 * come out too high, it takes parts away and starts afresh. Draw relies on those rectangles and
 * measures only to see whether a name was cut, so it needs a LayOut with the same fonts before it.
 */
#include "charts/special/performance/PerformanceLegend.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"

namespace {

constexpr int RowGap = 2, BadgeMargin = 2, BadgeGap = 6;

using Entry = PerformanceLegend::Entry;

// Puts the parts of the entries one behind the other.
class LegendRows {
public:
    LegendRows(const ChartLook& look, int width, bool hasAlertMarks)
        : m_look(look)
        , m_width(width)
        , m_height(look.GetLineHeight())
        , m_gap(std::max(Measure(*look.digits, "9") / 2, 1))
        , m_markSize(hasAlertMarks ? look.text->GetHeight() - 1 : 0)
    {
    }

    // The widths of all parts are found first, because whether the entry stays in this row depends
    // on their sum.
    void Place(Entry& entry)
    {
        int badge = entry.badge ? BadgeMargin + m_look.text->GetHeight() + BadgeGap : 0;
        int name = Measure(*m_look.text, entry.name), price = Measure(*m_look.digits, entry.price);
        int change = Measure(*m_look.digits, entry.change);
        auto widthOf = [this](int part) { return part > 0 ? part + m_gap : 0; };
        int head = badge + widthOf(name) + widthOf(m_markSize), whole = head + widthOf(price) + widthOf(change);
        // An entry at the start of a row stays there even if it is too wide, since a new row would
        // give it no more room.
        if (m_x > 0 && m_x + whole > m_width) {
            m_x = 0;
            m_top += m_height + RowGap;
        }
        // For a width of 200, a head of 120, a price of 70, a change of 40 and gaps of 3, the
        // whole is 236. The change goes, and the price stays because 193 fits.
        if (whole > m_width)
            change = 0;
        // Only an entry that starts its row gets here, so the room left is the full width less the
        // head.
        if (head + widthOf(price) > m_width) {
            entry.price = ShortenPrice(
                entry.price, m_width - head - m_gap, [this](auto& text) { return Measure(*m_look.digits, text); });
            price = Measure(*m_look.digits, entry.price);
        }
        if (entry.badge) {
            entry.badgeRect = Square(m_x + BadgeMargin, m_look.text->GetHeight());
            m_x += badge;
        }
        entry.nameRect = Take(name);
        if (m_markSize > 0 && m_x + m_markSize <= m_width)
            entry.alertRect = Square(m_x, m_markSize);
        // The mark's room is used up even where it is not shown, so the price does not slide into
        // it.
        m_x += widthOf(m_markSize);
        entry.priceRect = Take(price);
        entry.changeRect = Take(change);
        // One more gap sets entries further apart than the parts within them.
        m_x += m_gap;
    }
    int GetBottom() const { return m_top + m_height; }

private:
    int Measure(CFontRef& font, const CString& text) { return font.CalcTextSizeCached(&m_dc, text).cx; }
    CRect Square(int left, int size) const
    {
        return { CPoint(left, m_top + (m_height - size) / 2), CSize(size, size) };
    }
    CRect Take(int width)
    {
        // Cut at the right edge. A part that starts beyond it gets an empty rectangle, though the
        // position still moves on by its full width.
        CRect place(m_x, m_top, std::min(m_x + width, m_width), m_top + m_height);
        m_x += width > 0 ? width + m_gap : 0;
        return width > 0 && place.left < place.right ? place : CRect();
    }

    // A screen context, used just for measuring. It must stay before m_gap, which the constructor
    // already measures with it.
    CClientDC m_dc { nullptr };
    const ChartLook& m_look;
    int m_width;
    int m_height;
    int m_gap;
    int m_markSize;
    int m_x = 0;
    int m_top = 0;
};

}

CString ShortenPrice(const CString& price, int width, const std::function<int(const CString&)>& measure)
{
    if (price.IsEmpty() || measure(price) <= width)
        return price;
    // All digits are taken to be as wide as the first. A point counts for at least 1, since the
    // room is divided by it.
    int digit = measure(price.Left(1)), point = std::max(measure("."), 1);
    if (width < digit)
        return {};
    // The first digit is always kept and the points get their room before further digits. With
    // digits of 6, points of 3 and a width of 30, 12345.67 keeps 15 for more digits, takes two and
    // gives 123... in a width of 27.
    int points = std::min((width - digit) / point, 3), kept = 1;
    for (int room = width - digit - points * point; kept < price.GetLength(); ++kept) {
        room -= price[kept] == '.' ? point : digit;
        if (room < 0)
            break;
    }
    return price.Left(kept) + CString(std::string(static_cast<size_t>(points), '.').c_str());
}

int PerformanceLegend::LayOut(const ChartLook& look, CSize room, std::vector<Entry> entries, bool hasAlertMarks)
{
    auto place = [&] {
        LegendRows rows(look, room.cx, hasAlertMarks);
        // Starts from the full entries each time, because Place may have shortened prices in the
        // last attempt.
        m_entries = entries;
        for (auto& entry : m_entries)
            rows.Place(entry);
        return rows.GetBottom();
    };
    int height = place();
    // A part is emptied for all entries at once, so that they keep looking alike. The height is
    // tested before each, and nothing more goes once it fits.
    for (auto part : { &Entry::price, &Entry::change }) {
        if (height <= room.cy)
            return height;
        for (auto& entry : entries)
            (entry.*part).Empty();
        height = place();
    }
    // The first entry is never dropped, so the height returned can still be more than the room.
    while (height > room.cy && entries.size() > 1) {
        entries.pop_back();
        height = place();
    }
    return height;
}

void PerformanceLegend::Draw(CDC& dc, const ChartLook& look) const
{
    // DT_NOPREFIX keeps an ampersand in a name from turning into an underline.
    constexpr UINT Format = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    dc.SetBkMode(TRANSPARENT);
    for (auto& entry : m_entries) {
        CColorText color(&dc, entry.color);
        auto draw = [&](CFontRef& font, const CString& text, CRect place, UINT format = 0) {
            CContextObjHandler selected(&dc, font.GetFont());
            if (!place.IsRectEmpty())
                dc.DrawText(text, place, Format | format);
        };
        // A badge has a rectangle only if the entry has a badge, so the optional may be read here.
        if (!entry.badgeRect.IsRectEmpty()) {
            CContextObjHandler selected(&dc, look.text->GetFont());
            CDrawFunc::DrawTextICON(
                &dc, entry.badgeRect, entry.badge->text, entry.badge->textColor, entry.badge->fillColor);
            CDrawFunc::DrawChartBorder(&dc, entry.badgeRect, entry.badge->textColor);
        }
        // The ellipsis is asked for only where the layout cut the name short.
        bool isCut = look.text->CalcTextSizeCached(&dc, entry.name).cx > entry.nameRect.Width();
        draw(*look.text, entry.name, entry.nameRect, isCut ? DT_END_ELLIPSIS : 0);
        draw(*look.digits, entry.price, entry.priceRect);
        draw(*look.digits, entry.change, entry.changeRect);
    }
}
