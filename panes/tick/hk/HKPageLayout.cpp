/*
 * Computes where the cells of the Hong Kong page go and converts its two texts, the kept tab
 * choices and the address query, to structures and back. It holds no state and needs no window.
 * The layout works in three columns above a strip of news, each cell starting where the one above
 * it ends.
 */
#include "panes/tick/hk/HKPageLayout.h"

#include <cstdlib>
#include <cstring>

namespace {

constexpr const char* SymbolMark = ";PG,";
// Counts are lines of text and margins are pixels: with a line of 16 the news take 3 * 16 + 15 =
// 63.
constexpr int NewsLines = 3, NewsMargin = 15;
constexpr int RatingsMargin = 6, LeastLinesForRatings = 4, LeastMarginForRatings = 21;
constexpr int BrokersBelow = 4, BrokersMargin = 9;

}

// For 800 by 600 at the origin and a line of 16, the news begin at 537. The left column splits at
// 469, the middle one at 134, 187 and 348, the right one at 22 and 285. The right column runs to
// the client's edge and so takes the remainder of the division by 4.
HKPlaces ArrangeHKPage(const CRect& client, int line)
{
    int quarter = client.Width() / 4;
    int top = client.top, height = std::max(0, client.Height() - (NewsLines * line + NewsMargin));
    int newsTop = top + height;
    int left = client.left, second = left + quarter, third = second + quarter;
    bool hasRatings = client.Height() >= LeastLinesForRatings * line + LeastMarginForRatings;
    int ratingsBottom = top + (hasRatings ? line + RatingsMargin : 0);
    int brokersHeight = std::max(0, (client.Height() - BrokersBelow * line - BrokersMargin) / 2);
    // Cuts a cell off at the news, so in a low window the lower cells shrink to nothing instead of
    // covering them.
    auto below = [&](int from, int size) { return std::min(from + size, newsTop); };

    // The order matters, as later cells read the bottom of earlier ones.
    HKPlaces places;
    places[CellQuote] = { left, top, second, below(top, 7 * height / 8) };
    places[CellSymbolInfo] = { left, places[CellQuote].bottom, second, newsTop };
    places[CellTrades] = { second, top, third, below(top, height / 4) };
    places[CellDetails] = { second, places[CellTrades].bottom, third, below(places[CellTrades].bottom, height / 10) };
    places[CellBidAsk]
        = { second, places[CellDetails].bottom, third, below(places[CellDetails].bottom, 6 * height / 20) };
    places[CellVolumeTabs] = { second, places[CellBidAsk].bottom, third, newsTop };
    places[CellRatings] = { third, top, client.right, std::min(ratingsBottom, newsTop) };
    places[CellBrokers]
        = { third, places[CellRatings].bottom, client.right, below(places[CellRatings].bottom, brokersHeight) };
    places[CellChartTabs] = { third, places[CellBrokers].bottom, client.right, newsTop };
    places[CellNews] = { left, newsTop, client.right, client.bottom };
    return places;
}

CString FormatHKSubPages(const HKSubPages& subPages)
{
    CString text(FormatText("%d;", static_cast<int>(subPages.size())));
    for (auto& [cell, page] : subPages)
        text.AppendFormat("%d,%d#", cell, page);
    return text;
}

HKSubPages ParseHKSubPages(const CString& text)
{
    HKSubPages subPages;
    int count = std::atoi(text), semicolon = text.Find(';');
    if (semicolon < 0)
        return subPages;
    auto rest = text.Mid(semicolon + 1);
    // Ends at the announced count or the last "#", whichever comes first, so an unfinished item is
    // dropped and what was read before it stays. For a cell named twice the later page wins.
    for (int end = rest.Find('#'); count > 0 && end >= 0; --count, end = rest.Find('#')) {
        auto item = rest.Left(end);
        int comma = item.Find(',');
        if (comma < 0)
            break;
        subPages[std::atoi(item)] = std::atoi(item.Mid(comma + 1));
        rest = rest.Mid(end + 1);
    }
    return subPages;
}

// "a;PG,0005.HK|7;x" gives the prefix "a;PG,", the symbol "0005.HK", the list "7" and the suffix
// ";x". Without the mark the prefix is empty and the query starts with the symbol.
HKAddress HKAddress::Parse(const CString& query)
{
    HKAddress address;
    int mark = query.Find(SymbolMark);
    auto target = query;
    if (mark >= 0) {
        mark += static_cast<int>(std::strlen(SymbolMark));
        address.prefix = query.Left(mark);
        target = query.Mid(mark);
    }
    auto wanted = target.SpanExcluding(";");
    address.suffix = target.Mid(wanted.GetLength());
    address.symbol = wanted.SpanExcluding("|");
    // Skips the "|"; if there is none, the start lies past the end and the list is empty.
    address.list = wanted.Mid(address.symbol.GetLength() + 1);
    return address;
}

CString HKAddress::WithSymbol(const CString& other) const
{
    // The bar is written only with a list, so "0005.HK|" loses it.
    return prefix + other + (list.IsEmpty() ? CString() : "|" + list) + suffix;
}
